// Everything that must hold before a change lands. Runs all of it and says at the end what failed.
import { readdirSync } from 'node:fs';
import { chromium } from './chromium.mjs';
import { ensurePackages, ROOT, run } from './run.mjs';

ensurePackages();
const CHROME_BIN = chromium();
const failed = [];

async function step(name, work) {
  const start = Date.now();
  console.log(`\n— ${name}`);
  const code = await work();
  console.log(`— ${name}: ${code === 0 ? 'ok' : 'FAILED'} (${Math.round((Date.now() - start) / 1000)} s)`);
  if (code !== 0) failed.push(name);
}

await step('types', async () => {
  for (const project of ['app', 'spec', 'node']) {
    const code = await run('tsc', ['--noEmit', '-p', `tsconfig.${project}.json`]);
    if (code !== 0) return code;
  }
  return 0;
});
await step('lint', () => run('eslint', ['.']));
await step('unit tests', () => run('ng', ['test'], { CHROME_BIN }));
await step('demo servers', () =>
  run('tsx', ['--tsconfig', 'tsconfig.spec.json', '--test', 'demo/servers.test.ts', 'demo/link.test.ts']),
);
await step('production build', () => run('ng', ['build']));
await step('desktop window', () => {
  const files = readdirSync(`${ROOT}desktop/test`).filter((name) => name.endsWith('.test.ts'));
  return run('tsx', ['--test', ...files.map((name) => `desktop/test/${name}`)], { CHROME_BIN });
});
await step('journeys', () => run('tsx', ['--tsconfig', 'tsconfig.spec.json', 'e2e/run.ts'], { CHROME_BIN }));

if (failed.length > 0) {
  console.error(`\nFailed: ${failed.join(', ')}`);
  process.exit(1);
}
console.log('\nAll is well.');
