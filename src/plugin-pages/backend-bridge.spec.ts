/*
 * Runs `PluginBackendBridge` against a made-up hub. `create` joins a store in memory, a socket and
 * a bridge, and records the commands sent, the changes told and the revisions adopted. The socket
 * answers requests for a mapping by itself and passes other commands to `answer`, which a test
 * replaces to decide when and how a device replies. `report` alters a device and then emits, which
 * makes the bridge look at its devices again. Most tests ask for a feature first, so the first
 * entry of `sent` is then the fetch of the mapping.
 */
import { Subject } from 'rxjs';
import type { DeviceCommand } from '../core/records/hub';
import type { LiveDevice } from '../core/records/live';
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { PluginBackendBridge, type PluginAddress } from './backend-bridge';

const PLAN = '{"floors":[]}';
const at = { floorId: '1', groupId: 'g', id: 'g' };
/**
 * Key and ident are the same here, so a binding's key can be read as the name of the device.
 */
const channel = (ident: string, command = 'power', path = ['power']) => ({
  key: ident,
  ident,
  command,
  path,
  buttons: [],
  writable: true,
});
/**
 * Revision 3 is newer than the 1 that `create` configures, so a first start has a revision to
 * adopt.
 */
const head = { mappingVersion: 1, userId: 1, planHash: 'a'.repeat(64), planVersion: 3, mappingRevision: 3 };
/**
 * The curtain has no position channel. Whether it is open can only be learnt from the way it last
 * moved: mode 2 opens, 1 closes.
 */
const plan = {
  ...head,
  functions: [channel('lamp'), channel('drape', 'move', ['mode'])],
  features: {
    lights: [{ result: at, target: { power: 'lamp', values: { on: true, off: false }, dimmers: [] } }],
    heating: [{ result: at, thermostat: 'climate', valve: 'valve' }],
    curtains: [
      {
        result: at,
        bound: {
          mode: 'drape',
          position: null,
          actions: { open: { key: 'drape', value: 2 }, close: { key: 'drape', value: 1 } },
          directionSlot: 'drape',
        },
        open: 100,
        closed: 0,
      },
    ],
    televisions: [],
    cameras: [],
  },
};
/**
 * A mapping of the other kind: features name a state channel, actions and the queries allowed.
 * Only `map` lists a query.
 */
const network = {
  ...head,
  kind: 'plugin',
  functions: [channel('plugin', 'snapshot', ['state']), channel('lamp')],
  features: {
    map: { state: 'plugin', actions: { rename: 'lamp' }, queries: ['nodes'] },
    lamp: { state: 'lamp', actions: {}, queries: undefined },
  },
};
/**
 * The binding version must be the one that a snapshot of the lights gives, which is 3 here.
 */
const lightsOn = { floorId: '1', groupIds: ['g'], bindingVersion: 3, on: true };

