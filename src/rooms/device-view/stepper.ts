import { hasPointer } from '../../core/helpers/gestures';
import type { LongClickService } from '../../core/home/long-click.service';
import { ownerIdent } from '../../core/home/command-template';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { LiveDevice } from '../../core/records/live';
import { identIndex } from '../../core/home/model-path';
import { isBusy } from '../device/tile-state';
import { isNumber, isPresent } from '../range/range-rules';

export type Direction = -1 | 1;

export interface StepperUi {
  readonly editMode: boolean;
  getModel(path: string, ident: string): unknown;
  clickButtons(device: RoomDevice, func: DeviceFunction): void;
  update(): void;
}

/** Steps the values of one device's functions. */
export class Stepper {
  /** A button is held through the long-click service. */
  private stepperHeld = false;

  constructor(
    private readonly ui: StepperUi,
    private readonly longClick: LongClickService,
    /** Without it, what is away takes steps too, and the hub answers them. */
    private readonly live?: () => LiveDevice[],
  ) {}

  /** The value can't be set: the device is away, or nobody knows where it stands. */
  isLocked(device: RoomDevice, func: DeviceFunction): boolean {
    const isOpen = this.isAvailable(device, func) && !this.ui.editMode && !func.readOnly;
    return !isOpen || !isNumber(func.value);
  }

  /** A range waits for the command that runs; steps go on from what is shown. */
  rangeDisabled(device: RoomDevice, func: DeviceFunction): boolean {
    return this.isLocked(device, func) || isPresent(func.loading) || isBusy(device);
  }

  /** The device that stands behind the function is there. */
  isAvailable(device: RoomDevice, func: DeviceFunction): boolean {
    if (!this.live) return true;
    const ident = ownerIdent(device, func);
    if (func.availableModel) return this.ui.getModel(func.availableModel, ident) === true;
    return Boolean(identIndex(this.live()).last.get(ident)?.status?.['connected']);
  }

  getSliderButtonValue(func: DeviceFunction): unknown {
    return func.fixedValue ?? func.value;
  }

  stepperDisabled(device: RoomDevice, func: DeviceFunction, direction: Direction): boolean {
    const value = this.getSliderButtonValue(func);
    if (this.isLocked(device, func) || !isNumber(value)) return true;
    const bound = direction < 0 ? func.valueMin : func.valueMax;
    return (
      isNumber(bound) && (direction < 0 ? Number(value) <= Number(bound) : Number(value) >= Number(bound))
    );
  }

  /** One step, shown at once. It is sent when the stepping is over, also when the screen has been left by then. */
  changeSlider(device: RoomDevice, func: DeviceFunction, direction: Direction): void {
    this.longClick.changeSlider(device, func, direction);
    func.value = func.fixedValue;
  }

  forgetSteps(func: DeviceFunction): void {
    this.longClick.forgetSteps(func);
  }

  press(event: Event, device: RoomDevice, func: DeviceFunction, direction: Direction): void {
    const isPressed = event.type === 'touchstart' || hasPointer(event as MouseEvent);
    if (!isPressed || this.stepperDisabled(device, func, direction)) return;
    this.stepperHeld = true;
    const { longClick } = this;
    if (event.type === 'touchstart') longClick.buttonOnTouchStartEvent(event, device, func, direction);
    else longClick.buttonOnMouseDownEvent(event, device, func, direction);
  }

  release(event: Event, device: RoomDevice, func: DeviceFunction, direction: Direction): void {
    if (!this.stepperHeld) return;
    const { longClick } = this;
    if (event.type === 'touchend') longClick.buttonOnTouchEndEvent(event, device, func, direction);
    else longClick.buttonOnMouseUpEvent(event, device, func, direction);
    this.cancelStep();
  }

  /** Only clicks without a pointer: with one, the press and its release have stepped. */
  keyboard(event: MouseEvent, device: RoomDevice, func: DeviceFunction, direction: Direction): void {
    if (!hasPointer(event) && !this.stepperDisabled(device, func, direction)) {
      this.changeSlider(device, func, direction);
    }
  }

  cancelStep(): void {
    if (!this.stepperHeld) return;
    this.stepperHeld = false;
    this.longClick.cancel();
  }

  // ——— the "off" state beside the value

  isSliderOff(device: RoomDevice, func: DeviceFunction): boolean {
    return Boolean(func.offPowerModel && this.ui.getModel(func.offPowerModel, ownerIdent(device, func)));
  }

  toggleSliderOff(device: RoomDevice, func: DeviceFunction): void {
    // Steps that still wait would switch it on again.
    this.forgetSteps(func);
    this.ui.update();
    const { offPowerModel, offPowerCommand } = func;
    if (!offPowerModel || !offPowerCommand || this.isSliderOff(device, func)) return;
    this.ui.clickButtons(device, {
      type: 'off',
      view: 'button',
      model: offPowerModel,
      value: true,
      device: func.device,
      data: { ident: ':ident', command: offPowerCommand, value: true },
    });
  }
}
