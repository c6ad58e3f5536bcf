/*
 * Feeds a mapping and made-up device statuses to `PluginMappingState` and checks what it tells the
 * page and which commands it gives out. The usual path is `start`, which builds the state and
 * updates it once, then `snapshot` through `item`, or `commands`. Later updates of the same state
 * show what it remembers: the direction of a curtain, a lamp awaiting its confirmation, an error.
 * Time is passed in as a number where ages and deadlines matter, and faked where the calls take
 * none.
 */
import type { LiveDevice } from '../core/records/live';
import type { MappingFunction, PluginMappingDocument } from './mapping-document';
import { PluginMappingState, type FeatureArgs } from './mapping-state';

const NOW = 1_000_000;
const HASH = 'a'.repeat(64);

/**
 * The command is derived from the field, so "power" gives "set_power", unless `more` names another
 * one.
 */
const channel = (key: string, ident: string, field: string, more: Partial<MappingFunction> = {}) => ({
  key,
  ident,
  command: `set_${field}`,
  path: [field],
  buttons: [],
  writable: true,
  ...more,
});
/**
 * Group and item share one id, so `item` finds lights and all else in the same way.
 */
const at = (id: string) => ({ floorId: '1', groupId: id, id, label: id });
const onOff = { on: true, off: false };
const light = (id: string, power: string, more: object = {}) => ({
  result: at(id),
  target: { power, values: onOff, dimmers: [], ...more },
});
/**
 * Null channels and no actions unless `bound` says otherwise; the ends are 100 for open and 0 for
 * closed.
 */
const curtain = (id: string, bound: object, open = 100, closed = 0) => ({
  result: at(id),
  bound: { mode: null, position: null, actions: {}, ...bound },
  open,
  closed,
});

/**
 * Several bindings share a channel on purpose: "a", "odd" and "against" all switch "lamp", and two
 * curtains move "blind" in opposite directions. That is how repeated and contradictory commands
 * come about below.
 */
const mapping = {
  mappingVersion: 1,
  userId: 1,
  planHash: HASH,
  planVersion: 3,
  mappingRevision: 1,
  functions: [
    channel('lamp', 'lamp', 'power'),
    // The same command writes a second field.
    channel('lamp-night', 'lamp', 'night', { command: 'set_power' }),
    channel('lamp-level', 'lamp', 'level', { valueMin: 0, valueMax: '100' }),
    channel('lamp-odd', 'lamp', 'level', { valueMin: -1, valueMax: 100 }),
    channel('plain', 'plain', 'power'),
    channel('blind', 'blind', 'place'),
    channel('drape', 'drape', 'mode'),
    channel('tv', 'tv', 'power', { writable: false }),
  ],
  features: {
    lights: [
      light('a', 'lamp', { dimmers: [{ key: 'lamp-level' }] }),
      light('b', 'plain'),
      light('odd', 'lamp', { dimmers: [{ key: 'lamp-odd' }] }),
      light('against', 'lamp', { values: { on: false, off: true } }),
      { result: at('unbound') },
    ],
    heating: [{ result: at('h'), thermostat: 'climate', valve: 'valve', type: 'floor' }],
    curtains: [
      curtain('blind', { position: 'blind' }),
      curtain('upside-down', { position: 'blind' }, 0, 100),
      curtain('drape', {
        mode: 'drape',
        directionSlot: 'slot',
        actions: { open: { key: 'drape', value: 2 }, close: { key: 'drape', value: 1 } },
      }),
    ],
    televisions: [{ result: at('tv'), target: { power: 'tv', values: onOff } }],
    cameras: [{ result: at('gate'), target: { deviceId: 7, ident: 'gate_camera' } }, { result: at('none') }],
  },
} as unknown as PluginMappingDocument;

/**
 * The floor temperature is text here and expected as the number 26.5. The channels carry their own
 * `updatedAt`, from which the age of heating data is counted.
 */
