import { dateText } from './dates';

/** Readings side by side, as a function or a statistics item holds them. */
export interface StatsItem {
  values?: unknown[];
  measures?: (string | null | undefined)[];
}

/** A reading as text. With an addend, the rounded sum of both. */
export function formatStatsValue(item: StatsItem, index: number, addend?: number): string {
  const single = item.values?.[index];
  const value = addend === undefined ? single : Math.round(addend + (Number(single) || 0));
  const measure = item.measures?.[index] ?? '';
  switch (measure) {
    case 'boolean':
      return value ? 'on' : 'off';
    case 'title':
      return String(value ?? '');
    case 'datetime':
      return value ? momentText(new Date(Number(value) * 1000)) : '—';
    default:
      return value === undefined || value === null ? '' : `${value} ${measure}`;
  }
}

function momentText(date: Date): string {
  const today = dateText(new Date(), 'dd.MM.yyyy');
  return dateText(date, dateText(date, 'dd.MM.yyyy') === today ? 'HH:mm' : 'dd.MM.yyyy HH:mm');
}
