import { firstValueFrom, Subject, takeUntil, timeout } from 'rxjs';
import { unwatchHubs, watchHubs } from '../../connections/discovered-hubs';
import { openServerCopies } from '../../core/cloud/server-copy';
import { ENVIRONMENT, isCloudAddress } from '../../core/environment';
import type { Zeroconf } from '../../core/platform/zeroconf';
import type { ServerFields, ServerRecord } from '../../core/servers/server-list';
import { changeServers } from '../../core/servers/stored-servers';
import type { SetupEntry, SetupStep, Wizard } from './setup-step';
import { SETUP_SETTINGS } from './setup-settings';

/** How long a hub may take to let the client in. */
const AUTHENTICATION = 10_000;

interface CloudHubAccount {
  server_id: string;
  user: { email: string; key: string };
}

/** Its identifier may be what was typed wrongly. Only the cloud's address belongs to many hubs. */
const isSameHub = (one: ServerFields, other: ServerFields): boolean =>
  one.id === other.id || (one.url === other.url && !isCloudAddress(other.url!));

/** The first choice and the connections of the cloud account; and the road to a hub that all other steps use. */
export class ConnectSteps {
  private readonly ended = new Subject<void>();
  /** Each request would make another one. */
  private cloudHub?: CloudHubAccount;
  /** Typed here, and no hub has let it in: what is typed next for the same hub corrects it. */
  private unproven?: ServerRecord;

  constructor(
    private readonly wizard: Wizard,
    private readonly zeroconf: Zeroconf,
  ) {}

  steps(): SetupStep[] {
    const { config } = this.wizard.ui.lcl;
    const password = { name: 'sync_cloud_password', type: 'password', required: true };
    return [
      {
        id: 'connect_select',
        title: config.connect_select_welcome,
        text: [config.connect_select_title],
        url: SETUP_SETTINGS.documentation,
        urlTitle: config.connect_select_title_url_title,
        save: true,
        type: 'list',
        items: this.choices(),
        nextButton: false,
        load: () => void this.offerCloudCopies(),
        next: () => this.choose(),
      },
      {
        id: 'sync_cloud',
        title: config.sync_cloud_title,
        text: [config.sync_cloud_text],
        save: true,
        inputs: [
          { ...password, title: config.sync_cloud_password, autocomplete: 'current-password' },
          { name: 'sync_cloud_save', type: 'checkbox', title: config.sync_cloud_password_save },
        ],
        back: 'connect_select',
        next: () => this.loadCloudCopies(),
      },
    ];
  }

  private choices(): SetupEntry[] {
    const { config } = this.wizard.ui.lcl;
    return [
      { id: 'connect_cloud', title: config.connect_select_cloud },
      { id: 'connect_new', title: config.connect_select_new },
      { id: 'connect_exists', title: config.connect_select_exists },
      { id: 'connect_install', title: config.connect_select_install },
      // Nobody gets into the demo hub without its key.
      ...(SETUP_SETTINGS.demo.key ? [{ id: 'connect_demo', title: config.connect_select_demo }] : []),
    ];
  }

  private async offerCloudCopies(): Promise<void> {
    const { wizard } = this;
    wizard.selected1 = undefined;
    const reply = await wizard.backend.getCloudServers().catch(() => null);
    const step = wizard.getStep('connect_select');
    if (!reply?.servers?.length || step.items!.some(({ id }) => id === 'sync_cloud')) return;
    step.items = [...step.items!, { id: 'sync_cloud', title: wizard.ui.lcl.config.sync_cloud }];
  }

  private choose(): void | Promise<void> {
    const { wizard } = this;
    switch (wizard.selected1?.id) {
      case 'connect_cloud':
        return this.cloud();
      case 'connect_demo':
        return this.demo();
      case 'connect_new':
        return wizard.goNext('hub_find', 'connect_select');
      case 'connect_exists':
        return this.showHubs('connect_select');
      case 'connect_install':
        return wizard.goNext('hub_install', 'connect_select');
      case 'sync_cloud':
        return wizard.goNext('sync_cloud', 'connect_select');
    }
  }

  /** Without a search for a new hub: the list leads back to the first choice. */
  showHubs(from?: 'connect_select' | 'sync_cloud'): void {
    this.wizard.getStep('hub_add').back = 'connect_select';
    this.wizard.goNext('hub_add', from);
  }

  /** A hub in the cloud, for people who have none at home. */
  async cloud(): Promise<void> {
    const { wizard } = this;
    await wizard.whileLoading(async (wanted) => {
      const url = ENVIRONMENT.main_url;
      // A failure has had its notice.
      this.cloudHub ??= await wizard.backend.request
        .post<CloudHubAccount>(`${url}/cloud/v1/`, {})
        .catch(() => undefined);
      if (!this.cloudHub || !wanted()) return;
      const { server_id, user } = this.cloudHub;
      await this.createServerAndConnect(server_id, 'CLOUD', url, user.email, user.key);
    });
  }

