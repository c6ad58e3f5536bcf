import { Injectable } from '@angular/core';
import { NotAvailable } from './native-plugin';

/** The phones' fingerprint plugin puts this on the page. */
interface FingerprintPlugin {
  isAvailable(done: () => void, failed: (error: unknown) => void): void;
  registerBiometricSecret(options: object, done: () => void, failed: (error: unknown) => void): void;
  loadBiometricSecret(
    options: object,
    done: (secret: string) => void,
    failed: (error: unknown) => void,
  ): void;
}

/** One secret text that only the owner's finger or face opens. Phones only. */
@Injectable({ providedIn: 'root' })
export class BiometricStore {
  /** Looked up on every call: the phone shell may bring it after the first screen. */
  private get plugin(): FingerprintPlugin | undefined {
    return (window as { Fingerprint?: FingerprintPlugin }).Fingerprint;
  }

  /** Whether the device has such a store and its owner has set up finger or face. */
  available(): Promise<boolean> {
    const plugin = this.plugin;
    return new Promise((resolve) => {
      if (!plugin) resolve(false);
      else
        plugin.isAvailable(
          () => resolve(true),
          () => resolve(false),
        );
    });
  }

  /** Rejects when the user refuses. */
  save(secret: string): Promise<void> {
    return this.ask((plugin, done, failed) =>
      plugin.registerBiometricSecret(
        { secret, invalidateOnEnrollment: true, disableBackup: true },
        () => done(),
        failed,
      ),
    );
  }

  /** Rejects when the user refuses or nothing is stored. */
  load(): Promise<string> {
    return this.ask((plugin, done, failed) => plugin.loadBiometricSecret({}, done, failed));
  }

  private ask<T>(
    call: (plugin: FingerprintPlugin, done: (value: T) => void, failed: (error: unknown) => void) => void,
  ): Promise<T> {
    const plugin = this.plugin;
    return new Promise((resolve, reject) => {
      if (plugin) call(plugin, resolve, reject);
      else reject(new NotAvailable('The biometric store'));
    });
  }
}
