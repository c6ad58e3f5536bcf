/*
 * Orders cameras by a place looked up for each, from the hub or from this device. Those with a
 * place come first, rising; the others follow as they were. The given array is not reordered, but
 * is itself returned where no order applies.
 */
import type { CameraOrderEntry, RoomDevice } from '../records/home';

type Lookup<T> = (entry: T) => RoomDevice | null | undefined;

function placedFirst<T>(entries: readonly T[], place: (entry: T) => number | null | undefined): T[] {
  // Place 0 is a place, so being falsy is no test.
  const isPlaced = (entry: T) => place(entry) !== null && place(entry) !== undefined;
  return [
    ...entries.filter(isPlaced).sort((a, b) => place(a)! - place(b)!),
    ...entries.filter((entry) => !isPlaced(entry)),
  ];
}

/** The hub's own order of the cameras, on hubs that have one. */
export function getDefaultCameraOrder<T>(
  entries: T[],
  versionCheck: ((range: string) => boolean) | null | undefined,
  lookup: Lookup<T>,
): T[] {
  if (!versionCheck?.('>=1.1.258')) return entries;
  return placedFirst(entries, (entry) => lookup(entry)?.camera_position);
}

/** The order that the user gave them on this device. */
export function applyStoredCameraOrder<T>(
  entries: T[],
  stored: readonly CameraOrderEntry[] | null | undefined,
  lookup: Lookup<T>,
): T[] {
  if (!stored?.length) return entries;
  const places = new Map(
    stored.filter(({ device }) => device?.device_id).map(({ device }) => [device.device_id, device.position]),
  );
  // NaN finds nothing, as entries without a device id are not in the map.
  const placeOf = (entry: T) => places.get(lookup(entry)?.device_id ?? NaN);
  const ordered = placedFirst(entries, placeOf);
  // Closes gaps: stored places 2 and 7 become 0 and 1.
  ordered.forEach((entry, index) => {
    const device = lookup(entry);
    if (device && places.has(device.device_id)) device.cam_pos = index;
  });
  return ordered;
}
