import { copyFields } from '../helpers/copy-fields';
import type { DeviceFunction, Room, RoomDevice } from '../records/home';

/*
 * A reply of the hub is merged into the tree that the screens hold: a room, a tile or a function stays the same object
 * for as long as the hub names it.
 */

/** Functions that a tile has of its own, without those of devices folded into it. */
const ownFunctions = (tile: RoomDevice): DeviceFunction[] | undefined =>
  tile.functions?.filter((func) => !func.device || func.device.ident === tile.ident);

/** Takes over everything but the projected value; marks of the client that the hub does not know go. */
function mergeFunction(kept: DeviceFunction, incoming: DeviceFunction): DeviceFunction {
  for (const key of Object.keys(kept)) {
    if (key !== 'value' && !Object.hasOwn(incoming, key)) delete kept[key];
  }
  const { value: _value, ...fields } = incoming;
  return copyFields(kept, fields);
}

export function mergeTile(kept: RoomDevice, incoming: RoomDevice): RoomDevice {
  if (!Object.hasOwn(incoming, 'dashboard')) delete kept.dashboard;
  if (!Object.hasOwn(incoming, 'dashboards')) delete kept.dashboards;
  const own = ownFunctions(kept);
  const { functions, ...fields } = incoming;
  copyFields(kept, fields);
  if (functions) {
    kept.functions =
      own?.length === functions.length
        ? own.map((func, index) => mergeFunction(func, functions[index]))
        : functions;
  }
  kept.loading = undefined;
  return kept;
}

/** One device may have several tiles, told apart by `identifier`. */
export const findTile = (
  tiles: readonly RoomDevice[] | undefined,
  wanted: RoomDevice,
): RoomDevice | undefined =>
  tiles?.find(
    (tile) =>
      tile.device_id === wanted.device_id && (!wanted.identifier || tile.identifier === wanted.identifier),
  );

/** Merges the whole tree: what the reply does not name is gone. */
export function mergeRooms(rooms: Room[], reply: readonly Room[]): void {
  const merged = reply.map((incoming) => {
    const kept = rooms.find((room) => room.id === incoming.id);
    const tiles = incoming.devices ?? [];
    if (!kept) return Object.assign(incoming, { devices: tiles, groups: incoming.groups ?? [] });
    const devices = tiles.map((tile) => {
      const old = findTile(kept.devices, tile);
      return old ? mergeTile(old, tile) : tile;
    });
    return copyFields(kept, { ...incoming, devices, groups: kept.groups ?? [] });
  });
  const incomingIds = new Set(merged);
  const stay = rooms.filter((room) => incomingIds.has(room));
  const come = merged.filter((room) => !stay.includes(room));
  rooms.splice(0, rooms.length, ...stay, ...come);
}

const CLIENT_MARKS = new Set([
  'groups',
  'pendingToggle',
  'pendingValue',
  'pendingTimeout',
  'pendingVersion',
  'previewIntervalHandle',
  'fixedValue',
  'clickTime',
  'moving',
  'loading',
  'error',
  'expanded',
]);

/** The tree as it can be stored: without timers, running commands, and the links that lead round in a circle. */
export function storableRooms(rooms: readonly Room[]): Room[] {
  const text = JSON.stringify(rooms, (key, value: unknown) => {
    if (CLIENT_MARKS.has(key)) return undefined;
    const isRoomLink = key === 'zone' && value !== null && typeof value === 'object';
    return isRoomLink ? undefined : value;
  });
  return JSON.parse(text) as Room[];
}
