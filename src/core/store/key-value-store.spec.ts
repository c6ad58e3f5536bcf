/*
 * Tests the store that `openStore` gives, on IndexedDB and on the local storage that replaces it.
 * Each test starts with empty local storage, so nothing says yet which of the two holds the data.
 * The database itself is not emptied between tests, so those that write `servers` there delete it
 * again.
 */
import { openStore } from './key-value-store';

describe('the database', () => {
  const servers = { items: [{ id: 'home', position: 1, active: true }] };

  beforeEach(() => localStorage.clear());
  afterEach(() => vi.restoreAllMocks());

  // `connect` is async, so this throw reaches its callers as a rejection. Only this window's
  // factory is replaced; a new frame has its own.
  const breakDatabase = () =>
    vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new DOMException('no', 'InvalidStateError');
    });

  it('keeps values as they are', async () => {
    await (await openStore()).set('servers', servers);
    const store = await openStore();
    expect(await store.get('servers')).toEqual(servers);
    await store.delete('servers');
    expect(await store.get('servers')).toBeUndefined();
    await expect(store.set('servers', { action: () => 1 })).rejects.toThrow();
  });

  it('stores values that belong together, or none of them', async () => {
    const store = await openStore();
    await store.update(['one'], () => ({ one: 1, two: 2 }));
    // `one: 2` is already put when the function under `two` cannot be cloned. Without the abort in
    // `update` it would be committed; with it `one` stays 1.
    const failed = store.update(['one', 'two'], ({ one, two }) => ({ one: two, two: () => one }));
    await expect(failed).rejects.toThrow();
    expect([await store.get('one'), await store.get('two')]).toEqual([1, 2]);
  });

  it('opens although local storage is full', async () => {
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    const store = await openStore();
    await store.set('servers', servers);
    expect(await store.get('servers')).toEqual(servers);
    await store.delete('servers');
  });

  it('is replaced by local storage where there is none, for good', async () => {
    const broken = breakDatabase();
    await (await openStore()).set('servers', servers);
    // The database works again, but the noted kind `local` must keep `openStore` away from it, or
    // the saved value would seem lost.
    broken.mockRestore();
    const store = await openStore();
    expect(await store.get('servers')).toEqual(servers);
    await store.delete('servers');
    expect(await store.get('servers')).toBeUndefined();
  });

  it('is found again when a phone has ended it in its sleep, and the page does not reach the next one', async () => {
    const opened = vi.spyOn(indexedDB, 'open');
    const store = await openStore();
    (opened.mock.results[0].value as IDBOpenDBRequest).result.close();
    breakDatabase();
    // Both operations fail on the closed connection. The first replaces it, and the second sees
    // that and shares the new one; a second reconnection would remove the frame that the first
    // relies on.
    await Promise.all([store.set('servers', servers), store.update([], () => ({ one: 1 }))]);
    expect([await store.get('servers'), await store.get('one')]).toEqual([servers, 1]);
    await store.delete('servers');
  });

  it('is waited for when it holds values and does not open', async () => {
    await openStore();
    // The first opening has noted `database`, so this failure is passed on instead of falling back
    // to an empty local storage.
    breakDatabase();
    await expect(openStore()).rejects.toThrow();
  });
});
