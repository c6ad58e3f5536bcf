/*
 * Exercises the rooms state service against a fake socket, an in-memory store and a mocked facade,
 * with the storage and dashboard services being real ones. The builders below make rooms, tiles
 * and functions in the shape a hub sends. A test loads one reply, keeps references to the
 * resulting objects, loads another and checks which objects, marks and menu updates survive. The
 * later tests cover folding, groups, the stored copy, sensor tiles and room pages, which are
 * derived from the loaded tree, so a load has to come first. Each call of the setup helper gives
 * fresh services, and nothing is shared between tests.
 */
import { FamilyHome } from '../../../demo/home/home';
import { LOCALIZATIONS } from '../../assets/texts';
import { memoryStorage, MemoryStore } from '../../testing/memory-store';
import type { SocketService } from '../link/socket.service';
import type { DeviceFunction, Room, RoomDevice, RoomSensorTile } from '../records/home';
import type { LiveDevice, RoomSensors } from '../records/live';
import { UiDashboardStateService } from './ui-dashboard-state.service';
import { UiRoomsStateService, type RoomsHost } from './ui-rooms-state.service';

/**
 * The ident follows from the id, so tile(1) is found as 'device-1'. The spread stands last, so a
 * test can override any field, even the ident, without touching the id.
 */
const tile = (device_id: number, fields: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id,
  ident: `device-${device_id}`,
  title: `Device ${device_id}`,
  functions: [],
  ...fields,
});

/**
 * With parent_id null the room belongs to no floor; the page tests depend on this being null and
 * not undefined.
 */
const room = (id: number, devices: RoomDevice[] = [], fields: Partial<Room> = {}): Room => ({
  id,
  title: `Room ${id}`,
  parent_id: null,
  devices,
  ...fields,
});

const slider = (type: string, fields: Partial<DeviceFunction> = {}): DeviceFunction => ({
  type,
  view: 'slider',
  data: { command: type },
  ...fields,
});

/**
 * Builds parallel arrays with one entry per title, so an index means the same reading in each.
 * 'Humidity' gives the type 'humidity' and the model 'device.:ident.status.Humidity'.
 */
const info = (titles: string[]): DeviceFunction => ({
  type: 'info',
  view: 'info',
  types: titles.map((title) => title.toLowerCase()),
  models: titles.map((title) => `device.:ident.status.${title}`),
  titles,
  measures: titles.map(() => '°C'),
});

/**
 * The live array it returns is the very one the fake socket holds as data.device, so a test that
 * pushes into it changes what the service reads. The server id goes both to the storage, where it
 * names the hub in use, and to the facade, where it names the key for saving.
 */
async function start(server = 'hub') {
  const store = new MemoryStore();
  const storage = await memoryStorage(store);
  storage.server_id = server;
  const live: LiveDevice[] = [];
  const socket = {
    data: { device: live },
    refreshNext: vi.fn(),
    forgetDevices: vi.fn(),
    getZoneDevices: vi.fn(async (_ident?: string): Promise<unknown> => []),
  };
  const dashboards = new UiDashboardStateService(storage);
  const state = new UiRoomsStateService(storage, socket as unknown as SocketService, dashboards);
  // Checked with satisfies instead of a type annotation, so the fields keep their mock types and
  // tests can still call mockClear or read mock.calls.
  const ui = {
    cameraExists: false,
    multimediaExists: false,
    multimedia: [],
    servers: { defaultId: server },
    roomsSubject: { next: vi.fn() },
    startLoading: vi.fn(),
    stopLoading: vi.fn(),
    updateHeaderItems: vi.fn(),
    updateFooterMenu: vi.fn(),
  } satisfies RoomsHost;
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  /** As the hub would send it: a copy. */
  const load = (rooms: Room[], ident: string | null = null) =>
    state.loadRooms(ui, structuredClone(rooms), ident);
  return { state, storage, store, socket, dashboards, ui, load, live };
}

const home = () => {
  const family = new FamilyHome({ language: 'en' });
  const ask = (query = '') => {
    const reply = family.request('get', `/api/v2/zones/devices${query}`, null, family.users[0]);
    // The trip through JSON cuts every reference into the family's own objects and drops undefined
    // fields, as a reply over a wire would.
    return JSON.parse(JSON.stringify(reply)) as Room[];
  };
  return { family, ask };
};

