/*
 * Plays Apple Home in memory for the room plugin: two homes with their rooms, and a map of which
 * accessory stands in which room. A client lists the homes, asks which one has the bridge,
 * previews the accessories there and hands back moves built from the ids in that preview. What
 * assign() stores in the map the next preview() reads, so both must spell an identity alike.
 */
import type { HomeKitRoomsPlugin, RoomMove } from '../../src/core/platform/homekit-rooms';
import { accessoryId, type HomeKitBridge } from './homekit-bridge';
import { text } from './text';

interface Home {
  id: string;
  name: string;
  rooms: { id: string; name: string }[];
}

/** Where new accessories appear. */
const DEFAULT_ROOM = 'room-0';

const home = (id: string, name: string, rooms: string[]): Home => ({
  id,
  name,
  rooms: rooms.map((room, index) => ({ id: `room-${index}`, name: room })),
});

type Options<K extends keyof HomeKitRoomsPlugin> = Parameters<HomeKitRoomsPlugin[K]>[0];

/** The homes that the family has in Apple Home. The hub's bridge is in the first one. */
export class AppleHome {
  private readonly homes = [
    home('town', text('Дом', 'Home'), [
      text('Основная комната', 'Default Room'),
      text('гостиная', 'living room'),
      text('Спальня', 'Bedroom'),
      text('Детская', 'Nursery'),
    ]),
    home('country', text('Дача', 'Cottage'), [text('Основная комната', 'Default Room')]),
  ];
  /** Rooms by the identity of what stands in them. */
  private readonly places = new Map<string, string>();

  constructor(private readonly bridge: HomeKitBridge) {}

  listHomes() {
    return { homes: this.homes.map(({ id, name }) => ({ id, name })) };
  }

  hasBridge({ homeId, identity }: Options<'hasBridge'>) {
    return { found: homeId === this.homes[0].id && this.bridge.paired && identity === this.bridge.identity };
  }

  /**
   * Throws for an unknown home. The id keeps the spelling of accessoryId(), because assign() cuts
   * off "apple-" and uses the rest as the key that is looked up here.
   */
  preview({ homeId, identities }: Options<'preview'>) {
    const { rooms } = this.find(homeId);
    const here = homeId === this.homes[0].id ? this.bridge.found : [];
    const accessories = here
      .map((item) => ({ identity: accessoryId(item), name: item.name }))
      .filter(({ identity }) => identities.includes(identity))
      .map(({ identity, name }) => ({
        id: `apple-${identity}`,
        // It does not keep their letters as the hub writes them.
        identity: identity.toLowerCase(),
        name,
        roomId: this.places.get(identity) ?? DEFAULT_ROOM,
      }));
    return { rooms, accessories };
  }

  assign({ homeId, moves }: Options<'assign'>) {
    const { rooms } = this.find(homeId);
    // find() gives the home's own array and room() may append to it, so the length is read before
    // the moves. Two moves to one new name give moved 2, created 1.
    const before = rooms.length;
    for (const move of moves) this.places.set(move.accessoryId.replace('apple-', ''), this.room(rooms, move));
    return { moved: moves.length, created: rooms.length - before, failed: 0 };
  }

  private room(rooms: Home['rooms'], move: RoomMove): string {
    if ('roomId' in move) return move.roomId;
    const known = rooms.find(({ name }) => name === move.roomName);
    if (known) return known.id;
    // Rooms are only appended, so the length is a free number: the town starts with room-0 to
    // room-3 and gets room-4 next.
    const made = { id: `room-${rooms.length}`, name: move.roomName };
    rooms.push(made);
    return made.id;
  }

  private find(id: string): Home {
    const found = this.homes.find((item) => item.id === id);
    if (!found) throw new Error(`There is no home "${id}"`);
    return found;
  }
}
