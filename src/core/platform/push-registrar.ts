import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { cloudPushPlatform } from '../link/authenticate-request';
import type { ServerFields, ServerList } from '../servers/server-list';
import { readServers } from '../servers/stored-servers';
import { StorageService } from '../store/storage.service';
import { Platform } from './platform';

/** What the cloud has not been told yet, by hub. */
const DUE = 'push-due';
type Due = Record<string, ServerFields>;
/** The hubs that were deleted here. */
const LEFT = 'push-left';

/**
 * Tells the cloud which hubs' notices this device takes. One without push has nothing to say. What the cloud has not
 * heard, because the line or somebody's sign-in was gone, it is told with the next of them.
 */
@Injectable({ providedIn: 'root' })
export class PushRegistrar {
  constructor(
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly platform: Platform,
  ) {
    backend.tokenChangeSub().subscribe(({ oldToken, newToken }) => {
      if (newToken && !oldToken) void this.registerAll().then(() => this.sendDue());
    });
    window.addEventListener('online', () => void this.sendDue());
    void backend.getToken().then(() => this.sendDue());
  }

  /** Where the notices come to: empty on a device without push. */
  private get device() {
    const { device_id = '', push_token = '' } = this.storage;
    const phone = this.platform.native ? cloudPushPlatform(this.platform.name) : null;
    return { phone, identifier: phone ? push_token : device_id };
  }

  /** Resolves also when it has failed: that has had its notice, and stops nothing. */
  async register({ id, name, email, enableNotifications }: ServerFields): Promise<void> {
    const record = { id, name, email, enableNotifications };
    if (!this.device.identifier) return;
    await this.changeDue((due) => ({ ...due, [id!]: record }));
    await this.send(record);
  }

  /** A connection is no more. Another one may lead to the same hub. */
  async leave(record: ServerFields, { items }: ServerList): Promise<void> {
    const left = items.find(({ id }) => id === record.id);
    if (left) return this.register(left);
    await this.storage.update<string[]>(LEFT, (ids = []) => [...ids, record.id!]).catch(() => undefined);
    await this.withdraw([record]);
  }

  /** The hub in use. Whoever had deleted it and added it again, by a link or the set-up, wants its notices back. */
  async comeBack(record?: ServerFields): Promise<void> {
    const left = await this.storage.getObject<string[]>(LEFT).catch(() => undefined);
    if (!record || !left?.includes(record.id!)) return;
    await this.storage.update<string[]>(LEFT, (ids = []) => ids.filter((id) => id !== record.id));
    await this.register(record);
  }

  /** Who has this device next must not read what happens in these homes. */
  async withdraw(records: ServerFields[]): Promise<void> {
    await Promise.all(records.map((record) => this.register({ ...record, enableNotifications: false })));
  }

  /** Signing out has withdrawn them all. What was saved under another account is not this one's. */
  private async registerAll(): Promise<void> {
    const servers = await readServers(this.storage).catch(() => null);
    const own = (servers?.items ?? []).filter(({ otherAccount }) => !otherAccount);
    await Promise.all(own.map((record) => this.register(record)));
  }

  private async send(record: ServerFields, isRepeated = false): Promise<void> {
    const { id, name, email, enableNotifications } = record;
    const { phone, identifier } = this.device;
    const registration = {
      gateway_identifier: id!,
      device_identifier: identifier,
      server_name: name!,
      notification: enableNotifications ?? true,
      email: email!,
    };
    const sent = this.backend.saveNotification(
      phone
        ? {
            ...registration,
            push_provider: 'fcm',
            push_platform: phone,
            client_version: this.backend.clientVersion,
            installation_id: this.storage.deviceIdOrRandomId,
            previous_device_identifier: this.storage.device_id ?? '',
          }
        : { ...registration, push_provider: 'onesignal' },
      isRepeated,
    );
    const isSent = await sent.then(
      () => true,
      () => false,
    );
    // Something else may have been decided meanwhile.
    const isThis = (due: ServerFields) => JSON.stringify(due) === JSON.stringify(record);
    if (isSent)
      await this.changeDue((due) =>
        Object.fromEntries(Object.entries(due).filter(([, other]) => !isThis(other))),
      );
  }

  private async sendDue(): Promise<void> {
    for (const id of Object.keys(await this.readDue())) {
      // While the one before was on its way, something else may have been decided.
      const record = (await this.readDue())[id];
      if (record && this.backend.token && this.device.identifier) await this.send(record, true);
    }
  }

  private async readDue(): Promise<Due> {
    return (await this.storage.getObject<Due>(DUE).catch(() => undefined)) ?? {};
  }

  private async changeDue(change: (due: Due) => Due): Promise<void> {
    await this.storage.update<Due>(DUE, (due = {}) => change(due)).catch(() => undefined);
  }
}
