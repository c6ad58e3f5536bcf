/*
 * Holds the shapes of the voltage readings and the pure steps from a filter to a chart.
 * voltageQuery writes the request, voltagePanels splits the answer by purpose, and voltageData and
 * voltageOptions turn one panel into what Chart.js draws. Nothing is kept between calls, and the
 * given channels are not changed. Points marked as held join the last two: voltageData adds them,
 * and voltageOptions keeps them out of the tooltip.
 */
import type { ChartData, ChartOptions, TooltipItem } from 'chart.js';
import { cssVar, textScale } from '../../../core/helpers/css-vars';
import { faded } from '../../chart/theme-watch';

/** What the readings are asked for with. */
export interface VoltageQuery {
  live: boolean;
  /** The first and the last day, "yyyy-MM-dd". */
  startDate: string;
  endDate: string;
  /**
   * null is sent as an empty list.
   */
  devices: string[] | null;
  group: string;
}

export interface VoltagePoint {
  /** Milliseconds, and volts. */
  x: number;
  y: number;
  /** client: the last reading, drawn on to the end of the window. */
  held?: boolean;
}

export interface VoltageChannel {
  id: number | string;
  title: string;
  purpose?: string;
  points: VoltagePoint[];
  /**
   * The newest reading as the hub reports it, apart from the points; the panel shows it in live
   * mode.
   */
  last?: VoltagePoint | null;
}

export interface VoltageResponse {
  /**
   * Both ends of the window in milliseconds; they also fix the ends of the time axis.
   */
  start: number;
  end: number;
  series: VoltageChannel[];
}

/** In the order of the tabs; a purpose that is none of them counts as the last one. */
export const VOLTAGE_PURPOSES = [
  'voltage_mains',
  'voltage_low',
  'voltage_battery',
  'voltage_unknown',
] as const;
export type VoltagePurpose = (typeof VOLTAGE_PURPOSES)[number];

export interface VoltagePanel {
  purpose: VoltagePurpose;
  channels: VoltageChannel[];
}

const DAY = 86_400_000;

export function voltageQuery({ live, startDate, endDate, devices, group }: VoltageQuery): string {
  // The live form carries no dates, devices or group, so whatever the filter holds for them has no
  // effect.
  const query: Record<string, string> = live
    ? { live: 'true' }
    : { start_date: startDate, end_date: endDate, devices: (devices ?? []).join(','), group };
  return new URLSearchParams(query).toString();
}

export function voltagePanels(series: readonly VoltageChannel[]): VoltagePanel[] {
  // A missing purpose and an unfamiliar one both count as unknown, so no channel is lost.
  const purposeOf = ({ purpose }: VoltageChannel): VoltagePurpose =>
    VOLTAGE_PURPOSES.find((known) => known === purpose) ?? 'voltage_unknown';
  // Going through the purposes and not the channels gives the fixed tab order; inside a panel the
  // channels keep the order of the answer. Purposes without channels get no panel.
  return VOLTAGE_PURPOSES.map((purpose) => ({
    purpose,
    channels: series.filter((channel) => purposeOf(channel) === purpose),
  })).filter(({ channels }) => channels.length);
}

/** How moments are written below the chart: the shorter the window, the closer. */
export function timeFormat({ start, end }: VoltageResponse, group: string): Intl.DateTimeFormat {
  const time = { hour: '2-digit', minute: '2-digit' } as const;
  const day = { month: 'short', day: 'numeric' } as const;
  return new Intl.DateTimeFormat(
    undefined,
    end - start <= DAY ? time : group === 'days' ? day : { ...day, ...time },
  );
}

/**
 * For the tooltip, which names one reading and so goes down to the second.
 */
const MOMENT = new Intl.DateTimeFormat(undefined, {
  ...{ month: 'short', day: 'numeric' },
  ...{ hour: '2-digit', minute: '2-digit', second: '2-digit' },
});

export interface ShownChannel extends VoltageChannel {
  color: string;
  hidden: boolean;
}

/** A reading holds until the next one: the line goes on to the end of the window. */
function heldPoints({ points }: VoltageChannel, end: number): VoltagePoint[] {
  const last = points.at(-1);
  // If the last reading is at 1000 and the window ends at 5000, a point with the same volts is
  // added at 5000. Without points, or with a last one at or past the end, the list is returned as
  // it is.
  return last && last.x < end ? [...points, { x: end, y: last.y, held: true }] : points;
}

export function voltageData(channels: readonly ShownChannel[], live: boolean, end: number): ChartData {
  // Live lines are stepped: the old value runs level up to the next reading and then jumps. In a
  // period, a single point makes no line, so it gets a visible dot of radius 2; elsewhere points
  // are not drawn.
  const datasets = channels.map((channel) => ({
    label: channel.title,
    data: live ? heldPoints(channel, end) : channel.points,
    hidden: channel.hidden,
    borderColor: channel.color,
    backgroundColor: channel.color,
    borderWidth: 2,
    stepped: live && ('before' as const),
    pointRadius: !live && channel.points.length === 1 ? 2 : 0,
    pointHitRadius: 6,
    spanGaps: false,
  }));
  return { datasets } as ChartData;
}

export function voltageOptions(
  response: VoltageResponse,
  group: string,
  reading: (volts: number) => string,
): ChartOptions {
  const format = timeFormat(response, group);
  const color = cssVar('--primary-shaded-color');
  const grid = { color: faded(cssVar('--primary-color'), 0.08) };
  // raw is the point object itself, as it was put into the data, so the mark is still on it.
  const isHeld = ({ raw }: TooltipItem<'line'>) => Boolean((raw as VoltagePoint).held);
  return {
    responsive: true,
    maintainAspectRatio: false,
    animation: false,
    parsing: false,
    scales: {
      x: {
        type: 'linear',
        min: response.start,
        max: response.end,
        grid: { display: false },
        border: { display: false },
        ticks: { color, maxTicksLimit: 6, maxRotation: 0, callback: (value) => format.format(Number(value)) },
      },
      y: {
        grid,
        border: { display: false },
        // A fixed width, scaled with the text, keeps the plot from shifting sideways when the
        // labels grow from one refresh to the next.
        afterFit: (axis) => (axis.width = 66 * textScale()),
        ticks: { color, callback: (value) => reading(Number(value)) },
      },
    },
    plugins: {
      legend: { display: false },
      tooltip: {
        backgroundColor: cssVar('--tooltip-background'),
        titleColor: cssVar('--player-on-accent'),
        bodyColor: cssVar('--player-on-accent'),
        // The drawn-on end is no reading, so pointing at it must not show a time at which nothing
        // was measured.
        filter: (item) => !isHeld(item as TooltipItem<'line'>),
        callbacks: {
          // The list is empty when the filter has removed the held points, so the first item
          // cannot be taken for granted.
          title: (items) => (items.length ? MOMENT.format(items[0].parsed.x ?? 0) : ''),
          label: ({ dataset, parsed }) => `${dataset.label} · ${reading(parsed.y ?? 0)}`,
        },
      },
    },
  };
}
