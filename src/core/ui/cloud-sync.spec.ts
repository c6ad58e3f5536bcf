/*
 * Runs CloudSync against an in-memory store and a stubbed backend, and checks what ends up saved,
 * what is uploaded and what the user is told. `create` builds one window around the records and
 * cloud copies that a case passes in. A sync only queues its uploads, so a case that looks at
 * their outcome awaits `settled` after `sync`. Expectations mostly read the raw store, which
 * windows may share, rather than the list in memory.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import { useOwnLocks } from '../../testing/own-locks';
import type { BackendService } from '../cloud/backend.service';
import {
  readServerCopy,
  serverCopyKey,
  type CloudServer,
  type CloudServerUpload,
} from '../cloud/server-copy';
import { Visit } from '../helpers/visit';
import { ServerList, type ServerFields, type ServerRecord } from '../servers/server-list';
import { changeServers } from '../servers/stored-servers';
import { CloudSync } from './cloud-sync';

const PASSWORD = 'secret-123';

/**
 * Two hubs of one id count as the same connection, since id, email and url all follow from it; a
 * case overrides `url` to break that. The key must not be empty, or `sync` skips the record when
 * it picks uploads.
 */
const hub = (id: string, more: ServerFields = {}): ServerFields => ({
  id,
  name: id,
  url: `http://${id}`,
  email: 'ann@home',
  key: 'k',
  ...more,
});

/**
 * An object as `serverData` is a copy that the password has opened; a string is one still sealed,
 * which `isOpen` filters out.
 */
const copy = (id: number, serverData: CloudServer['serverData'], more: Partial<CloudServer> = {}) => ({
  id,
  serverData,
  ...more,
});

/** A window; several may share one store. */
async function create(
  items: ServerFields[],
  copies: CloudServer[] = [],
  store = new MemoryStore({ account: 'ann@cloud', servers: { items } }),
) {
  const storage = await memoryStorage(store);
  // Both are needed for uploads: with no password, or with the "no" set, `save` returns null
  // unless forced.
  Object.assign(storage.settings, { cloudSyncKey: PASSWORD, cloudSyncDisconnected: false });
  const ui = {
    servers: new ServerList({ items }),
    lcl: LOCALIZATION_EN,
    error: { onException: vi.fn() },
    removeHub: (record: ServerRecord) => changeServers(storage, ui.servers, () => ui.servers.delete(record)),
  };
  // The reply holds the very array passed in, so a case can change the cloud's content later by
  // changing that array. New copies get id 100, which tells them from the small ids given by hand.
  // There is no `deleteServer` here: a case in which a hub vanishes during its upload has to add
  // one.
  const backend = {
    account: new Visit(),
    takeTokens: vi.fn(),
    getCloudServersEx: vi.fn(async (..._passwords: string[]) => ({ servers: copies })),
    saveCloudServer: vi.fn(async (_: CloudServerUpload) => ({ server: { id: 100 } })),
  };
  const cloud = new CloudSync(ui, backend as unknown as BackendService, storage);
  const stored = () => (store.values.get('servers') as ServerList | undefined)?.items;
  return {
    ui,
    store,
    storage,
    backend,
    cloud,
    stored,
    uploads: () => backend.saveCloudServer.mock.calls.map(([copy]) => copy),
    /** All that a sync sends has been answered. */
    settled: () => cloud['uploads'],
  };
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  useOwnLocks();
});
afterEach(() => vi.restoreAllMocks());

