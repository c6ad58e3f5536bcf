/*
 * Runs the page cache over a store in memory, with pages gzipped and hashed on the spot so that
 * their digests are real. The fetch callback notes each revision it is asked for, which shows
 * whether a page came from the device's side or from the cache. A second service over the same
 * store stands for a later start: its memory is empty, but the stored pages are there.
 */
import { arrayBufferToBase64 } from '../core/helpers/bytes';
import { MemoryStore, memoryStorage } from '../testing/memory-store';
import { UiCacheService } from './ui-cache.service';
import { digest } from './ui-document';

const HUB = 'vesk-1';
const LIMIT = 4 * 1024 * 1024;
const MARK = '<!DOCTYPE html>';

async function pack(text: string | Uint8Array<ArrayBuffer>, changes: object = {}) {
  const bytes = typeof text === 'string' ? new TextEncoder().encode(text) : text;
  const stream = new Blob([bytes]).stream().pipeThrough(new CompressionStream('gzip'));
  const document = arrayBufferToBase64(await new Response(stream).arrayBuffer());
  // The changes come last and so replace true values: a false `revision` over a sound document
  // reaches the digest check.
  return { apiVersion: 1, encoding: 'gzip-base64', revision: await digest(bytes), document, ...changes };
}

const page = (name: string | number) => pack(`${MARK}${name}`);

/** A page that cannot be packed: as long in the store as it is told. */
async function noise(size: number) {
  // Values from 33 to 122 are ASCII, so decoding and encoding again gives the same bytes and the
  // same digest.
  const bytes = new Uint8Array(size).map(() => 33 + Math.random() * 90);
  bytes.set(new TextEncoder().encode(MARK));
  return pack(bytes);
}

async function create(store = new MemoryStore()) {
  const cache = new UiCacheService(await memoryStorage(store));
  const fetched: string[] = [];
  return {
    fetched,
    store,
    // The bracket leaves out the index, whose key begins with the same prefix.
    pages: () => [...store.values.keys()].filter((key) => key.startsWith('plugin-web-ui-v1:[')),
    load: (resource: { revision: string }, revision = resource.revision, hub = HUB) =>
      cache.load(hub, 'plugin-ui-v1', revision, async () => {
        fetched.push(revision);
        return resource;
      }),
  };
}

it('fetches a page once, for all who ask and for later starts', async () => {
  const resource = await page('привет');
  const first = await create();
  const html = `${MARK}привет`;
  // Both calls start before the first has ended, so the second must join the read under way.
  expect(await Promise.all([first.load(resource), first.load(resource)])).toEqual([html, html]);
  expect(await first.load(resource)).toBe(html);
  expect(first.fetched).toHaveLength(1);

  const next = await create(first.store);
  expect(await next.load(resource)).toBe(html);
  expect(next.fetched).toEqual([]);

  // What has been damaged in the store comes anew.
  const [key] = next.pages();
  // Still a record of version 1, but its document unpacks to three bytes that are no gzip, so only
  // decoding can reject it.
  next.store.values.set(key, { version: 1, resource: { ...resource, document: 'AAAA' } });
  const third = await create(first.store);
  expect(await third.load(resource)).toBe(html);
  expect(third.fetched).toHaveLength(1);
});

// Each case fails at another step. The capitals are refused before anything is fetched, the
// version by the resource check, the blank line after unpacking. The last one is mostly spaces, so
// it packs far below the packed limit and only the count of unpacked bytes stops it.
it.each([
  [
    'another version',
    () => pack(MARK, { apiVersion: 2 }),
    'Несовместимая версия интерфейса плагина. Обновите клиент и плагин.',
  ],
  [
    'a digest in capitals',
    () => pack(MARK, { revision: 'A'.repeat(64) }),
    'Некорректное описание интерфейса плагина',
  ],
  ['a blank line first', () => page('').then(() => pack(`\n${MARK}`)), 'Некорректный интерфейс плагина'],
  [
    'another text than it says',
    () => pack(`${MARK}x`, { revision: 'a'.repeat(64) }),
    'Контрольная сумма интерфейса плагина не совпадает',
  ],
  ['a byte too much', () => pack(MARK.padEnd(LIMIT + 1)), 'Слишком большой интерфейс плагина'],
])('refuses %s and keeps nothing of it', async (_, make, failure) => {
  const { load, store } = await create();
  await expect(load(await make())).rejects.toThrow(failure);
  expect([...store.values.keys()].filter((key) => key.includes('["vesk'))).toEqual([]);
});

it('takes a page of exactly four megabytes, and none for a hub without a name', async () => {
  const { load } = await create();
  const resource = await pack(MARK.padEnd(LIMIT));
  expect(await load(resource)).toHaveLength(LIMIT);
  await expect(load(resource, resource.revision, '')).rejects.toThrow('Некорректное описание');
});

it('keeps twelve pages and eight megabytes, the last used ones', async () => {
  const { load, pages, fetched } = await create();
  const resources = await Promise.all(Array.from({ length: 13 }, (_, index) => page(index)));
  for (const resource of resources.slice(0, 12)) await load(resource);
  // Page 0 is used again and becomes the newest, which leaves page 1 the oldest when the
  // thirteenth arrives.
  await load(resources[0]);
  await load(resources[12]);
  expect(pages()).toHaveLength(12);
  expect(pages().join()).not.toContain(resources[1].revision);
  fetched.length = 0;
  await load(resources[0]);
  await load(resources[1]);
  expect(fetched).toEqual([resources[1].revision]);

  // Unpacked, the five are 8,000,000 bytes and fit the 8,388,608 of the memory. Packed as base64
  // they are longer, so it is the store that must drop the first.
  const big = await Promise.all([1, 2, 3, 4, 5].map(() => noise(1_600_000)));
  for (const resource of big) await load(resource);
  const sizes = big.map(({ document }) => document.length);
  expect(sizes.reduce((sum, size) => sum + size)).toBeGreaterThan(8 * 1024 * 1024);
  expect(pages().join()).not.toContain(big[0].revision);
  expect(pages().join()).toContain(big[1].revision);
});
