import { onMouseTaken } from '../../core/helpers/gestures';
import type { DeviceFunction } from '../../core/records/home';
import { stepValue, type ChannelKey } from './channels';

const FIRST_REPEAT = 500;
const NEXT_REPEATS = 300;

/** A step button under a finger or a mouse. */
export interface ThermostatStepPress {
  ident: string;
  channelKey: ChannelKey;
  func: DeviceFunction;
  profile: unknown;
  pointerId: number;
  direction: -1 | 1;
  initialValue: number;
  /** What is shown meanwhile. */
  value: number;
  element: HTMLElement;
  /** How the function was when the press began: a press on what has changed means nothing. */
  type: string;
  model?: string;
  command?: string;
  minimum: number;
  maximum: number;
  increment: number;
}

const settingsOf = ({ type, model, data, valueMin, valueMax, valueStep }: DeviceFunction) => ({
  type,
  model,
  command: data?.command,
  minimum: Number(valueMin),
  maximum: Number(valueMax),
  increment: Number(valueStep),
});

export type PressStart = Omit<ThermostatStepPress, 'value' | keyof ReturnType<typeof settingsOf>>;

/** Steps a value while its button is held. What came of it is handed over once, on release. */
export class StepPress {
  current: ThermostatStepPress | null = null;

  private timer?: ReturnType<typeof setTimeout>;
  private listeners?: AbortController;

  constructor(
    /** Whether the thermostat still is what it was; asked before every step. */
    private readonly holds: (press: ThermostatStepPress) => boolean,
    private readonly released: (press: ThermostatStepPress) => void,
  ) {}

  /** The value under the hand, if it is this function's. */
  valueOf(func: DeviceFunction): number | undefined {
    return this.current?.func === func ? this.current.value : undefined;
  }

  isValid(press: ThermostatStepPress): boolean {
    const settings = Object.entries(settingsOf(press.func)) as [keyof ThermostatStepPress, unknown][];
    return (
      press.element.isConnected &&
      press.element.getClientRects().length > 0 &&
      settings.every(([name, value]) => Object.is(press[name], value)) &&
      this.holds(press)
    );
  }

  start(event: PointerEvent, start: PressStart): void {
    event.preventDefault();
    event.stopPropagation();
    const press = { ...start, value: start.initialValue, ...settingsOf(start.func) };
    this.current = press;
    try {
      press.element.setPointerCapture(press.pointerId);
    } catch {
      this.cancel();
      return;
    }
    this.watch(press);
    if (event.pointerType === 'mouse') onMouseTaken(() => this.cancel(), this.listeners!.signal);
    if (this.advance(press)) this.repeat(press, FIRST_REPEAT);
  }

  /** Nothing is sent, and the value goes back to what it was. */
  cancel(event?: PointerEvent): void {
    const press = this.current;
    if (!press || (event && event.pointerId !== press.pointerId)) return;
    this.current = null;
    clearTimeout(this.timer);
    this.listeners?.abort();
    const { element, pointerId } = press;
    if (element.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId);
  }

  finish(event: PointerEvent): void {
    const press = this.current;
    if (!press || event.pointerId !== press.pointerId) return;
    event.preventDefault();
    event.stopPropagation();
    const valid = this.isValid(press);
    this.cancel();
    if (valid && press.value !== press.initialValue) this.released(press);
  }

  private repeat(press: ThermostatStepPress, wait: number): void {
    this.timer = setTimeout(() => {
      if (this.advance(press)) this.repeat(press, NEXT_REPEATS);
    }, wait);
  }

  private advance(press: ThermostatStepPress): boolean {
    if (press !== this.current) return false;
    if (!this.isValid(press)) {
      this.cancel();
      return false;
    }
    const next = stepValue(press.func, press.value, press.direction);
    if (!Number.isFinite(next) || next === press.value) return false;
    press.value = next;
    return true;
  }

  /** Whatever takes the attention away ends the press: nobody sets a heating by accident. */
  private watch(press: ThermostatStepPress): void {
    this.listeners = new AbortController();
    const options = { capture: true, signal: this.listeners.signal };
    const cancel = () => this.cancel();
    addEventListener('pointerup', (event) => this.finish(event), options);
    addEventListener('pointercancel', (event) => this.cancel(event), options);
    press.element.addEventListener('lostpointercapture', (event) => this.cancel(event), options);
    addEventListener(
      'pointerdown',
      (event) => {
        const isElsewhere =
          event.pointerId !== press.pointerId && !press.element.contains(event.target as Node);
        if (isElsewhere) this.cancel();
      },
      options,
    );
    addEventListener('blur', (event) => event.target === window && this.cancel(), options);
    addEventListener('resize', cancel, options);
    document.addEventListener('visibilitychange', () => document.hidden && this.cancel(), options);
  }
}
