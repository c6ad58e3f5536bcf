/** The live state that the hub's events feed. */

export interface LiveDevice {
  ident: string;
  status?: Record<string, unknown>;
  [field: string]: unknown;
}

export interface SummaryValue {
  title?: string;
  value?: unknown;
  measure?: string;
  toolbar?: boolean;
  [field: string]: unknown;
}

export interface SummaryItem {
  id: number | string;
  index?: number;
  ident?: string;
  title?: string;
  model?: string;
  valueOn?: unknown;
  value?: unknown;
  values?: SummaryValue[];
  /** client: the last summary carried this item. */
  changed?: boolean;
  /** client: weather that has a live device. */
  visible?: boolean;
  [field: string]: unknown;
}

export interface Summary {
  info?: SummaryItem[];
  devices?: SummaryItem[];
  weather?: SummaryItem[];
}

export interface RoomSensorValue {
  kind: string;
  value: unknown;
  status?: unknown;
  /** Milliseconds since 1970. */
  updated_at?: number;
}

export interface RoomSensorMeasure {
  title?: string;
  measure?: string;
  index?: number;
}

export interface RoomSensors {
  measures: Record<string, RoomSensorMeasure>;
  items: { id: number; values: RoomSensorValue[] }[];
  /** Replace what is stored as a whole. */
  force?: boolean;
}

/** device id → function id → period → key → value */
export type StatsData = Record<string, Record<string, Record<string, Record<string, unknown>>>>;

export interface StatsUpdate {
  data: StatsData;
}

export interface HubLogLine {
  id: number;
  message: string;
  error?: boolean;
}

export interface LiveData {
  device: LiveDevice[];
  stats: StatsData;
  logs: HubLogLine[];
  room_sensors: RoomSensors | null;
  summary: Summary | null;
  /** The hub's own, where one has been heard: see `hubNow`. */
  clock?: { readonly ahead: number };
}

/** One event of the refresh stream; null stands for "everything". */
export interface RefreshItem {
  item: LiveDevice;
  /** The place in the device list; none for a new device. */
  index?: number;
}

export interface SunTimes {
  sunrise: number;
  sunset: number;
  date: number;
}

export interface StatsPeriodEntry {
  id?: number;
  kind?: number;
  ident?: string;
  period?: number;
  start?: Date | string | null;
  finish?: Date | string | null;
}

export type StatsSubscription = { id: number; periods: StatsPeriodEntry[] }[];
