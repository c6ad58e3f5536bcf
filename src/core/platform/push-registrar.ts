/*
 * Builds one registration per hub from the stored identifiers and the hub's own record, and hands
 * it to the backend without waiting for the result. Phones and other devices take different
 * identifiers and providers.
 */
import { Injectable } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { cloudPushPlatform } from '../link/authenticate-request';
import { Platform } from './platform';
import type { ServerFields } from '../servers/server-list';
import { StorageService } from '../store/storage.service';

/** Tells the cloud where this device takes a hub's notices. */
@Injectable({ providedIn: 'root' })
export class PushRegistrar {
  constructor(
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly platform: Platform,
  ) {}

  /** A device without push has nothing to say. A failure has its notice, and stops nothing. */
  register({ id, name, email, enableNotifications }: ServerFields): void {
    // A phone is known by its push token, anything else by its device id. While that value is
    // missing or empty, nothing is sent.
    const { device_id = '', push_token = '', deviceIdOrRandomId } = this.storage;
    const phone = this.platform.native ? cloudPushPlatform(this.platform.name) : null;
    const device_identifier = phone ? push_token : device_id;
    if (!device_identifier) return;
    // A hub without a setting of its own counts as on: undefined becomes true, false stays false.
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
    // Callers get no promise, so a rejection left here would surface as unhandled.
    sent.catch(() => undefined);
  }
}
