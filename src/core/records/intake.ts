/*
 * What the hub sends is put together from drivers, plugins and years of stored settings. One damaged record must not
 * take the home off the screen: before anything is built on them, fields of the wrong kind are emptied here, and list
 * entries that are no records are dropped. Sound data stays the same objects.
 */
import type { Room } from './home';
import type { LiveDevice, RoomSensors, Summary } from './live';

type Fields = Record<string, unknown>;
type Mend = (value: unknown) => unknown;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const text: Mend = (value) => (typeof value === 'number' ? String(value) : isText(value) ? value : null);
const isText = (value: unknown): value is string => typeof value === 'string';
/** Shown wherever the record is named. */
const name: Mend = (value) => text(value) ?? '';

/**
 * For lists that need not be there, null among them: an empty one would say something, as that a switch has no
 * buttons or that a tap sends no commands.
 */
const optional =
  (mend: (items: unknown[]) => unknown): Mend =>
  (value) =>
    Array.isArray(value) ? mend(value) : undefined;
const list = optional((items) => items);
/** Parallel lists keep their places. */
const texts = optional((items) => (items.every(isText) ? items : items.map((item) => text(item))));
const textOrTexts: Mend = (value) => texts(value) ?? text(value);

/** Only fields that were sent are looked at. */
const record =
  (mends: Record<string, Mend> = {}): Mend =>
  (value) => {
    if (!isRecord(value)) return null;
    for (const [field, mend] of Object.entries(mends)) {
      if (value[field] === undefined) continue;
      const sound = mend(value[field]);
      if (sound !== value[field]) value[field] = sound;
    }
    return value;
  };

const records = (mends: Record<string, Mend> = {}): Mend => {
  const each = record(mends);
  return (value) => {
    const items: unknown[] = Array.isArray(value) ? value : [];
    const sound = items.every(isRecord) ? items : items.filter(isRecord);
    sound.forEach(each);
    return sound === value ? value : sound;
  };
};

/** For short lists of which only the entries matter. */
export const soundRecords = records() as <T>(value: T[]) => T[];

/** Figures, and what they are made of. */
export const soundFigures = records({ items: optional(records()) }) as <T>(value: T[]) => T[];

/** Pages that the hub's owner has defined, and what stands on one of them. */
export const soundCustomSettings = records({
  fields: optional(records()),
  footer: optional(records()),
}) as <T>(value: T[]) => T[];
export const soundCustomData = record({
  // Each has a button.
  pages: (value) => Math.min(Number(value) || 1, 1000),
  categories: optional(records({ items: optional(records()) })),
}) as <T>(value: T) => T;

const BUTTON = { title: text, icon: text };
const COMMAND = { path: text, data: record() };

const FUNCTION = {
  type: name,
  view: name,
  ident: text,
  title: textOrTexts,
  subtitle: text,
  icon: textOrTexts,
  model: text,
  availableModel: text,
  offPowerModel: text,
  modelHidden: text,
  modelDiff: text,
  modelUpdated: text,
  measure: text,
  types: texts,
  models: texts,
  titles: texts,
  measures: texts,
  rounds: list,
  modelsDiff: texts,
  visibilityModel: texts,
  buttons: optional(records(BUTTON)),
  container: optional(records({ buttons: optional(records(BUTTON)) })),
  data: record(),
  options: record(),
  active_headers: texts,
};

const TABS = optional(records({ ident: text, title: text }));

const widgets = records({
  columns: optional(records()),
  rows: optional(records()),
  active_headers: texts,
});
/** The hub, and layouts too, know widgets by their places: an empty one keeps its place. */
const placed = (items: unknown[]) =>
  items.every(isRecord) ? items : items.map((item) => (isRecord(item) ? item : {}));
/** Without a list of widgets it is no dashboard. */
const DASHBOARD = {
  items: (value: unknown) => (Array.isArray(value) ? widgets(placed(value)) : null),
  header_items: TABS,
  layouts: optional(records({ active_headers: texts })),
};

const TILE = {
  ident: text,
  title: name,
  icon: text,
  path: text,
  model: text,
  model2: text,
  modelIconState: text,
  modelIconSwitch: text,
  modelIcon: text,
  modelHidden: text,
  modelUpdated: text,
  header_model: text,
  group_parent_device: text,
  iconTitle: text,
  modelIcons: record(),
  params: record(),
  data: record(),
  dataIconOn: record(),
  dataIconOff: record(),
  datasOn: optional(records(COMMAND)),
  datasOff: optional(records(COMMAND)),
  header_items: TABS,
  buttons: optional(records(BUTTON)),
  functions: optional(records(FUNCTION)),
  dashboard: record(DASHBOARD),
  dashboards: optional(records(DASHBOARD)),
};

const rooms = records({ title: name, params: record(), devices: records(TILE) });
export const soundRooms = (reply: unknown): Room[] => rooms(reply) as Room[];

/** News without an address is for nobody; a status that is none must not wipe out the last one. */
export function soundDevices(payload: unknown): LiveDevice[] {
  const devices = records({ ident: text })(payload) as LiveDevice[];
  for (const device of devices) if (!isRecord(device.status)) delete device.status;
  return devices.filter(({ ident }) => isText(ident));
}

/** A section that is missing leaves the last one as it is. */
const section = optional(
  records({ title: text, model: text, values: records({ title: text, measure: text }) }),
);
const summary = record({ info: section, devices: section, weather: section });
export const soundSummary = (payload: unknown): Summary | null => summary(payload) as Summary | null;

const readings = records({ kind: name });
const sensors = record({ measures: record(), items: records({ values: readings }) });
export function soundSensors(payload: unknown): RoomSensors | null {
  const sound = sensors(payload) as RoomSensors | null;
  if (!sound) return null;
  sound.measures ??= {};
  sound.items ??= [];
  for (const room of sound.items) room.values ??= [];
  return sound;
}
