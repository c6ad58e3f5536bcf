/*
 * Stands in for the SSH plugin in a browser, where each install is rejected.
 */
import { WebPlugin } from '@capacitor/core';
import type { SshInstallerPlugin } from './ssh-installer';

export class SshInstallerWeb extends WebPlugin implements SshInstallerPlugin {
  async install(): Promise<never> {
    throw new Error('SSH is not available in browser');
  }
}
