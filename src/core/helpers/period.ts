export interface PeriodRange {
  /** The first moment of the first day, and the last one of the last day, in local time. */
  start: Date;
  finish: Date;
  /** Its kind: 0 day, 1 week, 2 month, 3 year, 4 from one day to another. */
  period: number;
  /** The date that was asked for. */
  date?: Date | null;
}

/** The days that a period covers. `now` is the month shown where no day has been chosen yet (kind 4). */
export function periodRange(
  period: number,
  date?: Date | null,
  finish?: Date | null,
  now: Date = new Date(),
): PeriodRange {
  const [first, last] = days(period, date, finish, now);
  first.setHours(0, 0, 0, 0);
  last.setHours(23, 59, 59, 999);
  return { start: first, finish: last, period, date };
}

function days(
  period: number,
  date: Date | null | undefined,
  finish: Date | null | undefined,
  now: Date,
): Date[] {
  const from = new Date(date ?? now);
  const [year, month, day] = [from.getFullYear(), from.getMonth(), from.getDate()];
  switch (period) {
    case 1: {
      const monday = day - ((from.getDay() + 6) % 7);
      return [new Date(year, month, monday), new Date(year, month, monday + 6)];
    }
    case 2:
      return [new Date(year, month, 1), new Date(year, month + 1, 0)];
    case 3:
      return [new Date(year, 0, 1), new Date(year, 11, 31)];
    case 4:
      if (!date && month !== new Date().getMonth()) from.setDate(1);
      return [from, new Date(finish ?? from)];
    default:
      return [from, new Date(from)];
  }
}
