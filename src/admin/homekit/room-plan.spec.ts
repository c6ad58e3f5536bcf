/*
 * Checks how hub zones find Apple rooms by name, which moves follow from a plan, and how choices
 * pass into the next plan. The tests share ZONES and ROOMS and build their accessories with
 * `things`. A plan holds the same accessory objects, so a room has to be changed before the plan
 * is made if the matching is to start from it.
 */
import {
  countMoves,
  countNewRooms,
  CREATE_ROOM_ID,
  keepChoices,
  matchHomeKitRooms,
  roomMoves,
  type HubAccessory,
} from './room-plan';

/**
 * Ids count from 1, so "Сад" is zone 6. Zones 3 and 4 differ only in case and a space and count as
 * the same name; zone 5 has none.
 */
const ZONES = ['Кухня', 'Тёплый  пол', 'ванная ', 'Ванная', '', 'Сад'].map((name, id) => ({
  id: id + 1,
  name,
}));
/**
 * Ids count from r0. r3 and r4 share a name, and no room is called "Сад".
 */
const ROOMS = ['кухня', 'ТЕПЛЫЙ ПОЛ', 'Ванная', 'Зал', 'Зал'].map((name, id) => ({ id: `r${id}`, name }));

/** One accessory in each of these hub zones, all of them in the same Apple room. */
function things(zoneIds: (number | null)[], roomId = 'default') {
  const bridge = zoneIds.map((zoneId, index): HubAccessory => ({ id: `ab:${index}`, zoneId }));
  // The identity is in upper case and the bridge's id in lower case, "AB:0" and "ab:0", so a
  // lookup that minds case would find nothing.
  const accessories = bridge.map(({ id }) => ({
    id: `a${id}`,
    identity: id.toUpperCase(),
    name: id,
    roomId,
  }));
  return { bridge, accessories };
}

// Each row gives the zones of the accessories, the hub's zones and the expected rooms; an empty
// room means that people decide. Zone 4 alone gets r2 although zone 3 has the same name, because
// only zones with accessories compete. The last row follows the order of the zones, not [6, 1].
it.each<[string, number[], { id: number; name: string }[], string[]]>([
  ['case', [1], ZONES, ['r0']],
  ['ё and white space', [2], ZONES, ['r1']],
  ['a name that two zones have', [3, 4], ZONES, ['', '']],
  ['a name whose other zone has nothing to move', [4], ZONES, ['r2']],
  ['no name', [5], ZONES, ['']],
  ['a name that two rooms have', [1], [{ id: 1, name: 'зал' }], ['']],
  ['a name that Apple Home does not know', [6], ZONES, [CREATE_ROOM_ID]],
  ['the order of the zones', [6, 1], ZONES, ['r0', CREATE_ROOM_ID]],
])('rooms are matched by name: %s', (_, zoneIds, zones, expected) => {
  const { bridge, accessories } = things(zoneIds);
  expect(matchHomeKitRooms(bridge, zones, ROOMS, accessories).map(({ roomId }) => roomId)).toEqual(expected);
});

// The accessory's zone and the group's id are both null and would be equal; a null id has to be
// refused explicitly.
it('leaves out what stands in no room, also where the list of zones has a group for it', () => {
  const { bridge, accessories } = things([null, 1]);
  const plan = matchHomeKitRooms(bridge, [...ZONES, { id: null, name: 'Found' }], ROOMS, accessories);
  expect(plan.map(({ zoneId }) => zoneId)).toEqual([1]);
});

it("knows a room by its name in any language, and makes it by the hub's own", () => {
  const { bridge, accessories } = things([1, 2]);
  const zones = [
    { id: 1, name: 'Кухня', names: ['Kitchen', 'Кухня'] },
    { id: 2, name: 'Погреб', names: ['Cellar', 'Погреб'] },
  ];
  // "Кухня" is not among the rooms, but its other name "Kitchen" matches "kitchen". The title is
  // the first of `names`, while `name` stays the hub's own.
  const plan = matchHomeKitRooms(bridge, zones, [{ id: 'k', name: 'kitchen' }], accessories);
  expect(plan.map(({ name, title, roomId }) => [name, title, roomId])).toEqual([
    ['Кухня', 'Kitchen', 'k'],
    ['Погреб', 'Cellar', CREATE_ROOM_ID],
  ]);
});

it('moves what is not there yet, and nothing when the hub has changed a room meanwhile', () => {
  // The first accessory is already in r0, so zone 1 has one move left. Zones 3 and 4 share a name
  // and stay undecided, and zone 6 needs a new room: two moves, one room to create.
  const { bridge, accessories } = things([1, 1, 3, 4, 6]);
  accessories[0].roomId = 'r0';
  const plan = matchHomeKitRooms(bridge, ZONES, ROOMS, accessories);
  expect([countMoves(plan), countNewRooms(plan)]).toEqual([2, 1]);
  expect(roomMoves(plan, bridge)).toEqual([
    { accessoryId: 'aab:1', roomId: 'r0' },
    { accessoryId: 'aab:4', roomName: 'Сад' },
  ]);
  // What stays where it is may change.
  const moved = (index: number) =>
    bridge.map((item, place) => (place === index ? { ...item, zoneId: 2 } : item));
  expect(roomMoves(plan, moved(0))).toHaveLength(2);
  expect(roomMoves(plan, moved(1))).toBeNull();
});

it('keeps the choices after a move; a room that was made takes the place of "create"', () => {
  const { bridge, accessories } = things([1, 2, 3, 6]);
  const before = matchHomeKitRooms(bridge, ZONES, ROOMS, accessories);
  // An empty choice stays. "gone" is no longer a room, so the fresh match r1 wins. r4 still exists
  // and replaces the match r2.
  before[0].roomId = '';
  before[1].roomId = 'gone';
  before[2].roomId = 'r4';
  const rooms = [...ROOMS, { id: 'new', name: 'сад' }];
  const plan = matchHomeKitRooms(bridge, ZONES, rooms, accessories);
  keepChoices(plan, before, rooms);
  expect(plan.map(({ roomId }) => roomId)).toEqual(['', 'r1', 'r4', 'new']);
});
