/*
 * Checks how conditions are judged against live values at a fixed moment: what is shown as present
 * and wanted, whether a condition holds, and how its hold time runs down. The moment is passed in
 * throughout, so no result depends on the real clock.
 */
import { condition, MOTION, rulesModel, SUNRISE, TEMPERATURE, TIME } from '../../../testing/automation';
import { RuleCondition } from '../model/rule-condition';
import { currentValue, holdsNow, mustBe, secondsLeft, watchHolds, type Held } from './condition-status';

const NOW = 1_800_000_000_000;
/**
 * Sunrise was 90 minutes and 59 seconds ago; the part of a minute is cut off, which gives 90. The
 * temperature of 0 makes sure that zero counts as a value and not as empty.
 */
const live = [
  { ident: 'hall', status: { motion: true, temperature: 0 } },
  { ident: 'sky', status: { sunrise: NOW / 1000 - 90 * 60 - 59 } },
];

it.each([
  [{ parameter: MOTION, value: 'off' }, 'on', 'off'],
  [{ parameter: TEMPERATURE, value: '$hall___status___temperature$', condition: 6 }, 0, '>= 21'],
  [{ parameter: SUNRISE, value: '30', condition: 3 }, 90, '< 30'],
  [{ parameter: SUNRISE, value: '30', condition: 8 }, 90, '30'],
  [{ parameter: TIME, value: '{"hour":7,"minute":5}', condition: 2 }, null, '> 7:05'],
  [{ parameter: TIME, value: '{"weekday":[1,7]}' }, null, 'Mon, Sun'],
])('%o: now %s, must be %s', (fields, now, wanted) => {
  const item = new RuleCondition(rulesModel(), condition(fields));
  expect([currentValue(item, live, NOW), mustBe(item)]).toEqual([now, wanted]);
});

// "0.0" equals 0 because numbers are compared as such. "warm" has no order against 0, so the
// answer is null and not false.
it.each([
  [{ parameter: MOTION, value: 'on' }, true],
  [{ parameter: MOTION, value: 'on', condition: 7 }, false],
  [{ parameter: TEMPERATURE, value: '0.0' }, true],
  [{ parameter: TEMPERATURE, value: '5', condition: 1 }, true],
  [{ parameter: TEMPERATURE, value: '0', condition: 6 }, true],
  [{ parameter: TEMPERATURE, value: 'warm', condition: 2 }, null],
  [{ parameter: TEMPERATURE, value: null }, null],
  [{ parameter: SUNRISE, value: '30', condition: 3 }, false],
  [{ parameter: TIME, value: '{"hour":7,"minute":5}', condition: 2 }, null],
])('%o holds: %s', (fields, holds) => {
  expect(holdsNow(new RuleCondition(rulesModel(), condition(fields)), live, NOW)).toBe(holds);
});

it('waits as long as a condition must hold, and anew when it has not done so between', () => {
  const item = new RuleCondition(rulesModel(), condition({ hold_sec: 60 }));
  const held = new Map<number, Held>();
  const look = (motion: boolean, second: number) => {
    const now = NOW + second * 1000;
    // Only the look at second 0 counts as the first, as when the component starts.
    watchHolds(held, [item], [{ ident: 'hall', status: { motion } }], second === 0, now);
    return [held.get(0)?.before, secondsLeft(item, held.get(0), now)];
  };
  // At 70 the motion stops and the note is dropped, so the full 60 are back. The new start at 80
  // was seen, hence `before` is false, and at 110 half of the time is over.
  expect([look(true, 0), look(true, 60), look(false, 70), look(true, 80), look(true, 110)]).toEqual([
    [true, 60],
    [true, 0],
    [undefined, 60],
    [false, 60],
    [false, 30],
  ]);
});