describe('A reload', () => {
  it('keeps the objects and what they show; marks of the moment go', async () => {
    const { state, load } = await start();
    // The second load leaves out room 2 and the dashboard of the tile. Both must then be gone,
    // because a whole tree also speaks through what it lacks.
    load([room(1, [tile(1, { functions: [slider('level'), slider('speed')], dashboard: {} })]), room(2)]);
    const [{ devices }] = state.rooms;
    const [kept] = devices;
    const [level] = kept.functions!;
    Object.assign(kept, { value: 1, loading: 1, expanded: true });
    // value, moving and error must outlive the reload, while pendingValue, loading and color must
    // not; the toEqual further down lists exactly what may remain.
    Object.assign(level, { value: 40, moving: true, pendingValue: 50, loading: 50, error: 30, color: 'red' });

    load([
      room(1, [tile(1, { title: 'New', functions: [slider('level', { title: 'New' }), slider('speed')] })]),
    ]);
    expect(state.rooms.map(({ id }) => id)).toEqual([1]);
    expect(state.findDevice('device-1')).toBe(kept);
    expect(kept).toMatchObject({ title: 'New', value: 1, expanded: true });
    expect(kept).not.toHaveProperty('dashboard');
    expect(kept.functions![0]).toBe(level);
    expect(level).toEqual({ ...slider('level', { title: 'New' }), value: 40, moving: true, error: 30 });

    const [, speed] = kept.functions!;
    // The same functions return in another order with a new one between them. indexOf yields 0 for
    // the old speed object, -1 for the unknown volume and 1 for the old level object, so the
    // result proves both identity and order.
    load([room(1, [tile(1, { functions: ['speed', 'volume', 'level'].map((type) => slider(type)) })])]);
    expect(kept.functions!.map((func) => [speed, level].indexOf(func))).toEqual([0, -1, 1]);
  });

  it.each([null, 'device-1'])('tells the tiles of one device apart (%s)', async (ident) => {
    const { state, load } = await start();
    // Three tiles share one id and ident and differ in the identifier alone, which one of them
    // lacks. Matching by ident would mix them up.
    const tiles = (title: string) =>
      [undefined, 'b', 'a'].map((identifier) => tile(1, { identifier, title: `${title} ${identifier}` }));
    load([room(1, [...tiles('Old'), tile(2)])]);
    const before = [...state.rooms[0].devices];
    // A reply about one device may omit tile 2, but a whole tree has to repeat it or it would be
    // removed. The reversed order rules out matching by place.
    load([room(1, [...tiles('New').reverse(), ...(ident ? [] : [tile(2)])])], ident);
    expect(new Set(state.rooms[0].devices)).toEqual(new Set(before));
    // The titles are read from the objects held before the reload, so finding the new ones there
    // shows that the reply was written into those same objects.
    expect(before.map(({ title }) => title)).toEqual(['New undefined', 'New b', 'New a', 'Device 2']);
  });

  it('makes no tile another one when a restored hub has given the ids anew', async () => {
    const { state, load } = await start();
    load([room(1, [tile(1), tile(2)])]);
    const held = state.findDevice('device-1')!;
    // The ids stay while the idents swap. Matching by id alone would turn the held tile into
    // 'device-2' under a screen that still shows 'device-1'.
    load([room(1, [tile(1, { ident: 'device-2' }), tile(2, { ident: 'device-1' })])]);
    expect(held.ident).toBe('device-1');
  });

  it('of one device adds and removes nothing, unless the hub sends the whole tree', async () => {
    const { state, load } = await start();
    load([room(1, [tile(1)]), room(2)]);
    // Room 1 lacks tile 3 and room 4 is unknown, so a reply about one device finds nothing to
    // merge into and leaves the tree alone.
    load([room(1, [tile(3)]), room(4, [tile(3)])], 'device-3');
    const idents = () =>
      state.rooms.map(({ id, devices }) => [id, ...devices.map(({ device_id }) => device_id)]);
    expect(idents()).toEqual([[1, 1], [2]]);
    // full_snapshot on a room outweighs the ident: the list counts as the whole tree, so tile 3 is
    // added and room 2, which is missing from it, goes.
    load([room(1, [tile(1), tile(3)], { full_snapshot: true })], 'device-3');
    expect(idents()).toEqual([[1, 1, 3]]);
  });

  it('makes the menus anew only when there is something else to offer', async () => {
    const { ui, load } = await start();
    const camera = tile(1, { functions: [{ type: 'stream', view: 'camera' }] });
    const panel = (title: string) => ({ ...camera, dashboard: { title, items: [] } });
    const player = (title: string) => tile(2, { multimedia: true, title });
    // Each step holds the reply, the ident it was asked for and whether the footer is made anew.
    // The steps build on each other: a camera appears, then a dashboard, then its title changes.
    // In the seventh the camera is folded onto device-2 and no longer counts, while a player
    // arrives; after that a new player title is enough.
    const steps: [Room[], string | null, boolean][] = [
      [[room(1, [tile(2)])], null, false],
      [[room(1, [camera])], null, true],
      [[room(1, [camera])], null, false],
      [[room(1, [panel('Old')])], 'device-1', true],
      [[room(1, [panel('New')])], 'device-1', true],
      [[room(1, [panel('New')])], null, false],
      [[room(1, [{ ...camera, group_parent_device: 'device-2' }, player('Old')])], null, true],
      [[room(1, [player('New')])], null, true],
      [[room(1, [player('New')])], null, false],
    ];
    const made = steps.map(([rooms, ident]) => {
      // Cleared before each load, so the count belongs to this step and also catches a menu made
      // twice.
      ui.updateFooterMenu.mockClear();
      load(rooms, ident);
      return ui.updateFooterMenu.mock.calls.length === 1;
    });
    expect(made).toEqual(steps.map(([, , expected]) => expected));
    expect(ui).toMatchObject({
      cameraExists: false,
      multimediaExists: true,
      multimedia: [{ ident: 'device-2', title: 'New' }],
    });
  });

  it('drops the answer of a hub that was left, and leaves all as it was when there is none', async () => {
    const { state, storage, store, socket, ui, load } = await start();
    load([room(1)]);
    // The first question fails and the second is answered. Both are asked of 'hub', and the server
    // id changes before either promise callback can run, so the late room 2 must not replace room
    // 1.
    socket.getZoneDevices.mockRejectedValueOnce(new Error('no answer')).mockResolvedValue([room(2)]);
    state.updateRooms(ui);
    state.updateRooms(ui);
    storage.server_id = 'other';
    await new Promise((resolve) => setTimeout(resolve));
    expect(state.rooms.map(({ id }) => id)).toEqual([1]);
    // The hash sign has to be encoded, or it would start a URL fragment; 'lamp#1' is sent as
    // 'lamp%231'.
    state.updateRooms(ui, 'lamp#1');
    await new Promise((resolve) => setTimeout(resolve));
    expect(socket.getZoneDevices).toHaveBeenLastCalledWith('lamp%231');
    // Saving follows half a second after an answer, hence the polling. The key comes from the
    // facade's defaultId, which is still 'hub' although the storage now names 'other'.
    await vi.waitFor(() => expect(store.values.has('hub-rooms')).toBe(true));
  });

  // The arrays say for each room whether it holds device-1: [0, 1] to [1, 0] moves it from room 1
  // to room 0.
  it.each([
    ['comes', [0, 0], [0, 1]],
    ['goes', [0, 1], [0, 0]],
    ['moves', [0, 1], [1, 0]],
  ])('asks for everything when a device %s, once', async (_, before, now) => {
    const { state, socket, ui, load } = await start();
    const rooms = (counts: number[]) => counts.map((count, id) => room(id, count ? [tile(1)] : []));
    load(rooms(before));
    // Answers as a hub would: with an ident just the rooms that hold the device, without one the
    // whole tree.
    socket.getZoneDevices.mockImplementation(async (ident) =>
      rooms(now).filter(({ devices }) => !ident || devices.length),
    );
    // The first round takes two questions, since the answer about the device disagrees with the
    // tree and the whole tree is fetched. In the second round both agree, so one more question
    // makes three; a fourth would hint at an endless loop.
    for (const questions of [2, 3]) {
      state.updateRooms(ui, 'device-1');
      await new Promise((resolve) => setTimeout(resolve));
      expect(socket.getZoneDevices).toHaveBeenCalledTimes(questions);
      expect(state.rooms.map(({ devices }) => devices.length)).toEqual(now);
    }
  });

  it('that fails is known until the next one, and only of the hub in use', async () => {
    const { state, storage, socket, ui } = await start();
    socket.getZoneDevices.mockRejectedValue({});
    state.updateRooms(ui);
    await new Promise((resolve) => setTimeout(resolve));
    expect(state.silentHub).toBe('hub');
    // Asking again clears the mark at once, before any answer. The hub then changes while the
    // question is open, so its failure must not be held against the new one.
    state.updateRooms(ui);
    expect(state.silentHub).toBeUndefined();
    storage.server_id = 'other';
    await new Promise((resolve) => setTimeout(resolve));
    expect(state.silentHub).toBeUndefined();
  });
});

