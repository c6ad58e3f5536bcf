/*
 * Checks that an update replaces the sessions of a list and gives each new one the list as parent,
 * and that a parent field in the sent data cannot displace the real one.
 */
import { ChildRecord } from './data-object';
import { UserSessionList } from './user-session-list';

it('rebuilds its sessions, each of which knows the list', () => {
  const list = new UserSessionList([{ id: 1 }, { id: 2 }]);
  list.update([{ id: 3, device: 'Phone' }]);
  expect(list.items).toHaveLength(1);
  expect(list.items[0]).toMatchObject({ id: 3, device: 'Phone' });
  expect(list.items[0].parent).toBe(list);
  list.update();
  expect(list.items).toEqual([]);
});

it('keeps the link to its parent, whatever the hub sends', () => {
  const parent = {};
  expect(new ChildRecord(parent, { parent: 5, name: 'x' }).parent).toBe(parent);
});
