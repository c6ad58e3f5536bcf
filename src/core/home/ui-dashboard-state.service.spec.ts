/*
 * Tests the dashboard state through repeated loads of one room, the way replies of the hub would
 * arrive. The start helper builds the service on a memory store, and its load function prepares
 * the dashboard of each tile and then reconciles the result with a snapshot taken beforehand. The
 * first tests check which dashboards exist, how options are read and what survives a reload. Later
 * ones cover the order of cameras, the access control on a fake clock, and the choice of the
 * climate room.
 */
import { memoryStorage, MemoryStore } from '../../testing/memory-store';
import type { CameraOrderEntry, Room, RoomDevice } from '../records/home';
import type { DashboardDefinition } from '../records/dashboards';
import type { SkudUpdateContext } from './skud';
import { UiDashboardStateService } from './ui-dashboard-state.service';

/**
 * The ident and title follow from the id, so tile(3) is 'device-3' with the title 'Device 3';
 * `fields` can override them.
 */
const tile = (device_id: number, fields: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id,
  ident: `device-${device_id}`,
  title: `Device ${device_id}`,
  ...fields,
});

async function start(stored: Record<string, unknown> = {}) {
  const dashboards = new UiDashboardStateService(await memoryStorage(new MemoryStore(stored)));
  const log = vi.spyOn(console, 'info').mockImplementation(() => undefined);
  // Forgets calls that the spy may still hold from an earlier start, as a test counts the lines.
  log.mockClear();
  /** One load of the rooms, as far as dashboards are concerned. */
  const load = (tiles: RoomDevice[], ident: string | null = null) => {
    // Cloning gives new tile objects at each load, so a dashboard that stays the same object owes
    // that to the service and not to the test data.
    const rooms: Room[] = [{ id: 5, title: 'Hall', devices: structuredClone(tiles) }];
    // Taken before any tile is prepared, since reconcileDashboards is given the state from before
    // this load.
    const before = dashboards.dashboardSnapshot();
    const find = (wanted: string) => rooms[0].devices.find((item) => item.ident === wanted) ?? null;
    const zone = (id: number) => rooms.find((room) => room.id === id) ?? null;
    for (const item of rooms[0].devices) dashboards.prepareDashboard(item, zone, find, 'hub');
    dashboards.reconcileDashboards(rooms, ident, before);
    return rooms;
  };
  const idents = () => dashboards.dashboard.map(({ ident }) => ident);
  return { dashboards, load, idents, log };
}

/**
 * All items sit on device-1: items('logo', 'climate') gives two items with the same ident.
 */
const items = (...types: string[]) => types.map((type) => ({ type, ident: 'device-1' }));

it('A device may have several dashboards; each keeps its object while the device declares it', async () => {
  const { dashboards, load, idents, log } = await start();
  const own = { items: items('logo') };
  load([
    tile(1, {
      identifier: 'a',
      dashboard: own,
      dashboards: [{ key: 'b', items: items('weather') }, { key: 'c' }],
    }),
    tile(1, { identifier: 'b' }),
    tile(2, { dashboard: { ...own, options: 'autoselect=false' } }),
  ]);
  const [first] = dashboards.dashboard;
  // The single dashboard goes by the ident of its device, one from the list by ident and key. Key
  // 'c' has no items and yields no dashboard.
  expect(idents()).toEqual(['device-1', 'device-1::dashboard:b', 'device-2']);
  // Counted now, so that the later loads do not add to the number checked below.
  const lines = log.mock.calls.length;

  load([tile(1, { dashboard: own })], 'device-1');
  expect(idents()).toEqual(['device-1', 'device-2']);
  expect(dashboards.dashboard[0]).toBe(first);
  load([tile(2, { dashboard: { ...own, options: 'autoselect=false' } })]);
  expect(idents()).toEqual(['device-2']);
  // A dashboard with autoselect=false is still in the list at this point, yet it does not count
  // here.
  expect(dashboards.dashboardExists).toBe(false);

  expect(lines).toBe(7);
  log.mockClear();
  for (let time = 0; time < 3; time++)
    load([tile(2, { dashboard: { ...own, options: 'autoselect=false' } })]);
  expect(log.mock.calls.length, 'the same again is told once').toBe(3);
});

