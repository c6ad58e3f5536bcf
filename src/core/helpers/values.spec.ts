/*
 * Checks the helpers for reading colours, reading texts, periods and forms, mostly with tables of
 * input and expected result. Where today's date or month decides, only the clock's date is faked.
 * Dates are built from local parts, as the helpers read them, so the results do not hang on the
 * time zone.
 */
import { FormArray, FormControl, FormGroup, Validators } from '@angular/forms';
import { isFormValid } from './form';
import { periodRange } from './period';
import { co2Color, humidityColor, particlesColor, temperatureColor } from './sensor-colors';
import { formatStatsValue } from './stats-value';

describe('colours of readings', () => {
  // Written out, so that a changed palette shows up here.
  const deepPurple = '#b39ddb';
  const indigo = '#9fa8da';
  const deepOrange = '#ffab91';
  const red = '#ef9a9a';

  // The values stand on both sides of a limit: 31.99 is still in the last temperature band, 32 is
  // above it. The "20" shows that number texts count as numbers.
  it.each([
    [temperatureColor, [-5, 19.9, '20', 31.99, 32], [deepPurple, deepPurple, indigo, deepOrange, red]],
    [humidityColor, [27.9, 28, 57.9, 58], [red, deepOrange, indigo, deepPurple]],
    [co2Color, [349, 350, 949, 950], [deepPurple, indigo, deepOrange, red]],
    [particlesColor, [19, 89, 90], ['#80cbc4', deepOrange, red]],
  ])('change at their limits (%#)', (color, values, colors) => {
    expect(values.map(color)).toEqual(colors);
  });

  // The first five are all falsy, 0 and NaN included; only "x" gets as far as being read as a
  // number.
  it('are "primary" without a reading, and none for a text that is no number', () => {
    expect([0, '', null, undefined, NaN, 'x'].map(temperatureColor)).toEqual([
      ...Array(5).fill('primary'),
      undefined,
    ]);
  });
});

describe('reading as text', () => {
  // Months count from 0, so this is noon on 10 March, the day whose moments are written without
  // their date.
  beforeEach(() => vi.useFakeTimers({ now: new Date(2024, 2, 10, 12), toFake: ['Date'] }));
  afterEach(() => vi.useRealTimers());

  // Readings of moments are in seconds, while dates count milliseconds.
  const seconds = (...date: [number, number, number, number, number]) => new Date(...date).getTime() / 1000;

  it.each([
    [0, 'boolean', 'off'],
    [1, 'boolean', 'on'],
    ['Heating', 'title', 'Heating'],
    [40, '%', '40 %'],
    [0, '%', '0 %'],
    [5, undefined, '5 '],
    [undefined, '%', ''],
    [null, '%', ''],
    [0, 'datetime', '—'],
    [seconds(2024, 2, 10, 7, 5), 'datetime', '07:05'],
    [seconds(2024, 2, 9, 7, 5), 'datetime', '09.03.2024 07:05'],
  ])('writes %s in "%s" as "%s"', (value, measure, text) => {
    expect(formatStatsValue({ values: [value], measures: measure ? [measure] : [] }, 0)).toBe(text);
  });

  // 10 + 1.5 is rounded to 12. A missing reading adds 0, where without an addend it would give an
  // empty text.
  it('adds readings up', () => {
    expect(formatStatsValue({ values: [1.5], measures: ['W'] }, 0, 10)).toBe('12 W');
    expect(formatStatsValue({ values: [], measures: ['W'] }, 0, 10)).toBe('10 W');
  });
});

describe('period', () => {
  // Takes months from 1, and a time in the afternoon, so that a result whose hours were not reset
  // would fail.
  const day = (year: number, month: number, date: number) => new Date(year, month - 1, date, 15, 30);

  /** kind, date, finish → first and last day */
  it.each([
    ['day', 0, day(2024, 3, 10), undefined, day(2024, 3, 10), day(2024, 3, 10)],
    ['week of a Sunday', 1, day(2024, 3, 10), undefined, day(2024, 3, 4), day(2024, 3, 10)],
    ['week of a Monday', 1, day(2024, 3, 11), undefined, day(2024, 3, 11), day(2024, 3, 17)],
    ['leap month', 2, day(2024, 2, 15), undefined, day(2024, 2, 1), day(2024, 2, 29)],
    ['year', 3, day(2024, 2, 15), undefined, day(2024, 1, 1), day(2024, 12, 31)],
    ['range', 4, day(2024, 2, 15), day(2024, 3, 1), day(2024, 2, 15), day(2024, 3, 1)],
    ['range of one day', 4, day(2024, 2, 15), null, day(2024, 2, 15), day(2024, 2, 15)],
  ])('%s', (_, period, date, finish, first, last) => {
    // Remembered because setting hours changes a date in place: the helper has to work on a copy,
    // not on the caller's date.
    const asked = date.getTime();
    first.setHours(0, 0, 0, 0);
    last.setHours(23, 59, 59, 999);
    expect(periodRange(period, date, finish)).toEqual({ start: first, finish: last, period, date });
    expect(date.getTime()).toBe(asked);
  });

  // With no date chosen, the shown month is compared with the clock's: February in March begins on
  // the 1st, but March keeps its 20th.
  it('begins a month that is only looked at on its first day', () => {
    vi.useFakeTimers({ now: day(2024, 3, 10), toFake: ['Date'] });
    expect(periodRange(4, null, null, day(2024, 2, 20)).start.getDate()).toBe(1);
    expect(periodRange(4, null, null, day(2024, 3, 20)).start.getDate()).toBe(20);
    vi.useRealTimers();
  });
});

describe('form', () => {
  const empty = () => new FormControl('', Validators.required);

  it('is valid when all that the user sees is', () => {
    const form = new FormGroup({
      name: new FormControl('x', Validators.required),
      secret: empty(),
      locked: new FormControl({ value: '', disabled: true }),
      list: new FormArray([new FormControl('x')]),
    });
    // The empty required field alone makes the form invalid; either of the two hiding flags takes
    // it out of account.
    expect(isFormValid(form)).toBe(false);
    expect(isFormValid(form, [{ name: 'secret', hidden: true }])).toBe(true);
    expect(isFormValid(form, [{ name: 'secret', hidden2: true }])).toBe(true);
  });

  it('touches and checks the controls of an inner group, so that their errors show', () => {
    const inner = new FormGroup({ street: empty() });
    expect(isFormValid(new FormGroup({ inner }))).toBe(false);
    expect(inner.controls.street.touched).toBe(true);
  });
});
