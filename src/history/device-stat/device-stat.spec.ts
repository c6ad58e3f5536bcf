/*
 * Checks the steps between periods and the texts for figures against a fixed moment and small
 * samples.
 */
import { average, formatBytes, shortTitle } from './device-figures';
import {
  DAY,
  lastPeriod,
  MONTH,
  periodAfter,
  periodBefore,
  periodLabel,
  periodsOf,
  WEEK,
} from './device-periods';

/**
 * Months count from 0, so this is 20 May 2020, half past one at night.
 */
const now = new Date(2020, 4, 20, 1, 30);

it('leads day by day into the past, and back no further than to today', () => {
  const today = lastPeriod(DAY, now);
  expect(periodLabel(today, DAY)).toBe('20/05/2020');
  const yesterday = periodBefore(today, DAY);
  expect(yesterday).toEqual({ start: new Date(2020, 4, 19), end: new Date(2020, 4, 19, 23, 59, 59, 59) });
  const before = periodBefore(yesterday, DAY);
  expect(periodLabel(before, DAY)).toBe('18/05/2020');
  // 18 May plus one day is still before today, so the whole of 19 May comes back; one more day
  // would reach 20 May, hence the null below.
  expect(periodAfter(before, DAY, now)).toEqual(yesterday);
  expect(periodAfter(yesterday, DAY, now)).toBeNull();
});

it('leads week by week and month by month', () => {
  const week = periodBefore(lastPeriod(WEEK, now), WEEK);
  expect(periodLabel(week, WEEK)).toBe('06/05/2020 - 13/05/2020');
  expect(periodAfter(week, WEEK, now)).toBeNull();
  // The last month runs from 20 April to 20 May; two steps back give 20 February to 20 March, and
  // one forward 20 March to 20 April.
  const march = periodBefore(periodBefore(lastPeriod(MONTH, now), MONTH), MONTH);
  expect(periodLabel(periodAfter(march, MONTH, now)!, MONTH)).toBe('20/03/2020 - 20/04/2020');
  expect([periodsOf(28), periodsOf(10).first, periodsOf(1).offered.length]).toEqual([
    { first: 1, offered: [1, 2, 3] },
    2,
    3,
  ]);
});

it.each([
  [999, '999 B'],
  [1536, '1.5 KB'],
  [-1048576, '-1 MB'],
  [12.34 * 1024, '12.3 KB'],
  [null, 'null'],
])('writes %s bytes as %s', (value, text) => expect(formatBytes(value)).toBe(text));

it('averages what is a number, and says a name once', () => {
  // The empty string and null are left out, not counted as 0: (1 + 2) / 2 is 1.5, while four
  // values would give 0.75.
  expect(average({ values: [1, '2', '', null, 'x'] })).toBe(1.5);
  expect(average({ values: [] })).toBeNull();
  expect(['Energy (energy, kWh)', 'Power (Kitchen)', ' Load '].map(shortTitle)).toEqual([
    'Energy, kWh',
    'Power (Kitchen)',
    'Load',
  ]);
});
