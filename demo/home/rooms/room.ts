import type { RoomParams } from '../../../src/core/records/home';
import type { DemoDevice } from '../device';

export interface DemoRoom {
  id: number;
  /** In both languages: the tree carries the Russian name, which clients translate where they know it. */
  label: string;
  params: RoomParams;
  devices: DemoDevice[];
}

export interface DemoFloor {
  id: number;
  label: string;
  params: RoomParams;
  rooms: DemoRoom[];
}

/** The rest of the id divided by six picks the room's colour. */
export function room(id: number, label: string, devices: DemoDevice[], params: RoomParams = {}): DemoRoom {
  return { id, label, params, devices };
}

/** Device groups by id, in the order of the screen. */
export const GROUPS = { light: 1, climate: 2, media: 3, safety: 4 };
