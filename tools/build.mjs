// Builds the interface into www/. VESK_MAIN_URL and VESK_HUB_URL set the two addresses it knows,
// VESK_SETUP_WIFI and VESK_SETUP_PASSWORD the Wi-Fi that a new hub opens and the set-up wizard names, and
// VESK_ONESIGNAL_APP_ID our name with OneSignal, for phones whose push goes through it.
import { ensurePackages, run } from './run.mjs';

ensurePackages();
const define = [
  'VESK_MAIN_URL',
  'VESK_HUB_URL',
  'VESK_SETUP_WIFI',
  'VESK_SETUP_PASSWORD',
  'VESK_ONESIGNAL_APP_ID',
]
  .filter((name) => process.env[name])
  .flatMap((name) => ['--define', `${name}=${JSON.stringify(process.env[name])}`]);
process.exit(await run('ng', ['build', ...define, ...process.argv.slice(2)]));
