import { copyFields } from '../helpers/copy-fields';
import type { DashboardDefinition, DashboardItem } from '../records/dashboards';
import type { DeviceHeaderItem, Room, RoomDevice } from '../records/home';

/** A dashboard as a device declares it. Fields that nobody here knows are the dashboard page's. */
export interface DashboardSource {
  key?: string;
  title?: string;
  options?: string;
  items: Record<string, unknown>[];
  layouts?: unknown;
  header_items?: DeviceHeaderItem[];
  header_value?: unknown;
  [field: string]: unknown;
}

/** The dashboards that a tile declares: one of its own, and a list of more. */
export function dashboardSources(tile: RoomDevice): DashboardSource[] {
  const more = Array.isArray(tile.dashboards) ? tile.dashboards : [];
  return [tile.dashboard, ...more].filter(
    (source): source is DashboardSource =>
      source !== null && typeof source === 'object' && Array.isArray((source as DashboardSource).items),
  );
}

export const dashboardIdent = (tile: RoomDevice, source: DashboardSource): string =>
  source.key ? `${tile.ident}::dashboard:${source.key}` : tile.ident;

/** Options are words: a bare one switches something on, NAME=VALUE gives it a value. */
function readOptions(
  text: unknown,
  flags: Record<string, [string, unknown]>,
  values: Record<string, [string, ((value: string) => unknown)?]>,
): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  if (typeof text !== 'string') return fields;
  for (const word of text.split(' ')) {
    const [name, value] = word.split('=');
    if (value === undefined && Object.hasOwn(flags, name)) {
      const [field, on] = flags[name];
      fields[field] = on;
    } else if (value !== undefined && Object.hasOwn(values, name)) {
      const [field, read] = values[name];
      fields[field] = read ? read(value) : value;
    }
  }
  return fields;
}

const spaced = (value: string) => value.replaceAll('&nbsp;', ' ');
const text = (field: string): [string, (value: string) => unknown] => [field, spaced];

const DASHBOARD_VALUES = {
  icon: ['icon'],
  'min-width': ['minWidth'],
  'max-width': ['maxWidth'],
  'min-height': ['minHeight'],
  autoselect: ['autoSelect', (value: string) => value !== 'false'],
  background: ['background'],
} satisfies Record<string, [string, ((value: string) => unknown)?]>;

const ITEM_FLAGS: Record<string, [string, unknown]> = {
  autoplay: ['autoplay', true],
  autoplay2: ['autoplay2', true],
  beepsound: ['beepsound', true],
  noheader: ['header', false],
  wrap: ['wrap', true],
  notitle: ['showtitle', false],
  expandable: ['expandable', true],
  single: ['single', true],
  'scroll-x': ['scrollX', true],
  'can-play': ['canPlay', true],
};

const ITEM_VALUES: Record<string, [string, (value: string) => unknown]> = {
  snapshot: ['previewInterval', (value) => parseInt(value, 10)],
  capabilities: text('capabilities'),
  titlepos: text('titlepos'),
  icon: text('icon'),
  left_icon: text('leftIcon'),
  status_icons: text('statusIcons'),
  status_icons_pos: text('statusIconsPos'),
  background: text('background'),
  stream: text('stream'),
  stream1: text('stream1'),
  stream2: text('stream2'),
  stream3: text('stream3'),
  control: text('control'),
  width: text('width'),
  height: text('height'),
  align: text('align'),
  margin: text('margin'),
  variant: text('variant'),
};

const ITEM_DEFAULTS = {
  animation: '',
  autoplay: false,
  autoplay2: false,
  header: true,
  wrap: false,
  showtitle: true,
  previewInterval: 15_000,
  capabilities: null,
  titlepos: null,
  expandable: false,
  icon: null,
  leftIcon: null,
  statusIcons: null,
  statusIconsPos: 'bottom-right',
  background: null,
  stream: null,
  stream1: null,
  stream2: null,
  stream3: null,
  control: null,
  single: false,
  scrollX: false,
  canPlay: false,
  width: '',
  height: '',
  align: '',
  margin: '',
  variant: '',
};

/** Completes the hub's record of a widget in place. */
function completeItem(source: Record<string, unknown>, findZone: (id: number) => Room | null): DashboardItem {
  const item = source as DashboardItem;
  item.ident = ([source['ident']] as (string | string[] | undefined)[])
    .flat()
    .filter((ident) => ident !== undefined);
  item.zone = findZone(item.zone_id ?? NaN);
  item.selected ??= 0;
  item.selected2 = item.selected;
  return Object.assign(item, ITEM_DEFAULTS, readOptions(item.options, ITEM_FLAGS, ITEM_VALUES));
}

export function buildDefinition(
  tile: RoomDevice,
  source: DashboardSource,
  findZone: (id: number) => Room | null,
): DashboardDefinition {
  const fields = {
    ...source,
    ident: dashboardIdent(tile, source),
    deviceIdent: tile.ident,
    id: tile.device_id,
    title: source.title || tile.title,
    icon: tile.icon,
    layouts: Array.isArray(source.layouts) ? source.layouts : [],
    header_items: source.header_items ?? tile.header_items ?? [],
    header_value: source.header_value ?? tile.header_value,
    footer: false,
    maxWidth: (source['maxWidth'] ?? null) as string | null,
    minWidth: (source['minWidth'] ?? null) as string | null,
    minHeight: (source['minHeight'] ?? null) as string | null,
    autoSelect: true,
    background: 'var(--primary-background)',
    items: source.items.map((item) => completeItem(item, findZone)),
  };
  return Object.assign(fields, readOptions(source.options, { footer: ['footer', true] }, DASHBOARD_VALUES));
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

/** The page may hold the dashboard and its items: they take over what is new and stay the same objects. */
export function mergeDefinition(kept: DashboardDefinition, made: DashboardDefinition): void {
  for (const [field, value] of Object.entries(made)) {
    if (Array.isArray(value)) kept[field] = mergeList(kept[field], value, field === 'items');
    else if (!isRecord(value)) kept[field] = value;
  }
}

function mergeList(kept: unknown, made: unknown[], areItems: boolean): unknown[] {
  const list = Array.isArray(kept) ? (kept as unknown[]) : [];
  list.length = Math.min(list.length, made.length);
  made.forEach((value, index) => {
    if (!isRecord(value)) {
      list[index] = value;
      return;
    }
    const old = list[index];
    // A changed widget starts clean.
    const stays = isRecord(old) && !(areItems && old['type'] !== value['type']);
    list[index] = copyFields(stays ? old : {}, value);
  });
  return list;
}
