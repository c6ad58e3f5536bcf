/*
 * Builds small mappings that are valid by default, changes one thing in each, and checks the
 * verdict of `isValidPluginMapping` for user 5. The builders stack up: channels go into the head,
 * and the head into a floor plan or a plugin's own page. A row that expects false should thus fail
 * for the one reason its title gives.
 */
import { isValidPluginMapping } from './mapping-document';

/**
 * `more` is spread last, so a row can replace any field, for example the path by an empty list.
 */
const channel = (key: string, more: object = {}) => ({
  key,
  ident: 'lamp',
  command: 'power',
  path: ['power'],
  buttons: [],
  writable: true,
  ...more,
});
/**
 * Offers two keys to refer to: "power", and "read", whose command is "snapshot" and which may
 * therefore have queries.
 */
const head = {
  mappingVersion: 1,
  userId: 5,
  planHash: 'a'.repeat(64),
  planVersion: 3,
  mappingRevision: 1,
  functions: [channel('power'), channel('read', { command: 'snapshot' })],
};
const result = { floorId: '1', groupId: 'g', id: 'c' };
/**
 * All five lists must be there even when empty, so rows start from these and replace one.
 */
const lists = { lights: [], heating: [], curtains: [], televisions: [], cameras: [] };
const light = { power: 'power', values: { on: true, off: false }, dimmers: [] };
const bound = { mode: null, position: 'power', actions: { open: { key: 'power', value: 1 } } };
const feature = { state: 'power', actions: { toggle: 'power' } };

/**
 * `more` can also replace `features` as a whole, as the row with a list of features does.
 */
const plan = (features: object, more: object = {}) => ({
  ...head,
  features: { ...lists, ...features },
  ...more,
});
const plugin = (features: object) => ({ ...head, kind: 'plugin', features });
const channels = (functions: unknown) => plan({}, { functions });

// Limits are tried on both sides where it matters: 32768 functions pass and 32769 fail.
it.each<[string, unknown, boolean]>([
  ['an empty plan', plan({}), true],
  ["another user's", plan({}, { userId: 6 }), false],
  ['nothing', null, false],
  ['a list of features', plan({}, { features: [] }), false],
  ['32768 functions', channels(Array.from({ length: 32_768 }, (_, key) => channel(`${key}`))), true],
  ['one more', channels(Array.from({ length: 32_769 }, (_, key) => channel(`${key}`))), false],
  ['a key twice', channels([channel('a'), channel('a')]), false],
  ['an inherited step', channels([channel('a', { path: ['status', 'constructor'] })]), false],
  ['no path', channels([channel('a', { path: [] })]), false],
  ['a number as command', channels([channel('a', { command: 7 })]), false],
  ['a missing function', channels([null]), false],

  ['no list of cameras', plan({ cameras: undefined }), false],
  ['a binding without a place', plan({ heating: [{ result: { floorId: '1' } }] }), false],
  ['a light that nothing drives', plan({ lights: [{ result }] }), true],
  ['a light', plan({ lights: [{ result, target: light }] }), true],
  [
    'a record for "on"',
    plan({ lights: [{ result, target: { ...light, values: { on: {}, off: 0 } } }] }),
    false,
  ],
  ['an unknown dimmer', plan({ lights: [{ result, target: { ...light, dimmers: [{ key: 'x' }] } }] }), false],
  ['a curtain', plan({ curtains: [{ result, bound, open: 100, closed: 0 }] }), true],
  [
    'a curtain that is open and closed at once',
    plan({ curtains: [{ result, bound, open: 0, closed: 0 }] }),
    false,
  ],
  [
    'a curtain that does not speak of its mode',
    plan({ curtains: [{ result, bound: { ...bound, mode: undefined }, open: 100, closed: 0 }] }),
    false,
  ],

  ['a page of its own', plugin({ feature }), true],
  ['one without features', plugin({}), false],
  [
    'one with 65',
    plugin(Object.fromEntries(Array.from({ length: 65 }, (_, key) => [`f${key}`, feature]))),
    false,
  ],
  ['a queried channel that is not a snapshot', plugin({ feature: { ...feature, queries: ['log'] } }), false],
  ['a queried snapshot', plugin({ feature: { ...feature, state: 'read', queries: ['log'] } }), true],
  ['an action without a channel', plugin({ feature: { ...feature, actions: { toggle: 'x' } } }), false],
])('judges %s', (_, mapping, valid) => {
  // The 5 matches `userId` in the head; the row with user 6 fails on that alone.
  expect(isValidPluginMapping(mapping, 5)).toBe(valid);
});