/** A hub whose answers the test gives, and a bridge to it. */
async function create(mapping: object = plan, store = new MemoryStore(), language = 'en') {
  // Two bridges given the same store stand for two starts of the app.
  const storage = await memoryStorage(store);
  storage.server_id = 'vesk-1';
  storage.settings.localization = language;
  const refresh = new Subject<LiveDevice[]>();
  const sent: DeviceCommand[] = [];
  const devices: LiveDevice[] = [
    { ident: 'lamp', status: { power: false } },
    { ident: 'drape', status: { mode: 0 } },
    { ident: 'climate', status: {} },
    { ident: 'plugin', status: { state: 'ready' } },
  ];
  const socket = {
    connected: true,
    authenticatedUserId: 1 as number | null,
    data: { device: devices, clock: { ahead: 0 } },
    refreshExSub: () => refresh,
    answer: async (_: DeviceCommand): Promise<unknown> => ({}),
    async deviceCommand(command: DeviceCommand) {
      sent.push(command);
      // Only JSON texts can ask for the mapping. Plain values such as true or 2 go on to `answer`,
      // which is looked up at each call and may be replaced after `create`.
      const value = typeof command.value === 'string' ? JSON.parse(command.value) : {};
      return value.mapping ? { result: mapping } : socket.answer(command);
    },
  };
  const changes: Record<string, unknown>[] = [];
  const revisions: number[] = [];
  const address: PluginAddress = ['plugin', 7, PLAN, 'r', 1];
  const bridge = new PluginBackendBridge(
    socket as never,
    storage,
    (change) => changes.push(structuredClone(change)),
    (revision) => revisions.push((address[4] = revision)),
  );
  bridge.configure(...address);
  return {
    bridge,
    socket,
    storage,
    store,
    sent,
    changes,
    revisions,
    address,
    ask: (feature: string, operation = 'snapshot', args: object = {}) =>
      bridge.request('plugin', feature, operation, args),
    /** The hub reports. */
    report(ident: string, status: object) {
      // Changes the status in place: the bridge reads the list from `socket.data`, which is this
      // same one.
      Object.assign(devices.find((device) => device.ident === ident)!.status!, status);
      refresh.next(devices);
    },
  };
}

afterEach(() => vi.useRealTimers());

it('tells how old heating data is by the clock of the hub', async () => {
  const { ask, socket, report } = await create();
  const HOUR = 3_600_000;
  socket.data.clock.ahead = HOUR;
  const channels = { heating: { devices: [{ ident: 'valve', state: 'on' }] } };
  // The reading bears the hub's present time, an hour ahead of this machine, and must count as
  // fresh.
  report('climate', { climate_equipment: { version: 1, updatedAt: Date.now() + HOUR, channels } });
  expect(await ask('heating')).toMatchObject({ result: { items: [{ state: 'on' }] } });
});

it('fetches the mapping once, follows its revision and knows it at the next start', async () => {
  const first = await create();
  // Both requests start before there is a mapping and must share a single fetch.
  const [lights] = await Promise.all([first.ask('lights'), first.ask('heating')]);
  expect(lights).toMatchObject({ result: { bindingVersion: 3, groups: [{ on: false }] }, accepted: false });
  expect(first.sent).toHaveLength(1);
  expect(first.revisions).toEqual([3]);
  // With revision 3 in the address the key is the same as before, so nothing is reset or fetched.
  first.bridge.configure(...first.address);
  await first.ask('lights');
  expect(first.sent).toHaveLength(1);

  // The curtains went up before they stopped.
  await first.ask('curtains');
  first.report('drape', { mode: 2 });
  // Mode 0 only says that the curtain stands still. The 2 before it has to be remembered for the
  // answer to be open.
  first.report('drape', { mode: 0 });

  const next = await create(plan, first.store);
  next.bridge.configure(...first.address);
  // The direction comes from the store: this bridge's own device has never moved.
  expect(await next.ask('curtains')).toMatchObject({ result: { items: [{ openingState: 'open' }] } });
  expect(next.sent).toEqual([]);
  // The language is part of the key, so the English mapping in the store does not serve here.
  const russian = await create(plan, first.store, 'ru');
  russian.bridge.configure(...first.address);
  await russian.ask('lights');
  expect(russian.sent).toHaveLength(1);
});

