import type { DashboardItem } from '../../core/records/dashboards';

export const MOVE = 1;
export const RESIZE = 2;

export interface Cells {
  columns: number;
  rows: number;
}

export type Point = Pick<DOMPoint, 'x' | 'y'>;
export type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

interface Place {
  colStart: number;
  colEnd: number;
  rowStart: number;
  rowEnd: number;
}

/** What a list is taken for that does not say how many tracks it has. */
const MANY = 24;

/** The parts of a track list; what stands in parentheses or brackets stays whole. */
function split(list: string): string[] {
  const parts: string[] = [];
  let depth = 0;
  let part = '';
  for (const char of `${list} `) {
    if ('([{'.includes(char)) depth++;
    if (')]}'.includes(char)) depth--;
    if (depth > 0 || char.trim()) part += char;
    else if (part) {
      parts.push(part);
      part = '';
    }
  }
  return parts;
}

/** How many tracks "repeat(12, 1fr)" or "100px 1fr" has. */
export function countTracks(list: string | undefined): number {
  if (!list || list === 'none') return MANY;
  let count = 0;
  for (const part of split(list)) {
    if (part.startsWith('[')) continue;
    const [, times, tracks] = /^repeat\(\s*([^,]*?)\s*,(.*)\)$/s.exec(part) ?? [];
    if (times && !/^\d+$/.test(times)) return MANY;
    count += times ? Number(times) * countTracks(tracks) : 1;
  }
  return count;
}

/** One step along one axis: what to add to the start line and to the end line. */
type Step = [start: number, end: number];

const STAY: Step = [0, 0];

function stepAlong(
  mode: number,
  pointer: number,
  edge: number,
  size: number,
  [start, end]: [start: number, end: number],
  tracks: number,
): Step {
  if (mode === MOVE) {
    if (pointer < edge && start > 1) return [-1, -1];
    return pointer > edge + size && end <= tracks ? [1, 1] : STAY;
  }
  const span = Math.max(1, end - start);
  const cell = size / span;
  if (span > 1 && pointer < edge + (span - 1) * cell) return [0, -1];
  return end <= tracks && pointer > edge + (span + 1) * cell ? [0, 1] : STAY;
}

/** Moves or resizes the item by at most one cell each way, towards the pointer; true when that changed its lines. */
export function dragStep(
  item: DashboardItem,
  mode: number,
  pointer: Point,
  box: Box,
  { columns, rows }: Cells,
): boolean {
  const place = item as unknown as Place;
  const [colStart, colEnd, rowStart, rowEnd] = [
    place.colStart,
    place.colEnd,
    place.rowStart,
    place.rowEnd,
    // Where the grid itself decides, or counts from its end, there is nothing to move.
  ].map((line) => (line > 0 ? Number(line) : NaN));
  const [left, right] = stepAlong(mode, pointer.x, box.left, box.width, [colStart, colEnd], columns);
  const [top, bottom] = stepAlong(mode, pointer.y, box.top, box.height, [rowStart, rowEnd], rows);
  if (right) Object.assign(place, { colStart: colStart + left, colEnd: colEnd + right });
  if (bottom) Object.assign(place, { rowStart: rowStart + top, rowEnd: rowEnd + bottom });
  return Boolean(right || bottom);
}
