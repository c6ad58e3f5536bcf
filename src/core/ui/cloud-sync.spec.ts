import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import type { BackendService } from '../cloud/backend.service';
import { readServerCopy, serverCopyKey, type CloudServer } from '../cloud/server-copy';
import { ServerList, type ServerFields, type ServerRecord } from '../servers/server-list';
import { CloudSync } from './cloud-sync';

const PASSWORD = 'secret-123';

const hub = (id: string, more: ServerFields = {}): ServerFields => ({
  id,
  name: id,
  url: `http://${id}`,
  email: 'ann@home',
  key: 'k',
  ...more,
});

const copy = (id: number, serverData: CloudServer['serverData'], more: Partial<CloudServer> = {}) => ({
  id,
  serverData,
  ...more,
});

async function create(items: ServerFields[], copies: CloudServer[] = []) {
  const store = new MemoryStore();
  const storage = await memoryStorage(store);
  Object.assign(storage.settings, { cloudSyncKey: PASSWORD, cloudSyncDisconnected: false });
  const ui = {
    servers: new ServerList({ items }),
    removeHub: (record: ServerRecord) => ui.servers.delete(record),
  };
  const backend = {
    getCloudServersEx: vi.fn(async () => ({ servers: copies })),
    saveCloudServer: vi.fn(async () => ({ server: { id: 100 } })),
  };
  const cloud = new CloudSync(ui, backend as unknown as BackendService, storage);
  const stored = () => (store.values.get('servers') as ServerList | undefined)?.items;
  return { ui, storage, backend, cloud, stored, uploads: () => backend.saveCloudServer.mock.calls.flat() };
}

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => vi.restoreAllMocks());

it.each<[string, ServerFields[], CloudServer[], ServerFields[]]>([
  [
    'takes a new connection, but does not make it the one in use',
    [],
    [copy(1, hub('a', { active: true }), { userId: 5, image: 'picture' })],
    [hub('a', { serverId: 1, userId: 5, imageUrl: 'picture', active: false })],
  ],
  [
    'links the connection that the copy is of, and takes its name',
    [hub('a', { active: true })],
    [copy(1, hub('a', { name: 'Lake' }))],
    [hub('a', { serverId: 1, active: true, name: 'Lake' })],
  ],
  [
    'removes what was deleted elsewhere',
    [hub('a', { serverId: 1 }), hub('b', { serverId: 2 })],
    [copy(1, hub('a'), { deletedAt: 'now' }), copy(2, hub('b')), copy(3, hub('c'), { deletedAt: 'now' })],
    [hub('b', { serverId: 2 })],
  ],
  [
    'keeps a connection that was added again after that',
    [hub('a')],
    [copy(1, hub('a'), { deletedAt: 'now' })],
    [hub('a')],
  ],
  ['leaves copies alone that do not open', [], [copy(1, 'vesk-crypt-v2\n00')], []],
])('%s', async (_, items, copies, expected) => {
  const { cloud, stored } = await create(items, copies);
  await cloud.sync();
  expect(stored()).toEqual(expected);
});

it('uploads what the cloud does not have, or no longer, sealed and once, and remembers the copy', async () => {
  const items = [hub('a', { imageUrl: 'picture' }), hub('b', { key: '' }), hub('c', { serverId: 3 })];
  const { cloud, uploads, stored } = await create(items, [copy(1, hub('a'), { deletedAt: 'now' })]);
  await Promise.all([cloud.sync(), cloud.sync()]);
  await vi.waitFor(() => expect(stored()?.[0].serverId).toBe(100));
  expect(uploads()).toEqual([{ serverData: expect.any(String), serverId: null, image: 'picture' }]);
  const [{ serverData }] = uploads() as unknown as { serverData: string }[];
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
  ui.servers = new ServerList();
  await syncing;
  expect([ui.servers.items, stored()]).toEqual([[], undefined]);
});