describe('A folded device', () => {
  const parent = (titles = ['Temperature']) => tile(1, { functions: [slider('level'), info(titles)] });
  const child = (id: number, fields: Partial<RoomDevice> = {}) =>
    tile(id, {
      group_parent_device: 'device-1',
      title: `Child ${id}`,
      functions: [slider('level'), slider('speed'), info(['Temperature', 'Humidity'])],
      ...fields,
    });
  // Describes the parent's functions as text: merged info by its display titles, others by type
  // and source device. The parent's own functions carry no device, which leaves the trailing space
  // in 'level '.
  const shown = (state: UiRoomsStateService) =>
    state
      .findDevice('device-1')!
      .functions!.map(({ type, device, displayTitles }) => displayTitles ?? `${type} ${device?.ident ?? ''}`);

  it('stands once on its parent, however often it is loaded', async () => {
    const { state, load } = await start();
    const all = [room(1, [parent(), child(2), child(3)])];
    // A child's function of a type the parent has stands behind the parent's own, in loading
    // order; types the parent lacks come at the end, the later child first. Info functions merge
    // into one, and each title names its device because both readings have several sources.
    const expected = [
      'level ',
      'level device-2',
      'level device-3',
      [
        'Device 1: Temperature',
        'Child 3: Temperature',
        'Child 3: Humidity',
        'Child 2: Temperature',
        'Child 2: Humidity',
      ],
      'speed device-3',
      'speed device-2',
    ];
    load(all);
    const folded = state.findDevice('device-1')!.functions![1];
    expect(shown(state)).toEqual(expected);
    load(all);
    // Replies about a single child and then about the parent must each leave the full result. This
    // works because a load unfolds the tiles before merging and folds them again afterwards.
    load([room(1, [child(2)])], 'device-2');
    load([room(1, [parent()])], 'device-1');
    expect(shown(state)).toEqual(expected);
    expect(state.findDevice('device-1')!.functions![1], 'a slider under a finger').toBe(folded);
    // Children remain in the room's devices but are kept out of its groups, so one tile is left to
    // be seen.
    expect(state.rooms[0].groups!.flatMap(({ devices }) => devices).length).toBe(1);

    // Without the info of child 2, humidity has child 3 as its single source and loses the device
    // name, while temperature still has two sources and keeps them.
    load([room(1, [child(2, { functions: [slider('speed')] })])], 'device-2');
    expect(shown(state)).toEqual([
      'level ',
      'level device-3',
      ['Device 1: Temperature', 'Child 3: Temperature', 'Humidity'],
      'speed device-3',
      'speed device-2',
    ]);
  });

  it('of a folded device stands on the tile that is seen, as itself', async () => {
    const { state, load } = await start();
    const all = [
      room(1, [
        parent(),
        child(2, { functions: [slider('speed')] }),
        child(3, { group_parent_device: 'device-2', functions: [slider('angle')] }),
      ]),
    ];
    load(all);
    load(all);
    expect(shown(state)).toEqual(['level ', 'info ', 'angle device-3', 'speed device-2']);
  });

  it.each([null, 'device-2'])(
    'is a tile of its own again when the hub folds it no more (%s)',
    async (ident) => {
      const { state, load } = await start();
      const others = [parent(), tile(4)];
      const tiles = () => state.rooms[0].groups!.flatMap(({ devices }) => devices.map(({ title }) => title));
      load([room(1, [...others, child(2, { side_menu: true })])]);
      expect(tiles()).toEqual(['Device 1', 'Device 4']);
      // The new tile has no group_parent_device. It must return to the groups, take its functions
      // off the parent and lose side_menu, which the reply no longer mentions.
      load([room(1, [...(ident ? [] : others), tile(2)])], ident);
      expect(tiles()).toEqual(['Device 1', 'Device 4', 'Device 2']);
      expect(shown(state)).toEqual(['level ', 'info ']);
      expect(state.findDevice('device-2')).not.toHaveProperty('side_menu');
    },
  );

  it('stays a tile of its own when its parent is not in the room', async () => {
    const { state, load } = await start();
    // Folding works within the devices of one room, so a parent in room 1 gains nothing from a
    // child in room 2.
    load([room(1, [parent()]), room(2, [child(2)])]);
    expect(shown(state)).toEqual(['level ', 'info ']);
  });
});