const climate = {
  floor_temperature: '26.5',
  target_temperature_14: 27,
  climate_equipment: {
    version: 1,
    updatedAt: NOW,
    channels: { floor: { kind: 'valve', devices: [{ ident: 'valve', state: 'on', position: 60 }] } },
  },
};

/** The home, with changes to what its devices say. */
function home(changes: Record<string, object> = {}): LiveDevice[] {
  const statuses: Record<string, object> = {
    lamp: { power: false, level: 50 },
    plain: { power: 'false' },
    blind: { place: 30 },
    drape: { mode: 0 },
    tv: { power: true },
    climate,
  };
  // Changes are laid over the usual status field by field. A field given as undefined stays as a
  // key but hides the old value, which is how a report is taken away.
  return Object.entries({ ...statuses, ...changes }).map(([ident, status]) => ({
    ident,
    status: { ...statuses[ident], ...status },
  }));
}

function start(changes?: Record<string, object>): PluginMappingState {
  const state = new PluginMappingState(mapping);
  state.update(home(changes), NOW);
  return state;
}

/** The item of a feature by its place on the plan. */
function item(state: PluginMappingState, feature: string, id: string, now = NOW) {
  // Lights come as `groups`, the other features as `items`.
  const snapshot = state.snapshot(feature, {}, now);
  const list = (snapshot['groups'] ?? snapshot['items']) as Record<string, unknown>[];
  return list.find((entry) => entry['id'] === id);
}

// A level of 50 in the range 0 to 100 gives 0.5, and 130 is held at 1. The range from -1 of "odd"
// gives no brightness, and a lamp without dimmers counts as 1 when its power is known. Power that
// is neither value, a lost connection or a stale status leaves `on` at null.
it.each([
  ['a', {}, { label: 'a', on: false, brightness: 0.5, dimmable: true, writable: true }],
  ['a', { power: true, level: 130 }, { on: true, brightness: 1 }],
  ['a', { power: 'half' }, { on: null, brightness: null }],
  ['a', { connected: false }, { on: null, writable: false }],
  ['a', { stale: true }, { on: null, writable: false }],
  ['odd', {}, { on: false, brightness: null }],
  ['b', {}, { on: false, brightness: 1, dimmable: false }],
  ['unbound', {}, { on: null, brightness: null, dimmable: false, pending: false, writable: false }],
])('light %s with %j', (id, lamp, expected) => {
  expect(item(start({ lamp }), 'lights', id)).toMatchObject(expected);
});

// Data may be 179,999 ms old but not 180,000. A clock 60,001 ms behind the report makes it stale
// as well, and being offline is told apart from having no report.
it.each([
  ['now', NOW, {}, { state: 'on', position: 60, temperature: 26.5, target: 27, status: 'bound', reason: '' }],
  ['just in time', NOW + 179_999, {}, { state: 'on' }],
  ['too late', NOW + 180_000, {}, { state: 'stale', position: null }],
  ['from the future', NOW - 60_001, {}, { state: 'stale' }],
  ['offline', NOW, { connected: false }, { state: 'unavailable' }],
  ['unreported', NOW, { climate_equipment: undefined }, { state: 'unknown', status: 'no-data' }],
])('heating data, %s', (_, now, changes, expected) => {
  const state = start({ climate: changes });
  expect(item(state, 'heating', 'h', now)).toMatchObject(expected);
  // The deadline hangs on the time of the report, not on that of the question, so both fresh rows
  // expect the same moment.
  if (expected.state === 'on') expect(state.expiresAt).toBe(NOW + 180_001);
});