// Each row gives the title, the saved hubs, the cloud's copies and the hubs expected in the store.
// In the address case, copy 1 finds hub a by id, email and key; copy 2 may not take hub b, because
// copy 3 matches its url exactly, so copy 2 becomes a new record. Where a copy was made anew,
// merging comes before removal: hub a moves from copy 1 to copy 3 first, and the deleted copy 1
// then finds nothing to remove.
it.each<[string, ServerFields[], CloudServer[], ServerFields[]]>([
  [
    'takes a new connection, but does not make it the one in use',
    [],
    [copy(1, hub('a', { active: true, listens: true, seals: true }), { userId: 5, image: 'picture' })],
    [hub('a', { serverId: 1, userId: 5, imageUrl: 'picture', active: false })],
  ],
  [
    'links the connection that the copy is of, and takes its name',
    [hub('a', { active: true })],
    [copy(1, hub('a', { name: 'Lake' }))],
    [hub('a', { serverId: 1, active: true, name: 'Lake' })],
  ],
  [
    'knows a connection again that has another address here, unless that one has a copy, too',
    [hub('a', { url: 'http://10.0.0.2' }), hub('b')],
    [copy(1, hub('a')), copy(2, hub('b', { url: 'http://10.0.0.3' })), copy(3, hub('b'))],
    [
      hub('a', { serverId: 1, url: 'http://10.0.0.2' }),
      hub('b', { serverId: 3 }),
      hub('b', { serverId: 2, url: 'http://10.0.0.3', active: false }),
    ],
  ],
  [
    'removes what was deleted elsewhere',
    [hub('a', { serverId: 1 }), hub('b', { serverId: 2 })],
    [copy(1, hub('a'), { deletedAt: 'now' }), copy(2, hub('b')), copy(3, hub('c'), { deletedAt: 'now' })],
    [hub('b', { serverId: 2 })],
  ],
  [
    'keeps a connection that was added again after that, with a copy of its own',
    [hub('a')],
    [copy(1, hub('a'), { deletedAt: 'now' })],
    [hub('a', { serverId: 100, resendAt: null })],
  ],
  [
    'keeps one whose copy was deleted and made anew, or made anew under another password',
    [hub('a', { serverId: 1 }), hub('b', { serverId: 2 })],
    [
      copy(1, hub('a'), { deletedAt: 'now' }),
      copy(2, 'vesk-crypt-v2\n00'),
      copy(3, hub('a')),
      copy(4, hub('b')),
    ],
    [hub('a', { serverId: 3 }), hub('b', { serverId: 4 })],
  ],
  ['leaves copies alone that do not open', [], [copy(1, 'vesk-crypt-v2\n00')], []],
])('%s', async (_, items, copies, expected) => {
  const { cloud, settled, stored } = await create(items, copies);
  await cloud.sync();
  // Must be called after the sync: queuing an upload replaces the promise, and an earlier call
  // would return the previous one.
  await settled();
  expect(stored()).toEqual(expected);
});

it('uploads what the cloud does not have, or no longer, sealed and once, and remembers the copy', async () => {
  const items = [hub('a', { imageUrl: 'picture' }), hub('b', { key: '' }), hub('c', { serverId: 3 })];
  const { cloud, uploads, settled, stored } = await create(items, [copy(1, hub('a'), { deletedAt: 'now' })]);
  // Both syncs may queue hub a. The second send then finds serverId 100 with nothing to resend,
  // and stops.
  await Promise.all([cloud.sync(), cloud.sync()]);
  await settled();
  expect(stored()?.[0].serverId).toBe(100);
  // Only hub a goes: b has no key, and c has a serverId without `resendAt`, so it does not count
  // as missing.
  expect(uploads()).toEqual([{ serverData: expect.any(String), serverId: null, image: 'picture' }]);
  const [{ serverData }] = uploads();
  // The picture's address is not in the opened copy, as it travels beside it in `image`.
  expect(readServerCopy(serverData, serverCopyKey(PASSWORD))).toEqual(hub('a'));
});

it.each([
  ['there is no sync password', { cloudSyncKey: '' }],
  ['the user wants none of it', { cloudSyncDisconnected: true }],
])('uploads nothing while %s, unless told to', async (_, settings) => {
  const { cloud, storage, uploads } = await create([]);
  Object.assign(storage.settings, settings);
  expect(await cloud.save(hub('a'))).toBeNull();
  expect(uploads()).toEqual([]);
  await cloud.save(hub('a'), true);
  expect(uploads()).toHaveLength(1);
});

it('changes nothing when the cloud fails, or answers after a sign-out', async () => {
  const { ui, cloud, backend, stored } = await create([hub('a')], [copy(1, hub('b'))]);
  backend.getCloudServersEx.mockRejectedValueOnce({ message: 'no' });
  await expect(cloud.sync()).rejects.toEqual({ message: 'no' });
  const syncing = cloud.sync();
  // The sync noted the old list before its first wait, so on the answer it sees another one and
  // returns before merging.
  ui.servers = new ServerList();
  await syncing;
  expect([ui.servers.items, stored()]).toEqual([[], [hub('a')]]);
});

it('has a hub uploaded by one of two windows that start together', async () => {
  const items = [hub('a')];
  const one = await create(items);
  const other = await create(items, [], one.store);
  await Promise.all([one.cloud.sync(), other.cloud.sync()]);
  await Promise.all([one.settled(), other.settled()]);
  expect(one.stored()?.[0].serverId).toBe(100);
  expect([...one.uploads(), ...other.uploads()]).toHaveLength(1);
});

