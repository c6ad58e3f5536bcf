/*
 * Checks the arithmetic behind the slider with plain numbers, without rendering anything.
 */
import { keyTarget, legendMarks, snap } from './slider-scale';

// Halfway from -5 to 0 is -2.5, which goes up to -2; with a step of 4 the raw 9 is 2.25 steps, so
// 8.
it.each([
  // part of the way, min, max, step, value
  [0.505, 0, 100, null, 51],
  [0.33, 0, 1, 0.1, 0.3],
  [0.5, -5, 0, null, -2],
  [0.42, 16, 30, 0.5, 22],
  [0.9, 0, 10, 4, 8],
  [-0.2, 5, 25, null, 5],
  [1.2, 5, 25, 2, 25],
])('%d of the way from %d to %d by %s is %d', (part, min, max, step, value) => {
  expect(snap(part, min, max, step)).toBe(value);
});

// Without a value the key starts from the minimum.
it.each([
  ['ArrowRight', 0.2, 0.3],
  ['ArrowDown', 0, 0],
  ['PageUp', 0.5, 0.6],
  ['End', 0.5, 1],
  ['ArrowUp', undefined, 0.1],
  ['Tab', 0.5, null],
])('%s leads from %s to %s', (key, from, to) => {
  expect(keyTarget(key, from, 0, 1, 0.1)).toBe(to);
});

it('numbers as many marks of the legend as have room, and draws none for a scale without sense', () => {
  const numbers = (...scale: [number, number, number?]) =>
    legendMarks(...scale)
      .filter((mark) => mark.named)
      .map((mark) => mark.value);
  expect(numbers(0, 0.5, 0.1)).toEqual([0, 0.1, 0.2, 0.3, 0.4, 0.5]);
  // Of 100 steps every tenth is numbered, as 100 / 10 is the first quotient below 16.
  expect(numbers(0, 100)).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100]);
  expect(legendMarks(0, 100)).toHaveLength(101);
  expect(legendMarks(0, 65535)).toEqual([]);
  expect(legendMarks(5, 0)).toEqual([]);
});
