import { isEmpty } from '../../core/helpers/is-empty';
import type { DeviceFunction } from '../../core/records/home';

/** Ranges whose values are shown in percent. */
const FULL = [100, 254, 10_000];

export const round = (value: number, step = 100): number => Math.round(value / step) * step;

const bounds = ({ valueMin, valueMax }: DeviceFunction): [number, number] => [valueMin ?? 0, valueMax ?? 100];

const hasValue = ({ value }: DeviceFunction): boolean => !isEmpty(value) && Number.isFinite(Number(value));

/**
 * Some devices tell a percentage where they mean a value of the range: it becomes one. What lies below the range and
 * can't be a percentage stays as it is, or it would change with every look at it.
 */
export function settleValue(func: DeviceFunction): void {
  const [min, max] = bounds(func);
  const value = Number(func.value);
  if (hasValue(func) && value < min && value >= 0 && value <= 100)
    func.value = min + (value * (max - min)) / 100;
}

/** Where the knob stands, from 0 to 1. */
export function position(func: DeviceFunction): number {
  const [min, max] = bounds(func);
  const part = Math.round(((Number(func.value) - min) * 100) / (max - min)) / 100;
  return Number.isFinite(part) && hasValue(func) ? Math.min(1, Math.max(0, part)) : 0;
}

/** The value under the pointer: a part of the way from the left, or from the bottom. */
export function valueAt(func: DeviceFunction, part: number): number {
  const [min, max] = bounds(func);
  const raw = min + (max - min) * part;
  const step = func.valueStep || 1;
  // Without the tail that fractions leave behind.
  const value = Number((Math.round(raw / step) * step).toFixed(10));
  return Math.min(max, Math.max(min, value));
}

export function sliderValue(func: DeviceFunction): string {
  if (!hasValue(func)) return '—';
  const isShare = func.valueMin === 0 && FULL.includes(func.valueMax!);
  return isShare ? `${Math.round((Number(func.value) * 100) / func.valueMax!)}%` : String(func.value);
}

/** Beside a power button: the raw value in percent, or a colour temperature. */
export function dimmerValue(func: DeviceFunction): string {
  if (!hasValue(func)) return '—';
  return func.view === 'ct' ? `${round(Number(func.value))}K` : `${func.value}%`;
}
