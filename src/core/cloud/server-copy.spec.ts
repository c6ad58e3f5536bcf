/*
 * Checks that sealed copies survive a round trip, that keys match fixed values, and that text
 * which is no copy is refused. Key, sealed text and record come from the real functions, so a
 * change in any of them shows here.
 */
import { buildIv, sealJson } from '../link/envelope';
import { isServerCopy, readServerCopy, serverCopyKey, writeServerCopy } from './server-copy';

const record = {
  id: 'vesk-1',
  email: 'a@b.c',
  key: 'ab'.repeat(32),
  name: 'Дом',
  url: 'http://192.168.1.5',
  cloudAutoConnect: true,
  cloudCryptoEx: false,
  cloudCryptoKey: undefined,
};

it.each([
  ['', '1d7f24ca4439d4c16ea7c99a5f6183e26051ea8fea071409a09a190ca273a25a'],
  ['secret-123', 'dc528e21b577af62c03e420aa4b11789f724c7667d0e10a8a6d8b90d2d8864f8'],
])('makes the same key of "%s" as every client', (password, key) => {
  expect(serverCopyKey(password)).toBe(key);
});

it('seals a connection for the cloud', () => {
  // Only the low byte of each character enters the key: "п" is U+043F and counts as 3F.
  const key = serverCopyKey('пароль');
  const copy = writeServerCopy({ ...record, active: true, serverId: 5 }, key);
  expect(copy).toMatch(/^vesk-crypt-v2\n[0-9a-f]+$/);
  expect(isServerCopy(copy)).toBe(true);
  const { cloudCryptoKey: _none, ...stored } = record;
  const opened = readServerCopy(copy, key);
  // Comparing entries also checks their order, and that `active`, `serverId` and the undefined
  // `cloudCryptoKey` are gone.
  expect(Object.entries(opened ?? {})).toEqual(Object.entries(stored));
  expect(readServerCopy(copy, serverCopyKey('other'))).toBeUndefined();
});

it('opens copies sealed with the digit 1', () => {
  const key = serverCopyKey('');
  const copy = `vesk-crypt-v2\n${sealJson({ id: 'old' }, key, buildIv('1'))}`;
  expect(readServerCopy(copy, key)).toEqual({ id: 'old' });
});

it('knows a copy by its first line', () => {
  expect(isServerCopy('vesk-crypt-v1\n00')).toBe(false);
  expect(isServerCopy({ id: 'plain' })).toBe(false);
  // Without a second line the sealed part is the empty text, which yields no record.
  expect(readServerCopy('vesk-crypt-v2', serverCopyKey(''))).toBeUndefined();
});
