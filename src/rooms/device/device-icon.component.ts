import { Component, type DoCheck, EventEmitter, forwardRef, Input, Output } from '@angular/core';
import { NG_VALUE_ACCESSOR } from '@angular/forms';
import { roomColorClass } from '../../core/helpers/room-color';
import { deviceStatus, isAlarm, type RoomStatus } from '../../core/home/room-views';
import { isTileOn, toggled } from '../../core/home/tile-power';
import type { Room, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { isPresent } from '../range/range-rules';
import { CHOICE_HOLD, shortLabel, subIcon } from './icon-rules';
import { isConnected, isReadOnly, isReported } from './tile-state';

/** A device in one touch: a plate that is lit while the device is on. */
@Component({
  selector: 'app-device-icon',
  // eslint-disable-next-line @angular-eslint/no-inputs-metadata-property -- the base has the field
  inputs: ['value'],
  imports: [ButtonComponent, SvgIconComponent],
  templateUrl: './device-icon.component.html',
  styleUrl: './device-icon.component.css',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => DeviceIconComponent), multi: true },
  ],
  host: {
    '[class.overview]': 'overview',
    '[class.lite-view]': 'liteView',
    '[class.offline]': 'loading',
    '[class.waiting]': 'waiting',
    '[class.alarm]': 'alarm !== null',
    '[attr.role]': 'overview ? "button" : null',
    '[attr.tabindex]': 'overview ? 0 : null',
    '[attr.aria-label]': 'overview ? name : null',
    '[attr.aria-pressed]': 'overview ? active : null',
    '[attr.aria-disabled]': 'overview && (readOnly || loading) ? true : null',
    '[title]': 'overview ? device.title : ""',
    '(click)': 'clickFrame($event)',
    '(contextmenu)': 'openMenu($event)',
    '(keydown.enter)': 'clickFrame($event)',
    '(keydown.space)': 'clickFrame($event)',
  },
})
export class DeviceIconComponent extends BaseControlComponent implements DoCheck {
  @Input({ required: true }) device!: RoomDevice;
  @Input() room?: Room | null;
  @Input() liteView = false;
  @Input() overview = false;
  @Input() useLongClick = false;
  @Output() onLongClick = new EventEmitter<void>();

  /** A failed command leaves the value that it sent as its mark: 0 is one too. */
  protected readonly isPresent = isPresent;
  /** The device is not there, as far as the client knows. */
  protected loading = true;
  /** The home has not said a word about it yet. */
  protected waiting = true;
  /** It is what has raised the room's alarm. */
  protected alarm: RoomStatus | null = null;
  protected subIcon: string | null = null;
  protected label = '';
  private shown: unknown;
  private endHold = () => {};

  override onInit(): void {
    this.shown = this.value;
  }

  /** Hundreds of icons stand on a floor: looking is cheaper than hearing of every device's changes. */
  ngDoCheck(): void {
    const { device: live } = this.socket.data;
    this.loading = !isConnected(this.device, live);
    this.waiting = this.loading && !isReported(this.device, live);
    const raised = deviceStatus(this.device.ident, live);
    this.alarm = isAlarm(raised) ? raised : null;
    this.subIcon = subIcon(this.device);
    const { iconTitle, title } = this.device;
    this.label = this.overview ? iconTitle || title : shortLabel(this.device, this.room);
  }

  /** What a mark says to the eye, the name says to the ear. */
  protected get name(): string {
    const { title, error } = this.device;
    if (isPresent(error)) return `${title}. ${this.ui.lcl.deviceTile.commandError}`;
    return this.loading && !this.waiting ? `${title}. ${this.ui.names.offline}` : title;
  }

  /** After a tap the icon keeps what the user chose for a while, then shows what is. */
  override onValueChange(): void {
    this.endHold();
    const rest = (this.device?.clickTime ?? -Infinity) + CHOICE_HOLD - performance.now();
    const release = () => {
      this.shown = this.value;
      this.device.fixedValue = this.value;
    };
    if (rest <= 0) {
      release();
      return;
    }
    this.shown = this.device.fixedValue;
    this.endHold = this.after(rest, release);
  }

  protected get active(): boolean {
    return !this.loading && isTileOn(this.device, this.shown);
  }

  protected get readOnly(): boolean {
    return isReadOnly(this.device);
  }

  protected get busy(): boolean {
    return isPresent(this.device.loading);
  }

  protected get colorClass(): Record<string, boolean> {
    return roomColorClass(this.room?.id, true);
  }

  protected toggle(): void {
    const cannot = this.device.data && !this.device.data.command;
    if (this.liteView || this.readOnly || cannot) return;
    this.device.clickTime = performance.now();
    const { key, value } = toggled(this.device);
    if (key === 'value') this.device.fixedValue = value;
    this.ui.clickIcon(this.device);
    if (isPresent(this.device.error)) {
      // Refused before it was sent: what is shows again at once.
      this.device.clickTime = undefined;
      this.ui.update();
    }
    this.value = this.device.value;
    // A hub that refused, or never answered, reports no change that would take the choice back.
    setTimeout(() => this.ui.update(), CHOICE_HOLD);
    this.doVibrate();
  }

  /** What a finger holds for, others get by the right button or the menu key. */
  protected openMenu(event: MouseEvent): void {
    if (!this.useLongClick || (event as PointerEvent).pointerType === 'touch') return;
    event.preventDefault();
    this.onLongClick.emit();
  }

  /** The frame round the button, and the keyboard. */
  protected clickFrame(event: Event): void {
    if (!this.overview) return;
    event.preventDefault();
    event.stopPropagation();
    if (!this.loading && !this.busy) this.toggle();
  }
}