// The long text makes 8200 characters of JSON: 8192 and the 8 of `{"a":""}`. A bigint makes
// `JSON.stringify` throw. `constructor` exists on every plain object by inheritance and must still
// not pass for a feature.
it.each<[string, unknown[], string]>([
  ['a list as arguments', ['plugin', 'lights', 'snapshot', []], 'Некорректный запрос дашборда'],
  ['too much', ['plugin', 'lights', 'snapshot', { a: 'x'.repeat(8192) }], 'Некорректный запрос дашборда'],
  [
    'a number without a JSON text',
    ['plugin', 'lights', 'snapshot', { a: 1n }],
    'Некорректный запрос дашборда',
  ],
  ['another operation', ['plugin', 'lights', 'write', {}], 'Некорректный запрос дашборда'],
  ['another plugin', ['other', 'lights', 'snapshot', {}], 'Некорректный запрос дашборда'],
  ['a feature of the language', ['plugin', 'constructor', 'snapshot', {}], 'Неизвестная функция дашборда'],
  ['a query of a plan', ['plugin', 'lights', 'query', { query: 'x' }], 'Запрос отсутствует в сопоставлении'],
])('refuses %s', async (_, request, failure) => {
  const { bridge } = await create();
  await expect(
    bridge.request(...(request as [string, ...unknown[]] as [string, string, string, object])),
  ).rejects.toThrow(failure);
});

it('takes no mapping that is made for somebody else, and asks again the next time', async () => {
  // The mapping names user 2 while user 1 is signed in.
  const { ask, sent } = await create({ ...plan, userId: 2 });
  const failure = 'Некорректное сопоставление: обновите плагин дашборда';
  await expect(ask('lights')).rejects.toThrow(failure);
  await expect(ask('lights')).rejects.toThrow(failure);
  // Two fetches for two requests: the failed start was not kept.
  expect(sent).toHaveLength(2);
});

it('switches lamps one action after the other, and tells how it goes', async () => {
  const { ask, socket, sent, changes, report } = await create();
  await ask('lights');
  changes.length = 0;
  let finish = (_: object) => {};
  // Each command replaces `finish`, so it settles the latest one.
  socket.answer = () => new Promise((resolve) => (finish = resolve));
  const on = ask('lights', 'action', lightsOn);
  const off = ask('lights', 'action', { ...lightsOn, on: false });
  // The mapping and the first action. The second waits in the queue until the first has ended.
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent[1]).toEqual({ ident: 'lamp', command: 'power', value: true });
  // The lamp has not reported yet, so it is still off and only marked as pending.
  expect(changes).toMatchObject([{ result: { groups: [{ on: false, pending: true }] } }]);

  // The report comes before the answer, so the result of the action already shows the lamp lit.
  report('lamp', { power: true });
  finish({});
  expect(await on).toMatchObject({ accepted: true, result: { groups: [{ on: true, pending: false }] } });

  await vi.waitFor(() => expect(sent).toHaveLength(3));
  // Some devices refuse within their answer.
  finish({ error: 'The lid is open' });
  await expect(off).rejects.toThrow('The lid is open');
  // The refusal takes the pending mark back, and the lamp stays on.
  expect(changes.at(-1)).toMatchObject({ result: { groups: [{ on: true, pending: false }] } });
});

it('does all that was asked for before the page was left, unless the hub is another one', async () => {
  const { ask, bridge, socket, sent, storage } = await create();
  await Promise.all([ask('lights'), ask('curtains')]);
  const finish: ((answer: object) => void)[] = [];
  socket.answer = () => new Promise((resolve) => finish.push(resolve));
  void ask('lights', 'action', lightsOn);
  for (const action of ['open', 'close'])
    void ask('curtains', 'action', { floorId: '1', id: 'g', version: plan.planHash, action });
  await vi.waitFor(() => expect(finish).toHaveLength(1));
  // Two curtain actions are still queued. The reset leaves them their turn, since hub and user are
  // unchanged.
  bridge.reset();
  finish[0]({});
  await vi.waitFor(() => expect(sent.at(-1)).toEqual({ ident: 'drape', command: 'move', value: 2 }));
  // From here on it is another home: the closing, last in the queue, must not be sent.
  storage.server_id = 'vesk-2';
  finish[1]({});
  // Nothing can be awaited that should not happen, so a command sent wrongly gets 20 ms to appear.
  // The two that count are the lamp and the opening.
  await new Promise((over) => setTimeout(over, 20));
  expect(finish).toHaveLength(2);
});

