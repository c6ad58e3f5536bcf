/*
 * Drags five tiles, a b c over d e, through a grid of three columns and compares the order that
 * comes out. It works on real layout: places are measured, and what lies at a point is asked of
 * the document, so tiles that glide matter. Most tests pin the tiles first, drag with `run`, and
 * end the drag with `order`, which both lets go and reads the result.
 */
import { DragNDrop } from './drag-n-drop';

const SIZE = 50;

let grid: HTMLElement;
let drag: DragNDrop<string>;

beforeEach(() => {
  grid = document.createElement('div');
  grid.style.cssText = `display: grid; grid: auto-flow ${SIZE}px / repeat(3, ${SIZE}px); margin: 30px 20px`;
  grid.innerHTML = [...'abcde'].map((id) => `<div id="${id}"></div>`).join('');
  // Takes the grid of the test before off the page; a resize listener still tied to that one
  // removes itself when it next fires.
  document.body.replaceChildren(grid);
  drag = new DragNDrop();
});

/** The middle of the place that a tile has in the order. */
function place(index: number): [number, number] {
  // Measured at each call, and by the first layout: index 3 is the first tile of the second row,
  // 25 px in and 75 px down.
  const { left, top } = grid.getBoundingClientRect();
  return [left + SIZE * ((index % 3) + 0.5), top + SIZE * (Math.floor(index / 3) + 0.5)];
}

/** Every tile has come to rest. */
const settle = (): void => document.getAnimations().forEach((animation) => animation.finish());

function run(how: 'mouse' | 'finger', id: string, ...over: number[]): void {
  const tile = document.getElementById(id)!;
  // Counts in the order of the page, which a drag leaves as it is; only `positions` changes.
  const start = place([...grid.children].indexOf(tile));
  if (how === 'mouse') drag.moveStart(tile, id, ...start);
  else drag.touchstart(tile, id, ...start);
  for (const index of over) {
    // The tile under the pointer is found by where it is drawn, so those of the step before must
    // have arrived.
    settle();
    if (how === 'mouse') drag.move(...place(index), grid);
    else drag.touchmove(new Event('touchmove'), ...place(index));
  }
}

/**
 * Ends the drag as well, so whatever should happen while a tile is held must come before this.
 */
const order = (): string => {
  const places = Object.entries(drag.touchend());
  return places
    .sort(([, a], [, b]) => a - b)
    .map(([id]) => id)
    .join('');
};

// Going back with the mouse, a meets b, which is first in b c d a e by then, and takes index 0
// again. Place 7 lies below the last row, where no tile is met.
it.each([
  ['forward', 'mouse', 'a', [3], 'bcdae'],
  ['back', 'mouse', 'd', [0], 'dabce'],
  ['there and back again', 'mouse', 'a', [3, 0], 'abcde'],
  ['over nothing', 'mouse', 'a', [7], 'abcde'],
  ['forward', 'finger', 'a', [3], 'bcdae'],
  ['back', 'finger', 'd', [0], 'dabce'],
  // The finger always means the places of the beginning: here that of b, which stands where a was.
  ['there and back again', 'finger', 'a', [3, 0], 'bacde'],
] as const)('%s with the %s', (_name, how, id, over, expected) => {
  drag.savePositions(grid);
  run(how, id, ...over);
  expect(order()).toBe(expected);
  settle();
  const [x, y] = place(expected.indexOf(id));
  expect(document.elementFromPoint(x, y)?.id).toBe(id);
});

it('pins the tiles anew when the window was turned', () => {
  drag.savePositions(grid);
  grid.style.gridTemplateColumns = `repeat(2, ${SIZE}px)`;
  window.dispatchEvent(new Event('resize'));
  const [a, , c] = drag.positions;
  // With two columns c is the first of the second row: left as a, and one tile down.
  expect([c.left, c.top]).toEqual([a.left, SIZE]);
  expect(grid.children[2].getBoundingClientRect().left).toBe(grid.getBoundingClientRect().left);
});

it('pins them when the tile that was held while the window turned is let go', async () => {
  drag.savePositions(grid);
  run('finger', 'a');
  grid.style.gridTemplateColumns = `repeat(2, ${SIZE}px)`;
  // During a drag this only sets `changed`. No tile has moved, so without that mark `done` would
  // return and the old places would stay.
  window.dispatchEvent(new Event('resize'));
  expect(order()).toBe('abcde');
  drag.done(grid);
  await vi.waitFor(() => expect(drag.positions[2]).toMatchObject({ id: 'c', left: 0, top: SIZE }));
});