it('Tiles stand in the groups of the hub, in its order; a single group needs no title', async () => {
  const { state, ui, load } = await start();
  load([
    room(1, [
      tile(1, { device_group_id: 2, position: 2 }),
      tile(2),
      tile(3, { device_group_id: 5, position: 1 }),
    ]),
  ]);
  const groups = () =>
    state.rooms[0].groups!.map(({ title, devices }) => [title, ...devices.map(({ device_id }) => device_id)]);
  // Without groups from the hub the tiles share one, whose title is blanked. Inside it the tile
  // without a position comes first, then positions 1 and 2.
  expect(groups()).toEqual([['', 2, 3, 1]]);
  Object.assign(ui, {
    device_groups: [
      { id: 5, title: 'Light' },
      { id: 2, title: 'Climate' },
    ],
  });
  state.rebuildRoomGroups(ui, 'test');
  // Order follows the place in device_groups and not the id, so group 5 precedes group 2. Tile 2
  // has no group and stands last under the blank title, which stays since there are now several
  // groups.
  expect(groups()).toEqual([
    ['Light', 3],
    ['Climate', 1],
    [' ', 2],
  ]);
  expect(ui.roomsSubject.next).toHaveBeenLastCalledWith({ source: 'test' });
});

it('The family home comes back from the store as it was, whatever the screens put on it', async () => {
  const { state, store, ui, dashboards } = await start();
  state.loadRooms(ui, home().ask());
  const items = dashboards.dashboard.flatMap((dashboard) => dashboard.items);
  // Collects dashboard items that name a zone but were not linked to the room with that id; none
  // may be left.
  expect(items.filter(({ zone_id, zone }) => zone_id && zone?.id !== zone_id)).toEqual([]);
  items[0].zone = state.rooms[1];
  const [first] = state.rooms[1].devices;
  // A function cannot be cloned or written as JSON, so saving has to leave it out. Of the other
  // marks value must come back, while loading must not.
  Object.assign(first, { onChange: () => undefined, loading: 1, value: 1 });

  state.saveRooms('hub');
  await new Promise((resolve) => setTimeout(resolve));
  const restarted = await start();
  // The restarted service has a store of its own, so the rooms are read from the first store and
  // loaded like a reply from the hub.
  restarted.state.loadRooms(restarted.ui, (await store.get('hub-rooms')) as Room[]);
  const outline = (rooms: Room[]) =>
    rooms.map(({ id, groups, devices }) => [
      id,
      groups!.map(({ title }) => title),
      devices.map(({ ident, functions }) => [
        ident,
        functions!.map(({ type, types, device }) => [type, types, device]),
      ]),
    ]);
  expect(outline(restarted.state.rooms)).toEqual(outline(state.rooms));
  expect(restarted.state.findDevice(first.ident)).toMatchObject({ value: 1 });
  expect(restarted.state.findDevice(first.ident)!.loading).toBeUndefined();
});

