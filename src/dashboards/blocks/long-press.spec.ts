/*
 * Checks with fake timers that a touch counts as a tap or as a hold, not as both, and that the
 * next click is a tap again.
 */
import { LongPress } from './long-press';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

// Time in ms, then way in px: 600 passes the 500 of a hold, but a way of 30 is over the 10 allowed
// and cancels the timer, so the click counts.
it.each([
  ['a tap', 300, 0, ['tap']],
  ['a press that is held', 600, 0, ['held']],
  ['a finger on its way', 600, 30, ['tap']],
])('takes %s for what it is', (_, time, way, expected) => {
  const done: string[] = [];
  const press = new LongPress(() => {});
  const button = document.createElement('button');
  document.body.append(button);
  const pointer = (type: string, clientX = 0) =>
    new PointerEvent(type, { pointerType: 'touch', clientX, bubbles: true });
  button.addEventListener('pointerdown', (event) => press.dimmerTouchStart(event, () => done.push('held')));
  button.addEventListener('click', () => press.click(() => done.push('tap')));

  button.dispatchEvent(pointer('pointerdown'));
  button.dispatchEvent(pointer('pointermove', way));
  vi.advanceTimersByTime(time);
  button.dispatchEvent(pointer('pointerup'));
  // Browsers tell a touch once more as a click, a moment later.
  vi.advanceTimersByTime(20);
  button.click();
  expect(done).toEqual(expected);

  vi.advanceTimersByTime(200);
  button.click();
  expect(done).toEqual([...expected, 'tap']);
  button.remove();
});
