/*
 * Checks how camera entries are collected from rooms, sorted by the hub or the user, kept across
 * updates and numbered after a drop. Short idents joined into one string make each order readable
 * at a glance.
 */
import type { Room, RoomDevice } from '../../core/records/home';
import { collectCameras, inHubOrder, inStoredOrder, orderToStore, placeCameras } from './cameras.model';

const camera = (device_id: number, ident: string, more: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id,
  ident,
  title: ident,
  functions: [{ type: 'camera', view: 'camera' }],
  ...more,
});
/**
 * `b` has no position of its own and is expected behind those that have one.
 */
const [a, b, c] = [
  camera(1, 'a', { camera_position: 2 }),
  camera(2, 'b'),
  camera(3, 'c', { camera_position: 1 }),
];
const lamp = camera(4, 'lamp', { functions: [{ type: 'power', view: 'switcher' }] });
const rooms: Room[] = [
  { id: 1, title: '', devices: [a, lamp, b] },
  { id: 2, title: '', devices: [c, a] },
];
const names = (list: { device: RoomDevice }[]) => list.map(({ device }) => device.ident).join('');

test('each camera once, in the order of the hub, then in that of the user', () => {
  const found = collectCameras(rooms, []);
  expect(names(found)).toBe('abc');
  expect(names(inHubOrder(found, () => false))).toBe('abc');
  expect(names(inHubOrder(found, () => true))).toBe('cab');
  const stored = [{ device: { device_id: 1, position: 5 } }, { device: { device_id: 3, position: 2 } }];
  expect(names(inStoredOrder(found, stored))).toBe('cab');
  // The stored positions 2 and 5 have become 0 and 1; `b`, which is not stored, gets none.
  expect([c.cam_pos, a.cam_pos, b.cam_pos]).toEqual([0, 1, undefined]);
  expect(names(inStoredOrder(found, 'damaged'))).toBe('abc');
  // Players go on running: their entries stay the same objects, also where a restored hub numbers its cameras anew.
  const restored = [{ ...rooms[0], devices: [camera(2, 'a'), camera(1, 'b')] }];
  // The two numbers are swapped, yet entries are matched by ident, so each one is found again at
  // its old index.
  expect(collectCameras(restored, found).map((entry) => found.indexOf(entry))).toEqual([0, 1]);
});

test('a drop gives every camera its place', () => {
  const placed = placeCameras(collectCameras(rooms, []), { 2: 0, 1: 1, 3: 2 });
  expect(orderToStore(placed)).toEqual(
    [2, 1, 3].map((device_id, position) => ({ device: { device_id, position } })),
  );
});
