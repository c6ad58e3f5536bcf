/*
 * Tests the saved connections: their order, the choice of the one in use, storing, deleting, and
 * taking over what another window has stored. Lists are built from plain records whose id and url
 * derive from the name, so names tell which records are left and in what order. The cases for
 * following also compare the default, because the active flag is treated apart from the other
 * fields.
 */
import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import { ServerList, ServerRecord } from './server-list';

const names = (list: ServerList) => list.items.map((item) => item.name);

/**
 * Records share key and email unless told otherwise, so id, url and name tell them apart. Fields
 * in more come last and win.
 */
const record = (name: string, more: object = {}) => ({
  id: `id-${name}`,
  name,
  url: `http://${name}`,
  key: 'k',
  email: 'a@b.c',
  ...more,
});

it('sorts by position, then by name; without a position last', () => {
  const list = new ServerList({
    items: [
      record('b'),
      record('z', { position: 2 }),
      record('a', { position: 0 }),
      record('y', { position: 1 }),
    ],
  });
  // Position 0 counts as none, so a lands with b at the end, where names decide.
  expect(names(list)).toEqual(['y', 'z', 'a', 'b']);
  list.update(list.items[3], { position: 1.5 });
  list.add(record('c', { position: 1.2 }));
  expect(names(list)).toEqual(['y', 'c', 'b', 'z', 'a']);
});

it('uses the last active connection', () => {
  const list = new ServerList();
  expect(list.defaultUrl).toBeUndefined();
  expect(list.defaultEnableNotifications).toBe(true);
  list.add(record('a', { active: true }));
  list.add(record('b', { active: true, enableNotifications: false }));
  list.add(record('c'));
  // Adding b does not switch off a: both are active, and the later one in sorted order wins.
  expect(list.defaultTitle).toBe('b');
  expect(list.defaultEnableNotifications).toBe(false);
});

it('comes back from the store with every field', async () => {
  const storage = await memoryStorage(new MemoryStore());
  const list = new ServerList({ items: [record('a', { colour: 'red', serverId: 5 })] });
  await storage.setObject('servers', list);
  const stored = await storage.getObject<ServerList>('servers');
  expect(stored).toEqual({ items: [record('a', { colour: 'red', serverId: 5 })] });
  const again = new ServerList(stored);
  expect(again.items[0]).toBeInstanceOf(ServerRecord);
  expect(again.items[0].address).toBe('http://a');
  again.forgot();
  expect(again.items[0].serverId).toBeNull();
});

describe('deleting', () => {
  const list = () =>
    new ServerList({
      items: [
        record('a', { serverId: 1 }),
        record('b', { serverId: 2 }),
        record('c'),
        record('d', { serverId: 2 }),
      ],
    });

  // Both b and d have serverId 2, and the search runs from the end, so d goes. The empty record
  // matches no fields, and its absent serverId must not count as equal to the absent one of c.
  it.each([
    ['a record that says the same', record('c'), ['a', 'b', 'd']],
    ['the last one with that copy in the cloud', { id: 'x', serverId: 2 }, ['a', 'b', 'c']],
    ['nothing that differs', record('c', { email: 'x' }), ['a', 'b', 'c', 'd']],
    ['nothing for an empty record', {}, ['a', 'b', 'c', 'd']],
  ])('removes %s', (_, given, left) => {
    const servers = list();
    servers.delete(given);
    expect(names(servers)).toEqual(left);
  });

  it('removes the very record that it is given', () => {
    const servers = list();
    servers.delete(servers.items[1]);
    expect(names(servers)).toEqual(['a', 'c', 'd']);
  });
});

describe('following what another window has stored', () => {
  const saved = () => new ServerList({ items: [record('a', { active: true }), record('b'), record('c')] });

  it('takes everything but the hub in use, which is this window’s own choice', () => {
    const servers = saved();
    const [a, b] = servers.items;
    const stored = [record('a', { key: 'new' }), record('b', { name: 'bee', active: true }), record('d')];
    servers.follow(new ServerList({ items: stored }));
    expect(names(servers)).toEqual(['a', 'bee', 'd']);
    expect(servers.items.slice(0, 2)).toEqual([a, b]);
    expect([servers.default, a.key]).toEqual([a, 'new']);
  });

  it('goes on with the hub of the other window when its own was deleted there', () => {
    const servers = saved();
    // The stored list lacks a, the hub in use, so the stored active flags apply and c takes over.
    servers.follow(new ServerList({ items: [record('b'), record('c', { active: true })] }));
    expect([names(servers), servers.defaultTitle]).toEqual([['b', 'c'], 'c']);
  });

  // Each row is caught by a different, looser step: the new email by id and key, the new id by
  // url, email and key, the new url and key by id and email.
  it.each([{ email: 'new@b.c' }, { id: 'id-new' }, { url: 'http://new', key: 'new' }])(
    'knows a connection again that has other data by now: %o',
    (news) => {
      const servers = saved();
      const [, b] = servers.items;
      servers.follow(new ServerList({ items: [record('a'), record('b', news), record('c')] }));
      expect([servers.items.length, servers.items[1]]).toEqual([3, b]);
      expect(b).toMatchObject(news);
    },
  );

  it('tells two connections to one hub apart', () => {
    const twins = [record('a', { key: '1' }), record('a', { key: '2', active: true })];
    const servers = new ServerList({ items: twins });
    const second = servers.items[1];
    // The twins share id, email and url; the step that includes the key runs first and pairs them
    // correctly although their order is reversed.
    servers.follow(new ServerList({ items: [twins[1], { ...twins[0], name: 'old' }] }));
    expect(servers.items.map(({ name, key, active }) => [name, key, active])).toEqual([
      ['a', '2', true],
      ['old', '1', false],
    ]);
    expect(servers.findClosest({ ...twins[1], name: 'before' })).toBe(second);
  });
});
