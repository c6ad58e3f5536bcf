/*
 * Runs the projection over small hand-made homes and over the demo family home, and checks what it
 * writes onto tiles, functions and summary entries. Most tests get a lamp tile and its live status
 * from one helper, change either, then project again through the returned function and look at the
 * same objects, which are changed in place. The last test checks that updates device by device end
 * in the same state as a full pass.
 */
import { FamilyHome } from '../../../demo/home/home';
import type { DeviceFunction, Room, RoomDevice } from '../records/home';
import type { LiveData, LiveDevice, Summary } from '../records/live';
import { foldDevices } from './device-folding';
import { resolveModelPath } from './model-path';
import { UiProjectionService } from './ui-projection.service';

/**
 * Without an ident the path follows its owner, as in device.:ident.status.power; with one it names
 * a fixed device, as in device.:ident=a%20b.status.x.
 */
const path = (field: string, ident = '') => `device.:ident${ident && `=${ident}`}.status.${field}`;

/**
 * Each entry of functions becomes a slider of the lamp unless its own fields say otherwise. The
 * returned status is the very object in the live list, so a test changes what the hub reports by
 * writing to it.
 */
function start(functions: Partial<DeviceFunction>[], status: Record<string, unknown> = {}) {
  const tile = {
    device_id: 7,
    ident: 'lamp',
    title: 'Lamp',
    functions: functions.map((fields) => ({ type: 'level', view: 'slider', ...fields })),
  } as RoomDevice;
  const rooms: Room[] = [{ id: 1, title: 'Hall', devices: [tile] }];
  // The second device has an empty status, so a path that reads it gives undefined. Its ident has
  // a space, which paths must write as %20.
  const live: LiveDevice[] = [
    { ident: 'lamp', status },
    { ident: 'a b', status: {} },
  ];
  const data = { device: live, summary: null } as LiveData;
  const projection = new UiProjectionService();
  /** The news may be a piece of what is known. */
  const show = (ident?: string, piece = live.find((device) => device.ident === ident)?.status) => {
    // No ident means a full pass; with one, only what depends on that device is projected. Values
    // are still read from the live list, not from the piece.
    projection.update(ident ? { item: { ident, status: piece } } : null, {
      socketData: data,
      rooms,
      getModel: (model, owner) => resolveModelPath(data, model, owner),
    });
  };
  return { tile, func: tile.functions![0], status, live, data, rooms, projection, show };
}

// Each row has the tile's fields, the lamp's status and the fields expected afterwards. On/off
// compares loosely, so 1 counts as true, while hiding compares strictly, so a reported 1 is not
// the true of hiddenOn and the tile hides. A tile with buttons keeps the raw 2 instead of 1 or 0.
it.each<[string, Partial<RoomDevice>, Record<string, unknown>, Partial<RoomDevice>]>([
  [
    'is on when the hub says the same in its own way',
    { model: path('power'), valueOn: true },
    { power: 1 },
    { value: 1 },
  ],
  [
    'is on only when both of its states are',
    { model: path('power'), valueOn: true, model2: path('door'), value2On: 'shut' },
    { power: true, door: 'open' },
    { value: 0 },
  ],
  [
    'shows which of its choices the hub reports',
    { model: path('speed'), valueOn: 1, buttons: [{ value: 0 }, { value: 1 }, { value: 2 }] },
    { speed: 2 },
    { value: 2 },
  ],
  [
    'hides unless the value is the very one',
    { modelHidden: path('used'), hiddenOn: true },
    { used: 1 },
    { hidden: true },
  ],
  [
    'has the icon of its state',
    { icon: 'gate', modelIcon: path('gate'), modelIcons: { open: 'gate1' } },
    { gate: 'open' },
    { icon: 'gate1' },
  ],
  [
    'has its own icon again in a state without one',
    { icon: 'gate1', ownIcon: 'gate', modelIcon: path('gate'), modelIcons: { open: 'gate1' } },
    { gate: 'stuck' },
    { icon: 'gate' },
  ],
])('A tile %s', (_, fields, status, expected) => {
  const { tile, show } = start([], status);
  Object.assign(tile, fields);
  show();
  expect(tile).toMatchObject(expected);
});

// With one digit 21.46 becomes 215 / 10 = 21.5, and 40.61 stays because rounds has no second
// entry. The third reading names the other device, whose status is empty. A ready of 1 leaves the
// function read-only, since only true itself counts as available.
it.each<[string, Partial<DeviceFunction>, Record<string, unknown>, Partial<DeviceFunction>]>([
  ['rounds', { model: path('t'), round: 1 }, { t: 21.46 }, { value: 21.5 }],
  ['leaves zero alone', { model: path('t'), round: 1 }, { t: 0 }, { value: 0 }],
  ['says whether it is on', { model: path('t'), valueOn: 'auto', round: 0 }, { t: 'auto' }, { value: true }],
  [
    'rounds each reading in its own way',
    { models: [path('t'), path('h'), path('x', 'a%20b')], rounds: [1] },
    { t: 21.46, h: 40.61 },
    { values: [21.5, 40.61, undefined] },
  ],
  [
    'can only be read while the hub does not say that it is available',
    { availableModel: path('ready') },
    { ready: 1 },
    { readOnly: true },
  ],
  ['has the colour of its reading', { type: 'co2', model: path('c') }, { c: 420 }, { color: '#90caf9' }],
])('A function %s', (_, fields, status, expected) => {
  const { func, show } = start([fields], status);
  show();
  expect(func).toMatchObject(expected);
});

