import { Inject, Injectable, NgZone } from '@angular/core';
import { onceMoved, onMouseTaken } from '../helpers/gestures';
import type { DeviceFunction, RoomDevice } from '../records/home';
import { UiDeviceActionsService } from './ui-device-actions.service';

type Timer = ReturnType<typeof setTimeout>;

const HOLD = 500;
const REPEAT = 300;
/** A value goes to the hub once the user has stopped stepping for this long. */
const PAUSE = 500;
/** Browsers send mouse events after a touch: they are the same press. */
const AFTER_TOUCH = 1000;

/** The value one step further, within the function's bounds. */
export function steppedValue(func: DeviceFunction, direction: number): number {
  const base = Number(func.fixedValue ?? func.value) || 0;
  const next = base + direction * (func.valueStep2 || func.valueStep || 1);
  const clamped = Math.min(Math.max(next, func.valueMin ?? -Infinity), func.valueMax ?? Infinity);
  return func.valueStep ? Math.round(clamped * 100) / 100 : Math.round(clamped);
}

/** The minus and plus buttons of a range: a tap steps once, holding repeats. */
@Injectable({ providedIn: 'root' })
export class LongClickService {
  buttonPressed = false;
  longClickMode = false;
  buttonPressTimeout?: Timer;
  longClickIntervalId?: ReturnType<typeof setInterval>;

  private readonly sends = new Map<DeviceFunction, { device: RoomDevice; send: () => void; timer: Timer }>();
  private touchedAt = -Infinity;
  private letGo = new AbortController();

  constructor(
    @Inject(UiDeviceActionsService)
    private readonly actions: Pick<UiDeviceActionsService, 'changeSlider' | 'commands'>,
    private readonly zone: NgZone,
  ) {
    // A lamp that is dimmed and then switched off would come on again with a value that arrives last.
    actions.commands.subscribe((device) => {
      for (const waiting of this.sends.values()) if (waiting.device === device) waiting.send();
    });
  }

  buttonOnMouseDownEvent(event: Event, device: RoomDevice, func: DeviceFunction, direction: number): void {
    if (this.followsTouch()) {
      event.stopPropagation();
      return;
    }
    if ((event as MouseEvent).button) return;
    this.press(device, func, direction);
    this.letGo.abort();
    this.letGo = new AbortController();
    const { signal } = this.letGo;
    // The button may be disabled by now, at its bound or by a command that runs: then there is no mouseup.
    const letGo = () => this.release(device, func, direction);
    window.addEventListener('pointerup', letGo, { capture: true, signal });
    onMouseTaken(() => this.cancel(), signal);
  }

  buttonOnMouseUpEvent(event: Event, device: RoomDevice, func: DeviceFunction, direction: number): void {
    if (this.followsTouch()) event.stopPropagation();
    else this.release(device, func, direction);
  }

  buttonOnTouchStartEvent(event: Event, device: RoomDevice, func: DeviceFunction, direction: number): void {
    this.touchedAt = performance.now();
    this.press(device, func, direction);
    onceMoved(this.zone, event as TouchEvent, () => this.cancel());
  }

  buttonOnTouchEndEvent(_event: Event, device: RoomDevice, func: DeviceFunction, direction: number): void {
    this.touchedAt = performance.now();
    this.release(device, func, direction);
  }

  /** The pointer left the button: that ends the press. */
  clickOutsideEvent(device: RoomDevice, func: DeviceFunction, direction: number): void {
    if (this.buttonPressed) this.release(device, func, direction);
  }

  /** Ends the press without a step; those that holding has made stay. */
  cancel(): void {
    this.letGo.abort();
    clearTimeout(this.buttonPressTimeout);
    clearInterval(this.longClickIntervalId);
    this.buttonPressed = false;
    this.longClickMode = false;
  }

  /** One step: shown at once, sent when the stepping is over, or before another command of the device. */
  changeSlider(device: RoomDevice, func: DeviceFunction, direction: number): void {
    // Kept here as well: a reload of the rooms in the meantime takes the mark off the function.
    const value = (func.fixedValue = steppedValue(func, direction));
    clearTimeout(this.sends.get(func)?.timer);
    const send = () => {
      this.forgetSteps(func);
      func.value = value;
      this.actions.changeSlider(device, func, direction);
    };
    this.sends.set(func, { device, send, timer: setTimeout(send, PAUSE) });
  }

  /** The steps have been sent, or another value was chosen before that. */
  forgetSteps(func: DeviceFunction): void {
    clearTimeout(this.sends.get(func)?.timer);
    this.sends.delete(func);
    func.fixedValue = null;
  }

  get isTouchDevice(): boolean {
    return 'ontouchstart' in window || navigator.maxTouchPoints > 0;
  }

  private followsTouch(): boolean {
    return performance.now() - this.touchedAt < AFTER_TOUCH;
  }

  private press(device: RoomDevice, func: DeviceFunction, direction: number): void {
    this.buttonPressed = true;
    clearTimeout(this.buttonPressTimeout);
    this.buttonPressTimeout = setTimeout(() => {
      if (!this.buttonPressed) return;
      this.longClickMode = true;
      clearInterval(this.longClickIntervalId);
      this.longClickIntervalId = setInterval(() => this.changeSlider(device, func, direction), REPEAT);
    }, HOLD);
  }

  private release(device: RoomDevice, func: DeviceFunction, direction: number): void {
    this.letGo.abort();
    if (!this.buttonPressed) return;
    clearTimeout(this.buttonPressTimeout);
    if (this.longClickMode) {
      clearInterval(this.longClickIntervalId);
      this.longClickMode = false;
    } else {
      this.changeSlider(device, func, direction);
    }
    this.buttonPressed = false;
  }
}
