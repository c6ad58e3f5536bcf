// Prints what the interface costs: bench/README.md says what is measured.
import { chromium } from './chromium.mjs';
import { ensurePackages, run } from './run.mjs';

ensurePackages();
process.exit(
  await run('tsx', ['--tsconfig', 'tsconfig.spec.json', 'bench/run.ts', ...process.argv.slice(2)], {
    CHROME_BIN: chromium(),
  }),
);