  demo(): Promise<void> {
    const { id, name, login, key } = SETUP_SETTINGS.demo;
    return this.wizard.whileLoading(() =>
      this.createServerAndConnect(id, name, ENVIRONMENT.main_url, login, key),
    );
  }

  /** Saves the connection as the active one, and leaves the wizard when it works. */
  async createServerAndConnect(
    id: string,
    name: string,
    url: string,
    email: string,
    key: string,
  ): Promise<void> {
    const { ui, storage } = this.wizard;
    await this.activate({ id, name, url, email, key }, false);
    try {
      await this.connect();
    } catch {
      this.wizard.reportSilence();
      return;
    }
    await storage.delete('config');
    ui.showView('rooms');
  }

  /**
   * Makes a connection the only active one. A saved one with this hub, login and address takes the key, and a name that
   * somebody has typed.
   */
  async activate(record: ServerFields, isTyped: boolean): Promise<void> {
    const { ui, storage } = this.wizard;
    const { servers } = ui;
    await changeServers(storage, servers, () => {
      const { id, email, url, key, name } = record;
      const saved = servers.find(id!, email!, url!);
      const mistyped = servers.items.find(
        (item) => isTyped && item === this.unproven && isSameHub(item, record),
      );
      const used = saved ?? mistyped ?? servers.add(record);
      // Whoever pairs a hub anew makes it his own.
      if (saved) servers.edit(saved, { key, ...(isTyped && { name }), otherAccount: null });
      else if (mistyped) servers.edit(mistyped, record);
      else if (isTyped) this.unproven = used;
      servers.use(used);
    });
  }

  /** Connects to the active saved hub, and learns who its users are. */
  async connect(): Promise<void> {
    const { ui } = this.wizard;
    if (!ui.servers.default) throw new Error('No hub is saved');
    const authenticated = this.nextAuthentication(AUTHENTICATION);
    ui.setServer();
    await authenticated;
    await this.updateUsers();
  }

  /** Resolves when a hub has let the client in; rejects when that takes too long or the wizard has ended. */
  async nextAuthentication(limit?: number): Promise<void> {
    const replies = this.wizard.socket.authSub().pipe(takeUntil(this.ended));
    await firstValueFrom(limit ? replies.pipe(timeout(limit)) : replies);
    this.unproven = undefined;
  }

  async updateUsers(): Promise<void> {
    this.wizard.users = await this.wizard.socket.getUsers();
  }

  /** Fills the pairing form. */
  setValues(id = '', name = '', url = '', active = false, email = '', key = ''): void {
    this.wizard.getForm('hub_save')?.setValue({ id, name, url, email, key, active });
  }

  private loadCloudCopies(): Promise<void> {
    const { wizard } = this;
    const { settings } = wizard.storage;
    const { sync_cloud_password, sync_cloud_save } = wizard.getForm('sync_cloud')!.value as {
      sync_cloud_password: string;
      sync_cloud_save: boolean;
    };
    return wizard.whileLoading(async (wanted) => {
      const isWrong = await this.isWrong(sync_cloud_password);
      if (!wanted()) return;
      if (isWrong) {
        wizard.report({ message: wizard.ui.lcl.settings.sync_profile_errors.replace(/:$/, '.') });
        return;
      }
      settings.cloudSyncDisconnected = !sync_cloud_save;
      settings.cloudSyncKey = sync_cloud_save ? sync_cloud_password : '';
      await wizard.storage.saveSettings();
      // Without the tick the password serves this one download, from memory.
      settings.cloudSyncKey = sync_cloud_password;
      try {
        await wizard.ui.cloudSync();
        if (wanted()) this.showHubs('sync_cloud');
      } catch {
        // The step stays: another password, or another try.
      } finally {
        if (!sync_cloud_save) settings.cloudSyncKey = '';
      }
    });
  }

  /** A wrong password must not be kept: it would seal the next copies. */
  private async isWrong(password: string): Promise<boolean> {
    const reply = await this.wizard.backend.getCloudServers().catch(() => null);
    const copies = (reply?.servers ?? []).filter(({ deletedAt }) => !deletedAt);
    return openServerCopies(copies, password).isWrong;
  }

  // ——— hubs nearby

  watchHubs(found: (id: string, address: string) => void): void {
    unwatchHubs(this.zeroconf);
    watchHubs(this.zeroconf, found);
  }

  end(): void {
    this.ended.next();
    unwatchHubs(this.zeroconf);
  }
}
