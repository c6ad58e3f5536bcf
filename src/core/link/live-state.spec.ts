/*
 * Checks how LiveState turns what a hub says into stored data and announcements. A test signs in
 * on the local line, lets a socket speak, and then looks at the data or at what its subscriptions
 * have heard. Time is faked, because batches, announcements and the repeated questions for charts
 * depend on it. The order of messages and waits within a test is therefore part of what it checks,
 * and a wait added between two messages can change the result.
 */
import { fakeHub } from '../../testing/fake-hub';
import { DeviceFunction } from '../records/home';
import { LiveDevice, Summary } from '../records/live';
import { LiveState } from './live-state';

describe('the live state', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // Connecting makes two sockets, first the local one and then that of the relay. Only the local
  // one is signed in here.
  async function setUp() {
    const fake = fakeHub();
    const live = new LiveState(fake.hub, fake.errors, fake.zone);
    // The relay stays, as if a request still waited there.
    fake.hub.waitingRequests = { hasPendingRequests: () => true, retryPendingRequests: () => undefined };
    fake.hub.connect('vesk-1', 'http://hub', true);
    const [local, cloud] = fake.sockets;
    await fake.authenticate(local);
    return { ...fake, live, data: live.data, local, cloud };
  }

  it('applies what comes within a second of the last batch in one go', async () => {
    const { live, data, local, zone } = await setUp();
    let batches = 0;
    let entries = 0;
    const refreshed: unknown[] = [];
    live.refreshExSub().subscribe(() => batches++);
    live.refreshSub().subscribe((event) => refreshed.push(event?.index));
    zone.onUnstable.subscribe(() => entries++);

    // The first news after a quiet time is applied at once, without a timer; it starts the second
    // in which later news is gathered.
    local.say('device', [{ ident: 'a', status: { power: 0 } }]);
    expect([batches, refreshed]).toEqual([1, [undefined]]);
    for (let at = 1; at <= 10; at++) {
      await vi.advanceTimersByTimeAsync(30);
      local.say('device', { data: [{ ident: 'a', status: { power: at } }] });
    }
    // Ten steps of 30 ms and these 699 make 999 ms since the first batch, so the second one is
    // still due. The next millisecond brings it, with a single entry into Angular's zone for all
    // ten updates.
    await vi.advanceTimersByTimeAsync(699);
    expect([batches, entries]).toEqual([1, 1]);
    await vi.advanceTimersByTimeAsync(1);
    expect([batches, entries]).toEqual([2, 2]);
    expect(data.device).toEqual([{ ident: 'a', status: { power: 10 } }]);
    // One batch still announces each of its ten records, all at index 0, where the device is
    // stored. The very first record was new and came without an index.
    expect(refreshed.slice(1)).toEqual(Array(10).fill(0));

    // The last batch is now more than a second old, so the next record does not wait.
    await vi.advanceTimersByTimeAsync(1500);
    local.say('device', [{ ident: 'b' }]);
    expect(batches).toBe(3);
  });

  it('does not carry the rest of a batch over to the next hub', async () => {
    const { hub, data, local } = await setUp();
    local.say('device', [{ ident: 'a' }]);
    // Device a has gone in at once and b waits for the rest of the second. The list is then
    // emptied by hand, so only a late b could fill it again.
    local.say('device', [{ ident: 'b' }]);
    data.device = [];
    hub.connect('vesk-2', 'http://other');
    await vi.advanceTimersByTimeAsync(2000);
    expect(data.device).toEqual([]);
  });

  // A row holds a name, the stored status, the received one and the result. Names decide between
  // merging and renewing: song C is another record than song A, so artist B goes with it, while a
  // song without a title is a piece and changes only the artist. The status itself is exempt, so
  // Radio becomes Film and keeps its song. Lists are merged item by item only when their lengths
  // agree.
  it.each<[string, object, object, object]>([
    ['keeps what the update lacks', { a: 1, b: 2 }, { b: 3 }, { a: 1, b: 3 }],
    ['keeps the first capabilities', { capabilities: [1] }, { capabilities: [2] }, { capabilities: [1] }],
    ['never adds capabilities later', { a: 1 }, { capabilities: [1], displays: {} }, { a: 1 }],
    [
      'replaces climate equipment whole',
      { climate_equipment: { a: 1 } },
      { climate_equipment: { b: 1 } },
      { climate_equipment: { b: 1 } },
    ],
    [
      'merges a list of the same length',
      { list: [{ a: 1 }, 2] },
      { list: [{ b: 1 }, 3] },
      { list: [{ a: 1, b: 1 }, 3] },
    ],
    [
      'takes nothing over from another record',
      { song: { title: 'A', artist: 'B' }, list: [{ date: 1, t: 5 }, { t: 0 }] },
      { song: { title: 'C' }, list: [{ date: 2 }, { date: 1, t: 6 }] },
      { song: { title: 'C' }, list: [{ date: 2 }, { date: 1, t: 6 }] },
    ],
    [
      'takes a piece for what it is',
      { title: 'Radio', song: { title: 'A', artist: 'B' }, list: [{ date: 1, t: 5, icon: 'sun' }] },
      { title: 'Film', song: { artist: 'D' }, list: [{ date: 1, t: 6 }] },
      { title: 'Film', song: { title: 'A', artist: 'D' }, list: [{ date: 1, t: 6, icon: 'sun' }] },
    ],
    ['replaces a list of another length', { list: [{ a: 1 }] }, { list: [] }, { list: [] }],
    ['lets a value take another form', { a: { b: 1 }, c: [1] }, { a: 0, c: { d: 1 } }, { a: 0, c: { d: 1 } }],
  ])('%s', async (_name, stored, received, expected) => {
    const { data, local } = await setUp();
    // Both records name the same device in one message, so the second is merged into what the
    // first has left.
    local.say('device', [
      { ident: 'a', status: stored },
      { ident: 'a', status: received },
    ]);
    expect(data.device).toEqual([{ ident: 'a', status: expected }]);
  });

  it('keeps the objects that pages hold, and its own kind', async () => {
    const { data, local } = await setUp();
    local.say('device', [{ ident: 'a', status: { rgb: { r: 1 }, forecast: [{ date: 1 }] } }]);
    // These references are taken before the update and compared after it: a merge that put new
    // objects in their place would leave the old values here. The day gets another date and so
    // counts as another record, yet its object stays and only its fields are renewed.
    const { rgb, forecast } = data.device[0].status as { rgb: object; forecast: object[] };
    const [day] = forecast;
    await vi.advanceTimersByTimeAsync(1000);
    // JSON.parse makes __proto__ an ordinary key of the object, as a message from outside would
    // have it; in an object literal it would set the prototype instead, and the merge would never
    // meet the key.
    const update = JSON.parse(
      '[{"ident":"a","status":{"rgb":{"r":2},"forecast":[{"date":2}],"__proto__":{"hacked":true}}}]',
    );
    local.say('device', update as LiveDevice[]);
    expect([rgb, day]).toEqual([{ r: 2 }, { date: 2 }]);
    expect((data.device[0].status as { hacked?: boolean }).hacked).toBeUndefined();
  });

  it('merges summaries by id and marks what came', async () => {
    const { data, local } = await setUp();
    const first: Summary = {
      info: [
        { id: 'co2', index: 2 },
        { id: 'temperature', index: 1, title: 'T' },
      ],
      devices: [{ id: 1, index: 1 }],
      weather: [{ id: 2 }, { id: 1 }],
    };
    local.say('summary', first);
    // The second summary drops co2, which it lacks, adds voc, and renews temperature, which keeps
    // its title. The result is sorted by index, so voc comes first. Devices are not mentioned at
    // all and stay as they were, without a mark.
    local.say('summary', {
      info: [
        { id: 'voc', index: 0 },
        { id: 'temperature', index: 1 },
      ],
      weather: [{ id: 1 }],
    });
    expect(data.summary).toEqual({
      info: [
        { id: 'voc', index: 0, changed: true },
        { id: 'temperature', index: 1, title: 'T', changed: true },
      ],
      devices: [{ id: 1, index: 1 }],
      weather: [{ id: 1, changed: true }],
    });
  });

  it('adds and renews room sensors, and replaces them only when forced', async () => {
    const { data, local } = await setUp();
    // The value serves as the time, too, so a renewed reading must show both fields changed.
    const reading = (kind: string, value: number) => ({ kind, value, status: null, updated_at: value });
    const measures = { co2: { title: 'CO2' } };
    local.say('room-sensors', { measures, items: [{ id: 1, values: [reading('co2', 1)] }] });
    local.say('room-sensors', {
      measures: { voc: { title: 'VOC' } },
      items: [
        { id: 1, values: [reading('co2', 2), reading('voc', 3)] },
        { id: 2, values: [] },
      ],
    });
    expect(data.room_sensors).toEqual({
      measures: { ...measures, voc: { title: 'VOC' } },
      items: [
        { id: 1, values: [reading('co2', 2), reading('voc', 3)] },
        { id: 2, values: [] },
      ],
    });
    local.say('room-sensors', { measures, items: [], force: true });
    expect(data.room_sensors?.items).toEqual([]);
  });

  it('keeps the last 100 lines of the hub log, each once', async () => {
    const { data, local } = await setUp();
    const line = (id: number) => ({ id, message: `${id}` });
    local.say('logs', [line(151), line(3)]);
    // The hub now sends 150 down to 1, and 3 is known already. Together with 151 that makes 151
    // different lines, of which the last 100 are 52 to 151, in ascending order.
    local.say(
      'logs',
      Array.from({ length: 150 }, (_, at) => line(150 - at)),
    );
    expect(data.logs.map(({ id }) => id)).toEqual(Array.from({ length: 100 }, (_, at) => at + 52));
  });

  it('announces what has changed after 3 s of quiet, and not in edit mode', async () => {
    const { live, local } = await setUp();
    const idents: unknown[] = [];
    live.deviceUpdateSub().subscribe((ident) => idents.push(ident));
    live.skipUnassignedDevices = [{ id: 2 }];
    const notify = (type: string, ident: string, id: number) =>
      local.say('notify', { system: true, type, ident, device: { id } });
    notify('device-create', 'a', 1);
    await vi.advanceTimersByTimeAsync(2000);
    notify('device-update', 'b', 1);
    notify('device-update', 'c', 2);
    // Edit mode begins before the 3 s of quiet are over. The 7 s that follow would be more than
    // enough, so only the mode holds the announcement back; it comes once the mode has ended.
    live.changeModeValue = true;
    await vi.advanceTimersByTimeAsync(7000);
    expect(idents).toEqual([]);
    live.changeModeValue = false;
    await vi.advanceTimersByTimeAsync(3000);
    notify('device-update', 'c', 2);
    notify('device-update', 'c', 2);
    await vi.advanceTimersByTimeAsync(3000);
    expect(idents, 'several at a time have no ident').toEqual([undefined, 'c']);
    expect(live.unassignedDevices).toEqual([{ id: 1 }]);
    // Device 2 was on the list to be skipped, so its updates did not put it among the unassigned.
    // Asking for a room does so all the same, and announces it at once.
    live.askForRoom({ id: 2 });
    expect([idents.length, live.unassignedDevices]).toEqual([3, [{ id: 1 }, { id: 2 }]]);
  });

  it('shows a message that is no system message', async () => {
    const { local, notices } = await setUp();
    local.say('notify', { type: 'settings-update', message: 'Hello' });
    expect(notices).toEqual([['notify', 'Hello']]);
  });

  const open = { type: 'camera.open', ident: 'cam:1' };
  // Each row changes the valid message below in one point, or its sender. Only the first two have
  // a result, and closing passes on no ident. The others must stay without effect, such as a
  // system flag of 1 instead of true, or a plugin name of 201 characters.
  it.each([
    { message: {}, result: { pluginIdent: 'plugin', action: open } },
    {
      message: { ui_action: { type: 'camera.close', ident: 'x' } },
      result: { pluginIdent: 'plugin', action: { type: 'camera.close' } },
    },
    { message: { system: 1 } },
    { message: { plugin_ident: 'p'.repeat(201) } },
    { message: { plugin_ident: undefined } },
    { message: { ui_action: { type: 'camera.open', ident: 'cam 1' } } },
    { message: { ui_action: { type: 'door.open', ident: 'cam' } } },
    { message: {}, from: 'cloud' },
    { message: {}, user_id: 0 },
  ])('lets a plugin open or close cameras, and nothing else: $message $from $user_id', async (row) => {
    const { live, local, cloud } = await setUp();
    const actions: unknown[] = [];
    live.dashboardCameraSub().subscribe((action) => actions.push(action));
    if (row.user_id === 0) local.say('authenticate', { user_id: 0 });
    const message = { system: true, type: 'dashboard-ui-action', plugin_ident: 'plugin', ui_action: open };
    (row.from ? cloud : local).say('notify', { ...message, ...row.message });
    expect(actions).toEqual(row.result ? [row.result] : []);
  });

  it('subscribes to charts and asks again every 5 minutes', async () => {
    const { live, data, local } = await setUp();
    const chart = (device_function_id: number, kind: number) =>
      ({ type: 'chart', view: 'graph', ident: 'i', device_function_id, kind }) as const;
    const device = {
      device_id: 7,
      functions: [
        chart(1, 28),
        chart(2, 10),
        { ...chart(3, 1), device: { device_id: 9, ident: 'child' } },
        { type: 'power', view: 'slider' as const },
      ],
    };
    live.setStatsDevices(device, true);
    live.setStatsDevices(device, true);
    live.updateStatsDevices(device, chart(1, 28), 4, '2026-01-01', '2026-01-02');
    live.updateStatsDevices(device, device.functions[2] as DeviceFunction, 3);
    // The fourth question holds both changes. Chart 3 has a device of its own and is asked for
    // under 9, with null for the dates it was not given. Chart 2 was never updated and has no
    // dates at all, and the power slider is left out.
    expect(local.payloads('get-stats')[3]).toEqual([
      {
        id: 7,
        periods: [
          { id: 1, kind: 28, ident: 'i', period: 4, start: '2026-01-01', finish: '2026-01-02' },
          { id: 2, kind: 10, ident: 'i', period: 2 },
        ],
      },
      { id: 9, periods: [{ id: 3, kind: 1, ident: 'i', period: 3, start: null, finish: null }] },
    ]);
    expect(live.statsPeriod(device, chart(2, 10))?.period).toBe(2);
    local.say('authenticate', { user_id: 1 });
    expect(local.payloads('get-stats')).toHaveLength(5);
    // The device was switched on twice and is switched off once, so it is still asked for: five
    // questions have become seven when the 5 minutes are over.
    live.setStatsDevices(device, false);
    await vi.advanceTimersByTimeAsync(300_000);
    expect(local.payloads('get-stats')).toHaveLength(7);

    local.say('stats', { data: { 7: { 1: { day: { a: 1, b: 1 } } } } });
    local.say('stats', { data: { 7: { 1: { day: { b: 2 } } } } });
    expect(data.stats).toEqual({ 7: { 1: { day: { a: 1, b: 2 } } } });
  });
});
