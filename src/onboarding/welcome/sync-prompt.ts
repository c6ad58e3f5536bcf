import { loadFile } from '../../assets/load-file';
import { connectionInputs, hubAddress } from '../../connections/server-inputs';
import type { CloudServer, OpenCopy } from '../../core/cloud/server-copy';
import { changeServers } from '../../core/servers/stored-servers';
import { SECRET } from '../../ui-kit/base/forms';
import { createSheet, type Sheet, type WelcomePage } from './welcome-page';

/** A line of the two lists: a copy that opened carries itself. */
export interface SyncRow {
  id: string | number;
  title: string;
  item?: OpenCopy;
}

const isOpen = (copy: CloudServer | OpenCopy): copy is OpenCopy =>
  copy.serverData !== null && typeof copy.serverData === 'object';

/** Asks once on each device whether saved connections are kept in the cloud account, and under which password. */
export class SyncPrompt {
  syncForm!: Sheet;
  syncEditForm!: Sheet;
  syncItems: SyncRow[] = [];
  syncEditItem?: OpenCopy;
  busy = false;
  /** None of the sealed copies opens. */
  private isWrong = false;
  /** What the cloud was told here: the first sync has to find it done. */
  private told: Promise<unknown> = Promise.resolve();

  constructor(private readonly page: WelcomePage) {}

  build(): void {
    const { ui } = this.page;
    const password = {
      ...SECRET,
      name: 'password',
      title: ui.lcl.settings.sync_cloud_key,
      required: true,
      minLength: 8,
    };
    const { id, name, url, email, key } = connectionInputs(ui.lcl);
    this.syncForm = createSheet(this.page, [password]);
    // There is no camera on this screen: the identifier is typed.
    const fields = [{ ...id, type: 'text' }, name, url, email, key];
    this.syncEditForm = createSheet(this.page, fields);
  }

  private get password(): string {
    return String(this.syncForm.form.value.password ?? '');
  }

  syncFormValid(): boolean {
    return this.syncForm.form.valid;
  }

  // ——— the choice

  doSkipSync(): void {
    this.page.setMode('sync_profile_skip');
  }

  /** Nothing is stored: the question comes again with the next start. */
  syncLater(): void {
    void this.page.openDashboard();
  }

  async syncEnable(enable: boolean): Promise<void> {
    if (!enable) return this.saveSync(false);
    if (!this.syncFormValid()) {
      this.page.ui.checkErrors(this.syncForm.form, this.syncForm.inputs);
      return;
    }
    if (this.busy) return;
    this.busy = true;
    const reply = await this.page.backend.getCloudServers().catch(() => null);
    const copies = (reply?.servers ?? []).filter(({ deletedAt }) => !deletedAt);
    const opener = copies.length ? await loadFile(() => import('../../core/cloud/server-copy')) : null;
    this.busy = false;
    if (!reply || this.page.mode !== 'sync_profile') return;
    if (!opener) return this.saveSync(true);
    this.listCopies(copies, opener.openServerCopies(copies, this.password));
  }

  /** Shows what does not open under the password, or else what there is. */
  private listCopies(copies: CloudServer[], opened: { sealed: CloudServer[]; isWrong: boolean }): void {
    this.isWrong = opened.isWrong;
    const sealed = opened.sealed.map(({ id }) => ({ id, title: `***ENCRYPTED DATA ${id}***` }));
    const open = copies.filter(isOpen).map((item) => {
      const { id, name } = item.serverData;
      return { id: item.id, title: `${id} / ${name}`, item };
    });
    this.syncItems = sealed.length ? sealed : open;
    this.page.setMode(sealed.length ? 'sync_profile_errors' : 'sync_profile_check');
  }

  async syncContinue(): Promise<void> {
    const { ui, mode } = this.page;
    const { default: hub } = ui.servers;
    // Who goes on although nothing opens wants a new password: it counts from the first copy on that it opens.
    if (mode === 'sync_profile_errors' && this.isWrong && hub)
      this.tell(ui.saveCloudServer(hub, true, this.password));
    await this.saveSync(true);
  }

  async saveSync(enable: boolean): Promise<void> {
    const { storage, ui } = this.page;
    storage.settings.cloudSyncDisconnected = !enable;
    if (enable) storage.settings.cloudSyncKey = this.password;
    await storage.saveSettings();
    // The next start may be weeks away.
    if (enable) void this.told.then(() => ui.cloudSync()).catch(() => undefined);
    await this.page.openDashboard();
  }

  private tell(request: Promise<unknown>): void {
    this.told = Promise.all([this.told, request.catch(() => undefined)]);
  }

  // ——— one copy

  editSync({ item }: SyncRow): void {
    if (!item) return;
    const { id = '', name = '', url = '', email = '', key = '' } = item.serverData;
    this.syncEditItem = item;
    this.syncEditForm.form.setValue({ id, name, url, email, key });
    this.page.setMode('sync_profile_edit');
  }

  async syncSave(): Promise<void> {
    const { form, inputs } = this.syncEditForm;
    const copy = this.syncEditItem;
    if (!copy) return;
    if (!form.valid) {
      this.page.ui.checkErrors(form, inputs);
      return;
    }
    Object.assign(copy.serverData, form.value, { url: hubAddress(String(form.value.url)) });
    // The password is among the settings only after "Continue"; without it anybody could open the copy.
    const record = { ...copy.serverData, serverId: copy.id, imageUrl: undefined };
    await this.page.ui.saveCloudServer(record, true, this.password).catch(() => undefined);
  }

  /** Only the copy goes: the hub that is linked with it stays on this device. */
  syncDelete(): void {
    const { ui, storage } = this.page;
    const copy = this.syncEditItem;
    if (!copy) return;
    const { servers } = ui;
    void changeServers(storage, servers, () => {
      for (const record of servers.items) if (record.serverId === copy.id) record.serverId = null;
    });
    this.tell(this.page.backend.deleteServer(copy.id, copy.serverData.id ?? ''));
    this.syncItems = this.syncItems.filter(({ item }) => item !== copy);
    this.page.setMode('sync_profile_check');
  }
}
