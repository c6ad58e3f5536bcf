import { applyStoredCameraOrder, getDefaultCameraOrder } from '../../core/home/camera-order';
import type { CameraOrderEntry, Room, RoomDevice } from '../../core/records/home';
import { isCamera } from '../camera/camera.model';

export interface CameraEntry {
  device: RoomDevice;
  view: string;
}

const deviceOf = ({ device }: CameraEntry): RoomDevice => device;

/**
 * The cameras of the home, each once. Entries that were there before stay the same objects. A hub that was restored may
 * give a camera's number to another one.
 */
export function collectCameras(rooms: readonly Room[], known: readonly CameraEntry[]): CameraEntry[] {
  const before = new Map(known.map((entry) => [entry.device.ident, entry]));
  const found = new Map<string, CameraEntry>();
  for (const device of rooms.flatMap((room) => room.devices)) {
    const view = device.functions?.find(isCamera)?.view;
    if (!view || found.has(device.ident)) continue;
    const entry = before.get(device.ident) ?? { device, view };
    found.set(device.ident, Object.assign(entry, { device, view }));
  }
  return [...found.values()];
}

export const inHubOrder = (cameras: CameraEntry[], hubMatches: (range: string) => boolean): CameraEntry[] =>
  getDefaultCameraOrder(cameras, hubMatches, deviceOf);

export const inStoredOrder = (cameras: CameraEntry[], stored: unknown): CameraEntry[] =>
  Array.isArray(stored) ? applyStoredCameraOrder(cameras, stored as CameraOrderEntry[], deviceOf) : cameras;

/** After a drag: `places` tells the new place of each camera by the id of its element. */
export function placeCameras(cameras: readonly CameraEntry[], places: Record<string, number>): CameraEntry[] {
  for (const { device } of cameras) device.cam_pos = places[device.device_id] ?? device.cam_pos;
  return [...cameras].sort((a, b) => (a.device.cam_pos ?? 0) - (b.device.cam_pos ?? 0));
}

export const orderToStore = (cameras: readonly CameraEntry[]): CameraOrderEntry[] =>
  cameras.map(({ device: { device_id, cam_pos = 0 } }) => ({ device: { device_id, position: cam_pos } }));
