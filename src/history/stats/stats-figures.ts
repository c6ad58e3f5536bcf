import type { LocalizationDictionary } from '../../assets/texts';
import { dateText } from '../../core/helpers/dates';
import { isEmpty } from '../../core/helpers/is-empty';
import type { PeriodRange } from '../../core/helpers/period';
import { NO_VALUE, type LegendRow, type StatsMode, type StatsPoint } from './stats-records';

const DAY = 86_400_000;
/** From the first to the last day of what a period is compared with. */
const COMPARED = 180;

const dayText = (date: Date): string => dateText(date, 'yyyy-MM-dd');

export interface Days {
  start: string;
  end: string;
}

/** The first and the last day of a period, as the hub reads them. */
export function daysOf(period?: Partial<PeriodRange> | null): Days {
  const start = period?.start ? new Date(period.start) : new Date();
  const next = new Date(start.getFullYear(), start.getMonth(), start.getDate() + 1);
  return { start: dayText(start), end: dayText(period?.finish ? new Date(period.finish) : next) };
}

/** The half year that ends the day before. */
export function daysBefore({ start }: PeriodRange): Days {
  const first = new Date(start);
  const back = (days: number) => new Date(first.getFullYear(), first.getMonth(), first.getDate() - days);
  return { start: dayText(back(COMPARED + 1)), end: dayText(back(1)) };
}

const finite = (value: number): number | undefined => (Number.isFinite(value) ? value : undefined);

/** How much of the expected use is gone, and how far a day's use is from the average. New categories have neither. */
export function compare(
  rows: readonly LegendRow[],
  points: readonly StatsPoint[],
  before: readonly StatsPoint[],
  { start, finish }: PeriodRange,
): void {
  const days = Math.round((new Date(finish).getTime() - new Date(start).getTime()) / DAY);
  for (const { id, value, days: covered } of points) {
    const row = rows.find((other) => other.id === id);
    const known = before.find((other) => other.id === id);
    if (!row || !known?.days) continue;
    const average = Number(known.value) / known.days;
    const used = Number(value) * 100;
    row.percent = finite(Math.round((used / (average * days)) * 10) / 10);
    // Plus 0: "-0" would be a figure of its own.
    row.percent1 = finite(-Math.round(100 - used / (average * Number(covered))) + 0);
  }
}

export interface Units {
  measure?: string;
  cost?: string;
}

/** What stands at the end of a row. */
export function valueText(row: LegendRow, mode: StatsMode, units: Units): string | undefined {
  if (row.id === NO_VALUE) return undefined;
  if (mode === 2) return row.percent1 === undefined ? '-' : `${Math.abs(row.percent1)}%`;
  const [value, unit] = mode === 1 ? [row.cost, units.cost] : [row.value, units.measure];
  return isEmpty(value) ? '-' : `${value} ${unit ?? ''}`;
}

/** The mode that a tap on a value leads to. */
export function nextMode(mode: StatsMode, hasComparison: boolean): StatsMode {
  if (mode === 0) return 1;
  return mode === 1 && hasComparison ? 2 : 0;
}

/** The line below a row: how long it is, and whether it has begun anew. */
export function share(percent: number | undefined): { width: number; over: boolean } | null {
  if (!percent) return null;
  return percent > 100
    ? { width: Math.min(100, percent - 100), over: true }
    : { width: Math.max(0, percent), over: false };
}

export const modeText = (mode: StatsMode, texts: LocalizationDictionary['stats_electricity']): string =>
  texts[`${mode}`];