it('closes the gap of a tile that somebody else has removed, and pins one that was added', async () => {
  drag.savePositions(grid);
  document.getElementById('b')!.remove();
  const late = Object.assign(document.createElement('div'), { id: 'late' });
  grid.prepend(late);
  // The observer reports after the running code has ended, hence the wait.
  await vi.waitFor(() => expect(drag.positions.map(({ id }) => id).join(' ')).toBe('late a c d e'));
  const ids = [0, 1, 2, 3, 4].map((index) => document.elementFromPoint(...place(index))?.id);
  expect(ids).toEqual(['late', 'a', 'c', 'd', 'e']);
});

it('keeps the grid open while its tiles are pinned, and gives everything back', async () => {
  const rects = (): DOMRect[] => [grid, ...grid.children].map((element) => element.getBoundingClientRect());
  const before = rects();
  drag.savePositions(grid);
  expect(rects()).toEqual(before);

  run('mouse', 'a', 4);
  drag.touchend();
  // Plays the screen that takes over the new order. `done` disconnects the observer in the same
  // turn, so this change causes no pinning of its own.
  grid.append(document.getElementById('a')!);
  drag.done(grid);
  // `done` empties `positions` first, so this can only match once the tiles are pinned anew.
  await vi.waitFor(() => expect(drag.positions.map(({ id }) => id).join('')).toBe('bcdea'));
  expect(rects()).toEqual(before);
  drag.resetPositions(grid);
  expect(grid.style.position).toBe('');
});

it.each(['mouse', 'finger'] as const)(
  'keeps a tile under the %s while the move before is saved',
  async (how) => {
    drag.savePositions(grid);
    run(how, 'a', 4);
    drag.touchend();
    settle();
    const b = document.getElementById('b')!;
    if (how === 'mouse') drag.moveStart(b, 'b', ...place(0));
    else drag.touchstart(b, 'b', ...place(0));
    // b is held already, so this must leave the pins alone. The move then starts from b c d e a: b
    // meets d at index 2, which gives c d b e a.
    drag.done(grid);
    await new Promise((resolve) => setTimeout(resolve));
    if (how === 'mouse') drag.move(...place(2), grid);
    else drag.touchmove(new Event('touchmove'), ...place(2));
    expect(order()).toBe('cdbea');
  },
);

it('takes no tile before the others are pinned again', async () => {
  drag.savePositions(grid);
  run('mouse', 'a', 4);
  drag.touchend();
  drag.done(grid);
  // `positions` is empty until the timeout of `done`, so b is not found and no drag begins. The
  // later move has nothing to carry, and the tiles keep the order of the page.
  run('mouse', 'b');
  await vi.waitFor(() => expect(drag.positions).toHaveLength(5));
  drag.move(...place(2), grid);
  expect([drag.moveMode, order()]).toEqual([false, 'abcde']);
});

it.each(['mouse', 'finger'] as const)('is not confused by tiles under the %s that still glide', (how) => {
  drag.savePositions(grid);
  run(how, 'a', 4);
  // Nothing settles here: e is still drawn at place 4 though it belongs to place 3. With the
  // mouse, meeting it again would give b c d a e and bring e back under the pointer, so that order
  // is refused.
  for (let times = 0; times < 3; times++) {
    if (how === 'mouse') drag.move(...place(4));
    else drag.touchmove(new Event('touchmove'), ...place(4));
  }
  expect(order()).toBe('bcdea');
});

it('counts hidden tiles, but gives them no room', () => {
  document.getElementById('b')!.hidden = true;
  drag.savePositions(grid);
  // With b hidden, place 1 shows c, whose index is 2. So a lands behind b and c, and c gets the
  // first visible place.
  run('mouse', 'a', 1);
  expect(order()).toBe('bcade');
  settle();
  expect(document.elementFromPoint(...place(0))?.id).toBe('c');
});

it('leaves a tile alone that came after the places were taken', () => {
  drag.savePositions(grid);
  const late = document.createElement('div');
  late.id = 'late';
  grid.append(late);
  // All in one turn, before the observer can pin the new tile. It is not in `positions`, so the
  // drag never starts and the move changes nothing.
  run('mouse', 'late', 0);
  expect([drag.moveMode, drag.changed, late.style.top]).toEqual([false, false, '']);
});
