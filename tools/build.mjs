// Builds the interface into www/. Settings of the build come from the environment:
//   VESK_MAIN_URL, VESK_HUB_URL          the cloud, and a new hub on its own set-up Wi-Fi
//   VESK_SETUP_WIFI, VESK_SETUP_PASSWORD  the name and password of that Wi-Fi, for the set-up wizard
//   VESK_SITE_URL                         the maker's web site, with the terms of use
//   VESK_DOCS_URL                         where the wizard's "Details" leads; else the cloud's introduction
//   VESK_DEMO_ID, _NAME, _LOGIN, _KEY     the demo hub in the cloud; without its key the wizard does not offer it
//   VESK_SSH_HOST, _USER, _PASSWORD       what the wizard proposes for an installation over SSH
//   VESK_LINK_EMAIL, VESK_LINK_PASSWORD   the cloud account for connection links that bring none
//   VESK_ONESIGNAL_APP_ID                 our name with OneSignal, for phones whose push goes through it
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { loadEarly } from './load-early.mjs';
import { writePackageList } from './open-source.mjs';
import { ensurePackages, ROOT, run } from './run.mjs';

ensurePackages();
const define = Object.entries(process.env)
  .filter(([name, value]) => name.startsWith('VESK_') && value)
  .flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]);
const options = process.argv.slice(2);
// Some large files in place of a hundred small ones: a first load of 14 kB less, and fewer questions one after the other.
const code = await run('ng', ['build', ...define, '--stats-json', ...options], {
  NG_BUILD_OPTIMIZE_CHUNKS: 'true',
});
if (code === 0) {
  const folder = options.includes('--output-path')
    ? options[options.indexOf('--output-path') + 1]
    : `${ROOT}www`;
  writePackageList(folder);
  loadEarly(folder);
  if (!options.includes('--stats-json')) rmSync(join(folder, 'stats.json'));
}
process.exit(code);
