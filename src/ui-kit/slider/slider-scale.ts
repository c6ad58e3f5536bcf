/** Halves go up, also below zero. */
const nearest = (value: number): number => Math.floor(value + 0.5);

/** Without the tail that sums of fractions leave behind. */
const tidy = (value: number): number => Math.round(value * 1e10) / 1e10;

/** The value at a part of the way from `min` to `max`: on the grid of `step`, and within the range. */
export function snap(part: number, min: number, max: number, step?: number | null): number {
  const raw = min + (max - min) * part;
  const value = step ? tidy(min + nearest((raw - min) / step) * step) : nearest(raw);
  return Math.min(max, Math.max(min, value));
}

/** Where a key leads from a value; null for keys that mean nothing here. */
export function keyTarget(
  key: string,
  value: unknown,
  min: number,
  max: number,
  step?: number | null,
): number | null {
  const size = step || 1;
  const far = Math.max(size, nearest((max - min) / 10 / size) * size);
  const moves: Record<string, number> = {
    ArrowRight: size,
    ArrowUp: size,
    ArrowLeft: -size,
    ArrowDown: -size,
    PageUp: far,
    PageDown: -far,
    Home: -Infinity,
    End: Infinity,
  };
  if (!Object.hasOwn(moves, key)) return null;
  const from = Number.isFinite(Number(value)) ? Number(value) : min;
  return tidy(Math.min(max, Math.max(min, from + moves[key])));
}

export interface LegendMark {
  value: number;
  /** Every tick has its number as long as they have room beside each other. */
  named: boolean;
}

const MOST_MARKS = 1000;
const MOST_NUMBERS = 16;

export function legendMarks(min: number, max: number, step?: number | null): LegendMark[] {
  const size = step && step > 0 ? step : 1;
  const last = Math.floor(tidy((max - min) / size));
  // More than that is no scale any more; the hub's numbers are not always sensible.
  if (!(last >= 0 && last < MOST_MARKS)) return [];
  const every = [1, 2, 5, 10, 20, 50, 100].find((count) => last / count < MOST_NUMBERS)!;
  return Array.from({ length: last + 1 }, (_, index) => ({
    value: tidy(min + index * size),
    named: index % every === 0,
  }));
}
