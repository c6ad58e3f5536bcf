import { dateText } from '../../core/helpers/dates';

/** The periods as the hub numbers them. */
export const DAY = 0;
export const WEEK = 1;
export const MONTH = 2;
export const YEAR = 3;

export interface StatRange {
  start: Date;
  end: Date;
}

/** What a chart can show, by the function's kind, and what it opens with. */
export function periodsOf(kind: number | undefined): { first: number; offered: number[] } {
  switch (kind) {
    case 10:
      return { first: MONTH, offered: [DAY, WEEK, MONTH, YEAR] };
    case 11:
    case 25:
      return { first: DAY, offered: [DAY, WEEK, MONTH, YEAR] };
    case 28:
      return { first: WEEK, offered: [WEEK, MONTH, YEAR] };
    default:
      return { first: DAY, offered: [DAY, WEEK, MONTH] };
  }
}

/** So many periods on; a day that the other month lacks runs over into the next one. */
function moved(date: Date, period: number, by: number): Date {
  const other = new Date(date);
  if (period === DAY) other.setDate(other.getDate() + by);
  else if (period === WEEK) other.setDate(other.getDate() + 7 * by);
  else if (period === MONTH) other.setMonth(other.getMonth() + by);
  else other.setFullYear(other.getFullYear() + by);
  return other;
}

const wholeDay = (date: Date): StatRange => {
  const [start, end] = [new Date(date), new Date(date)];
  start.setHours(0, 0, 0, 0);
  end.setHours(23, 59, 59, 59);
  return { start, end };
};

export const reachesToday = (date: Date, now: Date): boolean => wholeDay(date).start >= wholeDay(now).start;

/** The period that ends now. */
export const lastPeriod = (period: number, now: Date): StatRange => ({
  start: moved(now, period, -1),
  end: now,
});

export const periodBefore = ({ start, end }: StatRange, period: number): StatRange =>
  period === DAY ? wholeDay(moved(end, DAY, -1)) : { start: moved(start, period, -1), end: start };

/** Nothing when it would reach today: that is the current period again. */
export function periodAfter({ end }: StatRange, period: number, now: Date): StatRange | null {
  const next = moved(end, period, 1);
  if (reachesToday(next, now)) return null;
  return period === DAY ? wholeDay(next) : { start: end, end: next };
}

/** The last 24 hours go by the day on which they end. */
export function periodLabel({ start, end }: StatRange, period: number): string {
  const text = (date: Date) => dateText(date, 'dd/MM/yyyy');
  return period === DAY ? text(end) : `${text(start)} - ${text(end)}`;
}