it('tells where curtains are, and remembers which way the ones without a position went', () => {
  const state = start();
  expect(item(state, 'curtains', 'blind')).toMatchObject({
    state: 'ready',
    position: 30,
    actions: ['open', 'close'],
    canPosition: true,
  });
  // With open at 0 and closed at 100 a place of 30 is 70 per cent open: (30 - 100) / (0 - 100) =
  // 0.7.
  expect(item(state, 'curtains', 'upside-down')).toMatchObject({ position: 70 });
  // 120 lies beyond both ends and is shown as unknown, unlike a lamp's level, which is held at its
  // limit.
  expect(item(start({ blind: { place: 120 } }), 'curtains', 'blind')).toMatchObject({ position: null });

  // Mode 0 belongs to neither action and nothing has been remembered yet, so the direction is
  // unknown.
  expect(item(state, 'curtains', 'drape')).toMatchObject({ openingState: 'unknown', canPosition: false });
  state.update(home({ drape: { mode: 2 } }));
  expect(item(state, 'curtains', 'drape')).toMatchObject({ openingState: 'open' });
  // Mode 2 was the value of "open". When the drape falls back to 0 the last direction must
  // survive, so the same state is updated and not a new one.
  state.update(home({ drape: { mode: 0 } }));
  expect(item(state, 'curtains', 'drape')).toMatchObject({ openingState: 'open' });
  // The last active value "1" is text, while the action has the number 1; they still match, and
  // "closed" replaces the remembered "open".
  state.update(home({ drape: { mode: 0, set_mode_last_active: '1' } }));
  expect(item(state, 'curtains', 'drape')).toMatchObject({ openingState: 'closed' });
  // Remembered under the binding's `directionSlot`, as text.
  expect([...state.directions]).toEqual([['slot', '1']]);
});

it('tells of televisions and hands out the camera that was asked for', () => {
  const state = start();
  expect(item(state, 'televisions', 'tv')).toMatchObject({ state: 'on' });
  expect(state.snapshot('cameras', { floorId: '1', id: 'gate', open: true })).toMatchObject({
    open: { deviceId: 7, ident: 'gate_camera' },
  });
  const missing = 'Камера не сопоставлена или недоступна';
  // The camera is on the plan but has no target, so asking to open it throws.
  expect(() => state.snapshot('cameras', { floorId: '1', id: 'none', open: true })).toThrow(missing);
  // An inherited name must not pass for a feature.
  expect(() => state.snapshot('constructor')).toThrow('Неизвестная функция дашборда');
});

/**
 * Version 3 is the mapping's `planVersion`; the row with 2 stands for a page that still shows an
 * older plan.
 */
const switching = (changes: FeatureArgs = {}) => ({
  floorId: '1',
  groupIds: ['a'],
  bindingVersion: 3,
  on: true,
  ...changes,
});
/**
 * Curtains are checked against the plan's hash, where lights use its number.
 */
const moving = (changes: FeatureArgs) => ({ floorId: '1', id: 'blind', version: HASH, ...changes });

// A group named twice, or two groups on one lamp, yield a single command, and a lamp that is off
// needs none to go off. Both curtains on "blind" cannot open together, since one wants 100 and the
// other 0. A text in the last column is the error expected.
it.each<[string, FeatureArgs, unknown]>([
  [
    'lights',
    switching({ groupIds: ['a', 'b', 'a'] }),
    [
      ['lamp', 'set_power', true],
      ['plain', 'set_power', true],
    ],
  ],
  ['lights', switching({ on: false }), []],
  ['lights', switching({ groupIds: ['a', 'odd'] }), [['lamp', 'set_power', true]]],
  ['lights', switching({ groupIds: ['a', 'against'] }), [['lamp', 'set_power', true]]],
  ['lights', switching({ bindingVersion: 2 }), 'План света изменился или некорректный запрос'],
  ['lights', switching({ groupIds: [] }), 'План света изменился или некорректный запрос'],
  ['lights', switching({ groupIds: ['unbound'] }), 'Группа света не сопоставлена'],
  ['curtains', moving({ action: 'position', position: 45 }), [['blind', 'set_place', 45]]],
  ['curtains', moving({ id: 'upside-down', action: 'open' }), [['blind', 'set_place', 0]]],
  ['curtains', moving({ id: 'drape', action: 'open' }), [['drape', 'set_mode', 2]]],
  ['curtains', moving({ ids: ['blind', 'upside-down'], action: 'open' }), 'Противоречивые команды'],
  ['curtains', moving({ action: 'stop' }), 'Эта команда не поддерживается приводом'],
  ['curtains', moving({ action: 'position', position: 101 }), 'Эта команда не поддерживается приводом'],
  ['curtains', moving({ id: 'x', action: 'open' }), 'Штора не сопоставлена или недоступна'],
  ['curtains', moving({ version: 'old' }), 'План штор изменился или некорректный запрос'],
  ['televisions', {}, 'Управление этой функцией недоступно'],
])('commands for %s with %j', (feature, args, expected) => {
  // Kept as a function so that `toThrow` can call it; only three fields of each command are
  // compared.
  const ask = () =>
    start()
      .commands(feature, args)
      .map(({ ident, command, value }) => [ident, command, value]);
  if (typeof expected === 'string') expect(ask).toThrow(expected);
  else expect(ask()).toEqual(expected);
});

