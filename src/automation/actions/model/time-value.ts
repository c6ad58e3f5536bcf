/** The value of a condition on the clock: a time of day, or days of the week from 1, Monday, to 7, Sunday. */
export interface TimeConditionValue {
  hour?: number;
  minute?: number;
  weekday?: number[];
}

/** Nothing where the value is empty or no such thing. */
export function parseTimeValue(value: unknown): TimeConditionValue {
  try {
    const parsed: unknown = JSON.parse(String(value || '{}'));
    return typeof parsed === 'object' && parsed !== null ? parsed : {};
  } catch {
    return {};
  }
}

export const clockValue = (hour: number, minute: number): string => JSON.stringify({ hour, minute });

export const weekdayValue = (weekday: readonly number[]): string => JSON.stringify({ weekday });

/** Sunday is the last day here, not the first. */
export const weekdayOf = (date: Date): number => date.getDay() || 7;

export const clockText = (hour: unknown, minute: unknown): string =>
  `${hour}:${String(minute ?? 0).padStart(2, '0')}`;
