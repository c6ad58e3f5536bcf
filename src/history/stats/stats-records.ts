import type { PeriodRange } from '../../core/helpers/period';

/** One part of an amount: a category, a period, or what it is made of. */
export interface StatsPoint {
  id: number;
  title: string;
  value?: number | null;
  cost?: number | null;
  /** How many days the value covers. */
  days?: number;
  items?: StatsPoint[];
  color?: string;
  icon?: string;
}

/** The history of one device. */
export interface StatsSeries {
  ident: string;
  title: string;
  deviceName?: string;
  times: string[];
  values: (number | null)[];
}

/** These stand in the legend only: they have no slice, no bar and no parts to look at. */
export const NO_SLICE = [-2, -100];
/** Of these two, one keeps the colour that the hub gave it, the other has no value. */
export const OWN_COLOR = -2;
export const NO_VALUE = -100;

export const hasSlice = ({ id }: { id: unknown }): boolean => !NO_SLICE.includes(id as number);

export interface Measure {
  id: string;
  title: string;
}

type Field = 'type' | 'date' | 'group' | 'device';

interface ViewRules {
  chart: 'doughnut' | 'bar' | 'line' | 'voltage';
  /** Of the hub's statistics calls. */
  version?: 3 | 4;
  measure?: string;
  fields: Field[];
  /** The charts that a device must have to be chosen here. */
  graphKind?: number;
  types?: string[];
}

const CATEGORIES = ['rooms', 'types'];
const PERIODS = ['day', 'week', 'month'];
const OF_DEVICES: Field[] = ['date', 'group', 'device'];

/** What the page can show, in the order of its filter. */
export const STATS_VIEWS = {
  electricity: {
    chart: 'doughnut',
    version: 4,
    measure: 'electricity',
    fields: ['type', 'date'],
    types: CATEGORIES,
  },
  electricity_columns: {
    chart: 'bar',
    version: 4,
    measure: 'electricity',
    fields: ['type', 'date'],
    types: PERIODS,
  },
  electricity_load: { chart: 'doughnut', version: 4, measure: 'power_load', fields: [] },
  voltage_live: { chart: 'voltage', fields: [] },
  temperature: { chart: 'line', version: 3, measure: 'temperature', fields: OF_DEVICES, graphKind: 1 },
  humidity: { chart: 'line', version: 3, measure: 'humidity', fields: OF_DEVICES, graphKind: 2 },
  co2: { chart: 'line', version: 3, measure: 'co2', fields: OF_DEVICES, graphKind: 3 },
  voltage: { chart: 'voltage', fields: OF_DEVICES, graphKind: 21 },
  connected: { chart: 'line', version: 3, measure: 'connected', fields: OF_DEVICES, graphKind: 45 },
  counter: {
    chart: 'bar',
    version: 4,
    measure: 'water_usage',
    fields: ['type', 'date', 'device'],
    graphKind: 34,
    types: PERIODS,
  },
} satisfies Record<string, ViewRules>;

export type StatsView = keyof typeof STATS_VIEWS;

export const viewRules = (view: StatsView): ViewRules => STATS_VIEWS[view];

export const isStatsView = (view: unknown): view is StatsView =>
  typeof view === 'string' && Object.hasOwn(STATS_VIEWS, view);

export interface StatsFilter {
  view: StatsView;
  date: PeriodRange;
  type: string;
  group: string;
  /** Idents; nothing at all until somebody has chosen. */
  device: string[] | null;
}

/** 0 what was used, 1 what it cost, 2 how it differs from the average. */
export type StatsMode = 0 | 1 | 2;

export interface LegendRow {
  id: number | string;
  title: string;
  value?: unknown;
  cost?: number | null;
  color?: string;
  icon?: string;
  disabled?: boolean;
  current_value?: string;
  /** Of the expected use, and against the daily average before; in percent. */
  percent?: number;
  percent1?: number;
}
