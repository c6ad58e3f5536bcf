/*
 * Checks the ordering and display rules of the rooms model on small hand-made records. The order
 * tests follow the path of a drag: a map of new positions goes in, the changed entries come out,
 * and placing them sorts the lists in place. The display tests cover which tiles show and when the
 * list of floors keeps its identity.
 */
import type { Room, RoomDevice, RoomPage } from '../core/records/home';
import { functionsVisible, movedDevices, pagesWithRooms, placeDevices, placeRooms } from './rooms.model';

const tile = (device_id: number, position: number, more: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id,
  ident: `d${device_id}`,
  title: '',
  position,
  ...more,
});

describe('the order of the home', () => {
  it('tells the tiles of one device apart, and holds in the groups too', () => {
    const devices = [tile(1, 0, { identifier: 'a' }), tile(1, 1, { identifier: 'b' }), tile(2, 2)];
    const room = { devices, groups: [{ title: '', index: 0, devices: [...devices] }] } as unknown as Room;
    // Device 2 already has position 2, so it is left out of the result.
    const moved = movedDevices(devices, { '1:b': 0, '1:a': 1, '2': 2 });
    expect(moved).toEqual([
      { device_id: 1, identifier: 'a', position: 1 },
      { device_id: 1, identifier: 'b', position: 0 },
    ]);
    // The group holds the same tile objects, so new positions reach it too, but its own array
    // needs its own sort.
    placeDevices(room, moved);
    for (const list of [room.devices, room.groups![0].devices]) {
      expect(list.map(({ identifier }) => identifier)).toEqual(['b', 'a', undefined]);
    }
  });

  it('puts rooms without a floor first', () => {
    const rooms = [
      { id: 1, parent_id: 9, position: 0 },
      { id: 2, parent_id: 9, position: 1 },
      { id: 3, parent_id: null, position: 5 },
    ] as Room[];
    // Room 3 is missing from the order and keeps position 5, yet its null floor counts as 0 and
    // sorts before floor 9.
    placeRooms(rooms, { 1: 1, 2: 0 });
    expect(rooms.map(({ id }) => id)).toEqual([3, 2, 1]);
  });
});

describe('what the rooms screen shows', () => {
  it.each<[Partial<RoomDevice>, boolean]>([
    [{ functions: [] }, false],
    [{ hide_switch: true }, false],
    [{}, true],
  ])('a tile with %j: %s', (fields, isShown) => expect(functionsVisible(tile(1, 0, fields))).toBe(isShown));

  it('keeps the list of floors while none has changed', () => {
    const page = (id: number, count: number) => ({ id, rooms: Array(count).fill({}) }) as unknown as RoomPage;
    const pages = [page(1, 2), page(2, 0)];
    const known = pagesWithRooms([], pages);
    expect(known).toEqual([pages[0]]);
    expect(pagesWithRooms(known, pages)).toBe(known);
    // Pages are compared by identity, so an equal but new page object gives a new list.
    expect(pagesWithRooms(known, [page(1, 2)])).not.toBe(known);
  });
});
