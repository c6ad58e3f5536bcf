/*
 * Checks that a signed-in user who saves a new auth_key for himself gets it into the stored server
 * record, followed by one call of setServer.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { UserList } from './user-list';
import { UsersComponent } from './users.component';

it('lets whoever changes only his key for strong sign-ins in again', async () => {
  const ui = TestBed.inject(UiService);
  const key = 'ab'.repeat(32);
  // Login and key equal the record's email and key, so only auth_key can make keepAccess go on.
  const user = { id: 1, login: 'anna', key, auth_key: 'old' };
  const reconnect = vi.spyOn(ui, 'setServer').mockReturnValue(undefined);
  const record = ui.servers.add({
    email: 'anna',
    key,
    cloudCryptoEx: true,
    cloudCryptoKey: 'old',
    active: true,
  });
  Object.assign(ui.socket, { getUsers: async () => [user], saveUser: async () => [user] });
  vi.spyOn(ui.socket, 'authenticatedUserId', 'get').mockReturnValue(1);
  const fixture = TestBed.createComponent(UsersComponent);
  const page = fixture.componentInstance;
  page.users = new UserList([user]);
  page.onInit();
  page['edit']({ item: page['list'].items[0] });
  page['editor']!.form.patchValue({ auth_key: 'new' });
  await page['save']();
  // The save does not wait for keepAccess, so its last step has to be waited for here.
  await vi.waitFor(() => expect(reconnect).toHaveBeenCalledOnce());
  expect(record.cloudCryptoKey).toBe('new');
});
