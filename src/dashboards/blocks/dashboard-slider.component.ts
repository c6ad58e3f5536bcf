import { ChangeDetectorRef, Component, inject, Input, NgZone, type DoCheck } from '@angular/core';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { canScroll } from '../../ui-kit/slider/can-scroll';
import { keyTarget } from '../../ui-kit/slider/slider-scale';
import { followPointer } from '../pointer';
import { position, settleValue, valueAt } from './slider-rules';

/** A value of a device, upright or lying, with its text on the knob. Sends when it is let go, wherever that happens. */
@Component({
  selector: 'app-dashboard-slider',
  template: `
    <div
      class="track"
      role="slider"
      [class.vertical]="vertical"
      [class.plain]="plain"
      [style.--part]="part"
      [attr.tabindex]="func.readOnly ? -1 : 0"
      [attr.aria-label]="name"
      [attr.aria-orientation]="vertical ? 'vertical' : 'horizontal'"
      [attr.aria-valuemin]="func.valueMin ?? 0"
      [attr.aria-valuemax]="func.valueMax ?? 100"
      [attr.aria-valuenow]="func.value"
      [attr.aria-valuetext]="text(func)"
      [attr.aria-disabled]="func.readOnly || null"
      (pointerdown)="press($event)"
      (touchstart)="touch($event)"
      (click)="click($event)"
      (keydown)="keydown($event)"
      (keyup)="keysEnd()"
      (blur)="keysEnd()"
    >
      <i class="filled"></i>
      <b>{{ text(func) }}</b>
    </div>
  `,
  styleUrl: './dashboard-slider.component.css',
  host: { '[class.vertical]': 'vertical' },
})
export class DashboardSliderComponent extends BaseControlComponent implements DoCheck {
  private readonly zone = inject(NgZone);
  private readonly changes = inject(ChangeDetectorRef);

  @Input({ required: true }) device!: RoomDevice;
  @Input({ required: true }) func!: DeviceFunction;
  /** What stands on the knob. */
  @Input({ required: true }) text!: (func: DeviceFunction) => string;
  @Input() vertical = false;
  /** The knob alone marks the value. */
  @Input() plain = false;

  private giveUp = () => {};
  /** The finger may be about to scroll: only a tap, which the browser tells as a click, sets the value. */
  private waitsForTap = false;
  private byKeys = false;

  ngDoCheck(): void {
    settleValue(this.func);
  }

  override onDestroy(): void {
    this.giveUp();
    this.keysEnd();
  }

  protected get part(): number {
    return position(this.func);
  }

  protected get name(): string {
    return [this.device.title, [this.func.title].flat().join(' ')].filter(Boolean).join(': ');
  }

  protected press(event: PointerEvent): void {
    event.stopPropagation();
    this.waitsForTap = false;
    if (this.func.readOnly || event.button !== 0 || this.func.moving) return;
    if (event.pointerType === 'touch' && this.mayScroll(event)) {
      this.waitsForTap = true;
      this.zone.runOutsideAngular(() => followPointer(event, this.ui, {}));
      return;
    }
    const { func } = this;
    const before = func.value;
    func.moving = true;
    this.follow(event);
    this.zone.runOutsideAngular(() => {
      this.giveUp = followPointer(event, this.ui, {
        move: (moved) => {
          this.follow(moved);
          this.changes.detectChanges();
        },
        end: (cancelled) =>
          this.zone.run(() => {
            if (cancelled) func.value = before;
            this.release(func, !cancelled);
          }),
      });
    });
  }

  /** Else the browser would take an upright drag for a scroll, also where there is nothing to scroll. */
  protected touch(event: TouchEvent): void {
    if (this.vertical && !this.mayScroll(event)) event.preventDefault();
  }

  protected click(event: MouseEvent): void {
    event.stopPropagation();
    if (!this.waitsForTap || this.func.moving) return;
    this.waitsForTap = false;
    this.follow(event);
    this.release(this.func, true);
  }

  protected keydown(event: KeyboardEvent): void {
    const { func } = this;
    const target = keyTarget(event.key, func.value, func.valueMin ?? 0, func.valueMax ?? 100, func.valueStep);
    if (target === null || func.readOnly || (func.moving && !this.byKeys)) return;
    event.preventDefault();
    this.byKeys = true;
    func.moving = true;
    func.value = target;
  }

  /** Held down, keys move the value; released, they send it. */
  protected keysEnd(): void {
    if (!this.byKeys) return;
    this.byKeys = false;
    this.release(this.func, true);
  }

  private release(func: DeviceFunction, sends: boolean): void {
    func.moving = false;
    if (sends) this.ui.changeSlider(this.device, func);
  }

  /** A finger beside the knob of an upright slider, on a page that is longer than the window. */
  private mayScroll({ target }: Event): boolean {
    return this.vertical && !(target as Element).closest('b') && canScroll(this.element.nativeElement);
  }

  private follow({ clientX, clientY }: MouseEvent): void {
    const { left, bottom, width, height } = this.element.nativeElement.getBoundingClientRect();
    const part = this.vertical ? (bottom - clientY) / height : (clientX - left) / width;
    this.func.value = valueAt(this.func, part);
  }
}
