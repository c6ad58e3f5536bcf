import { isDevMode } from '@angular/core';
import type { LogSwitches } from './log/log-switch';

declare const VESK_MAIN_URL: string;
declare const VESK_HUB_URL: string;

export const CLIENT_VERSION = '1.1.264';

/** Fixed when the program is built. */
export interface Environment {
  production: boolean;
  /** The cloud: accounts and relay. No slash at the end. */
  main_url: string;
  /** A new hub on its own set-up Wi-Fi. */
  hub_url: string;
  /** Push through Firebase Cloud Messaging; else through OneSignal. */
  useCloudPushIos: boolean;
  useCloudPushAndroid: boolean;
  log: LogSwitches;
}

/** Paths are added to both addresses. */
function base(url: string): string {
  return url.replace(/\/+$/, '');
}

export const ENVIRONMENT: Environment = {
  production: !isDevMode(),
  main_url: base(typeof VESK_MAIN_URL !== 'undefined' ? VESK_MAIN_URL : 'https://cloud.vesk.example'),
  hub_url: base(typeof VESK_HUB_URL !== 'undefined' ? VESK_HUB_URL : 'http://192.168.4.1'),
  useCloudPushIos: true,
  useCloudPushAndroid: true,
  log: {},
};
