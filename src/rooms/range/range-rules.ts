/*
 * Decides which kind of range a function is, and how its value is written and stepped. kindFor
 * goes by capability or type alone; lightKind and deviceKind add the view and the bounds. The
 * percentage and the key steps do not check the bounds themselves, so callers should have passed
 * hasBounds first.
 */
import { formatStatsValue } from '../../core/helpers/stats-value';
import type { DeviceFunction } from '../../core/records/home';

export type RangeKind = 'brightness' | 'temperature' | 'volume' | 'speed' | 'generic';

const CAPABILITIES: Record<string, RangeKind> = {
  light_brightness: 'brightness',
  light_color_temperature: 'temperature',
  media_volume: 'volume',
  fan_speed: 'speed',
};
/**
 * The whole type has to match, with at most one decimal or hexadecimal number behind it:
 * "Dimmer_2" does, "brightness_a" does not.
 */
const BRIGHTNESS = /^(dimmer|bright|brightness|gain)(_(\d+|0x[0-9a-f]+))?$/i;
const LIGHT_VIEWS = new Set(['slider', 'slider_buttons', 'ct']);

const trimmed = (text: unknown): string => String(text ?? '').trim();

export const isPresent = (value: unknown): boolean => value !== null && value !== undefined;

/**
 * Null and the empty string are excluded first, since Number would turn both into 0. Numbers
 * written as text are accepted.
 */
export const isNumber = (value: unknown): boolean =>
  isPresent(value) && value !== '' && Number.isFinite(Number(value));

/**
 * The maximum must be strictly greater, which keeps percentFor from dividing by zero.
 */
export const hasBounds = ({ valueMin, valueMax }: DeviceFunction): boolean =>
  isNumber(valueMin) && isNumber(valueMax) && Number(valueMax) > Number(valueMin);

export function kindFor({ extra_capability, type }: DeviceFunction): RangeKind | null {
  const capability = trimmed(extra_capability);
  // A capability decides alone: an unknown one gives null even if the type says brightness. hasOwn
  // keeps inherited names such as "toString" from being found.
  if (capability) return Object.hasOwn(CAPABILITIES, capability) ? CAPABILITIES[capability] : null;
  return BRIGHTNESS.test(type ?? '') ? 'brightness' : null;
}

export function lightKind(func: DeviceFunction): RangeKind | null {
  if (!LIGHT_VIEWS.has(func.view) || !hasBounds(func)) return null;
  const kind = kindFor(func);
  if (kind === 'brightness' || kind === 'temperature') return kind;
  // A "ct" view without a capability is enough for temperature.
  return func.view === 'ct' && !trimmed(func.extra_capability) ? 'temperature' : null;
}

/** The range kind of a row on the device screen; none for everything that is no range there. */
export function deviceKind(func: DeviceFunction): RangeKind | null {
  if (func.infoType === 'seconds') return null;
  return lightKind(func) ?? (func.view === 'slider' && hasBounds(func) ? 'generic' : null);
}

export function percentFor({ value, valueMin, valueMax }: DeviceFunction): number {
  const [min, max] = [Number(valueMin), Number(valueMax)];
  const percent = ((Number(value) - min) * 100) / (max - min);
  // A value outside the bounds is clamped, and one that gives no finite number becomes 0.
  return Number.isFinite(percent) ? Math.round(Math.min(100, Math.max(0, percent))) : 0;
}

export const unitOf = (func: DeviceFunction): string => trimmed(func.options?.['unit'] ?? func.measure);

export function temperatureUnit(func: DeviceFunction): string {
  const unit = unitOf(func);
  // A percent sign is not taken as a unit of temperature; a "ct" view then falls back to K.
  if (unit && unit !== '%') return unit;
  return func.view === 'ct' ? 'K' : '';
}

export const isMired = (func: DeviceFunction): boolean =>
  ['mired', 'mirek', 'миред', 'мирек'].includes(temperatureUnit(func).toLowerCase());

export function formattedValue(func: DeviceFunction, kind: RangeKind): string {
  if (!isNumber(func.value)) return '—';
  if (kind === 'temperature') return `${func.value} ${temperatureUnit(func)}`.trim();
  if (kind === 'generic') return `${func.value} ${unitOf(func)}`.trim();
  const measure = trimmed(func.measure);
  if (kind === 'volume' && measure && measure !== '%') {
    return formatStatsValue({ values: [func.value], measures: [measure] }, 0).trim();
  }
  return `${percentFor(func)}%`;
}

/** The value that a key gives: arrows go along the grid of steps from the minimum. */
export function keyValue(func: DeviceFunction, key: string): number | null {
  const [min, max] = [Number(func.valueMin), Number(func.valueMax)];
  // A step that is missing, zero or negative counts as 1.
  const step = Number(func.valueStep) > 0 ? Number(func.valueStep) : 1;
  // Any key but the two forward arrows counts as backward, so callers filter the keys first.
  const direction = ['ArrowRight', 'ArrowUp'].includes(key) ? 1 : -1;
  let value: number;
  if (key === 'Home') value = min;
  else if (key === 'End') value = max;
  else if (!isNumber(func.value)) return null;
  else value = min + Math.round((Number(func.value) + direction * step - min) / step) * step;
  // Rounding removes floating-point noise, as in 0.1 + 0.2. The clamp comes last because the grid
  // may overshoot: with minimum 1, maximum 100 and step 5, going up from 98 gives 101, then 100.
  return Math.min(max, Math.max(min, Number(value.toFixed(10))));
}
