import type { Room, RoomDevice, RoomPage } from '../core/records/home';
import { byPosition } from '../core/home/room-views';

/* The rules of the rooms screen on the hub's records. */

/** Several tiles may share a device: the identifier tells them apart. */
export const deviceKey = ({ device_id, identifier }: RoomDevice): string =>
  identifier ? `${device_id}:${identifier}` : String(device_id);

/** A device stands in the list when it has something to show. */
export const functionsVisible = ({ functions, hide_switch }: RoomDevice): boolean =>
  functions ? functions.length > 0 : !hide_switch;

export const columnsFor = (width: number): number => (width >= 900 ? 3 : width >= 570 ? 2 : 1);

/** The floors that have rooms; the same list while nothing changed, so that the pager stays. */
export function pagesWithRooms(known: RoomPage[], pages: readonly RoomPage[]): RoomPage[] {
  const filled = pages.filter(({ rooms }) => rooms.length > 0);
  const isSame = filled.length === known.length && filled.every((page, index) => page === known[index]);
  return isSame ? known : filled;
}

export interface DevicePosition {
  device_id: number;
  identifier?: string;
  position: number;
}

/** The devices that stand somewhere else now, as the hub wants them. */
export function movedDevices(
  devices: readonly RoomDevice[],
  order: Record<string, number>,
): DevicePosition[] {
  return devices.flatMap((device) => {
    const position = order[deviceKey(device)];
    if (position === undefined || position === device.position) return [];
    return { device_id: device.device_id, identifier: device.identifier, position };
  });
}

export function placeDevices({ devices, groups }: Room, positions: readonly DevicePosition[]): void {
  for (const { device_id, identifier, position } of positions) {
    const device = devices.find((item) => item.device_id === device_id && item.identifier === identifier);
    if (device) device.position = position;
  }
  for (const list of [devices, ...(groups ?? []).map((group) => group.devices)]) list.sort(byPosition);
}

/** Rooms without a floor first, then floor by floor. */
export function placeRooms(rooms: Room[], order: Record<string, number>): void {
  for (const room of rooms) room.position = order[room.id] ?? room.position;
  rooms.sort((a, b) => (a.parent_id ?? 0) - (b.parent_id ?? 0) || byPosition(a, b));
}
