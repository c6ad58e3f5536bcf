// Drives the built interface through the journeys beside this file, each with a demo home and a browser of its own.
// `npm run journeys` runs all of them, `npm run journeys -- wizard` those with "wizard" in their file or name.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Browser, type Page } from 'playwright-core';
import { startDemo, type Demo } from '../demo/demo';
import { chromium as findChromium } from '../tools/chromium.mjs';
import { buildInterface } from './build-interface';
import { serveInterface } from './interface-server';

export interface JourneyContext {
  page: Page;
  demo: Demo;
  /** The interface's address. */
  base: string;
}

/** What the files beside this one export, as `journeys`. */
export interface Journey {
  name: string;
  run(context: JourneyContext): Promise<void>;
}

const HERE = fileURLToPath(new URL('.', import.meta.url));
const LIMIT = 60_000;

const filter = process.argv[2]?.toLowerCase() ?? '';
const failed: string[] = [];
let count = 0;

/** The build knows the demo's cloud and set-up Wi-Fi by their ports: every journey's demo takes the same ones. */
async function build(folder: string) {
  const demo = await startDemo();
  const settings = demo.buildSettings();
  const ports = { cloudPort: demo.cloud.port, setupPort: demo.setup.port };
  await demo.stop();
  buildInterface(folder, settings);
  return ports;
}

async function run(file: string, journey: Journey, browser: Browser, base: string, ports: object) {
  const start = Date.now();
  const demo = await startDemo({ ...ports, language: 'en' });
  const context = await browser.newContext({ locale: 'en-US', hasTouch: true });
  const page = await context.newPage();
  page.setDefaultTimeout(10_000);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.message));
  let limit: NodeJS.Timeout | undefined;
  try {
    const tooLong = new Promise((_, reject) => {
      limit = setTimeout(() => reject(new Error('took too long')), LIMIT);
    });
    await Promise.race([journey.run({ page, demo, base }), tooLong]);
    if (errors.length) throw new Error(`Errors on the page:\n${errors.join('\n')}`);
    console.log(`  ok    ${journey.name} (${Date.now() - start} ms)`);
  } catch (error) {
    const picture = join(HERE, '__screenshots__', `${file}-${journey.name}.png`.replace(/[^\w.-]+/g, '-'));
    await page.screenshot({ path: picture }).catch(() => undefined);
    console.error(`  FAILED ${journey.name}\n${(error as Error).stack}\n  ${picture}`);
    failed.push(journey.name);
  } finally {
    clearTimeout(limit);
    await context.close();
    await demo.stop();
  }
}

const folder = mkdtempSync(join(tmpdir(), 'vesk-journeys-'));
const ports = await build(folder);
const interfaceServer = await serveInterface({ folder: join(folder, 'browser') });
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
});
const files = readdirSync(HERE, { recursive: true }).map(String);
for (const file of files.filter((name) => name.endsWith('.journey.ts')).sort()) {
  const { journeys } = (await import(join(HERE, file))) as { journeys: Journey[] };
  const wanted = journeys.filter(({ name }) => `${file} ${name}`.toLowerCase().includes(filter));
  if (wanted.length) console.log(file);
  count += wanted.length;
  for (const journey of wanted) await run(file, journey, browser, interfaceServer.url, ports);
}
await browser.close();
await interfaceServer.close();
rmSync(folder, { recursive: true });

if (interfaceServer.violations.length) {
  console.error(`The window's policy was broken:\n${[...new Set(interfaceServer.violations)].join('\n')}`);
  failed.push('policy');
}
if (!count) console.error(`No journey has "${filter}" in its file or name.`);
process.exit(failed.length || !count ? 1 : 0);
