/*
 * Checks the plain functions behind the dashboard blocks: which devices are drawn, when they are
 * lit or lost, what a tap sends and how slider values are scaled. Small builders make records with
 * just the fields a rule reads, and casts stand in for the rest. Most tests gather several results
 * in one array, so a result is matched to its case by position.
 */
import type { DashboardItem } from '../../core/records/dashboards';
import type { DeviceFunction, Room, RoomDevice } from '../../core/records/home';
import {
  climateFuncVisible,
  connectionError,
  curtainsButtonVisible,
  curtainsValue,
  deviceActive,
  deviceBlocks,
  nextValue,
  streamAddress,
} from './device-rules';
import { dimmerValue, position, settleValue, sliderValue, valueAt } from './slider-rules';

const item = (fields: object = {}) =>
  ({ type: 'switch', ident: [], capabilities: null, ...fields }) as unknown as DashboardItem;
const func = (fields: Partial<DeviceFunction>): DeviceFunction => ({
  type: 'power',
  view: 'switcher',
  ...fields,
});
/**
 * Every device gets the same device_id, so the tests tell devices apart by ident and room.
 */
const device = (ident: string, ...functions: DeviceFunction[]) =>
  ({ device_id: 1, ident, title: ident, functions }) as RoomDevice;

it('draws the chosen device of an item, but all cameras, wherever they hang', () => {
  // Device a hangs in both rooms and comes after b in the first, which shows that the result
  // follows the item's idents and not the order in the rooms.
  const rooms = [
    { id: 1, title: 'A', devices: [device('b'), device('a')] },
    { id: 2, title: 'B', devices: [device('a')] },
  ] as Room[];
  const drawn = (fields: object) =>
    deviceBlocks(item({ ident: ['a', 'none', 'b'], selected2: 0, ...fields }), rooms).map(
      (block) => `${block.device.ident}${block.index} in ${block.room.title}`,
    );
  // The ident none has no device, so selected2 at 1 draws nothing, and b still keeps index 2
  // instead of moving up.
  expect([drawn({}), drawn({ selected2: 1 }), drawn({ selected2: 2 }), drawn({ type: 'camera' })]).toEqual([
    ['a0 in A', 'a0 in B'],
    [],
    ['b2 in A'],
    ['a0 in A', 'a0 in B', 'b2 in A'],
  ]);
});

it('plays no camera under the address of another that is hidden or stands elsewhere', () => {
  const cameras = item({
    ownIdent: ['hidden', 'a', 'b'],
    ident: ['b', 'a'],
    stream: 'ws://hidden',
    stream1: 'ws://a',
  });
  // In ownIdent a is at 1 and gets stream1; b is at 2, where stream2 is unset, so it gets an empty
  // address. Counting in ident would give b the address of the hidden camera.
  expect(['a', 'b'].map((ident) => streamAddress(cameras, device(ident)))).toEqual(['ws://a', '']);
});

it('lights a block by its first switch that says something', () => {
  const lit = (fields: object, ...functions: Partial<DeviceFunction>[]) =>
    deviceActive(device('a', ...functions.map(func)), item(fields));
  // Only null is skipped: undefined already decides, as unlit. With x,night the power switch is
  // not listed, so night with 0 decides. Single curtains are lit whatever their value.
  expect([
    lit({}, { value: null }, { value: 1 }),
    lit({}, { value: undefined }, { value: 1 }),
    lit({ capabilities: 'x,night' }, { value: 1 }, { type: 'night', value: 0 }),
    lit({ type: 'curtains', single: true }, { view: 'buttons' }),
    lit({ type: 'curtains' }, { view: 'buttons' }),
  ]).toEqual([true, false, false, true, false]);
});

it('takes the last word about a device for its connection', () => {
  const lost = (...entries: object[]) =>
    connectionError(
      device('a'),
      entries.map((entry) => ({ ident: 'a', ...entry })),
    );
  const fine = { status: { connected: true } };
  // No entry at all is not an error, but a last entry without status is. A stream error counts
  // even while connected is true.
  expect([lost(), lost(fine), lost(fine, {}), lost({}, fine), lost({ ...fine, stream_error: true })]).toEqual(
    [false, false, true, false, true],
  );
});

