import type { LocalizationDictionary } from '../../assets/texts';
import { hasSlice, type StatsMode, type StatsPoint } from './stats-records';
import type { Units } from './stats-figures';

/** What the pointer is on: a slice, or one of its parts in the inner ring. */
export interface Focus {
  point: StatsPoint;
  /** The slice that the part belongs to. */
  parent?: StatsPoint;
}

export interface HoleText {
  title: string;
  figure: string;
  unit: string;
  share: string;
}

interface HoleSources {
  focus: Focus | null;
  /** Those whose slices are visible. */
  shown: readonly StatsPoint[];
  mode: StatsMode;
  units: Units;
  language: string;
  texts: LocalizationDictionary['stats'];
  isLoad: boolean;
}

/** What the hole of the doughnut says; also for those who do not see it. */
export function holeText({ focus, shown, mode, units, language, texts, isLoad }: HoleSources): HoleText {
  const isCost = mode === 1;
  const counted = (focus ? [focus.point] : shown)
    .map((point) => (isCost ? point.cost : point.value))
    .filter((value) => value !== null && value !== undefined && Number.isFinite(Number(value)));
  const number = new Intl.NumberFormat(language || 'ru', { maximumFractionDigits: isCost ? 2 : 1 });
  const total = shown.reduce((sum, { value }) => sum + Math.abs(Number(value) || 0), 0);
  const base = focus?.parent ? Math.abs(Number(focus.parent.value)) : total;
  const part = focus && base ? (Math.abs(Number(focus.point.value)) / base) * 100 : null;
  const partText = focus?.parent ? texts.doughnut_parent_share : texts.doughnut_share;
  return {
    title: focus?.point.title ?? (isLoad ? texts.doughnut_load : texts.doughnut_total),
    figure: counted.length
      ? number.format(counted.reduce<number>((sum, value) => sum + Number(value), 0))
      : '—',
    unit: (isCost ? units.cost : units.measure) ?? '',
    share: part === null ? '' : `${number.format(part)}% ${partText}`,
  };
}

/** The parts that the inner ring can show. */
export const ringItems = (point: StatsPoint | null): StatsPoint[] =>
  (point?.items ?? []).filter(
    (item) => hasSlice(item) && Number.isFinite(Number(item.value)) && Number(item.value),
  );

/** Shades of a slice's colour, from darker to lighter. */
export function shades(color: string, count: number): string[] {
  const parts = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return Array.from({ length: count }, (_, index) => {
    const shift = count > 1 ? -0.35 + (index / (count - 1)) * 0.6 : 0;
    const shaded = parts.map((part) =>
      Math.round(shift < 0 ? part * (1 + shift) : part + (255 - part) * shift),
    );
    return `rgb(${shaded.join(',')})`;
  });
}

/** At most two lines of the hole's width. */
export function wrapTitle(title: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  for (const word of title.split(' ')) {
    const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
    if (lines.length && fits(longer)) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines.length > 2 ? [lines[0], `${lines[1]}…`] : lines;
}
