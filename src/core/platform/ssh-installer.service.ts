import { Injectable, NgZone } from '@angular/core';
import type { PluginListenerHandle } from '@capacitor/core';
import { Platform } from './platform';
import { SshInstaller, SshInstallRequest, SshInstallResult } from './ssh-installer';

/** Installs the hub's software on a computer of the user's. Phones only. */
@Injectable({ providedIn: 'root' })
export class SshInstallerService {
  /** Replaced in tests. */
  plugin = SshInstaller;
  private listeners: PluginListenerHandle[] = [];

  constructor(
    private readonly platform: Platform,
    private readonly zone: NgZone,
  ) {}

  get available(): boolean {
    return this.platform.native;
  }

  async install(request: SshInstallRequest): Promise<SshInstallResult> {
    // Plain records, like the failures of the plugin itself.
    if (!request?.host || !request.username || !request.command) throw { message: 'Missing SSH parameters' };
    if (!this.available) throw { message: 'SSH installation is only available in the mobile app' };
    const { host, port = 22, username, password = '', privateKey = '', command } = request;
    return this.plugin.install({ host, port, username, password, privateKey, command });
  }

  /** Resolves when the listener hears what the command writes. */
  async addListener(listener: (event: { data: string }) => void): Promise<void> {
    const handle = await this.plugin.addListener('sshOutput', (event) => {
      // Never the text: the installer writes the new hub's key, and the console goes to a hub's log.
      console.log('[SSH Service] Event received:', `${event.data.length} characters`);
      this.zone.run(() => listener(event));
    });
    this.listeners.push(handle);
  }

  async removeListeners(): Promise<void> {
    const listeners = this.listeners;
    this.listeners = [];
    await Promise.all(listeners.map((listener) => listener.remove()));
  }
}
