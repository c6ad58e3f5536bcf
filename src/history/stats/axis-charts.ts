import type { ChartData, ChartDataset, ChartOptions } from 'chart.js';
import { cssVar } from '../../core/helpers/css-vars';
import { faded } from '../chart/theme-watch';
import type { TooltipContext } from './chart-tooltip';
import { hasSlice, type StatsPoint, type StatsSeries, type StatsView } from './stats-records';

type Colors = (index: number) => string;
type SeriesSet = ChartDataset<'line', (number | null)[]> & { deviceId: string; deviceName: string };

const edge = () => ({ borderColor: cssVar('--chart-series-border'), borderWidth: 1, hoverOffset: 4 });

/** One bar for each entry, or for each part of a meter that counts several things. */
export function barData(
  points: readonly StatsPoint[],
  view: StatsView,
  label: string,
  colorAt: Colors,
): ChartData<'bar'> {
  const otherwise = cssVar('--primary-icon-color');
  const bars = points
    .filter(hasSlice)
    .flatMap((point) =>
      view === 'counter' && (point.items?.length ?? 0) > 1
        ? point.items!.map(({ value }, index) => ({ title: point.title, value, color: colorAt(index) }))
        : [{ title: point.title, value: point.value, color: point.color || otherwise }],
    );
  const dataset = {
    label,
    data: bars.map(({ value }) => Number(value) || 0),
    backgroundColor: bars.map(({ color }) => color),
    ...edge(),
  };
  return { labels: bars.map(({ title }) => title), datasets: [dataset] };
}

/** So many points are a line of their own, and too many to be moved one by one. */
export const isLong = ({ values }: Pick<StatsSeries, 'values'>): boolean => values.length > 200;

/** Where times stand that come one after the other: by hours, each day has the same texts. */
function placeFinder(times: readonly string[]): (time: string) => number | undefined {
  const places = new Map<string, number[]>();
  times.forEach((time, index) => {
    const known = places.get(time);
    if (known) known.push(index);
    else places.set(time, [index]);
  });
  let from = 0;
  return (time) => {
    const place = places.get(time)?.find((index) => index >= from);
    if (place !== undefined) from = place + 1;
    return place;
  };
}

/**
 * The times of all devices in one order. They are the hub's texts: a time that only one device has goes where its
 * neighbours stand.
 */
function mergeTimes(known: readonly string[], times: readonly string[]): string[] {
  const placeOf = placeFinder(known);
  const merged: string[] = [];
  let own: string[] = [];
  let from = 0;
  for (const time of times) {
    const place = placeOf(time);
    own.push(time);
    if (place === undefined) continue;
    merged.push(...known.slice(from, place), ...own);
    own = [];
    from = place + 1;
  }
  return [...merged, ...known.slice(from), ...own];
}

function valuesAt(labels: readonly string[], { times, values }: StatsSeries): (number | null)[] {
  const placeOf = placeFinder(labels);
  const data = Array<number | null>(labels.length).fill(null);
  times.forEach((time, index) => (data[placeOf(time)!] = values[index] ?? null));
  return data;
}

/** One line for each device, on the times of all of them. */
export function lineData(series: readonly (StatsSeries & { color: string })[]): ChartData<'line'> {
  const labels = series.reduce<string[]>((known, { times }) => mergeTimes(known, times), []);
  const datasets = series.map((each): SeriesSet => {
    const { ident, title, deviceName, values, color } = each;
    return {
      label: title,
      deviceId: ident,
      deviceName: deviceName ?? '',
      data: valuesAt(labels, each),
      // Only the hub's own holes are holes; the times of other devices are none.
      spanGaps: !values.includes(null),
      backgroundColor: color,
      pointBackgroundColor: color,
      pointHoverBackgroundColor: color,
      pointBorderWidth: 0,
      pointRadius: isLong({ values }) ? 0 : 3.5,
      pointHoverRadius: 6,
      pointHitRadius: 8,
      ...edge(),
      ...(isLong({ values }) && { borderColor: color }),
    };
  });
  return { labels, datasets: datasets as ChartDataset<'line'>[] };
}

export function axisOptions(external: (context: TooltipContext) => void, isStill = false): ChartOptions {
  const grid = { color: faded(cssVar('--primary-color'), 0.08) };
  // Measured by some of them: there may be thousands.
  const ticks = {
    color: cssVar('--primary-shaded-color'),
    maxRotation: 0,
    autoSkipPadding: 16,
    sampleSize: 30,
  };
  return {
    responsive: true,
    maintainAspectRatio: false,
    ...(isStill && { animation: false }),
    plugins: {
      legend: { display: false },
      tooltip: { enabled: false, position: 'nearest', external: external as never },
    },
    scales: {
      x: { grid: { display: false }, border: { display: false }, ticks },
      y: { beginAtZero: true, grid, border: { display: false }, ticks },
    },
  };
}
