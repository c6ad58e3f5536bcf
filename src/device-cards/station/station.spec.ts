/*
 * Checks when an alarm rings next, how alarms are sorted and validated, and which quick command
 * lists may be stored. The alarm tests pass "now" in as an argument, so they do not depend on the
 * day they run. The quick command tests cover the limits of a list and the key that it is stored
 * under.
 */
import { alarmNextTime, isValidAlarm, sortedAlarms, type StationAlarm } from './alarms';
import { normalizeQuickCommands, quickStorageKey } from './quick-commands';

/**
 * 31 January 2025 is a Friday. A date-time string without a zone is read as local time, here and
 * in the expected values, so the tests hold in any time zone.
 */
const friday = (time: string) => new Date(`2025-01-31T${time}`);
const alarm = (fields: Partial<StationAlarm>): StationAlarm => ({
  id: 1,
  time: '07:00',
  enabled: true,
  ...fields,
});

describe('alarms', () => {
  // At 08:00 Friday's 07:00 has passed, so Monday 3 February is next. Asked at exactly 07:00, a
  // Friday alarm moves a whole week on to 7 February: the present minute no longer counts. A time
  // without its leading zero never rings.
  it.each<[Partial<StationAlarm>, string, string | null]>([
    [{ days: ['Monday', 'Friday'] }, '08:00', '2025-02-03T07:00'],
    [{ days: ['Monday', 'Friday'] }, '06:00', '2025-01-31T07:00'],
    [{ days: ['Friday'] }, '07:00', '2025-02-07T07:00'],
    [{ date: '2025-01-31' }, '06:59', '2025-01-31T07:00'],
    [{ date: '2025-01-30' }, '06:00', null],
    [{ days: ['Monday'], enabled: false }, '06:00', null],
    [{ days: ['Monday'], time: '7:00' }, '06:00', null],
  ])('%j, asked on a Friday at %s, rings at %s', (fields, now, next) =>
    expect(alarmNextTime(alarm(fields), friday(now))).toEqual(next && new Date(next)),
  );

  it('stand in the order in which they ring, silent ones last, empty ones nowhere', () => {
    // "off" has the earliest time of all and still comes last, because a disabled alarm does not
    // ring.
    const alarms = [
      alarm({ id: 'off', days: ['Friday'], enabled: false, time: '06:00' }),
      null as never,
      alarm({ id: 'monday', days: ['Monday'] }),
      alarm({ id: 'today', days: ['Friday'], time: '09:00' }),
    ];
    expect(sortedAlarms(alarms, friday('08:00')).map(({ id }) => id)).toEqual(['today', 'monday', 'off']);
  });

  it('of yesterday are refused, unless a weekday is chosen', () => {
    const past = { time: '07:00', date: '2025-01-30', days: [] };
    expect(isValidAlarm(past, friday('08:00'))).toBe(false);
    expect(isValidAlarm({ ...past, days: ['Sunday'] }, friday('08:00'))).toBe(true);
  });
});

describe('quick commands', () => {
  const long = (length: number) => 'x'.repeat(length);

  // The limit of 40 characters counts after trimming: 40 with a space on either side pass, 41 do
  // not. One bad entry refuses the whole list, and so do 13 entries, whereas an empty list is a
  // valid one.
  it.each([
    [[{ title: ` ${long(40)} `, text: ' a ', more: 1 }], [{ title: long(40), text: 'a' }]],
    [[{ title: long(41), text: 'a' }], null],
    [[{ title: ' ', text: 'a' }], null],
    [[null], null],
    [Array(13).fill({ title: 'a', text: 'a' }), null],
    [{}, null],
    [[], []],
  ])('%# are stored as they may be', (list, stored) => expect(normalizeQuickCommands(list)).toEqual(stored));

  it('belong to a hub, a user and a speaker', () => {
    // The colon in the speaker's id is escaped as %3A. Without a user there is no key at all.
    expect(quickStorageKey('vesk-1', 7, 'a:b')).toBe('vesk-1_station-commands_7_a%3Ab');
    expect(quickStorageKey('vesk-1', null, 'a')).toBeNull();
  });
});
