/*
 * Checks how ZonesModel builds its tree from a flat list and what a move does to it.
 */
import { ZonesModel } from './zones-model';

const floor = (id: number | null) => ({ id, is_parent: true, name: `Floor ${id}` });
const outline = (zones: ZonesModel) => zones.items.map(({ id, items }) => [id, items.map((room) => room.id)]);

it('puts rooms on their floors, and those without one on the floor that the hub itself has', () => {
  const zones = new ZonesModel();
  // Room 5 comes before its floor and is still placed, while room 9 is dropped because floor 7 is
  // not listed. Floors keep the list's order, 5 and 3; rooms are sorted by id.
  zones.update([{ id: 5, parent_id: 1 }, floor(1), { id: 3, parent_id: 1 }, { id: 9, parent_id: 7 }]);
  expect(outline(zones)).toEqual([[1, [5, 3]]]);
  expect(zones.rooms.map(({ id }) => id)).toEqual([3, 5]);

  zones.update([floor(null), floor(1), { id: 5, parent_id: 1 }, { id: 3 }]);
  expect(outline(zones)).toEqual([
    [null, [3]],
    [1, [5]],
  ]);
  zones.move(zones.rooms[0], 1);
  expect(outline(zones)).toEqual([
    [null, []],
    [1, [5, 3]],
  ]);
});

it('keeps a room in sight that has nowhere to go', () => {
  const zones = new ZonesModel();
  zones.update([floor(1), { id: 5, parent_id: 1 }]);
  // No floor without an id is listed, so only parent_id changes and the room stays under floor 1.
  zones.move(zones.rooms[0], null);
  expect(zones.rooms.map(({ id, parent_id }) => [id, parent_id])).toEqual([[5, null]]);
});
