import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { cloudPushPlatform } from '../link/authenticate-request';
import type { ServerFields, ServerList } from '../servers/server-list';
import { readServers } from '../servers/stored-servers';
import { StorageService } from '../store/storage.service';
import { Platform } from './platform';

/** Tells the cloud which hubs' notices this device takes. One without push has nothing to say. */
@Injectable({ providedIn: 'root' })
export class PushRegistrar {
  constructor(
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly platform: Platform,
  ) {
    backend.tokenChangeSub().subscribe(({ oldToken, newToken }) => {
      if (newToken && !oldToken) void this.registerAll();
    });
  }

  /** Resolves also when it has failed: that has had its notice, and stops nothing. */
  async register({ id, name, email, enableNotifications }: ServerFields): Promise<void> {
    const { device_id = '', push_token = '', deviceIdOrRandomId } = this.storage;
    const phone = this.platform.native ? cloudPushPlatform(this.platform.name) : null;
    const device_identifier = phone ? push_token : device_id;
    if (!device_identifier) return;
    const registration = {
      gateway_identifier: id!,
      device_identifier,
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
            installation_id: deviceIdOrRandomId,
            previous_device_identifier: device_id,
          }
        : { ...registration, push_provider: 'onesignal' },
    );
    await sent.catch(() => undefined);
  }

  /** A connection is no more. Another one may lead to the same hub. */
  leave(record: ServerFields, { items }: ServerList): Promise<void> {
    const left = items.find(({ id }) => id === record.id);
    return left ? this.register(left) : this.withdraw([record]);
  }

  /** Who has this device next must not read what happens in these homes. */
  async withdraw(records: ServerFields[]): Promise<void> {
    await Promise.all(records.map((record) => this.register({ ...record, enableNotifications: false })));
  }

  /** Signing out has withdrawn them all. What was saved under another account is not this one's. */
  private async registerAll(): Promise<void> {
    const servers = await readServers(this.storage).catch(() => null);
    for (const record of servers?.items ?? []) if (!record.otherAccount) void this.register(record);
  }
}
