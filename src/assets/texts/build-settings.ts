// Put in by the build; a build without one of them lacks the name altogether.
declare const VESK_MAIN_URL: string;
declare const VESK_SETUP_WIFI: string;
declare const VESK_SETUP_PASSWORD: string;

const wifi = typeof VESK_SETUP_WIFI === 'undefined' ? '' : VESK_SETUP_WIFI;
const password = typeof VESK_SETUP_PASSWORD === 'undefined' ? '' : VESK_SETUP_PASSWORD;

/** The cloud's address, when the build knows it. */
export const MAIN_URL = typeof VESK_MAIN_URL === 'undefined' ? '' : VESK_MAIN_URL;
const domain = /^https?:\/\/([^/:]+)/.exec(MAIN_URL)?.[1];

/** The Wi-Fi that every new hub opens for its set-up, as far as the build knows it: ` "name" (password: …)`. */
export function setupWifi(passwordTitle: string): string {
  return (wifi && ` "${wifi}"`) + (wifi && password && ` (${passwordTitle}: ${password})`);
}

/** The cloud's domain, when the build knows it: ` (domain)`. */
export const CLOUD_DOMAIN = domain ? ` (${domain})` : '';
