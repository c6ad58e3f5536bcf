// Builds the interface into www/. VESK_MAIN_URL and VESK_HUB_URL set the two addresses it knows.
import { ensurePackages, run } from './run.mjs';

ensurePackages();
const define = Object.entries({
  VESK_MAIN_URL: process.env.VESK_MAIN_URL,
  VESK_HUB_URL: process.env.VESK_HUB_URL,
})
  .filter(([, value]) => value)
  .flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]);
process.exit(await run('ng', ['build', ...define, ...process.argv.slice(2)]));
