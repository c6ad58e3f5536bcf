// Drives the built interface through the journeys beside this file, each with a demo home and a browser window of its
// own. `npm run journeys` runs all of them, `npm run journeys -- wizard` those with "wizard" in their file or name.
import { readdirSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { chromium, type Page } from 'playwright-core';
import { startDemo, type Demo } from '../demo/demo';
import { chromium as findChromium } from '../tools/chromium.mjs';
import { ffmpeg } from '../tools/programs.mjs';
import { builtInterface } from './build-interface';
import { serveInterface, type InterfaceServer } from './interface-server';

export interface JourneyContext {
  page: Page;
  demo: Demo;
  /** The interface's address. */
  base: string;
}

/** What the files beside this one export, as `journeys`. */
export interface Journey {
  name: string;
  /** It needs moving pictures, which have to be made first on a new machine. */
  film?: boolean;
  /** After so many milliseconds it has failed; two minutes where nothing is said. */
  limit?: number;
  run(context: JourneyContext): Promise<void>;
}

interface Task extends Journey {
  file: string;
  server?: InterfaceServer;
  /** What is told of it, once it has ended. */
  report?: string;
  failed?: boolean;
}

const HERE = fileURLToPath(new URL('.', import.meta.url));
/** Three times what the longest take: it ends what hangs, and no busy machine. */
const LIMIT = 120_000;

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    /** How many run beside each other. */
    workers: { type: 'string', default: String(Math.ceil(availableParallelism() / 2)) },
    /** The folder of a build without settings, if there is one already. */
    interface: { type: 'string' },
  },
});

async function findTasks(filter: string): Promise<Task[]> {
  const files = readdirSync(HERE, { recursive: true }).map(String);
  const tasks: Task[] = [];
  for (const file of files.filter((name) => name.endsWith('.journey.ts')).sort()) {
    const { journeys } = (await import(join(HERE, file))) as { journeys: Journey[] };
    tasks.push(...journeys.map((journey) => ({ ...journey, file })));
  }
  return tasks.filter(({ file, name }) => `${file} ${name}`.toLowerCase().includes(filter));
}

/** Each has a browser of its own: however it ends, none of its windows goes on and holds the demo home open. */
async function run(task: Task, folder: string): Promise<void> {
  const start = Date.now();
  const demo = await startDemo({ language: 'en' });
  const server = await serveInterface({ folder, settings: demo.buildSettings() });
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      '--ignore-certificate-errors',
    ],
  });
  const context = await browser.newContext({ locale: 'en-US', hasTouch: true });
  const page = await context.newPage();
  page.setDefaultTimeout(10_000);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.message));
  let limit: NodeJS.Timeout | undefined;
  try {
    if (task.film && !(await demo.clips.make())) throw new Error('The demo home has no moving pictures');
    const tooLong = new Promise((_, reject) => {
      limit = setTimeout(() => reject(new Error('took too long')), task.limit ?? LIMIT);
    });
    await Promise.race([task.run({ page, demo, base: server.url }), tooLong]);
    if (errors.length) throw new Error(`Errors on the page:\n${errors.join('\n')}`);
    task.report = `  ok    ${task.name} (${Date.now() - start} ms)`;
  } catch (error) {
    const picture = `${task.file}-${task.name}.png`.replace(/[^\w.-]+/g, '-');
    const path = join(HERE, '__screenshots__', picture);
    await page.screenshot({ path }).catch(() => undefined);
    task.failed = true;
    task.report = `  FAILED ${task.name}\n${(error as Error).stack}\n  ${path}`;
  } finally {
    clearTimeout(limit);
    await browser.close();
    await demo.stop();
    // Stays open until the end: the browser tells a moment late what broke the policy.
    task.server = server;
  }
}

// What a journey was still waiting for when it ran out of time: it has been told as failed, and the others go on.
process.on('unhandledRejection', () => undefined);

const tasks = await findTasks(positionals.join(' ').toLowerCase());
if (!tasks.length) {
  console.error(`No journey has "${positionals.join(' ')}" in its file or name.`);
  process.exit(1);
}
const folder = options.interface ?? builtInterface();
const hasFilms = !tasks.some(({ film }) => film) || ffmpeg();
for (const task of tasks)
  if (task.film && !hasFilms) task.report = `  LEFT OUT, since ffmpeg is not installed: ${task.name}`;
const waiting = tasks.filter(({ report }) => !report);
const unprinted = [...tasks];
let file = '';

/** In the order of the files, whoever ends first. */
function print(): void {
  while (unprinted[0]?.report) {
    const task = unprinted.shift()!;
    if (task.file !== file) console.log((file = task.file));
    console.log(task.report);
  }
}

async function work(): Promise<void> {
  for (let task = waiting.shift(); task; task = waiting.shift()) {
    await run(task, folder);
    print();
  }
}

await Promise.all(Array.from({ length: Math.min(Number(options.workers) || 1, tasks.length) }, work));
print();

const failures = tasks.filter(({ failed }) => failed).map((task) => `${task.file}: ${task.name}`);
for (const { name, server } of tasks) {
  const violations = new Set(server?.violations);
  if (violations.size) failures.push(`${name} broke the window's policy: ${[...violations].join(', ')}`);
}
if (failures.length)
  console.error(`\n${failures.length} of ${tasks.length} failed:\n  ${failures.join('\n  ')}`);
process.exit(failures.length ? 1 : 0);
