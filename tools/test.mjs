// Everything that must hold before a change lands. Runs all of it and says at the end what failed.
import { readdirSync } from 'node:fs';
import { chromium } from './chromium.mjs';
import { ffmpeg } from './programs.mjs';
import { ensurePackages, ROOT, run } from './run.mjs';

ensurePackages();
const CHROME_BIN = chromium();
ffmpeg();
const failed = [];

/** Runs steps beside each other: the first shows its output as it comes, each other one when those before it have ended. */
async function together(steps) {
  let shown = 0;
  const names = Object.keys(steps);
  const kept = names.map(() => []);
  const results = names.map(async (name, index) => {
    const start = Date.now();
    const print = (text) => (index === shown ? process.stdout.write(text) : kept[index].push(text));
    const code = await steps[name]((program, args, env) => run(program, args, env, print));
    if (code !== 0) failed.push(name);
    return `— ${name}: ${code === 0 ? 'ok' : 'FAILED'} (${Math.round((Date.now() - start) / 1000)} s)`;
  });
  for (; shown < names.length; shown++) {
    console.log(`\n— ${names[shown]}`);
    for (const text of kept[shown]) process.stdout.write(text);
    console.log(await results[shown]);
  }
}

const types = (project) => (start) => start('tsc', ['--noEmit', '-p', `tsconfig.${project}.json`]);
const tsx = ['--tsconfig', 'tsconfig.spec.json'];
const withoutSettings = Object.fromEntries(
  Object.keys(process.env)
    .filter((name) => name.startsWith('VESK_'))
    .map((name) => [name, '']),
);

await together({
  // What people get. Each journey puts the settings of its own home into the page.
  'production build': (start) => start('tsx', ['tools/build.mjs'], withoutSettings),
  'types of the interface': types('app'),
  'types of the tests': types('spec'),
  'types of the tools': types('node'),
  lint: (start) => start('eslint', ['.']),
  'demo servers': (start) => start('tsx', [...tsx, '--test', 'demo/servers.test.ts', 'demo/link.test.ts']),
});
await together({
  'unit tests': (start) => start('ng', ['test'], { CHROME_BIN }),
  'desktop window': (start) => {
    const files = readdirSync(`${ROOT}desktop/test`).filter((name) => name.endsWith('.test.ts'));
    return start('tsx', ['--test', ...files.map((name) => `desktop/test/${name}`)], { CHROME_BIN });
  },
});
await together({
  journeys: (start) => start('tsx', [...tsx, 'e2e/run.ts', '--interface', 'www'], { CHROME_BIN }),
});

if (failed.length > 0) {
  console.error(`\nFailed: ${failed.join(', ')}`);
  process.exit(1);
}
console.log('\nAll is well.');
