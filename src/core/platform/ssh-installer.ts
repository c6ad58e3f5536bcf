import type { PluginListenerHandle } from '@capacitor/core';
import { nativePlugin } from './native-plugin';

export interface SshInstallRequest {
  host: string;
  port?: number;
  username: string;
  password?: string;
  privateKey?: string;
  command: string;
  /** Seconds. The caller keeps this limit itself. */
  timeout?: number;
}

/** A failure is {message} with what the command had written until then, if anything. */
export interface SshInstallResult {
  /** The command's exit status; absent or 0: success. */
  code?: number;
  stdout: string;
  stderr: string;
}

export interface SshInstallerPlugin {
  install(options: Required<Omit<SshInstallRequest, 'timeout'>>): Promise<SshInstallResult>;
  addListener(event: 'sshOutput', listener: (event: { data: string }) => void): Promise<PluginListenerHandle>;
}

/** Runs one command on another computer over SSH. */
export const SshInstaller = nativePlugin<SshInstallerPlugin>('SshInstaller', () =>
  import('./ssh-installer-web').then(({ SshInstallerWeb }) => new SshInstallerWeb()),
);
