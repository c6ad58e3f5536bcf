// Runs the unit tests in the system's Chromium: npm run unit -- --include 'src/core/**/*.spec.ts'
import { chromium } from './chromium.mjs';
import { ensurePackages, run } from './run.mjs';

ensurePackages();
process.exit(await run('ng', ['test', ...process.argv.slice(2)], { CHROME_BIN: chromium() }));
