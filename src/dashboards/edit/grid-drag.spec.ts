/*
 * Pins down the arithmetic of dragging without a DOM: how many tracks a CSS list yields, and which
 * grid lines change for a given pointer, box and mode.
 */
import type { DashboardItem } from '../../core/records/dashboards';
import { countTracks, dragStep, MOVE, RESIZE } from './grid-drag';

it.each<[string | undefined, number]>([
  ['repeat(12, minmax(0, 1fr))', 12],
  ['[start] 100px minmax(0, calc(1fr + 2px)) [middle line] repeat(2, 1fr 20px)', 6],
  ['repeat(auto-fill, 100px)', 24],
  ['none', 24],
  [undefined, 24],
])('counts the tracks of %s', (list, count) => expect(countTracks(list)).toBe(count));

it('moves and resizes one cell at a time, within the grid', () => {
  // Cells of 10 px; the item stands on lines 2 to 4 and 1 to 2.
  const box = { left: 10, top: 0, width: 20, height: 10 };
  // Each call builds a fresh item, since dragStep writes the new lines into the one it is given.
  const after = (mode: number, x: number, y: number, lines: (number | null)[] = [2, 4, 1, 2]) => {
    const [colStart, colEnd, rowStart, rowEnd] = lines;
    const item = { colStart, colEnd, rowStart, rowEnd } as unknown as DashboardItem;
    const changed = dragStep(item, mode, { x, y }, box, { columns: 4, rows: 2 });
    return [changed, item['colStart'], item['colEnd'], item['rowStart'], item['rowEnd']];
  };
  expect(after(MOVE, 400, 400)).toEqual([true, 3, 5, 2, 3]);
  expect(after(MOVE, -50, -50)).toEqual([true, 1, 3, 1, 2]);
  expect(after(MOVE, 400, 5, [3, 5, 1, 2])).toEqual([false, 3, 5, 1, 2]);
  expect(after(MOVE, 15, 5)).toEqual([false, 2, 4, 1, 2]);
  // Two columns of 10 px from x = 10 grow once the pointer is past 10 + 3 * 10 = 40, so 41 is
  // enough and 39 below is not.
  expect(after(RESIZE, 41, 21)).toEqual([true, 2, 5, 1, 3]);
  expect(after(RESIZE, 39, 19)).toEqual([false, 2, 4, 1, 2]);
  expect(after(RESIZE, -50, -50)).toEqual([true, 2, 3, 1, 2]);
  expect(after(RESIZE, -50, 5, [2, 3, 1, 2])).toEqual([false, 2, 3, 1, 2]);
  // Lines that are null or undefined become NaN, which fails each comparison, so nothing is
  // written.
  expect(after(MOVE, 400, 400, [null, null])).toEqual([false, null, null, undefined, undefined]);
});
