/*
 * Prepares the hub's figures for display: byte amounts become text with a unit, series are
 * averaged, titles lose a repeated word. Figures may be numbers, text or null, so each is checked
 * before it is counted.
 */
import type { DeviceFunction } from '../../core/records/home';

/** A figure of the hub, which may come as text. */
export interface DeviceStatSeries {
  times?: string[];
  values?: (number | string | null)[];
}

const BYTES = 39;
const UNITS = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

export const isOfBytes = ({ kind, model }: DeviceFunction): boolean =>
  kind === BYTES || /\.status\.bytes_free(?:[_.]|$)/.test(model ?? '');

export function formatBytes(value: unknown): string {
  const number = Number(value);
  // Number(null) and Number('') are 0; without this check a missing figure would read "0 B".
  if (value === null || value === '' || !Number.isFinite(number)) return String(value);
  let amount = Math.abs(number);
  let unit = 0;
  while (amount >= 1024 && unit < UNITS.length - 1) {
    amount /= 1024;
    unit++;
  }
  // 1536 becomes "1.5 KB". Rounding comes after the unit is chosen, so 1048575 reads "1024 KB",
  // not "1 MB".
  const digits = unit === 0 || amount >= 100 ? 0 : amount >= 10 ? 1 : 2;
  return `${number < 0 ? '-' : ''}${Number(amount.toFixed(digits))} ${UNITS[unit]}`;
}

/** The values that are numbers, or numbers as text. */
export const numbersOf = ({ values }: DeviceStatSeries): number[] =>
  (values ?? [])
    .filter((value) => typeof value === 'number' || (typeof value === 'string' && value.trim()))
    .map(Number)
    .filter(Number.isFinite);

export function average(series: DeviceStatSeries): number | null {
  const numbers = numbersOf(series);
  // No usable numbers give null, which keeps "unknown" apart from an average of 0.
  if (!numbers.length) return null;
  return Number((numbers.reduce((sum, value) => sum + value, 0) / numbers.length).toFixed(2));
}

/** "Energy (energy, kWh)" says "energy" once. */
export function shortTitle(title: string): string {
  const trimmed = title.trim();
  const [, name, list] = /^(.*?)\s*\(([^()]*)\)$/.exec(trimmed) ?? [];
  if (list === undefined) return trimmed;
  const [first, ...rest] = list.split(',').map((part) => part.trim());
  // Only a repeated first part is dropped: "Energy (energy, kWh)" becomes "Energy, kWh".
  if (first.toLowerCase() !== name.toLowerCase()) return trimmed;
  return [name, ...rest].filter(Boolean).join(', ');
}