it('Options are words; unknown ones say nothing', async () => {
  // The dashboard's options mix known words with odd ones. The icon=sun option wins over the
  // tile's 'light', autoselect=no leaves the selection on, and max-width=90%=1 keeps just the part
  // between the equals signs. 'constructor' is a name that every plain object inherits, so a
  // careless lookup in an object would find it.
  const { dashboards, load } = await start();
  const item = (options: string) => ({ type: 'camera', ident: 'device-1', zone_id: 5, options });
  const [hall] = load([
    tile(1, {
      icon: 'light',
      dashboard: {
        options: 'footer icon=sun autoselect=no max-width=90%=1 constructor',
        columns: 24,
        items: [
          item(
            'snapshot=3000 status_icons=smoke,leak title&nbsp;pos variant=big&nbsp;card noheader scroll-x',
          ),
          item(''),
        ],
      },
    }),
  ]);
  const [definition] = dashboards.dashboard;
  expect(definition).toMatchObject({
    id: 1,
    title: 'Device 1',
    icon: 'sun',
    footer: true,
    autoSelect: true,
    maxWidth: '90%',
    minWidth: null,
    background: 'var(--primary-background)',
    columns: 24,
    layouts: [],
    header_items: [],
  });
  // A single ident becomes a list, and &nbsp; stands for a space inside a value, because plain
  // spaces separate the options.
  expect(definition.items[0]).toMatchObject({
    ident: ['device-1'],
    previewInterval: 3000,
    statusIcons: 'smoke,leak',
    variant: 'big card',
    header: false,
    scrollX: true,
  });
  // The zone_id 5 is resolved to the room object itself, not to a copy.
  expect(definition.items[0].zone).toBe(hall);
  // Empty options show the defaults, among them a snapshot every 15 seconds.
  expect(definition.items[1]).toMatchObject({
    previewInterval: 15_000,
    header: true,
    variant: '',
    selected2: 0,
  });
});

it('A dashboard is what a fresh start shows; its widgets keep only what they have learned', async () => {
  const { dashboards, load } = await start();
  const lamp = (id: number, fields = {}) => ({ type: 'switch', ident: `device-${id}`, ...fields });
  const camera = { type: 'camera', ident: 'device-9' };
  const small = { maxViewportWidth: 600, columns: '1fr' };
  load([
    tile(1, {
      dashboard: {
        editable: false,
        rowGap: 8,
        layouts: [small, { columns: '1fr 1fr' }],
        header_items: [{ ident: 'a', title: 'A', value: 1 }],
        items: [lamp(2, { title: 'Hall' }), lamp(3), camera],
      },
    }),
  ]);
  const [shown] = dashboards.dashboard;
  const { items } = shown;
  const [, second, view] = items;
  // Both marks are set while the dashboard is shown; the hub's definition has neither of them.
  view.licensePlate = 'A 123';
  shown['active_header'] = 'b';

  // The new definition drops editable, rowGap, the small layout and lamp 2, and adds a camera.
  // Lamp 3 and the first camera each move up one place.
  const next = tile(1, {
    dashboard: {
      layouts: [{ columns: '1fr 1fr' }],
      header_items: [{ ident: 'b', title: 'B' }],
      items: [lamp(3), camera, { ...camera, ident: 'device-8' }],
    },
  });
  load([next]);
  expect(dashboards.dashboard[0]).toBe(shown);
  // These are compared by content: items[1] must carry the plate set on `view`, which shows that
  // the plate moved along with its camera.
  expect([shown.items, shown.items[0], shown.items[1]]).toEqual([items, second, view]);
  expect(view.licensePlate).toBe('A 123');
  // With the learned marks removed, the rest must equal a fresh start, so a field left over from
  // the first definition would fail the test.
  delete view.licensePlate;
  delete shown['active_header'];
  const fresh = await start();
  fresh.load([next]);
  expect(shown).toEqual(fresh.dashboards.dashboard[0]);
});

