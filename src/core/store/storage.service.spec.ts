/*
 * Runs the storage service on a store in memory, whose `values` show what was really saved, and on
 * the browser's local storage, where values of older versions lie as text under `smart-home-`. The
 * service opens its store and starts reading in the constructor, so a store must be prepared
 * before the service is built. Reads and writes wait for that one opening. Several tests start two
 * operations at once, because their order decides which value survives.
 */
import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import type { KeyValueStore } from './key-value-store';
import { StorageService } from './storage.service';

describe('storage', () => {
  const KEY = 'ab'.repeat(32);

  beforeEach(() => localStorage.clear());

  it('makes an id and takes the defaults at the first start', async () => {
    const store = new MemoryStore();
    const storage = new StorageService(async () => store);
    const ready = vi.fn();
    storage.settingsSub().subscribe(ready);
    // The new id is the one value written at a first start: default settings are applied without
    // being saved.
    await vi.waitFor(() => expect(store.values.size).toBe(1));
    expect(ready).toHaveBeenCalledOnce();
    expect(storage.settings).toMatchObject({ theme: 'dark', animation: true, cloudSyncKey: '' });
    expect(storage.random_id).toMatch(/^[0-9a-f]{64}$/);
    // `device_id` is still empty here, so the getter falls back to the random id.
    expect(storage.deviceIdOrRandomId).toBe(storage.random_id);
    expect(Object.fromEntries(store.values)).toEqual({ random_id: storage.random_id });
  });

  it('knows itself again at the next start', async () => {
    const saved = { localization: 'en', theme: '', nightTheme: 'dark', fullScreen: true };
    const store = new MemoryStore({ token: 't', random_id: 'r', settings: saved });
    const storage = await memoryStorage(store);
    expect(storage).toMatchObject({ token: 't', random_id: 'r' });
    // The empty theme becomes `dark`, `fullScreen` is dropped, and the two cloud fields get their
    // defaults.
    const settings = {
      localization: 'en',
      theme: 'dark',
      nightTheme: 'dark',
      cloudSyncDisconnected: false,
      cloudSyncKey: '',
    };
    expect({ ...storage.settings }).toEqual(settings);
    // A field of older versions was there: the cleaned settings are saved at once.
    expect(store.values.get('settings')).toEqual(settings);
  });

  it('says what the store did not take, and what another window has stored', async () => {
    const store: KeyValueStore = new MemoryStore();
    let write = (_key: string) => {};
    // The service registers its listener once, when it opens the store, so this must be in place
    // before it is built. Calling `write` then plays the other window.
    store.onChange = (listener) => (write = listener);
    const storage = await memoryStorage(store as MemoryStore);
    const heard: string[] = [];
    storage.notStoredSub().subscribe((keys) => heard.push(`not ${keys.join()}`));
    storage.changedElsewhereSub().subscribe((key) => heard.push(key));
    write('servers');
    // Replaced after the start, so that only the write below fails. That write must both reject
    // for its caller and name its key to the subscribers.
    store.set = () => Promise.reject(new Error('full'));
    await expect(storage.setObject('servers', {})).rejects.toThrow('full');
    // The way back leads to a page that heard nothing while another one stood in its place.
    window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
    expect(heard).toEqual(['servers', 'not servers', 'account']);
  });

  it('stores the settings that were changed here, and those of another window', async () => {
    const store = new MemoryStore({ settings: { localization: 'en', theme: '' } });
    const [one, other] = [await memoryStorage(store), await memoryStorage(store)];
    one.settings.cloudSyncKey = 'secret';
    other.settings.theme = 'light';
    // Whichever update comes second takes the other's field, since its own copy still equals what
    // it last read, and keeps the field it changed itself. So neither `secret` nor `light` is
    // lost.
    await Promise.all([one.saveSettings(), other.saveSettings()]);
    const both = { localization: 'en', theme: 'light', cloudSyncKey: 'secret' };
    expect(store.values.get('settings')).toMatchObject(both);
    // Not saved yet: `ru` differs from the `en` last read from the store, so following the store
    // must leave it alone.
    one.settings.localization = 'ru';
    await one.followSettings();
    expect(one.settings).toMatchObject({ ...both, localization: 'ru' });
  });

  it('starts with the default settings when the stored ones cannot be read', async () => {
    const store = new MemoryStore();
    // Only the settings fail. The service turns that into no stored settings and still fires;
    // otherwise whoever waits for them would wait for good.
    store.get = async (key) => (key === 'settings' ? Promise.reject(new Error('damaged')) : undefined);
    const ready = vi.fn();
    (await memoryStorage(store)).settingsSub().subscribe(ready);
    // The subscription comes after the event, which the subject replays to late subscribers.
    expect(ready).toHaveBeenCalledOnce();
  });

  it('keeps a token that was set while the stored one was read', async () => {
    const storage = new StorageService(async () => new MemoryStore({ token: 'old' }));
    // An empty token is a decision too, and `??=` keeps it; `||=` would bring `old` back.
    storage.token = '';
    // This read starts after the constructor's read of the same key, so that one has delivered its
    // value when this one ends.
    await storage.getString('token');
    expect(storage.token).toBe('');
  });

  it('waits for the store', async () => {
    let tries = 0;
    const storage = new StorageService(async () => {
      // Two openings fail and the third succeeds, with 100 ms between tries. The read below was
      // asked for once and simply waits.
      if (++tries < 3) throw new Error('busy');
      return new MemoryStore({ email: 'a@b.c' });
    });
    expect(await storage.getString('email')).toBe('a@b.c');
    expect(await storage.getString('nothing')).toBeUndefined();
    expect(await storage.getString('nothing', 'else')).toBe('else');
  });

  describe('values of older versions', () => {
    const old = (key: string, value: string) => localStorage.setItem(`smart-home-${key}`, value);

    it('move over when they are first read, and win', async () => {
      const store = new MemoryStore({ servers: { items: [] }, 'lite-view': true });
      const storage = await memoryStorage(store);
      old('servers', '{"items":[{"id":"home"}]}');
      old('lite-view', 'false');
      const servers = { items: [{ id: 'home' }] };
      // The first read marks the key as taken and starts its write before the second one looks.
      // The second therefore finds no old text and gets the moved value from the store.
      const both = [storage.getObject('servers'), storage.getObject('servers')];
      expect(await Promise.all(both)).toEqual([servers, servers]);
      // The text `false` gives a boolean that is a value like others: only undefined counts as
      // nothing to move, so it replaces the stored `true`.
      expect(await storage.getBoolean('lite-view')).toBe(false);
      expect(store.values.get('servers')).toEqual(servers);
      expect(store.values.get('lite-view')).toBe(false);
      expect(localStorage).toHaveLength(0);
    });

    it('never replace what was saved since, and do not come back', async () => {
      const storage = await memoryStorage();
      old('servers', '{"items":[]}');
      old('config', 'true');
      // Writing and deleting both mark the key as taken and remove the old text. Without that, the
      // next read would move the old value over the new one, or revive `config`.
      await storage.setObject('servers', { items: [{ id: 'new' }] });
      await storage.delete('config');
      expect(await storage.getObject('servers')).toEqual({ items: [{ id: 'new' }] });
      expect(await storage.getBoolean('config')).toBeUndefined();
      expect(localStorage).toHaveLength(0);
    });

    it('are dropped when they are damaged', async () => {
      const storage = await memoryStorage(new MemoryStore({ servers: { items: [1] } }));
      // Text that cannot be parsed is removed without a write, so the stored `[1]` stays and is
      // what the read returns.
      old('servers', '{"items":');
      expect(await storage.getObject('servers')).toEqual({ items: [1] });
      expect(localStorage).toHaveLength(0);
    });

    it('stay where they are while the store is full, and are read there', async () => {
      const store = new MemoryStore();
      const storage = await memoryStorage(store);
      old('servers', '{"items":[]}');
      // Just one write fails. The key then loses its mark and the text stays, so both reads are
      // answered from local storage.
      vi.spyOn(store, 'set').mockRejectedValueOnce(new Error('full'));
      const both = [storage.getObject('servers'), storage.getObject('servers')];
      expect(await Promise.all(both)).toEqual([{ items: [] }, { items: [] }]);
      expect(localStorage).toHaveLength(1);
      // With the mark gone, this read tries the move again; now the write succeeds and the old
      // text goes.
      expect(await storage.getObject('servers')).toEqual({ items: [] });
      expect(localStorage).toHaveLength(0);
    });
  });

  it('keeps values of the active hub apart', async () => {
    const store = new MemoryStore();
    const storage = await memoryStorage(store);
    // The id is put before the key at each call, giving `hub-1_scripts`, so it must be set first.
    storage.server_id = 'hub-1';
    await storage.setServerObj('scripts', [1]);
    expect(store.values.get('hub-1_scripts')).toEqual([1]);
    expect(await storage.getServerObject('scripts')).toEqual([1]);
  });

  it('waits for animations only where there are some', async () => {
    const storage = await memoryStorage();
    const action = vi.fn();
    vi.useFakeTimers();
    storage.setAnimationTimeout(action);
    vi.advanceTimersByTime(499);
    expect(action).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    vi.useRealTimers();
    // Without animations the action runs before the call returns, and there is no timer to hand
    // back: hence undefined, and two calls in all.
    storage.settings.animation = false;
    expect(storage.setAnimationTimeout(action)).toBeUndefined();
    expect(action).toHaveBeenCalledTimes(2);
  });

  it('seals for the active hub only', async () => {
    const storage = await memoryStorage();
    // No hub is active, so there is no key: sealing has to throw rather than return an envelope.
    expect(() => storage.encrypt({})).toThrow();
    Object.assign(storage, { key: KEY, email: 'a@b.c' });
    const envelope = storage.encrypt({ on: true }, true);
    expect(envelope.email).toBe('a@b.c');
    expect(storage.decrypt(envelope)).toEqual({ on: true });
    // Another hub's key must make opening fail, not yield a wrong payload.
    storage.key = 'cd'.repeat(32);
    expect(() => storage.decrypt(envelope)).toThrow();
  });
});
