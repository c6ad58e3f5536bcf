import type { LanguageCode } from '../../assets/texts';
import { dateText } from '../../core/helpers/dates';

/** A place in the grid: a day of the month, or a date that stands for its week or month. 0 is left empty. */
export interface CalendarCell {
  id: number | Date;
  title?: string;
}

export const WEEK_COUNT = 15;
const DAY = 1000 * 60 * 60 * 24;

const formats = (options: Intl.DateTimeFormatOptions): Record<LanguageCode, Intl.DateTimeFormat> => ({
  ru: new Intl.DateTimeFormat('ru', options),
  en: new Intl.DateTimeFormat('en', options),
});
const MONTH = formats({ day: 'numeric', month: 'long' });
const WEEKDAY = formats({ weekday: 'short' });

/** The month's name in the form that it has inside a date. */
export const monthName = (date: Date, language: LanguageCode): string =>
  MONTH[language].formatToParts(date).find((part) => part.type === 'month')!.value;

export const dayMonth = (date: Date): string => dateText(date, 'dd.MM');

/** Days, months and years later; the time of day stays. */
export function addDays(date: Date, days: number): Date {
  const result = new Date(date);
  result.setDate(result.getDate() + days);
  return result;
}

/** A shorter month ends the count: one month after 31 January is the last day of February. */
export function addMonths(date: Date, months: number): Date {
  const result = new Date(date);
  result.setDate(1);
  result.setMonth(result.getMonth() + months);
  result.setDate(Math.min(date.getDate(), monthEnd(result).getDate()));
  return result;
}

export function monthEnd(date: Date): Date {
  const result = new Date(date);
  result.setMonth(date.getMonth() + 1, 0);
  return result;
}

/** Days since 1970. Dates that are compared so must share their time of day. */
export const dayNumber = (date: Date): number => Math.floor(date.getTime() / DAY);

/** 0 is Monday. */
const weekday = (date: Date): number => (date.getDay() + 6) % 7;

export function weekdayNames(language: LanguageCode): string[] {
  const monday = addDays(new Date(), -weekday(new Date()));
  return Array.from({ length: 7 }, (_, day) => WEEKDAY[language].format(addDays(monday, day)));
}

/** The days of the date's month in rows from Monday to Sunday, one row more than it needs up to six. */
export function monthDays(date: Date): CalendarCell[][] {
  const [year, month] = [date.getFullYear(), date.getMonth()];
  const cells: CalendarCell[] = Array.from({ length: weekday(new Date(year, month, 1)) }, () => ({ id: 0 }));
  const count = new Date(year, month + 1, 0).getDate();
  for (let day = 1; day <= count; day++) cells.push({ id: day, title: String(day) });
  while (cells.length % 7) cells.push({ id: 0 });
  const rows = Array.from({ length: cells.length / 7 }, (_, row) => cells.slice(row * 7, row * 7 + 7));
  if (rows.length < 6) rows.push([{ id: 0 }]);
  return rows;
}

/** The weeks that end before the first Monday on or after the date, oldest first. */
export function weeksUpTo(date: Date): CalendarCell[] {
  const end = addDays(date, (7 - weekday(date)) % 7);
  return Array.from({ length: WEEK_COUNT }, (_, index) => {
    const monday = addDays(end, (index - WEEK_COUNT) * 7);
    return { id: monday, title: `${dayMonth(monday)} - ${dayMonth(addDays(monday, 6))}` };
  });
}

export function monthsOfYear(date: Date, language: LanguageCode): CalendarCell[] {
  return Array.from({ length: 12 }, (_, month) => {
    const id = addMonths(date, month - date.getMonth());
    return { id, title: monthName(id, language) };
  });
}
