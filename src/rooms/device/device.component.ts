/*
 * Shows one device as a tile and turns clicks, keys and drags into commands. Each change detection
 * pass renews state and raised from the device and the socket's live records, and the getters
 * build on these two. Power goes through PowerToggle, ranges through Stepper and the ui service,
 * modes straight to the ui service, while opening and unfolding are only emitted for the parent to
 * act on. A drag runs from startRange to commitRange or cancelRange; meanwhile the power button is
 * locked and a full tile does not open.
 */
import { Component, EventEmitter, inject, Input, Output, type DoCheck } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { showRipple } from '../../core/helpers/ripple';
import { LongClickService } from '../../core/home/long-click.service';
import { deviceStatus, isAlarm, type RoomStatus } from '../../core/home/room-views';
import type { DeviceFunction, Room, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { SwitcherComponent } from '../../ui-kit/switcher/switcher.component';
import { Stepper } from '../device-view/stepper';
import { DragHandleDirective } from '../drag-handle.directive';
import { DeviceRangeComponent } from '../range/device-range.component';
import { isPresent } from '../range/range-rules';
import { deviceKey } from '../rooms.model';
import { DeviceIconComponent } from './device-icon.component';
import { CHOICE_HOLD } from './icon-rules';
import { PowerToggle } from './power-toggle';
import {
  canToggle,
  hasMultiSwitch,
  isBusy,
  isConnected,
  isReadOnly,
  tileState,
  type TileState,
} from './tile-state';

/** A tap so soon after a drag belongs to the drag. */
const AFTER_DRAG = 350;

/** One device as a tile: its state, its readings, and what can be done with it at a touch. */
@Component({
  selector: 'app-device',
  imports: [
    DeviceIconComponent,
    DeviceRangeComponent,
    DragHandleDirective,
    FormsModule,
    SvgIconComponent,
    SwitcherComponent,
  ],
  templateUrl: './device.component.html',
  styleUrl: './device.component.css',
  host: {
    '[class.room-card]': 'roomCard',
    '[class.lite]': 'liteView',
    '[class.active]': 'state.active && !liteView',
    '[class.offline]': '!state.connected && !liteView',
    '[class.alarm]': 'isAlarm(raised) && !liteView',
    '[class.warning]': "raised === 'door_sensor' && !liteView",
    '[class.expanded]': 'controlsOpen',
    '[class.editing]': 'ui.editMode',
    '[style.--controls]': 'controlsOpen ? controlsCount : null',
    '[title]': 'liteView ? device.title : ""',
    '[attr.role]': 'liteView ? "button" : null',
    '[attr.tabindex]': 'liteView ? 0 : null',
    '[attr.aria-label]': 'liteView ? openLabel : null',
    '(click)': 'open($event)',
    '(keydown.enter)': 'openByKey($event)',
    '(keydown.space)': 'openByKey($event)',
  },
})
export class DeviceComponent extends BaseControlComponent implements DoCheck {
  @Input({ required: true }) device!: RoomDevice;
  @Input() room?: Room | null;
  @Input() liteView = false;
  @Input() roomCard = false;
  /**
   * The parent owns this flag: the tile never changes it and only asks for a change through
   * disclosureToggle.
   */
  @Input() disclosureExpanded = false;
  @Output() disclosureToggle = new EventEmitter<void>();

  protected state!: TileState;
  /** What the device's sensor raises for the room. */
  protected raised: RoomStatus | null = null;
  /**
   * Template and host expressions reach only members of the component, so the imported helpers are
   * put on the instance.
   */
  protected readonly isAlarm = isAlarm;
  protected readonly deviceKey = deviceKey;
  protected readonly canToggle = canToggle;
  protected readonly hasMultiSwitch = hasMultiSwitch;
  protected readonly isBusy = isBusy;
  protected readonly isReadOnly = isReadOnly;

  /**
   * The live records are passed as a function, so each call reads what the socket holds at that
   * moment.
   */
  protected readonly stepper = new Stepper(this.ui, inject(LongClickService), () => this.socket.data.device);
  private readonly power = new PowerToggle(this.ui);
  /**
   * Holds whichever function startRange was given, until endRange sets it back to null.
   */
  private movingBrightness: DeviceFunction | null = null;
  /**
   * On the performance.now() clock: a drag that ends at 10000 keeps a full tile from opening until
   * 10350.
   */
  private suppressOpenUntil = 0;

  /** The tree's objects are changed in place: the tile reads them anew with every pass. */
  ngDoCheck(): void {
    // The state field has no initial value. Angular runs this hook before it evaluates the
    // bindings that read it, so they find it filled from the first pass on.
    const connected = isConnected(this.device, this.socket.data.device);
    const isOn = this.ui.getDeviceButtonActive(this.device);
    this.state = tileState(this.device, connected, isOn, this.roomCard, this.ui.lcl);
    // Has to follow the assignment above, because it overwrites the label on the state just made.
    if (this.socket.away) this.state.connectionLabel = this.ui.names.notConnected;
    this.raised = deviceStatus(this.device.ident, this.socket.data.device);
  }

  /**
   * The device record outlives the tile and is shared with other views. The toggle of this tile is
   * taken off it, and an unfinished drag is ended without sending a value, so that func.moving
   * does not stay true.
   */
  override onDestroy(): void {
    this.power.clear(this.device);
    if (this.movingBrightness) this.cancelRange();
  }

  /**
   * The parent's flag counts only on a room card with quick controls. Edit mode folds the tile
   * while the flag stays as it was, so leaving edit mode unfolds it again.
   */
  protected get controlsOpen(): boolean {
    return this.roomCard && this.disclosureExpanded && this.state.hasQuickControls && !this.ui.editMode;
  }

  /**
   * One for each range and one for the mode switch: two ranges with a switch give 3. The styles
   * receive it as --controls while the tile is open.
   */
  protected get controlsCount(): number {
    return this.state.ranges.length + (hasMultiSwitch(this.device) && !this.ui.editMode ? 1 : 0);
  }

  /** A dimmer shows its level along the lower edge while it is closed. */
  protected get level(): number | null {
    const dimmer = this.state.ranges.find(({ kind }) => kind === 'brightness')?.func;
    if (!dimmer || !this.state.active || this.controlsOpen) return null;
    // The share of the range that is filled: limits 10 and 110 with the value 60 give 50 / 100 =
    // 0.5. NaN, from a missing value or from 0 / 0, becomes 0.
    return (Number(dimmer.value) - dimmer.valueMin!) / (dimmer.valueMax! - dimmer.valueMin!) || 0;
  }

  protected get toggleDisabled(): boolean {
    return (
      !this.state.connected ||
      isReadOnly(this.device) ||
      this.ui.editMode ||
      isBusy(this.device) ||
      this.movingBrightness !== null
    );
  }

  protected rangePending(func: DeviceFunction): boolean {
    return isPresent(func.loading) || isBusy(this.device);
  }

  /** What stands out about the device, under its name. */
  protected get notes(): string {
    const raised = this.raised && this.ui.names.raised[this.raised];
    // Parts that are null or empty drop out together with their separator. With neither, the
    // result is an empty string, which openLabel filters out in turn.
    return [raised, this.state.commandError].filter(Boolean).join('. ');
  }

  protected get openLabel(): string {
    const { lcl } = this.ui;
    return [`${lcl.deviceTile.open}: ${this.device.title}`, this.state.connectionLabel, this.notes]
      .filter(Boolean)
      .join('. ');
  }

  // ——— what the person does

  protected open(event: MouseEvent): void {
    // A lite tile opens in spite of these three, since the check below lets it through.
    const busy = this.ui.editMode || this.movingBrightness || performance.now() < this.suppressOpenUntil;
    if (busy && !this.liteView) return;
    // A click made by the keyboard has a detail of 0 and no useful pointer position, so the ripple
    // starts from the centre.
    const byKeyboard = event.detail === 0;
    void showRipple(event, this.element.nativeElement, { center: byKeyboard });
    this.onClick.emit();
  }

  /** A compact tile is one button; the others have a button of their own for it. */
  protected openByKey(event: Event): void {
    if (!this.liteView) return;
    // Keeps the space key from scrolling the page.
    event.preventDefault();
    this.onClick.emit();
  }

  protected toggleDisclosure(event: Event): void {
    // The host listens for clicks too; without this the same click would also reach open().
    event.stopPropagation();
    if (!this.ui.editMode && this.state.hasQuickControls) this.disclosureToggle.emit();
  }

  protected togglePower(event: Event): void {
    event.stopPropagation();
    // Asks again what the button's disabled state shows, so an event that still gets through
    // during a drag or a running command sends nothing.
    if (!canToggle(this.device) || this.toggleDisabled) return;
    this.power.press(this.device);
    this.doVibrate();
  }

  protected switchMode(value: unknown): void {
    // Written before the call, because clickSwitch is handed only the device and no value.
    this.device.value = value;
    this.ui.clickSwitch(this.device);
    // A refusal reports no change that would take the choice back.
    setTimeout(() => this.ui.update(), CHOICE_HOLD);
  }

  /**
   * Marks both the tile and the shared function record; endRange resets the two together, so every
   * start needs a commit or a cancel.
   */
  protected startRange(func: DeviceFunction): void {
    this.movingBrightness = func;
    func.moving = true;
  }

  protected commitRange(func: DeviceFunction, value: number): void {
    // Comes before the check, so the early return leaves no drag behind. In that case the new
    // value is dropped and the redraw shows func.value as it was.
    this.endRange(func);
    if (this.stepper.rangeDisabled(this.device, func)) {
      this.ui.update();
      return;
    }
    this.stepper.forgetSteps(func);
    // Has to be set before changeSlider, which gets the function but not the number.
    func.value = value;
    this.ui.changeSlider(this.device, func);
  }

  protected cancelRange(): void {
    // Without a running drag only the redraw is left, so calling this twice does no harm.
    if (this.movingBrightness) this.endRange(this.movingBrightness);
    this.ui.update();
  }

  private endRange(func: DeviceFunction): void {
    func.moving = false;
    this.movingBrightness = null;
    // Counted from the end of the drag, because the click that a release causes arrives only
    // afterwards.
    this.suppressOpenUntil = performance.now() + AFTER_DRAG;
  }
}