it('Cameras stand in the order that the user gave them, then in that of the hub; what is gone takes no place', async () => {
  // Listed out of order on purpose: the position counts, which puts device 3 before device 7.
  const order: CameraOrderEntry[] = [
    { device: { device_id: 7, position: 1 } },
    { device: { device_id: 3, position: 0 } },
  ];
  const { dashboards, load } = await start({ 'hub-cams': order });
  // Device 4 has a place from the hub and device 5 has none, so they follow the user's two in that
  // order.
  const cameras = [7, 5, 4, 3].map((id) => tile(id, { camera_position: id === 4 ? 1 : null }));
  const ident = ['gone', ...cameras.map((camera) => camera.ident)];
  const tiles = [
    tile(1, {
      dashboard: {
        items: [
          { type: 'switch2', ident },
          { type: 'camera', ident },
        ],
      },
    }),
    ...cameras,
  ];
  const [room] = load(tiles);
  const shown = () => dashboards.dashboard[0].items[1].ident;
  const expected = ['device-3', 'device-7', 'device-4', 'device-5'];
  // Lets the stored order arrive, which is read asynchronously. The second load below needs no
  // such wait.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown()).toEqual(expected);
  load(tiles);
  expect(shown(), 'at once when the rooms come anew').toEqual(expected);
  expect(dashboards.dashboard[0].items[0].ident, 'no lock takes the place of another').toContain('gone');
  expect(dashboards.dashboard[0].items[1].ownIdent, 'the hub knows the item by its own').toEqual(ident);
  // Only the cameras in the user's stored order get a cam_pos; the hub's own position for device 4
  // does not count as one.
  expect(room.devices.map(({ device_id, cam_pos }) => [device_id, cam_pos])).toEqual([
    [1, undefined],
    [7, 1],
    [5, undefined],
    [4, undefined],
    [3, 0],
  ]);
});

