/*
 * Works out the words for the middle of a doughnut and paints them on the canvas. `holeText` turns
 * points into four finished strings without touching a chart, and `drawHole` fits them to the
 * radius it is given, breaking the title with `wrapTitle`. An empty unit or share is left out of
 * the drawing.
 */
import type { Chart } from 'chart.js';
import type { LocalizationDictionary } from '../../assets/texts';
import { cssVar, textScale } from '../../core/helpers/css-vars';
import type { Units } from './stats-figures';
import type { StatsMode, StatsPoint } from './stats-records';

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
  // Null has to go before the conversion, since `Number(null)` is 0: entries without a value would
  // then show a zero and not the dash.
  const counted = (focus ? [focus.point] : shown)
    .map((point) => (isCost ? point.cost : point.value))
    .filter((value) => value !== null && value !== undefined && Number.isFinite(Number(value)));
  const number = new Intl.NumberFormat(language || 'ru', { maximumFractionDigits: isCost ? 2 : 1 });
  // Shares go by the size of the values, in cost mode too. Values of 30 and -10 make a total of
  // 40, so shares of 75% and 25%, while the figure adds them up to 20.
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

/** At most two lines of the hole's width. */
export function wrapTitle(title: string, fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  for (const word of title.split(' ')) {
    const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
    // The first word gets a line even if it is too wide; `drawHole` squeezes it through the width
    // limit of `fillText`.
    if (lines.length && fits(longer)) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines.length > 2 ? [lines[0], `${lines[1]}…`] : lines;
}

/** Title, figure, unit and share, one below the other around the middle. */
export function drawHole(
  chart: Chart,
  { title, figure, unit, share }: HoleText,
  hole: { x: number; y: number; radius: number },
) {
  const { ctx, canvas } = chart;
  const { fontFamily, color } = getComputedStyle(canvas);
  // Less than the diameter, because lines above and below the middle have less room in a circle.
  const width = 1.65 * hole.radius;
  // The limit of 16 applies before the text scale, the least size of 11 after it. At scale 1, a
  // radius of 100 gives 11 and one of 140 gives 14.
  const size = Math.max(11, Math.min(16, 0.1 * hole.radius) * textScale());
  const step = size + 5;
  const small = `400 ${size}px ${fontFamily}`;
  const large = (pixels: number) => `500 ${pixels}px ${fontFamily}`;
  ctx.save();
  Object.assign(ctx, { textAlign: 'center', textBaseline: 'middle', font: small });
  const lines = wrapTitle(title, (line) => ctx.measureText(line).width <= width);
  let figureSize = Math.min(48, Math.max(16, 0.3 * hole.radius));
  // The font is set anew before each measurement, as `measureText` goes by the current one. The
  // figure loses a pixel at a time until it fits or is down to about 11.
  for (
    ctx.font = large(figureSize);
    figureSize > 11 && ctx.measureText(figure).width > width;
    ctx.font = large(figureSize)
  )
    figureSize--;

  const height = lines.length * step + figureSize + step * (share ? 2 : 1) + 16;
  let y = hole.y - height / 2 + step / 2;
  ctx.font = small;
  ctx.fillStyle = cssVar('--primary-shaded-color', canvas) || color;
  for (const line of lines) {
    ctx.fillText(line, hole.x, y, width);
    y += step;
  }
  y += figureSize / 2 + 4;
  // The figure's place is kept for later: unit and share are drawn first, while the small font and
  // the shaded colour are still set.
  const middle = y;
  y += figureSize / 2 + step / 2 + 8;
  if (unit) ctx.fillText(unit, hole.x, y, width);
  if (share) ctx.fillText(share, hole.x, y + step, width);
  ctx.font = large(figureSize);
  ctx.fillStyle = color;
  ctx.fillText(figure, hole.x, middle);
  ctx.restore();
}