describe('The readings of a room', () => {
  const lcl = LOCALIZATIONS.en;

  it('are announced by its devices until the hub has sent them', async () => {
    const { state, load } = await start();
    load([
      room(1, [tile(1, { functions: [info(['Humidity', 'Door']), { ...info(['CO2']), view: 'title' }] })]),
    ]);
    const tiles: RoomSensorTile[] = [];
    state.updateIcons({ lcl, roomSensors: null }, tiles, 1);
    // With no readings yet, the tiles come from the info functions and are marked as loading.
    // 'Door' yields no tile, and a function with the view 'title' counts too.
    expect(tiles.map(({ ident, title, temp, loading }) => [ident, title, temp, loading])).toEqual([
      ['humidity', lcl.parameters.humidity, true, true],
      ['co2', lcl.parameters.co2, true, true],
    ]);

    const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000;
    const roomSensors: RoomSensors = {
      measures: { temperature: { title: 'T', measure: '°C', index: 1 }, co2: { index: 2 } },
      items: [
        {
          id: 1,
          values: [
            { kind: 'co2', value: 400, updated_at: minutesAgo(11) },
            { kind: 'temperature', value: 0, updated_at: minutesAgo(9) },
            { kind: 'voc', value: null },
          ],
        },
        { id: 2, values: [{ kind: 'humidity', value: 50 }] },
      ],
    };
    state.updateIcons({ lcl, roomSensors }, tiles, 1);
    const [temperature] = tiles;
    // Zero is a real reading and shows as '0°C'; co2 has no measure and shows the bare number. A
    // reading 9 minutes old still counts as connected, one 11 minutes old does not.
    expect(tiles.map(({ displayValue, disconnected }) => [displayValue, disconnected])).toEqual([
      ['0°C', false],
      ['400', true],
    ]);
    // The other sensor is gone.
    roomSensors.items[0].values = [{ kind: 'temperature', value: 1 }];
    state.updateIcons({ lcl, roomSensors }, tiles, 1);
    expect(tiles.map(({ displayValue }) => displayValue)).toEqual(['1°C']);
    // The tile object is reused across updates, so a view that holds it sees the new value.
    expect(tiles[0]).toBe(temperature);
  });

  // Smoke on the second device replaces a leak on the first, but within one device leak comes
  // before smoke. Motion on the second replaces neither leak nor magnet, and a status that is
  // false counts as none.
  it.each([
    [{ leak: true }, { smoke: true }, 'smoke'],
    [{ leak: true, smoke: true }, { motion: true }, 'leak'],
    [{ magnet: true }, { motion: true }, 'door_sensor'],
    [{ motion: true }, {}, 'motion'],
    [{ leak: false }, {}, null],
  ])('%j and %j mean: %s', async (one, other, expected) => {
    const { state, live, load } = await start();
    load([room(1, [tile(1), tile(2)])]);
    live.push({ ident: 'device-1', status: one }, { ident: 'device-2', status: other });
    // This device stands in no room, so its smoke must not show; in the last row the result stays
    // null despite it.
    live.push({ ident: 'elsewhere', status: { smoke: true } });
    expect(state.getActiveStatus(state.rooms[0])).toBe(expected);
  });
});

