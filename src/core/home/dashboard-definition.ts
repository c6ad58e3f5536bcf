import { renewFields } from '../helpers/copy-fields';
import type { DashboardDefinition, DashboardItem } from '../records/dashboards';
import type { DeviceHeaderItem, Room, RoomDevice } from '../records/home';

/** A dashboard as a device declares it. Fields that nobody here knows are the dashboard page's. */
export interface DashboardSource {
  key?: string;
  title?: string;
  options?: string;
  items: Record<string, unknown>[];
  layouts?: unknown;
  maxWidth?: string | number;
  minWidth?: string | number;
  minHeight?: string | number;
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

/** What an option does: the field that it sets, and the value there, made from the option's own where it has one. */
type Option = [field: string, read: (value?: string) => unknown];

/** Options are words: NAME, or NAME=VALUE. Words that nobody knows are left out. */
function readOptions(text: unknown, options: Record<string, Option>): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  if (typeof text !== 'string') return fields;
  for (const word of text.split(' ')) {
    const [name, value] = word.split('=');
    if (!Object.hasOwn(options, name)) continue;
    const [field, read] = options[name];
    const result = read(value);
    if (result !== undefined) fields[field] = result;
  }
  return fields;
}

const on = (field: string): Option => [field, () => true];
const off = (field: string): Option => [field, () => false];
const plain = (field: string): Option => [field, (value) => value];
const text = (field: string): Option => [field, (value) => value?.replaceAll('&nbsp;', ' ')];

const DASHBOARD_OPTIONS: Record<string, Option> = {
  footer: on('footer'),
  icon: plain('icon'),
  'min-width': plain('minWidth'),
  'max-width': plain('maxWidth'),
  'min-height': plain('minHeight'),
  autoselect: ['autoSelect', (value) => value !== 'false'],
  background: plain('background'),
};

const ITEM_OPTIONS: Record<string, Option> = {
  autoplay: on('autoplay'),
  autoplay2: on('autoplay2'),
  beepsound: on('beepsound'),
  noheader: off('header'),
  wrap: on('wrap'),
  notitle: off('showtitle'),
  expandable: on('expandable'),
  single: on('single'),
  'scroll-x': on('scrollX'),
  'can-play': on('canPlay'),
  snapshot: ['previewInterval', (value) => parseInt(value ?? '', 10)],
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

type FindZone = (id: number) => Room | null;

/** Completes the hub's record of a widget in place. */
function completeItem(source: Record<string, unknown>, findZone: FindZone): void {
  const item = source as DashboardItem;
  // From the store it comes with both.
  item.ownIdent ??= [source['ident'] as string | string[]].flat().filter((ident) => ident !== undefined);
  item.ident = item.ownIdent;
  item.zone = item.zone_id === undefined ? null : findZone(item.zone_id);
  item.selected ??= 0;
  item.selected2 = item.selected;
  Object.assign(item, ITEM_DEFAULTS, readOptions(item.options, ITEM_OPTIONS));
}

export function buildDefinition(
  tile: RoomDevice,
  source: DashboardSource,
  findZone: FindZone,
): DashboardDefinition {
  for (const item of source.items) completeItem(item, findZone);
  return {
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
    maxWidth: source.maxWidth ?? null,
    minWidth: source.minWidth ?? null,
    minHeight: source.minHeight ?? null,
    autoSelect: true,
    background: 'var(--primary-background)',
    items: source.items as DashboardItem[],
    ...readOptions(source.options, DASHBOARD_OPTIONS),
  };
}

/** What the client itself has added to a dashboard, and to a widget. */
const DASHBOARD_MARKS = new Set(['active_header']);
const ITEM_MARKS = new Set(['licensePlate', 'licensePlateColor', 'previewIntervalHandle']);

/** Widgets have no name: one of the same kind for the same devices is the same, wherever it stands. */
const itemKey = ({ type, ownIdent, pluginIdent, key }: DashboardItem): string =>
  JSON.stringify([type, ownIdent, pluginIdent, key]);

/** The page may hold the dashboard and its items: they take over the new definition and stay the same objects. */
export function mergeDefinition(kept: DashboardDefinition, made: DashboardDefinition): void {
  const { items } = kept;
  const left = [...items];
  const merged = made.items.map((item) => {
    const at = left.findIndex((old) => itemKey(old) === itemKey(item));
    return at < 0 ? item : renewFields(left.splice(at, 1)[0], item, ITEM_MARKS);
  });
  items.splice(0, items.length, ...merged);
  renewFields(kept, { ...made, items }, DASHBOARD_MARKS);
}
