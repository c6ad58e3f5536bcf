import { copyFields, isSafeKey, renewFields } from '../helpers/copy-fields';
import { RoomSensors, StatsData, Summary, SummaryItem } from '../records/live';

type Fields = Record<string, unknown>;

/** The hub sends these with a device's first status; screens are built on them and must not change under a hand. */
const FIRST_VALUE_STAYS = new Set(['capabilities', 'settings_ex', 'settings_ex_tabs', 'displays']);

/** What a record calls itself. */
const NAMES = ['id', 'ident', 'date', 'title'];

const isObject = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Merges a device's news into what is stored of it, whose objects stay: screens hold them. */
export function mergeRecord(stored: object, received: object, parent = ''): void {
  const target = stored as Fields;
  const source = received as Fields;
  for (const key of Object.keys(source)) {
    if (!isSafeKey(key)) continue;
    if (parent === 'status' && FIRST_VALUE_STAYS.has(key)) continue;
    const old = target[key];
    const value = source[key];
    if (parent === 'status' && key === 'climate_equipment') target[key] = value;
    else if (Array.isArray(old) && Array.isArray(value) && old.length === value.length) mergeList(old, value);
    else if (isObject(old) && isObject(value)) mergePart(old, value, key);
    else if (old !== value) target[key] = value;
  }
}

function mergeList(stored: unknown[], received: unknown[]): void {
  received.forEach((value, at) => {
    const old = stored[at];
    if (isObject(old) && isObject(value)) mergePart(old, value);
    else stored[at] = value;
  });
}

/** Hubs send whole records and pieces of them: the next song must not keep the artist of the one before. */
function mergePart(stored: Fields, received: Fields, key?: string): void {
  if (key !== 'status' && isAnother(stored, received)) renewFields(stored, received);
  else mergeRecord(stored, received, key);
}

/** A piece has no name, or one that the stored record has, too. */
function isAnother(stored: Fields, received: Fields): boolean {
  const names = NAMES.filter((name) => received[name] !== undefined);
  const known = names.filter((name) => stored[name] !== undefined);
  return known.length ? known.some((name) => stored[name] !== received[name]) : names.length > 0;
}

/** Takes over a summary; a section that it lacks stays as it is. */
export function mergeSummary(stored: Summary, received: Summary): void {
  for (const section of ['info', 'devices', 'weather'] as const) {
    const items = received[section];
    if (!Array.isArray(items)) continue;
    const old = stored[section];
    stored[section] = old ? mergeSummaryItems(old, items) : items;
  }
}

function mergeSummaryItems(stored: SummaryItem[], received: SummaryItem[]): SummaryItem[] {
  const byId = new Map(stored.map((item) => [item.id, item]));
  for (const item of stored) item.changed = false;
  for (const item of received) {
    const old = byId.get(item.id);
    if (old) copyFields(old, item).changed = true;
    else stored.push({ ...item, changed: true });
  }
  for (let at = stored.length - 1; at >= 0; at--) if (!stored[at].changed) stored.splice(at, 1);
  return stored;
}

export function sortSummary(summary: Summary): void {
  for (const items of [summary.devices, summary.info]) {
    items?.sort((a, b) => (a.index ?? 0) - (b.index ?? 0));
  }
}

/** Adds and renews; only a forced payload, which replaces all, takes something away. */
export function mergeRoomSensors(stored: RoomSensors, received: RoomSensors): void {
  copyFields((stored.measures ??= {}), received.measures);
  stored.items ??= [];
  for (const room of received.items ?? []) {
    const old = stored.items.find(({ id }) => id === room.id);
    if (!old) {
      stored.items.push(room);
      continue;
    }
    for (const reading of room.values ?? []) {
      const known = old.values.find(({ kind }) => kind === reading.kind);
      if (!known) old.values.push(reading);
      else {
        known.updated_at = reading.updated_at;
        known.value = reading.value;
        known.status = reading.status;
      }
    }
  }
}

/** Copies every value under device, function and period; keys that the update lacks keep theirs. */
export function mergeStats(stored: StatsData, received: StatsData): void {
  for (const device of safeKeys(received)) {
    const functions = (stored[device] ??= {});
    for (const id of safeKeys(received[device])) {
      const periods = (functions[id] ??= {});
      for (const period of safeKeys(received[device][id])) {
        copyFields((periods[period] ??= {}), received[device][id][period]);
      }
    }
  }
}

const safeKeys = (value: object | null | undefined): string[] => Object.keys(value ?? {}).filter(isSafeKey);