// Missing and empty buttons both fall back to 0 and 1. Where the only button equals the value,
// there is nothing to switch to.
it.each<[unknown, unknown[] | undefined, unknown]>([
  [1, [0, 1], 0],
  [true, [0, 1], 0],
  [0, undefined, 1],
  [0, [], 1],
  [false, undefined, 1],
  ['0', [0, 1], 1],
  [5, [5], undefined],
])('switches %j with the buttons %j to %j', (value, buttons, next) =>
  expect(nextValue(func({ value, buttons: buttons?.map((entry) => ({ value: entry })) }))?.value).toBe(next),
);

it('gives a single curtain button the opposite of how things are', () => {
  const shown = (value: unknown) =>
    [0, 1, 2].filter((button) =>
      curtainsButtonVisible(item({ single: true }), { value: button }, func({ value })),
    );
  // At 0 the stop button does match, but a single button must be above 0; 7 matches none. Both
  // cases therefore give an empty list.
  expect([shown(2), shown('1'), shown(0), shown(7)]).toEqual([[2], [1], [], []]);
  expect([1, 2].map((value) => curtainsValue(item({ single: true }), { value }))).toEqual([2, 1]);
  expect(curtainsValue(item(), { value: 0 })).toBe(0);
});

// Ventilation maps to target_co2 exactly, so a longer type fails. The name toString is inherited
// by every object and must not count as a control; capabilities are then compared whole, not as a
// list.
it.each([
  ['floor', null, 'target_temperature_14', true],
  ['ventilation', null, 'target_co2_6', false],
  [null, 'target_humidity_4', 'target_humidity_4', true],
  ['toString', 'a,b', 'a', false],
])('control %s with %s shows %s: %s', (control, capabilities, type, shown) =>
  expect(climateFuncVisible(item({ control, capabilities }), func({ type }))).toBe(shown),
);

it('turns values into places on a slider, and back', () => {
  const range = (value: unknown, valueMin = 0, valueMax = 100, valueStep?: number) =>
    func({ view: 'slider', value, valueMin, valueMax, valueStep });
  const white = range(50, 2700, 6500);
  // settleValue changes the function in place, so it has to run before the values are read. Here
  // 50 becomes 4600, half way through the range: 2700 + 0.5 × 3800.
  settleValue(white);
  expect([white.value, position(white), dimmerValue({ ...white, view: 'ct' })]).toEqual([4600, 0.5, '4600K']);

  const outside = [range(-1, 0, 254), range(2200, 2700, 6500)];
  outside.forEach(settleValue);
  // These values lie below their range and are kept as they are; only their position is held at 0.
  expect(outside.map((func) => [func.value, position(func)])).toEqual([
    [-1, 0],
    [2200, 0],
  ]);

  const nothing = range(null, 10);
  settleValue(nothing);
  expect([nothing.value, position(nothing), sliderValue(nothing)]).toEqual([null, 0, '—']);
  // Half of 0 to 254 reads as 50%, while 16 in 6 to 32 keeps its own number. A value of 300 above
  // a maximum of 100 stops at position 1.
  expect([sliderValue(range(127, 0, 254)), sliderValue(range(16, 6, 32)), position(range(300))]).toEqual([
    '50%',
    '16',
    1,
  ]);
  // With step 5, 43 goes to the nearest step, 45; with step 0.1, 0.32 gives exactly 0.3. A part of
  // 1.2 past the end is held at 100, and part 0 gives the minimum, 6.
  expect([
    valueAt(range(0, 0, 100, 5), 0.43),
    valueAt(range(0, 0, 1, 0.1), 0.32),
    valueAt(range(0), 1.2),
    valueAt(range(0, 6, 32), 0),
  ]).toEqual([45, 0.3, 100, 6]);
});
