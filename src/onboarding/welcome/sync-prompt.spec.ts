/*
 * Runs SyncPrompt against a page of mocks, a real ServerList and a store in memory. The helper
 * enable() seals copies, types the password and answers yes; each test then goes on from the mode
 * and rows that this leaves. What is checked is which copies are listed, when the password reaches
 * the settings, and that the first sync waits for a deletion.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import { serverCopyKey, writeServerCopy, type CloudServer } from '../../core/cloud/server-copy';
import { ServerList, type ServerFields } from '../../core/servers/server-list';
import { memoryStorage } from '../../testing/memory-store';
import { buildForm, type InputDescriptor } from '../../ui-kit/base/forms';
import { SyncPrompt } from './sync-prompt';
import type { WelcomeMode, WelcomePage } from './welcome-page';

/**
 * Ten characters, where the form asks for at least eight: an invalid form would end syncEnable
 * before it fetches the copies.
 */
const PASSWORD = 'secret-123';

const hub = (id: string): ServerFields => ({
  id,
  name: 'Home',
  url: `http://${id}`,
  email: 'ann',
  key: 'a1'.repeat(32),
});
/**
 * The extra fields are spread last, so a test can mark a copy as deleted.
 */
const copy = (id: number, password: string, more: Partial<CloudServer> = {}): CloudServer => ({
  id,
  serverData: writeServerCopy(hub(`hub-${id}`), serverCopyKey(password)),
  ...more,
});

async function enable(...servers: CloudServer[]) {
  const storage = await memoryStorage();
  // It has to start in 'sync_profile': syncEnable drops the cloud's reply if the mode has changed
  // in the meantime.
  const page = {
    mode: 'sync_profile' as WelcomeMode,
    setMode: (mode: WelcomeMode) => void (page.mode = mode),
    ui: {
      lcl: LOCALIZATION_EN,
      checkErrors: vi.fn(),
      saveCloudServer: vi.fn(async () => null),
      cloudSync: vi.fn(async () => null),
      servers: new ServerList(),
    },
    backend: { getCloudServers: vi.fn(async () => ({ servers })), deleteServer: vi.fn() },
    storage,
    createForm: (inputs: InputDescriptor[]) => buildForm(inputs, 'defined'),
    openDashboard: vi.fn(async () => undefined),
  };
  const prompt = new SyncPrompt(page as unknown as WelcomePage);
  // Creates the forms, so it must come before a password can be set.
  prompt.build();
  prompt.syncForm.form.setValue({ password: PASSWORD });
  await prompt.syncEnable(true);
  return { prompt, page, storage };
}

it('shows only the copies that do not open, if there are any', async () => {
  const { prompt, page } = await enable(copy(1, PASSWORD), copy(2, 'another'), copy(3, ''));
  expect(page.mode).toBe('sync_profile_errors');
  // One sealed copy is enough for the list of errors, which then leaves out 1 and 3 although they
  // opened.
  expect(prompt.syncItems).toEqual([{ id: 2, title: '***ENCRYPTED DATA 2***' }]);
});

it('opens copies from before there was a password, and seals a changed one with the password just typed', async () => {
  const { prompt, page, storage } = await enable(copy(1, PASSWORD), copy(3, ''));
  expect(page.mode).toBe('sync_profile_check');
  expect(prompt.syncItems.map(({ title }) => title)).toEqual(['hub-1 / Home', 'hub-3 / Home']);

  // Fills the edit form from the second row, hub-3, and remembers its copy; syncSave does nothing
  // without one.
  prompt.editSync(prompt.syncItems[1]);
  prompt.syncEditForm.form.patchValue({ name: 'Flat' });
  await prompt.syncSave();
  expect(page.ui.saveCloudServer).toHaveBeenCalledWith(
    expect.objectContaining({ ...hub('hub-3'), name: 'Flat', serverId: 3 }),
    true,
    PASSWORD,
  );
  // syncSave passes the password on as an argument; only saveSync writes it to the settings.
  expect(storage.settings.cloudSyncKey).toBe('');
});

it('keeps the password at once when there is nothing to look at', async () => {
  // The deleted copy is filtered out before anything is opened, so its other password does not
  // matter and saveSync follows directly.
  const { page, storage } = await enable(copy(1, 'another', { deletedAt: '2026-01-01' }));
  expect(storage.settings).toMatchObject({ cloudSyncDisconnected: false, cloudSyncKey: PASSWORD });
  expect(page.openDashboard).toHaveBeenCalledOnce();
});

it('syncs at once, as soon as the cloud has deleted what was deleted here', async () => {
  const { prompt, page } = await enable(copy(1, PASSWORD), copy(2, PASSWORD));
  // Holds the deletion open, to show that the dashboard does not wait for it but the sync does.
  let deleted!: () => void;
  page.backend.deleteServer.mockReturnValue(new Promise<void>((done) => (deleted = done)));
  prompt.editSync(prompt.syncItems[0]);
  prompt.syncDelete();
  await prompt.syncContinue();
  expect(page.openDashboard).toHaveBeenCalledOnce();
  expect(page.ui.cloudSync).not.toHaveBeenCalled();
  deleted();
  // The sync starts some promise turns after the deletion ends, hence the waiting.
  await vi.waitFor(() => expect(page.ui.cloudSync).toHaveBeenCalledOnce());
});