it('does not keep a curtain waiting for a lamp that never answers', async () => {
  const { ask, socket, sent } = await create();
  await Promise.all([ask('lights'), ask('curtains')]);
  vi.useFakeTimers();
  socket.answer = () => new Promise(() => {});
  void ask('lights', 'action', lightsOn);
  void ask('curtains', 'action', { floorId: '1', id: 'g', version: plan.planHash, action: 'open' });
  // Leaves out the fetch of the mapping.
  const idents = () => sent.slice(1).map(({ ident }) => ident);
  await vi.advanceTimersByTimeAsync(2900);
  expect(idents()).toEqual(['lamp']);
  // At 3000 ms the queue stops waiting for the lamp, though its answer is still open.
  await vi.advanceTimersByTimeAsync(100);
  expect(idents()).toEqual(['lamp', 'drape']);
});

it('is silent while the page is hidden, and catches up when it is shown', async () => {
  const { ask, bridge, changes, report, socket } = await create();
  await Promise.all(['lights', 'heating'].map((feature) => ask(feature)));
  vi.useFakeTimers({ now: 5_000_000 });
  const equipment = (state: string) => ({
    climate_equipment: {
      version: 1,
      updatedAt: 5_000_000,
      channels: { heating: { devices: [{ ident: 'valve', state }] } },
    },
  });
  report('climate', equipment('on'));
  changes.length = 0;
  bridge.setVisible(false);
  // Hiding stops the timer that waits for the heating data to grow old.
  expect(vi.getTimerCount()).toBe(0);
  report('lamp', { power: true });
  vi.advanceTimersByTime(1000);
  expect(changes).toEqual([]);

  bridge.setVisible(true);
  // Only the lights have changed. The heating reads as it did when last told, so it is not
  // repeated.
  expect(changes).toMatchObject([{ feature: 'lights' }]);
  vi.advanceTimersByTime(179_000);
  expect(changes).toHaveLength(1);
  // The reading dates from 5,000,000. With the 1000 ms spent hidden, 180,000 have passed without a
  // change, and one more makes it stale.
  vi.advanceTimersByTime(1);
  expect(changes[1]).toMatchObject({ feature: 'heating', result: { items: [{ state: 'stale' }] } });

  // Nothing of one user reaches the next.
  socket.authenticatedUserId = 2;
  report('lamp', { power: false });
  expect(changes).toHaveLength(2);
});

it('gives nothing when the hub has changed during a request', async () => {
  const { ask, storage, socket, sent } = await create();
  await ask('lights');
  let finish = (_: object) => {};
  socket.answer = () => new Promise((resolve) => (finish = resolve));
  const answer = ask('lights', 'action', lightsOn);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  storage.server_id = 'vesk-2';
  finish({});
  // A changed hub ends the request with undefined, not with an error.
  expect(await answer).toBeUndefined();
});

it('passes on the queries that a page of its own may ask, to its own device', async () => {
  const { ask, socket, sent } = await create(network);
  socket.answer = async () => ({ result: [1, 2] });
  expect(await ask('map')).toEqual({ result: { value: 'ready', connected: true }, accepted: false });
  expect(await ask('map', 'query', { query: 'nodes', floor: 1 })).toEqual({
    payload: [1, 2],
    accepted: false,
  });
  // The query's name is sent twice, by itself and within the arguments, which are passed on whole.
  expect(JSON.parse(String(sent[1].value))).toMatchObject({
    query: 'nodes',
    args: { query: 'nodes', floor: 1 },
  });
  await expect(ask('map', 'query', { query: 'users' })).rejects.toThrow('Запрос отсутствует в сопоставлении');
  // An action's result carries both the new snapshot and what the device answered.
  expect(await ask('map', 'action', { action: 'rename', value: { name: 'x' } })).toMatchObject({
    accepted: true,
    payload: [1, 2],
  });
});
