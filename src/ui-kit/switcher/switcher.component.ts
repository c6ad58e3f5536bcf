import { NgTemplateOutlet } from '@angular/common';
import { Component, forwardRef, inject, Input, NgZone } from '@angular/core';
import { NG_VALUE_ACCESSOR } from '@angular/forms';
import type { RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { LoaderComponent } from '../loader/loader.component';

/** One choice. */
export interface SwitcherButton {
  value: unknown;
  title?: string;
  icon?: string;
  /** Of the legacy look, written by the switcher: the size of a choice, and where the chosen one stands. */
  width?: string;
  height?: string;
  transform?: string;
}

/** So long a device shows what the user picked, whatever the hub reports meanwhile. */
const HOLD = 3000;

/** One value out of a few: a sliding switch, a power toggle, an off and on pair, or a strip of segments. */
@Component({
  selector: 'app-switcher',
  // eslint-disable-next-line @angular-eslint/no-inputs-metadata-property -- the base has the field
  inputs: ['value'],
  imports: [LoaderComponent, NgTemplateOutlet, SvgIconComponent],
  templateUrl: './switcher.component.html',
  styleUrls: ['./track.css', './switcher.component.css'],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => SwitcherComponent), multi: true }],
  host: {
    '[class.control-presentation]': 'look !== "legacy"',
    '[class.compact]': 'compact',
  },
})
export class SwitcherComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  /** "legacy", "toggle" or "power-actions"; everything else is segments. */
  @Input() presentation = 'legacy';
  @Input() compact = false;
  @Input() label = '';
  @Input() width = '96px';
  @Input() height = '26px';
  @Input() buttons: SwitcherButton[] = [
    { title: 'off', value: 0 },
    { title: 'on', value: 1 },
  ];
  @Input() vertical?: boolean;
  @Input() stopPropagation?: boolean;
  /** All switchers of one device, and the icon of its tile, hold what was picked on any of them. */
  @Input() device?: RoomDevice | null;
  @Input() readOnly = false;
  /** The value whose command the hub has not answered yet, and the value whose command failed. */
  @Input() loading?: unknown;
  @Input() error?: unknown;

  /** What is shown; differs from the value while a pick is held. */
  protected value1: unknown;
  protected buttons1: SwitcherButton[] = [];
  protected activeButton?: SwitcherButton;

  private cancelHold = () => {};

  protected get look(): 'legacy' | 'toggle' | 'power-actions' | 'segments' {
    const { presentation } = this;
    if (presentation === 'legacy') return 'legacy';
    const isPair = presentation === 'toggle' || presentation === 'power-actions';
    return isPair && this.buttons.length === 2 ? presentation : 'segments';
  }

  get busy(): boolean {
    return this.loading !== null && this.loading !== undefined;
  }

  get toggleOn(): boolean {
    return this.powerState === true;
  }

  get powerState(): boolean | null {
    if (this.buttons.length !== 2) return null;
    const index = this.buttons.findIndex((button) => button.value === this.value1);
    return index < 0 ? null : index === 1;
  }

  override onInit(): void {
    this.buttons1 = this.buttons;
    this.onValueChange();
    // A strip of segments scrolls sideways: the page behind it must not take that for a swipe.
    this.zone.runOutsideAngular(() => {
      for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel']) {
        this.element.nativeElement.addEventListener(type, this.keepTouch, { passive: true });
      }
    });
  }

  /** Shows the value, unless a pick is still held. */
  override onValueChange(): void {
    this.cancelHold();
    const { device } = this;
    const left = (device?.clickTime ?? -Infinity) + HOLD - performance.now();
    if (device && left > 0) {
      this.setValue(device.fixedValue);
      this.cancelHold = this.after(left, () => this.setValue(this.value));
    } else {
      this.setValue(this.value);
    }
  }

  /** A pick. */
  click(event: Event, value: unknown): void {
    if (this.readOnly) return;
    if (this.device) this.device.clickTime = performance.now();
    this.setValue(value);
    this.value = value;
    this.onClick.emit(value);
    this.doVibrate();
    if (this.stopPropagation) event.stopPropagation();
  }

  toggle(event: Event): void {
    if (this.buttons.length !== 2) return;
    this.pick(event, this.buttons[this.toggleOn ? 0 : 1].value);
  }

  setValue(value: unknown): void {
    if (this.device) this.device.fixedValue = value;
    this.value1 = value;
    if (this.look === 'legacy') this.layOut();
    else this.activeButton = this.buttons.find((button) => button.value === value);
    this.zone.runOutsideAngular(() => requestAnimationFrame(() => this.bringIntoView()));
  }

  powerActionTitle(button: SwitcherButton, index: number): string {
    const { turnOff, turnOn } = this.ui.lcl.deviceControls;
    return button.title || (index === 0 ? turnOff : turnOn);
  }

  protected get failure(): string {
    return this.ui.lcl.deviceTile.commandError;
  }

  /** The name of a button that cannot rely on its text. */
  protected nameOf({ title, icon, value }: SwitcherButton): string | undefined {
    const name = title || icon;
    return value === this.error ? `${name}. ${this.failure}` : name;
  }

  /** Busy buttons keep the focus, so they are not disabled: they only do nothing. */
  protected pick(event: Event, value: unknown): void {
    if (!this.busy) this.click(event, value);
    else if (this.stopPropagation) event.stopPropagation();
  }

  private readonly keepTouch = (event: Event): void => {
    if (this.look === 'segments') event.stopPropagation();
  };

  /** A strip with more segments than room starts at the chosen one. */
  private bringIntoView(): void {
    const strip = this.element.nativeElement.querySelector('.segments');
    const chosen = strip?.querySelector<HTMLElement>('[aria-pressed="true"]');
    if (!strip || !chosen) return;
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = chosen;
    strip.scrollTo(
      offsetLeft - (strip.clientWidth - offsetWidth) / 2,
      offsetTop - (strip.clientHeight - offsetHeight) / 2,
    );
  }

  private layOut(): void {
    const { vertical, buttons1 } = this;
    buttons1.forEach((button, index) => {
      button.width = vertical ? '100%' : `${100 / buttons1.length}%`;
      button.height = vertical ? '60px' : '100%';
      if (button.value !== this.value1) return;
      button.transform = `translate${vertical ? 'Y' : 'X'}(${index * 100}%)`;
      this.activeButton = button;
    });
  }
}
