import { dateText } from '../../core/helpers/dates';
import { soundRecords } from '../../core/records/intake';

/** An alarm as the speaker lists it: once, on a date, or again on some weekdays. */
export interface StationAlarm {
  id: unknown;
  /** HH:MM */
  time: string;
  /** YYYY-MM-DD */
  date?: string;
  days?: string[];
  enabled: boolean;
}

/** As the hub names them, in the order of the week. */
export const WEEKDAYS = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
] as const;

const TIME = /^([01]\d|2[0-3]):([0-5]\d)$/;
const DATE = /^(\d{4})-(\d\d)-(\d\d)$/;

const weekdayOf = (date: Date): string => WEEKDAYS[(date.getDay() + 6) % 7];

function moment(date: string, time: string): Date | null {
  const [day, clock] = [DATE.exec(date), TIME.exec(time)];
  if (!day || !clock) return null;
  return new Date(Number(day[1]), Number(day[2]) - 1, Number(day[3]), Number(clock[1]), Number(clock[2]));
}

/** When it rings next, by this device's clock; null when it does not. */
export function alarmNextTime({ enabled, time, date, days }: StationAlarm, now: Date): Date | null {
  const clock = TIME.exec(time ?? '');
  if (!enabled || !clock) return null;
  if (!days?.length) {
    const once = moment(date ?? '', time);
    return once && once > now ? once : null;
  }
  // Up to the same weekday a week later: today's time may be over.
  for (let ahead = 0; ahead <= 7; ahead++) {
    const [hours, minutes] = [Number(clock[1]), Number(clock[2])];
    const next = new Date(now.getFullYear(), now.getMonth(), now.getDate() + ahead, hours, minutes);
    if (next > now && days.includes(weekdayOf(next))) return next;
  }
  return null;
}

/** The next one first, those that do not ring last. */
export function sortedAlarms(alarms: readonly StationAlarm[], now: Date): StationAlarm[] {
  const order = (alarm: StationAlarm) => alarmNextTime(alarm, now)?.getTime() ?? Infinity;
  return soundRecords([...alarms])
    .map((alarm) => ({ alarm, next: order(alarm) }))
    .sort(
      (a, b) =>
        (a.next === b.next ? 0 : a.next - b.next) ||
        (a.alarm.date ?? '').localeCompare(b.alarm.date ?? '') ||
        (a.alarm.time ?? '').localeCompare(b.alarm.time ?? ''),
    )
    .map(({ alarm }) => alarm);
}

/** What the form holds; also while the list cannot be read. */
export interface NewAlarm {
  time: string;
  date: string;
  days: string[];
}

export const newAlarm = (): NewAlarm => ({
  time: '07:00',
  date: dateText(new Date(), 'yyyy-MM-dd'),
  days: [],
});

export function isValidAlarm({ time, date, days }: NewAlarm, now: Date): boolean {
  if (!TIME.test(time)) return false;
  if (days.length) return true;
  const once = moment(date, time);
  return Boolean(once && once > now);
}
