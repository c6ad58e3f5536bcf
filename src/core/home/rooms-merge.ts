import { renewFields } from '../helpers/copy-fields';
import type { DeviceFunction, Room, RoomDevice } from '../records/home';

/*
 * A reply of the hub is merged into the tree that the screens hold: a room, a tile or a function stays the same object
 * for as long as the hub names it.
 */

/**
 * What a reload leaves on a function: the shown value, a finger on it, what went wrong, and the count that tells old
 * answers from new.
 */
const FUNCTION_MARKS = new Set(['value', 'moving', 'error', 'pendingVersion']);

/** And on a tile: what it shows, and what the user has done to it. */
const TILE_MARKS = new Set([
  'value',
  'valueIconState',
  'updated_at',
  'error',
  'pendingToggle',
  'clickTime',
  'fixedValue',
  'expanded',
  'group',
  'cam_pos',
  'active_header',
]);

const ROOM_MARKS = new Set(['groups', 'delay']);

function mergeFunction(kept: DeviceFunction, { value: _value, ...incoming }: DeviceFunction): void {
  clearTimeout(kept.pendingTimeout);
  renewFields(kept, incoming as DeviceFunction, FUNCTION_MARKS);
}

/** In any order, and with others beside them: a menu or a finger may hold one. */
function mergeFunctions(kept: DeviceFunction[], incoming: DeviceFunction[]): DeviceFunction[] {
  const left = [...kept];
  const merged = incoming.map((func) => {
    const at = left.findIndex((old) => old.type === func.type && old.view === func.view);
    if (at < 0) return func;
    const [old] = left.splice(at, 1);
    mergeFunction(old, func);
    return old;
  });
  return Object.assign(kept, merged, { length: merged.length });
}

function mergeTile(kept: RoomDevice, incoming: RoomDevice): RoomDevice {
  const { functions } = kept;
  renewFields(kept, incoming, TILE_MARKS);
  if (functions && incoming.functions) kept.functions = mergeFunctions(functions, incoming.functions);
  kept.loading = undefined;
  return kept;
}

/** One device may have several tiles, told apart by `identifier`. A restored hub may give its id to another device. */
const tileKey = ({ device_id, ident, identifier }: RoomDevice) => `${device_id} ${ident} ${identifier ?? ''}`;

/** Where the tiles of a device stand. */
export const placesOf = (rooms: readonly Room[], ident: string): string =>
  rooms
    .flatMap(({ id, devices }) =>
      (devices ?? []).filter((tile) => tile.ident === ident).map((tile) => `${id} ${tileKey(tile)}`),
    )
    .sort()
    .join();

/** Each incoming tile, merged into the kept one where there is one. */
export function mergeTiles(kept: readonly RoomDevice[], incoming: readonly RoomDevice[]): RoomDevice[] {
  const left = new Map(kept.map((tile) => [tileKey(tile), tile]));
  return incoming.map((tile) => {
    // From the store it comes with the icon of the state that it had then.
    if (tile.modelIcons) tile.ownIcon ??= tile.icon;
    const old = left.get(tileKey(tile));
    left.delete(tileKey(tile));
    return old ? mergeTile(old, tile) : tile;
  });
}

/** The whole tree, merged; what the reply does not name is gone. */
export function mergeRooms(rooms: readonly Room[], reply: readonly Room[]): Room[] {
  const merged = new Set(
    reply.map((incoming) => {
      const kept = rooms.find((room) => room.id === incoming.id);
      const devices = mergeTiles(kept?.devices ?? [], incoming.devices ?? []);
      return kept
        ? renewFields(kept, { ...incoming, devices }, ROOM_MARKS)
        : Object.assign(incoming, { devices });
    }),
  );
  // New rooms stand behind those that were there.
  return [...rooms.filter((room) => merged.delete(room)), ...merged];
}

/** Marks of what goes on at this moment. */
const PASSING = new Set([
  'pendingToggle',
  'pendingValue',
  'pendingTimeout',
  'pendingVersion',
  'fixedValue',
  'clickTime',
  'moving',
  'loading',
  'error',
  'expanded',
]);

/** A copy of the tree that can be stored. Dashboard items hold their room: such links lead round in a circle. */
export function storableRooms(rooms: readonly Room[]): Room[] {
  const links = new Set<unknown>(rooms);

  const copy = <T>(value: T, without?: Set<string>): T => {
    if (Array.isArray(value)) return value.map((item) => copy(item)) as T;
    if (value === null || typeof value !== 'object') return value;
    const fields: Record<string, unknown> = {};
    for (const [key, field] of Object.entries(value)) {
      const isTimer = key === 'previewIntervalHandle';
      if (without?.has(key) || isTimer || links.has(field) || typeof field === 'function') continue;
      fields[key] = copy(field);
    }
    return fields as T;
  };

  return rooms.map(({ devices, groups: _, ...room }) => ({
    ...copy(room),
    devices: devices.map(({ functions, ...tile }) => ({
      ...copy(tile as RoomDevice, PASSING),
      ...(functions && { functions: functions.map((func) => copy(func, PASSING)) }),
    })),
  }));
}
