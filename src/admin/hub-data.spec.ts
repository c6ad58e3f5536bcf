/*
 * Checks that the users taken from a save outlast the answer to an earlier question.
 */
import type { UiService } from '../core/ui/ui.service';
import { HubData } from './hub-data';

it('keeps the list that came with a save when an older one arrives after it', async () => {
  let answer = (_: object[]) => {};
  const data = new HubData({
    storage: { server_id: 'home' },
    socket: { getUsers: () => new Promise((resolve) => (answer = resolve)) },
    checkUserRoleFunction: () => true,
    startLoading: () => undefined,
    stopLoading: () => undefined,
  } as unknown as UiService);
  const loaded = data.getUsers();
  // Taking the list drops the open question, so the answer with one user that follows is ignored
  // and both users stay.
  data.takeUsers([{ id: 1 }, { id: 2 }]);
  answer([{ id: 1 }]);
  await loaded;
  expect(data.users?.items.map(({ id }) => id)).toEqual([1, 2]);
});
