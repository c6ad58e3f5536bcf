import { isDevMode } from '@angular/core';
import { MAIN_URL } from '../assets/texts/build-settings';
import type { LogSwitches } from './log/log-switch';

declare const VESK_HUB_URL: string;
declare const VESK_SITE_URL: string;
declare const VESK_LINK_EMAIL: string;
declare const VESK_LINK_PASSWORD: string;

export const CLIENT_VERSION = '1.1.264';

/** Fixed when the program is built. */
export interface Environment {
  production: boolean;
  /** The cloud: accounts and relay. No slash at the end. */
  main_url: string;
  /** A new hub on its own set-up Wi-Fi. */
  hub_url: string;
  /** The maker's web site, with the terms of use. */
  site_url: string;
  /** Push through Firebase Cloud Messaging; else through OneSignal. */
  useCloudPushIos: boolean;
  useCloudPushAndroid: boolean;
  /** The cloud account for connection links that bring no access token. Without one, nobody signs in for them. */
  linkFallbackEmail: string;
  linkFallbackPassword: string;
  log: LogSwitches;
}

/** Paths are added to both addresses. */
function base(url: string): string {
  return url.replace(/\/+$/, '');
}

export const ENVIRONMENT: Environment = {
  production: !isDevMode(),
  main_url: base(MAIN_URL || 'https://cloud.vesk.example'),
  hub_url: base(typeof VESK_HUB_URL !== 'undefined' ? VESK_HUB_URL : 'http://192.168.4.1'),
  site_url: base(typeof VESK_SITE_URL !== 'undefined' ? VESK_SITE_URL : 'https://vesk.example'),
  useCloudPushIos: true,
  useCloudPushAndroid: true,
  linkFallbackEmail: typeof VESK_LINK_EMAIL !== 'undefined' ? VESK_LINK_EMAIL : '',
  linkFallbackPassword: typeof VESK_LINK_PASSWORD !== 'undefined' ? VESK_LINK_PASSWORD : '',
  log: {},
};

/** Whether an address is the cloud's own: who is reached only there cannot be asked directly. */
export const isCloudAddress = (url: string): boolean => url.includes(new URL(ENVIRONMENT.main_url).host);
