/*
 * Checks how dotted paths are read from a state object, how devices are found by ident in a list
 * that changes, and how long parsed paths are remembered.
 */
import { findDeviceIndex, identIndex, parseModelPath, resolveModelPath } from './model-path';

/**
 * "lamp" stands twice in both lists: in `device` the last record wins, in any other list the
 * first.
 */
const live = {
  device: [
    { ident: 'lamp', status: { power_1: true, zero: 0, text: '21.5 °C' } },
    { ident: 'a b%', status: { power_1: 'fixed' } },
    { ident: 'lamp', status: { power_1: 'newest' } },
  ],
  other: [{ ident: 'lamp', value: 'first' }, { ident: 'lamp' }],
  rooms: { '7': { title: 'Hall' } },
};

// An unknown ident leaves the list itself as the value, which has no own `status`, hence
// undefined. A lone "%" cannot be decoded and finds nothing either.
it.each<[string, string | undefined, 'float' | undefined, unknown]>([
  ['device.:ident.status.power_1', 'lamp', undefined, 'newest'],
  ['device.:ident.status.power_1', 'unknown', undefined, undefined],
  ['device.:ident=a%20b%25.status.power_1', 'lamp', undefined, 'fixed'],
  ['device.:ident=%.status.power_1', 'lamp', undefined, undefined],
  ['other.:ident.value', 'lamp', undefined, 'first'],
  ['other.1.ident', undefined, undefined, 'lamp'],
  ['rooms.7.title', undefined, undefined, 'Hall'],
  ['', 'lamp', undefined, undefined],
  ['device.:ident.constructor.name', 'lamp', undefined, undefined],
])('reads %s for %s', (path, ident, conversion, value) => {
  expect(resolveModelPath(live, path, ident, conversion)).toBe(value);
});

it('ends at an empty value, and reads numbers from the start of a text', () => {
  const list = { device: [{ ident: 'x', status: { zero: 0, text: '21.5 °C', none: '-' } }] };
  // Zero is falsy, so the way stops there and `deeper` is never looked up.
  expect(resolveModelPath(list, 'device.:ident.status.zero.deeper', 'x')).toBe(0);
  expect(resolveModelPath(list, 'device.:ident.status.text', 'x', 'float')).toBe(21.5);
  expect(resolveModelPath(list, 'device.:ident.status.none', 'x', 'float')).toBeNaN();
});

it('follows a list that grows, and begins again when it shrinks', () => {
  const list = [{ ident: 'a' }, { ident: 'b' }];
  expect(findDeviceIndex(list, 'b')).toBe(1);
  list.push({ ident: 'c' });
  expect(findDeviceIndex(list, 'c')).toBe(2);
  expect(identIndex(list).last.get('c')).toBe(list[2]);
  // The index covered three records and the list now has one, so it is built afresh.
  list.splice(0, 2);
  expect(findDeviceIndex(list, 'c')).toBe(0);
  expect(findDeviceIndex(list, 'a')).toBeUndefined();
});

it('remembers the 4096 paths used last', () => {
  const first = parseModelPath('first');
  const second = parseModelPath('second');
  // Fills the cache to 4096 with the two above. Reading "first" makes it the newest, so "one more"
  // pushes out "second".
  for (let n = 0; n < 4094; n++) parseModelPath(`path.${n}`);
  expect(parseModelPath('first')).toBe(first);
  parseModelPath('one more');
  expect(parseModelPath('first')).toBe(first);
  expect(parseModelPath('second')).not.toBe(second);
});