it('holds a lamp that was switched until the hub says so, and says when it does not', () => {
  // `commands` and `confirm` get no time here, so the clock itself has to stand at `NOW` for the
  // deadlines below to be exact.
  vi.useFakeTimers({ now: NOW });
  const state = start();
  const [command] = state.commands('lights', switching());
  const error = 'Веск не подтвердил изменение состояния света';
  state.confirm(command, true);
  // One millisecond short of the 8000 that a confirmation may take: the lamp is still pending and
  // a new command for it is refused.
  state.update(home(), NOW + 7999);
  expect(item(state, 'lights', 'a')).toMatchObject({ pending: true });
  expect(() => state.commands('lights', switching())).toThrow('Дождитесь подтверждения состояния света');
  expect(state.expiresAt).toBe(NOW + 8000);

  // The lamp still says off at the deadline, so waiting ends and the snapshot carries the error.
  state.update(home(), NOW + 8000);
  expect(item(state, 'lights', 'a')).toMatchObject({ pending: false });
  expect(state.snapshot('lights')).toMatchObject({ error });
  // It came late, but it came.
  state.update(home({ lamp: { power: true } }), NOW + 60_000);
  expect(state.snapshot('lights')['error']).toBeUndefined();

  // Whoever gives up has nothing to wait for either; nor has who sets the clock back.
  state.update(home());
  // Starts a second wait, which the clock set back by an hour must end: otherwise the next command
  // would be refused as it was above.
  state.confirm(command, true);
  state.update(home(), NOW - 3_600_000);
  // An empty list and no exception: nothing is pending any more, and the lamp is off already.
  expect(state.commands('lights', switching({ on: false }))).toEqual([]);
  expect(state.snapshot('lights')['error']).toBeUndefined();
  vi.useRealTimers();
});

it('offers a page of its own exactly the channels and actions that the mapping names', () => {
  const state = new PluginMappingState({
    ...mapping,
    kind: 'plugin',
    features: { lamp: { state: 'lamp', actions: { toggle: 'lamp', watch: 'tv' } } },
  } as PluginMappingDocument);
  state.update(home(), NOW);
  // The page gets the channel's value as it is, with the connection beside it.
  expect(state.snapshot('lamp')).toEqual({ value: false, connected: true });
  // The value goes into the command unchanged, even a record, which a plan's own bindings could
  // not hold.
  expect(state.commands('lamp', { action: 'toggle', value: { any: ['thing'] } })).toEqual([
    { key: 'lamp', ident: 'lamp', command: 'set_power', value: { any: ['thing'] } },
  ]);
  // Without a value there is nothing to write, so the call throws and does not send undefined.
  expect(() => state.commands('lamp', { action: 'toggle' })).toThrow('Канал недоступен');
  // "watch" leads to the channel "tv", which is not writable; naming it as an action does not
  // change that.
  expect(() => state.commands('lamp', { action: 'watch', value: true })).toThrow('Канал недоступен');
  // As with features, only the mapping's own action names count, not inherited ones.
  expect(() => state.commands('lamp', { action: 'constructor', value: 1 })).toThrow(
    'Команда отсутствует в сопоставлении',
  );
});