describe('Access control', () => {
  // Built from local time, so the clock texts expected below are the same in any time zone.
  const now = new Date(2026, 4, 1, 18, 0).getTime();
  beforeEach(() => vi.useFakeTimers({ now }));
  afterEach(() => vi.useRealTimers());

  // Sets up a dashboard with one access-control device and one camera, and runs the first update.
  // The `status` object is read live, so a test changes it to play the next report of the device.
  async function gate(status: Record<string, unknown>) {
    // The start runs on real timers, so that a wait inside it cannot hang on the stopped clock.
    vi.useRealTimers();
    const { dashboards, load } = await start();
    vi.useFakeTimers({ now });
    const rooms = load([
      tile(1, {
        dashboard: {
          items: [
            { type: 'skud', ident: 'device-1' },
            { type: 'camera', ident: ['other', 'cam-1'], options: 'beepsound snapshot=9000' },
          ],
        },
      }),
    ]);
    let lastBeep = 0;
    // Camera 1 matches the second ident of the camera item; camera 3 names a device that the
    // catalogue lacks and so stays empty.
    const params = { external_camera_1: 'cam-1', external_camera_3: 'gone' };
    const context = {
      selectedDashboard: dashboards.dashboard[0],
      rooms,
      getDevicesEx: vi.fn(async (): Promise<unknown> => ({
        devices: [
          { ident: 'device-1', params },
          { ident: 'cam-1', name: 'Gate' },
        ],
      })),
      getFuncModelValue: (_: RoomDevice, path: string) => status[path.replace('device.:ident.status.', '')],
      findDevice: () => null,
      errorLog: vi.fn(),
      getLastBeep: () => lastBeep,
      setLastBeep: (time: number) => (lastBeep = time),
      playBeep: vi.fn(),
    } satisfies SkudUpdateContext;
    const update = async () => {
      dashboards.updateSkud(context);
      // Advancing by zero lets pending promises finish, so the search and the update that follows
      // it are done.
      await vi.advanceTimersByTimeAsync(0);
    };
    await update();
    return {
      dashboards,
      context,
      update,
      camera: (context.selectedDashboard as DashboardDefinition).items[1],
    };
  }

  it('warns of a vehicle that may not come in, at most every five seconds', async () => {
    // The plate's time is in milliseconds and that of presence in seconds. The vehicle came one
    // second before the plate was read, so the plate is its own.
    const status = {
      info_5: 'A 123',
      info_5_last_change: now,
      power_5: true,
      power_5_last_change: now / 1000 - 1,
    };
    const { camera, context, update } = await gate(status);
    expect(camera).toMatchObject({
      licensePlate: 'A 123',
      licensePlateColor: 'var(--event-critical-color)',
      previewInterval: 1000,
    });
    // The status has no input_1 yet, so the permission is undefined, which counts as not allowed.
    expect(context.errorLog).toHaveBeenLastCalledWith('Gate', 'A 123', undefined, '18:00:00', '17:59:59');
    await update();
    expect(context.playBeep).toHaveBeenCalledTimes(1);
    // One millisecond more than the pause, because exactly 5000 would not yet allow a beep. The
    // timer for slow snapshots also fires, and replaces the 9000 from the options.
    vi.advanceTimersByTime(5001);
    expect(camera.previewInterval).toBe(5000);
    // Presence is now one second newer than the plate, as if another vehicle had come whose plate
    // is still unread.
    Object.assign(status, { power_5_last_change: now / 1000 + 1 });
    await update();
    expect(context.playBeep).toHaveBeenCalledTimes(2);
    expect(camera.licensePlate, 'the plate of the vehicle before').toBe('?????????');
    Object.assign(status, { input_1: true });
    await update();
    expect(camera.licensePlateColor).toBe('var(--event-allowed-color)');
    Object.assign(status, { power_5: false });
    await update();
    expect(camera.licensePlateColor).toBe('var(--primary-shaded-color)');
    // The entries found at first are used again, so five updates load the catalogue once.
    expect(context.getDevicesEx).toHaveBeenCalledTimes(1);
  });

  it('shows no plates when the hub does not name its cameras', async () => {
    const { dashboards, context, update, camera } = await gate({ info_5: 'A 123' });
    const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // Emptying the list forces a new search, this time with a failing catalogue.
    dashboards.skudDevices = [];
    camera.licensePlate = undefined;
    const failure = new Error('no answer');
    context.getDevicesEx.mockRejectedValue(failure);
    await update();
    await update();
    // The browser has words of its own for the console.
    expect(error.mock.calls.filter(([reason]) => reason === failure)).toHaveLength(1);
    // One successful load in gate and one failed load here; the last update does not try again.
    expect(context.getDevicesEx).toHaveBeenCalledTimes(2);
    expect(camera.licensePlate).toBeUndefined();
    error.mockRestore();
  });
});

it('The climate of a dashboard belongs to the last room that holds its device', async () => {
  const { dashboards, load } = await start();
  const [room] = load([tile(1, { dashboard: { items: items('logo', 'climate') } })]);
  // Rooms 5 and 6 both hold the device and room 7 holds none, so the answer is 6, neither the
  // first match nor the last room.
  const rooms = [room, { ...room, id: 6 }, { ...room, id: 7, devices: [] }];
  const [selectedDashboard] = dashboards.dashboard;
  expect(dashboards.findClimateRoomId({ selectedDashboard, rooms })).toBe(6);
  expect(dashboards.findClimateRoomId({ selectedDashboard: null, rooms })).toBeNull();
});