it('What the user does with a slider goes before what he has sent, and that before what the hub reports', () => {
  const { func, status, show } = start([{ model: path('level') }], { level: 10 });
  const shown = (fields: Partial<DeviceFunction>, level: unknown) => {
    Object.assign(func, fields);
    status['level'] = level;
    show('lamp');
    return func.value;
  };
  expect(shown({ pendingValue: 50 }, 49)).toBe(50);
  // A fixed value of 0 must win too, so the choice may fall through on null and undefined only.
  expect(shown({ fixedValue: 0 }, 49)).toBe(0);
  // The report is close enough to 50 to settle the pending value, yet the moving slider keeps the
  // 0 it showed.
  expect(shown({ moving: true, fixedValue: null }, 50.0000004)).toBe(0);
  expect(func.pendingValue, 'the hub has reported it').toBeUndefined();
  expect(shown({ moving: false }, 49)).toBe(49);
});

it('A toggle shows until the hub has answered and reports it', () => {
  const { tile, status, show } = start([], { power: false });
  Object.assign(tile, { model: path('power'), valueOn: true });
  const pending = { key: 'value' as const, value: 1, sending: true };
  tile.pendingToggle = pending;
  const shown = (power: boolean) => {
    status['power'] = power;
    show('lamp');
    return [tile.value, tile.pendingToggle];
  };
  // The report already agrees, but while the command is being sent the toggle stays pending.
  expect(shown(true)).toEqual([1, pending]);
  pending.sending = false;
  // Now it is sent, but the old state is still reported, so the user's choice stays. Only the
  // agreeing report after this clears it.
  expect(shown(false)).toEqual([1, pending]);
  expect(shown(true)).toEqual([1, undefined]);
  expect(shown(false)).toEqual([0, undefined]);
});

// A broken escape, a device given by its index and a path outside the device list can't be tied to
// one ident, so they count as following every device. An empty path follows none.
it.each([
  [path('x'), true, false],
  [path('x', 'a%20b'), false, true],
  [path('x', '%'), true, true],
  ['device.0.status.x', true, true],
  ['stats.7.1', true, true],
  ['', false, false],
])('%s follows the lamp: %s, another device: %s', (model, lamp, other) => {
  const { tile, func, projection, show } = start([{ model }]);
  expect([
    projection.modelDependsOn(model, 'lamp', 'lamp'),
    projection.modelDependsOn(model, 'lamp', 'a b'),
  ]).toEqual([lamp, other]);
  expect(projection.deviceDependsOn(tile, 'a b')).toBe(other);
  func.value = 'untouched';
  // Neither device reports x, so a function that is projected again loses its marker and gets
  // undefined; one left out keeps it.
  show('a b');
  expect(func.value).toBe(other ? undefined : 'untouched');
});

it('Weather and devices of the summary follow their devices', () => {
  // The hub's dates are in seconds, hence the division; the projection multiplies by 1000 again.
  const date = new Date(2026, 4, 1, 18, 5).getTime() / 1000;
  const { data, show, live } = start([], {
    power: true,
    forecast: [{ date }, { date: 'Fri' }],
    temperature: 12,
  });
  const weather = { id: 1, ident: 'lamp' };
  const device = { id: 2, ident: 'lamp', model: path('power'), valueOn: true };
  data.summary = { weather: [weather, { id: 3, ident: 'nobody' }], devices: [device] } as Summary;
  show('lamp');
  live[0].status!['temperature'] = 13;
  // The news carry the temperature alone, yet power and forecast must stay in the entry, because
  // it is filled from the whole live status.
  show('lamp', { temperature: 13 });
  expect(data.summary.weather).toEqual([
    {
      id: 1,
      ident: 'lamp',
      power: true,
      temperature: 13,
      visible: true,
      forecast: [{ date: '18:05' }, { date: 'Fri' }],
    },
    { id: 3, ident: 'nobody' },
  ]);
  expect(device).toMatchObject({ value: 1 });
  expect(live[0].status!['forecast'], 'the live state keeps the hub’s own value').toEqual([
    { date },
    { date: 'Fri' },
  ]);
});

it('The news of one device bring the family home to the same state as a look at everything', () => {
  const home = new FamilyHome();
  const copy = <T>(value: unknown) => JSON.parse(JSON.stringify(value)) as T;
  const rooms = copy<Room[]>(home.request('get', '/api/v2/zones/devices', null, home.users[0]));
  for (const room of rooms) foldDevices(room.devices);
  const data = { device: copy(home.snapshot('device')), summary: copy(home.snapshot('summary')) } as LiveData;
  const projection = new UiProjectionService();
  const context = {
    socketData: data,
    rooms,
    getModel: (model: string, owner: string) => resolveModelPath(data, model, owner),
  };
  // The clock must stand still: some sliders are stamped with the current time, and a later full
  // pass would otherwise differ from the earlier state.
  vi.useFakeTimers();
  projection.update(null, context);
  const before = JSON.stringify(rooms);
  for (const item of data.device) {
    for (const [field, value] of Object.entries(item.status ?? {})) {
      if (typeof value === 'boolean') item.status![field] = !value;
      if (typeof value === 'number') item.status![field] = value + 7;
    }
    projection.update({ item }, context);
  }
  const after = JSON.stringify(rooms);
  projection.update(null, context);
  expect(JSON.stringify(rooms)).toBe(after);
  // Without this the comparison above would also pass if no change had reached the tiles at all.
  expect(after).not.toBe(before);
  vi.useRealTimers();
});
