import type { AppleHomeAccessory, AppleRoom, RoomMove } from '../../core/platform/homekit-rooms';

/** The destination of a room that Apple Home does not have yet. Nothing at all means: leave it as it is. */
export const CREATE_ROOM_ID = 'create';

/** What the hub's bridge shows, and the room that it stands in. */
export interface HubAccessory {
  id: string;
  zoneId: number | null;
}

interface HubZone {
  id: number | null;
  /** The hub's own: phones of one family may speak different languages, and Apple Home has one name for a room. */
  name: string;
  /** What it is called in one language or another; the first is what the user reads. */
  names?: string[];
}

/** Where the accessories of one of the hub's rooms shall go. */
export interface HomeKitRoomMatch {
  zoneId: number;
  name: string;
  title: string;
  roomId: string;
  accessories: AppleHomeAccessory[];
}

/** Names that people take for the same have the same key. */
export const normalizeRoomName = (name: string): string =>
  name.normalize('NFC').trim().replace(/\s+/g, ' ').toLowerCase().replaceAll('ё', 'е');

const sameName = (name: string) => {
  const key = normalizeRoomName(name);
  return (other: { name: string }) => normalizeRoomName(other.name) === key;
};

const zonesOf = (bridge: readonly HubAccessory[]): Map<string, number | null> =>
  new Map(bridge.map(({ id, zoneId }) => [id.toUpperCase(), zoneId]));

/** Rooms go by their names; where a name does not say which one is meant, people decide. */
export function matchHomeKitRooms(
  bridge: readonly HubAccessory[],
  zones: readonly HubZone[],
  rooms: readonly AppleRoom[],
  accessories: readonly AppleHomeAccessory[],
): HomeKitRoomMatch[] {
  const zoneOf = zonesOf(bridge);
  const taken = zones.flatMap(({ id, name, names = [] }) => {
    const here = accessories.filter(
      ({ identity }) => id !== null && zoneOf.get(identity.toUpperCase()) === id,
    );
    const title = names[0] ?? name ?? '';
    return here.length ? [{ zone: { zoneId: id!, name: name ?? '', title, accessories: here }, names }] : [];
  });
  return taken.map(({ zone, names }) => {
    const isSame = sameName(zone.name);
    const known =
      [zone.name, ...names].map((name) => rooms.filter(sameName(name))).find((found) => found.length) ?? [];
    const isClear =
      normalizeRoomName(zone.name) &&
      taken.filter((other) => isSame(other.zone)).length === 1 &&
      known.length < 2;
    return { ...zone, roomId: isClear ? (known[0]?.id ?? CREATE_ROOM_ID) : '' };
  });
}

/** What a room's destination would change. */
export const movesOf = ({ roomId, accessories }: HomeKitRoomMatch): AppleHomeAccessory[] =>
  roomId ? accessories.filter((accessory) => accessory.roomId !== roomId) : [];

export const countMoves = (matches: readonly HomeKitRoomMatch[]): number =>
  matches.reduce((sum, match) => sum + movesOf(match).length, 0);

export const countNewRooms = (matches: readonly HomeKitRoomMatch[]): number =>
  new Set(
    matches.filter(({ roomId }) => roomId === CREATE_ROOM_ID).map(({ name }) => normalizeRoomName(name)),
  ).size;

export const canCreateRoom = (name: string, rooms: readonly AppleRoom[]): boolean =>
  normalizeRoomName(name) !== '' && !rooms.some(sameName(name));

/** What Apple Home is told. Null when the hub has meanwhile put one of the devices into another room. */
export function roomMoves(
  matches: readonly HomeKitRoomMatch[],
  bridge: readonly HubAccessory[],
): RoomMove[] | null {
  const zoneOf = zonesOf(bridge);
  const moves = matches.flatMap((match) => movesOf(match).map((accessory) => ({ match, accessory })));
  if (moves.some(({ match, accessory }) => zoneOf.get(accessory.identity.toUpperCase()) !== match.zoneId)) {
    return null;
  }
  return moves.map(({ match: { name, roomId }, accessory: { id: accessoryId } }) =>
    roomId === CREATE_ROOM_ID ? { accessoryId, roomName: name } : { accessoryId, roomId },
  );
}

/** Gives a new plan the choices that people made in the one before. */
export function keepChoices(
  matches: readonly HomeKitRoomMatch[],
  before: readonly HomeKitRoomMatch[],
  rooms: readonly AppleRoom[],
): void {
  for (const match of matches) {
    const chosen = before.find(({ zoneId }) => zoneId === match.zoneId)?.roomId;
    if (chosen === CREATE_ROOM_ID) {
      const made = rooms.filter(sameName(match.name));
      if (made.length === 1) match.roomId = made[0].id;
    } else if (chosen === '' || rooms.some(({ id }) => id === chosen)) {
      match.roomId = chosen!;
    }
  }
}
