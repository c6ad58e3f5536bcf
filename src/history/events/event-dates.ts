import { dateText } from '../../core/helpers/dates';
import { isEmpty } from '../../core/helpers/is-empty';

/** A moment of the hub: milliseconds, also as text, or a date text; a bare day begins at midnight here. */
export function readDate(value: unknown): Date | null {
  if (isEmpty(value)) return null;
  const text = String(value).trim();
  const date = /^-?\d+(\.\d+)?$/.test(text)
    ? new Date(Number(text))
    : new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text.replace(/^(\d{4}-\d\d-\d\d) /, '$1T'));
  return isValidDateValue(date) ? date : null;
}

export const isValidDateValue = (date: Date): boolean => !Number.isNaN(date.getTime());

/** The moment in full, for details and pictures; nothing for what is none. */
export function getDateTime(value: unknown): string {
  const date = value instanceof Date ? value : readDate(value);
  return date && isValidDateValue(date) ? dateText(date, 'HH:mm:ss dd/MM/yyyy') : '';
}