// Round one fails, so `resendAt` stays 1. In round two the edit lands between reading `resendAt`
// and comparing it, so the mark survives. Round three clears it. While the mark stands, `merge`
// leaves the name alone.
it('sends again what the cloud has not taken, or what was changed on its way, and keeps the new name', async () => {
  const { ui, cloud, storage, backend, uploads, settled, stored } = await create(
    [hub('a', { serverId: 1, name: 'Flat', resendAt: 1 })],
    [copy(1, hub('a'))],
  );
  backend.saveCloudServer.mockRejectedValueOnce({ message: 'no' });
  backend.saveCloudServer.mockImplementationOnce(async () => {
    await changeServers(storage, ui.servers, () => ui.servers.edit(ui.servers.items[0], { name: 'House' }));
    return { server: { id: 1 } };
  });
  const left = [];
  for (let time = 0; time < 3; time++) {
    await cloud.sync();
    await settled();
    left.push(Boolean(stored()?.[0].resendAt));
  }
  expect([left, uploads().length, stored()?.[0].name]).toEqual([[true, true, false], 3, 'House']);
});

it('takes another password once the cloud has answered: only then what the former one opens is sealed anew', async () => {
  const { cloud, storage, backend } = await create([]);
  backend.getCloudServersEx.mockRejectedValueOnce({ message: 'no' });
  await expect(cloud.sync('another')).rejects.toBeDefined();
  expect(storage.settings.cloudSyncKey).toBe(PASSWORD);
  await cloud.sync('another');
  expect(backend.getCloudServersEx).toHaveBeenLastCalledWith('another', PASSWORD);
  expect(storage.settings.cloudSyncKey).toBe('another');
});

it('keeps accounts apart: another one has no sync password, no copies, and gets no hub of the first', async () => {
  const copies = [copy(1, hub('a'))];
  const { ui, cloud, storage, uploads, settled } = await create(
    [hub('a', { serverId: 1 }), hub('b')],
    copies,
  );
  await cloud.enterAccount({}, 'Ben@cloud');
  expect([storage.settings.cloudSyncKey, ui.servers.items.map(({ serverId }) => serverId)]).toEqual([
    '',
    [null, null],
  ]);
  // Empties the array that the backend answers with: Ben's account has no copies.
  copies.length = 0;
  storage.settings.cloudSyncKey = 'of Ben';
  await changeServers(storage, ui.servers, () => void ui.servers.add(hub('c')));
  await cloud.sync();
  await settled();
  // Hubs a and b lack a copy too, but `save` refuses them because `otherAccount` still names the
  // first account.
  expect(uploads().map(({ serverData }) => readServerCopy(serverData, serverCopyKey('of Ben'))?.id)).toEqual([
    'c',
  ]);

  await cloud.enterAccount({}, 'ann@cloud');
  // Hub a gets its link 1 back, b never had one, and c now has its link to Ben's copy set aside.
  expect(ui.servers.items.map(({ serverId }) => serverId)).toEqual([1, undefined, null]);
});

// Without an e-mail the account gets a random name, so it counts as another one, yet the "no" is
// left as it was.
it.each([
  ['a link', undefined, true],
  ['a sign-in', 'ben@cloud', false],
])('after %s (%s) a "no" to sync holds: %s', async (_, email, holds) => {
  const { cloud, storage, store } = await create([]);
  storage.settings.cloudSyncDisconnected = true;
  // Another window has just set it.
  await store.set('settings', { cloudSyncKey: PASSWORD });
  await cloud.enterAccount({}, email);
  expect(storage.settings).toMatchObject({ cloudSyncKey: '', cloudSyncDisconnected: holds });
});

it('says that a password opens nothing, and seals nothing with it', async () => {
  const { ui, cloud, backend, uploads, settled } = await create([hub('a')], [copy(1, 'vesk-crypt-v2\n00')]);
  // Hub a would be due, as no copy matches it; the wrong password ends the sync before uploads are
  // picked.
  backend.getCloudServersEx.mockResolvedValue({ servers: [], isWrong: true } as never);
  await cloud.sync();
  await settled();
  expect([ui.error.onException.mock.calls.length, uploads()]).toEqual([1, []]);
});
