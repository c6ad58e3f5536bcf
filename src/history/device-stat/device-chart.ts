/*
 * Turns a device's series into the data and options of a Chart.js bar or line chart. `chartType`
 * picks the type, which the data and the options must share. The two treat colours differently:
 * the data call a palette function at drawing time, while the options hold the colours they were
 * given and must be built again when the theme changes.
 */
import type { ChartData, ChartOptions, ScriptableContext } from 'chart.js';
import { cssVar, textScale } from '../../core/helpers/css-vars';
import { faded } from '../chart/theme-watch';
import type { DeviceStatSeries } from './device-figures';

export interface Palette {
  accent: string;
  muted: string;
  text: string;
  surface: string;
}

export const readPalette = (element: Element): Palette => ({
  accent: cssVar('--primary-icon-color', element),
  muted: cssVar('--primary-shaded-color', element),
  text: cssVar('--primary-color', element),
  surface: cssVar('--secondary-background', element),
});

/** Amounts are bars, levels are lines. */
export const chartType = (kind: number | undefined): 'bar' | 'line' =>
  kind !== undefined && [10, 25, 34].includes(kind) ? 'bar' : 'line';

/** The colours are asked for whenever something is drawn: they follow the theme. */
export function deviceChartData(
  { times, values }: DeviceStatSeries,
  label: string,
  type: 'bar' | 'line',
  palette: () => Palette,
): ChartData {
  // Opacities of the accent at the top of the fill, at its bottom, and before the layout is known.
  // Lines fade out entirely, from 0.16 to 0.
  const [top, bottom, before] = type === 'bar' ? [0.85, 0.4, 0.7] : [0.16, 0, 0.06];
  const fill = ({ chart: { ctx, chartArea } }: ScriptableContext<'bar' | 'line'>) => {
    const { accent } = palette();
    // Chart.js may ask for the fill before its first layout, when there is no area to span a
    // gradient over; a flat colour serves until then.
    if (!chartArea) return faded(accent, before);
    // The gradient spans the whole chart area, not each bar, so a low bar shows only the paler
    // end.
    const gradient = ctx.createLinearGradient(0, chartArea.top, 0, chartArea.bottom);
    gradient.addColorStop(0, faded(accent, top));
    gradient.addColorStop(1, faded(accent, bottom));
    return gradient;
  };
  // One dataset serves both types: the bar settings mean nothing to a line, nor tension and points
  // to a bar.
  const dataset = {
    label,
    data: [...(values ?? [])],
    backgroundColor: fill,
    borderColor: () => palette().accent,
    borderWidth: type === 'bar' ? 0 : 2,
    borderRadius: 5,
    borderSkipped: false,
    maxBarThickness: 28,
    categoryPercentage: 0.8,
    barPercentage: 0.8,
    tension: 0.25,
    fill: type === 'line' && 'origin',
    pointRadius: 0,
    pointHitRadius: 16,
    pointHoverRadius: 4,
    pointHoverBackgroundColor: () => palette().accent,
    pointHoverBorderColor: () => palette().surface,
    pointHoverBorderWidth: 2,
  };
  // Chart.js hooks into the data arrays it gets, so it is given copies and the series stays
  // untouched. The cast is needed because values may be text, which the linear scale turns into
  // numbers; null leaves a gap.
  return { labels: [...(times ?? [])], datasets: [dataset] } as unknown as ChartData;
}

interface Reading {
  /**
   * For "bar" the x scale leaves room at both ends, so the outer bars are not cut.
   */
  type: 'bar' | 'line';
  measure: string;
  /**
   * When true, the y axis labels go through `text` as well; otherwise Chart.js formats them
   * itself.
   */
  isBytes: boolean;
  text(value: unknown): string;
}

export function getChartOptions({ muted, text, surface }: Palette, reading: Reading): ChartOptions {
  const font = { size: 10 * textScale() };
  return {
    responsive: true,
    maintainAspectRatio: false,
    interaction: { mode: 'index', intersect: false },
    layout: { padding: { top: 10, right: 4 } },
    plugins: {
      legend: { display: false },
      tooltip: {
        backgroundColor: surface,
        titleColor: text,
        bodyColor: text,
        borderColor: faded(text, 0.12),
        borderWidth: 1,
        cornerRadius: 10,
        padding: 12,
        displayColors: false,
        callbacks: {
          // With label "Heat", text "1.5" and measure "kWh" this reads "Heat: 1.5 kWh". An empty
          // measure would leave a space at the end, hence the trim.
          label: ({ dataset: { label }, parsed }) =>
            `${label ? `${label}: ` : ''}${reading.text(parsed.y)} ${reading.measure}`.trimEnd(),
        },
      },
    },
    scales: {
      x: {
        offset: reading.type === 'bar',
        border: { display: false },
        grid: { display: false },
        ticks: { color: muted, maxTicksLimit: 5, maxRotation: 0, font },
      },
      y: {
        beginAtZero: true,
        border: { display: false, dash: [3, 5] },
        grid: { color: faded(text, 0.06), drawTicks: false },
        ticks: {
          ...{ color: muted, maxTicksLimit: 4, padding: 8, font },
          ...(reading.isBytes && { callback: (value: unknown) => reading.text(value) }),
        },
      },
    },
  };
}
