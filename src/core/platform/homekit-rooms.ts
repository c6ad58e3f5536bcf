import { nativePlugin } from './native-plugin';
import type { Platform } from './platform';

export interface AppleHome {
  id: string;
  name: string;
}

export interface AppleRoom {
  id: string;
  name: string;
}

/** A device of the hub's bridge, as Apple Home knows it. */
export interface AppleHomeAccessory {
  id: string;
  /** What the bridge calls it. */
  identity: string;
  name: string;
  roomId: string;
}

/** Into a room that is there, or into one that is made for it. */
export type RoomMove = { accessoryId: string; roomId: string } | { accessoryId: string; roomName: string };

export interface RoomAssignResult {
  moved: number;
  created: number;
  failed: number;
}

/** A failure carries a code: "permission", "accessoryTimeout", "stale", or one that says nothing to people. */
export interface HomeKitRoomsPlugin {
  listHomes(): Promise<{ homes: AppleHome[] }>;
  hasBridge(options: { homeId: string; identity: string }): Promise<{ found: boolean }>;
  /** The home's rooms, and those of the accessories that it knows. */
  preview(options: {
    homeId: string;
    identities: string[];
  }): Promise<{ rooms: AppleRoom[]; accessories: AppleHomeAccessory[] }>;
  /** A new room that several moves name is made once. */
  assign(options: { homeId: string; moves: RoomMove[] }): Promise<RoomAssignResult>;
}

const NAME = 'HomeKitRooms';

/** The user's homes in Apple Home, on iPhones and iPads. There is nothing in its place elsewhere. */
export const HomeKitRooms = nativePlugin<HomeKitRoomsPlugin>(NAME);

export const isHomeKitRoomsAvailable = (platform: Platform): boolean =>
  platform.name === 'ios' && platform.hasPlugin(NAME);