describe('The pages of the rooms', () => {
  const tree = [
    room(10, [], { is_parent: true, position: 2, title: 'Attic' }),
    room(20, [], { is_parent: true, position: 1 }),
    room(11, [], { parent_id: 10, position: 1 }),
    room(12, [], { parent_id: 10, position: 0 }),
    room(21, [], { parent_id: 20 }),
    room(1),
    room(2, [], { parent_id: undefined }),
  ];

  it('follow the floors, and stay while nothing moves', async () => {
    const { state, load } = await start();
    load(tree);
    const pages = (toolbarHidden = false) => {
      state.dashboardUpdateRooms({ roomParent: 20, toolbarHidden });
      return state.rooms2.map(({ id, visible, rooms }) => [id, visible, ...rooms.map((item) => item.id)]);
    };
    // Rooms without a floor form the first page, then the floors follow by position, 20 before 10,
    // and so do the rooms in them, 12 before 11. Room 2, whose parent_id is undefined and not
    // null, is on no page.
    expect(pages()).toEqual([
      [null, false, 1],
      [20, true, 21],
      [10, false, 12, 11],
    ]);
    expect(state.findZone(12)!.delay).toBe('50ms');
    const kept = state.rooms2;
    // Stands for a mark that a screen puts on a page. It must survive the reload, while the new
    // title of the floor still arrives on the same page object.
    kept[2].animation = 'fadeOut';
    load(tree.map((item) => (item.id === 10 ? { ...item, title: 'Top' } : item)));
    pages();
    expect(state.rooms2).toBe(kept);
    expect(kept[2]).toMatchObject({ title: 'Top', animation: 'fadeOut' });
    // With the toolbar hidden the pages collapse into one that holds the rooms of all floors in
    // page order.
    expect(pages(true)).toEqual([[null, false, 1, 21, 12, 11]]);
  });

  it('of another hub are new, even when its rooms are called the same', async () => {
    const { state, load } = await start();
    for (let hub = 0; hub < 2; hub++) {
      // Emptying the list makes the second load build new room objects, while rooms2 still holds
      // the pages of the first pass with equal ids.
      state.rooms = [];
      load(tree);
      state.dashboardUpdateRooms({ roomParent: null, toolbarHidden: false });
    }
    // Compared by identity: pages kept because their ids match would go on showing the room
    // objects of the previous hub.
    expect(state.rooms2[0].rooms[0]).toBe(state.findZone(1));
  });
});
