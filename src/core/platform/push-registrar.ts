import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { cloudPushPlatform } from '../link/authenticate-request';
import type { ServerFields, ServerList } from '../servers/server-list';
import { readServers } from '../servers/stored-servers';
import { StorageService } from '../store/storage.service';
import { Platform } from './platform';
import { FirebaseMessaging } from './push-messaging';

/** What the cloud has not been told yet, by hub. */
const DUE = 'push-due';
type Due = Record<string, ServerFields>;
/** The hubs that were deleted here. */
const LEFT = 'push-left';
/** Somebody has left, and the phone still has the address to which his notices go. */
const MOVING = 'push-moving';

/**
 * Tells the cloud which hubs' notices this device takes. One without push has nothing to say. What the cloud has not
 * heard, because the line or somebody's sign-in was gone, it is told with the next of them.
 */
@Injectable({ providedIn: 'root' })
export class PushRegistrar {
  /** Replaced in tests. */
  messaging = FirebaseMessaging;

  constructor(
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly platform: Platform,
  ) {
    backend.tokenChangeSub().subscribe(({ oldToken, newToken }) => {
      if (newToken && !oldToken) void this.registerAll().then(() => this.sendDue());
    });
    const goOn = () => void this.finishMove().then(() => this.sendDue());
    window.addEventListener('online', goOn);
    void backend.getToken().then(goOn);
  }

  /** Where the notices come to: empty on a device without push. */
  private get device() {
    const { device_id = '', push_token = '' } = this.storage;
    const phone = this.platform.native ? cloudPushPlatform(this.platform.name) : null;
    return { phone, identifier: phone ? push_token : device_id };
  }

  /** Resolves also when it has failed: that has had its notice, and stops nothing. */
  async register({ id, name, email, enableNotifications }: ServerFields, isQuiet = false): Promise<void> {
    const record = { id, name, email, enableNotifications };
    if (!this.device.identifier) return;
    const isNoted = this.changeDue((due) => ({ ...due, [id!]: record }));
    // In the same turn: whoever leaves is signed in no longer in the next one.
    await Promise.all([isNoted, this.send(record, isQuiet)]);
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

  /**
   * Somebody signs out: who has this device next must not read what happens in these homes. The cloud may not hear of
   * it, so a phone takes another address for its notices, which needs no sign-in.
   */
  async moveOut(records: ServerFields[]): Promise<void> {
    const { phone, identifier } = this.device;
    void this.withdraw(records);
    if (!phone || !identifier) return;
    await this.storage.set(MOVING, true).catch(() => undefined);
    await this.move();
  }

  private async finishMove(): Promise<void> {
    if (await this.storage.getBoolean(MOVING).catch(() => false)) await this.move();
  }

  /** Without a line the old address stays until there is one. */
  private async move(): Promise<void> {
    try {
      await this.messaging.deleteToken();
      const { token = '' } = await this.messaging.getToken();
      await this.storage.setPushToken(token);
      await this.storage.delete(MOVING);
    } catch {
      return;
    }
    // Somebody was faster.
    if (this.backend.token) await this.registerAll();
  }

  private async withdraw(records: ServerFields[]): Promise<void> {
    const withdrawn = records.map((record) => ({ ...record, enableNotifications: false }));
    await Promise.all(withdrawn.map((record) => this.register(record, true)));
  }

  /** Signing out has withdrawn them all. What was saved under another account is not this one's. */
  private async registerAll(): Promise<void> {
    const servers = await readServers(this.storage).catch(() => null);
    const own = (servers?.items ?? []).filter(({ otherAccount }) => !otherAccount);
    await Promise.all(own.map((record) => this.register(record)));
  }

  private async send(record: ServerFields, isQuiet = false): Promise<void> {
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
      isQuiet,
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
