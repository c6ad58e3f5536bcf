/*
 * Drives `Bridge` together with `AppleRooms` against an imitated hub and plugin, with a clock that
 * the tests move themselves. `start` builds them around shared data: `sent` records the hub's
 * actions in order, `replies` can be changed between calls, and `assign` alters the lamps that
 * later previews return. Most tests start an action without awaiting it, let time go by with
 * `pass` and then look at the state.
 */
import { LOCALIZATIONS } from '../../assets/texts';
import type { HomeKitRoomsPlugin, RoomMove } from '../../core/platform/homekit-rooms';
import { AppleRooms } from './apple-rooms';
import { Bridge } from './bridge';

beforeEach(() => {
  // The pauses between looks use both timers and the date, and these now move only when a test
  // advances them.
  vi.useFakeTimers();
  // `fail` logs each error, and several tests provoke one.
  vi.spyOn(console, 'error').mockReturnValue(undefined);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const IDENTITY = 'AB:CD';

/** A hub with lamps in the kitchen and the garden, and a family with these Apple homes. */
function start({ state = 'can-start', native = true, homes = ['town'] } = {}) {
  const sent: string[] = [];
  // Looked up anew at each call, so a test can replace an entry for the calls that follow.
  const replies: Record<string, object | Promise<object>> = {
    'setup-status': { state, bridgeIdentity: IDENTITY },
    'setup-begin': { state: 'waiting-for-pairing', bridgeIdentity: IDENTITY },
    'setup-publish': { state: 'published', bridgeIdentity: IDENTITY },
    'setup-finish': { state: 'paired' },
    rooms: {
      accessories: [
        { id: 'L1', zoneId: 1 },
        { id: 'L2', zoneId: 2 },
      ],
    },
    restart: { HOMEKIT_URI: 'X-HM://2', HOMEKIT_SETUP_AVAILABLE: true },
  };
  const hub = {
    homeKitCommand: async <T>(action: string) => {
      sent.push(action);
      // A promise holds the answer back until the test resolves it, and an `Error` is thrown as if
      // the request had failed. A call that is already waiting keeps the reply it has found.
      const reply = await replies[action];
      if (reply instanceof Error) throw reply;
      return reply as T;
    },
    restartHomeKit: async () => ({}),
  };
  const rooms = [{ id: 'r1', name: 'kitchen' }];
  // The hub says L1 and Kitchen, Apple Home l1 and kitchen, so the expected moves come out only
  // when case is ignored. Both lamps start in r0, which is not among the listed rooms.
  const lamps = ['l1', 'l2'].map((id) => ({ id: `a-${id}`, identity: id, name: id, roomId: 'r0' }));
  // Counts the previews: the first shows one lamp, from the second on both are there.
  let looks = 0;
  const plugin = {
    listHomes: async () => ({ homes: homes.map((id) => ({ id, name: id })) }),
    hasBridge: async () => ({ found: true as boolean }),
    // The second lamp takes a moment to appear.
    preview: async () => ({
      rooms: [...rooms],
      accessories: lamps.slice(0, ++looks).map((lamp) => ({ ...lamp })),
    }),
    assign: vi.fn(async ({ moves }: { moves: RoomMove[] }) => {
      // Changes the same arrays that `preview` reads, so the plan built after the moves finds the
      // lamps in their new rooms.
      for (const move of moves) {
        if ('roomName' in move) rooms.push({ id: 'new', name: move.roomName });
        lamps.find(({ id }) => id === move.accessoryId)!.roomId = 'roomId' in move ? move.roomId : 'new';
      }
      return { moved: moves.length, created: 1, failed: 0 };
    }),
  } satisfies HomeKitRoomsPlugin;
  const zones = ['Kitchen', 'Garden'].map((name, index) => ({ id: index + 1, name }));
  const page = { settings: { HOMEKIT_COMMAND_AVAILABLE: true }, setupAvailable: true };
  const ui = { lcl: LOCALIZATIONS.en, devices: { zones } as never };
  // Both get the same hub, so `sent` shows their requests in one common order.
  const bridge = new Bridge(hub, new AppleRooms(hub, ui, plugin), native, page);
  return { bridge, sent, replies, plugin, page };
}

/** Lets everything happen that needs no more than this time. */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

it('publishes the devices, waits for them, puts each into its room, and ends the set-up', async () => {
  const { bridge, sent, plugin } = start({ state: 'ready-to-publish', homes: ['town', 'country'] });
  void bridge.readStatus();
  await pass();
  // Not awaited, because the waiting inside ends only when the test advances the clock.
  void bridge.publishAndArrange();
  await pass();
  // With two homes and none chosen the set-up stops and asks.
  expect(bridge.setupError).toBe('rooms_select_to_continue');

  void bridge.chooseHome('town');
  // Emptied in place, because the hub keeps adding to this very array.
  sent.length = 0;
  void bridge.publishAndArrange();
  // The first look has found one lamp of two, and the next one is due after 1000 ms. At 900
  // nothing may have been moved yet.
  await pass(900);
  expect([bridge.busy, bridge.rooms.roomStep, plugin.assign.mock.calls.length]).toEqual([
    true,
    'rooms_loading_accessories',
    0,
  ]);
  await pass(100);
  // The kitchen exists as r1, so its lamp gets a `roomId`. There is no garden yet, so that move
  // carries the name of the room to create.
  expect(plugin.assign).toHaveBeenCalledWith({
    homeId: 'town',
    moves: [
      { accessoryId: 'a-l1', roomId: 'r1' },
      { accessoryId: 'a-l2', roomName: 'Garden' },
    ],
  });
  // The rooms are asked for three times: for the plan, again right before the moves, and for the
  // plan that is built afterwards.
  expect(sent.slice(0, 6)).toEqual([
    'setup-status',
    'setup-publish',
    'rooms',
    'rooms',
    'rooms',
    'setup-finish',
  ]);
  expect([bridge.busy, bridge.setupError, bridge.rooms.roomError, bridge.rooms.moveCount]).toEqual([
    false,
    null,
    null,
    0,
  ]);
});

// Each case spoils one answer and names where the reason must appear: in `setupError` for a state
// that forbids going on, in `roomError` for a request that failed. The code `permission` has its
// own text, while a plain `Error` has no code and gives `rooms_error`.
it.each<[string, (home: ReturnType<typeof start>) => void, string | null, string | null]>([
  [
    'the bridge is not paired',
    ({ replies }) => (replies['setup-status'] = { state: 'can-start' }),
    'setup_not_paired',
    null,
  ],
  [
    'there is no home',
    ({ plugin }) => (plugin.listHomes = async () => ({ homes: [] })),
    'rooms_no_homes',
    null,
  ],
  [
    'the bridge is in another home',
    ({ plugin }) => (plugin.hasBridge = async () => ({ found: false })),
    'setup_bridge_not_found',
    null,
  ],
  [
    'the hub cannot publish',
    ({ replies }) => (replies['setup-publish'] = { state: 'published', failed: true }),
    'setup_publish_failed',
    null,
  ],
  [
    'the app may not see Apple Home',
    ({ plugin }) => (plugin.listHomes = () => Promise.reject({ code: 'permission' })),
    null,
    'rooms_permission',
  ],
  [
    'the hub does not answer',
    ({ replies }) => (replies['rooms'] = new Error('timeout')),
    null,
    'rooms_error',
  ],
])('says why the set-up stops: %s', async (_, spoil, setupError, roomError) => {
  const home = start({ state: 'ready-to-publish' });
  void home.bridge.readStatus();
  await pass();
  // Spoiled only after the first status was read, so the set-up begins from `ready-to-publish` and
  // meets the trouble on its way.
  spoil(home);
  void home.bridge.publishAndArrange();
  await pass(2000);
  const { bridge, plugin } = home;
  expect([bridge.setupError, bridge.rooms.roomError, bridge.busy]).toEqual([setupError, roomError, false]);
  expect(plugin.assign).not.toHaveBeenCalled();
});

it('moves nothing when the hub has put a device into another room since', async () => {
  const { bridge, replies, plugin } = start();
  void bridge.checkRooms();
  await pass();
  // This check does not wait for late accessories: the single look finds one lamp, which has to
  // move, and the other of the two counts as unrecognized.
  expect([bridge.rooms.moveCount, bridge.rooms.unrecognizedAccessories]).toEqual([1, 1]);
  // The plan was made with L1 in room 1. `move` asks the hub again, finds it in room 2 and gives
  // up before `assign`.
  replies['rooms'] = { accessories: [{ id: 'L1', zoneId: 2 }] };
  void bridge.applyRooms();
  await pass();
  expect([bridge.rooms.roomError, plugin.assign.mock.calls.length, bridge.busy]).toEqual([
    'rooms_stale',
    0,
    false,
  ]);
});

it('without the plugin only publishes', async () => {
  const { bridge, sent } = start({ state: 'ready-to-publish', native: false });
  void bridge.readStatus();
  await pass();
  void bridge.publishAndArrange();
  await pass();
  // The status is read once by the test's own call, then before and after publishing. No rooms are
  // asked for and `setup-finish` is not sent.
  expect(sent).toEqual(['setup-status', 'setup-status', 'setup-publish', 'setup-status']);
});

it('looks every 2.5 s whether the bridge was paired, until the page is left; late answers count for nothing', async () => {
  const { bridge, sent, replies } = start();
  void bridge.readStatus();
  await pass(10_000);
  // In the state `can-start` there is nothing to wait for, so ten seconds bring no further
  // request.
  expect(sent).toEqual(['setup-status']);

  // Will hold the function that resolves the first request, so that it can be answered after later
  // ones.
  let answer = (_: object) => {};
  replies['setup-status'] = new Promise((resolve) => (answer = resolve));
  void bridge.readStatus();
  void bridge.begin();
  // The first request still waits for the promise above; only requests from here on get this
  // reply.
  replies['setup-status'] = { state: 'waiting-for-pairing', bridgeIdentity: IDENTITY };
  await pass();
  // The oldest request is answered last, and its outdated state must not replace the newer one.
  answer({ state: 'can-start' });
  await pass();
  expect(bridge.bridgeSetup?.state).toBe('waiting-for-pairing');

  void bridge.readStatus();
  // Drops the request that `readStatus` has just sent, so the two that remain are the looks at 2.5
  // and 5 seconds.
  sent.length = 0;
  await pass(5000);
  expect(sent).toEqual(['setup-status', 'setup-status']);
  bridge.dispose();
  await pass(10_000);
  expect(sent).toHaveLength(2);
});

it('offers the set-up also when the first answer was lost', async () => {
  const { bridge, replies } = start();
  const answer = replies['setup-status'];
  // Rejects without any error object, so the code that handles it cannot count on one.
  replies['setup-status'] = Promise.reject();
  void bridge.readStatus();
  await pass();
  replies['setup-status'] = answer;
  // Nobody calls `readStatus` again: within this second the bridge has to ask once more by itself.
  await pass(1000);
  expect(bridge.bridgeSetup?.state).toBe('can-start');
});

it('is free again after a restart that failed, and takes the new code of one that did not', async () => {
  const { bridge, replies, page } = start();
  const { restart } = replies;
  replies['restart'] = new Error('timeout');
  expect(await bridge.restart()).toBe(false);
  replies['restart'] = restart;
  // The items are evaluated in order, so `page.settings` is read only after the restart has ended.
  // The answer is merged into the settings: the new fields are added and
  // `HOMEKIT_COMMAND_AVAILABLE` stays.
  expect([await bridge.restart(), page.settings]).toEqual([
    true,
    { HOMEKIT_COMMAND_AVAILABLE: true, HOMEKIT_URI: 'X-HM://2', HOMEKIT_SETUP_AVAILABLE: true },
  ]);
});
