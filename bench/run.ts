// Builds the interface for a demo home with 500 lamps more and prints what it costs to use it.
import { cpus } from 'node:os';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { startDemo } from '../demo/demo';
import { builtInterface } from '../e2e/build-interface';
import { serveInterface } from '../e2e/interface-server';
import { chromium as findChromium } from '../tools/chromium.mjs';
import { measureBatches, measureHeap } from './batches';
import { measureDashboard } from './dashboard';
import { measureDay, type Day } from './day';
import { measureChart, measureJournal } from './history';
import { measureFirstLoad, printWeights } from './first-load';
import { measureFirstRoom } from './first-room';
import { measureSwipes, measureTurns } from './swipes';
import { KINDS } from './leftovers';
import { openLamps, type Bench } from './page';

/**
 * One line of the printed table. `value` is already in `unit`, and the budget is meant in the same
 * unit. A figure without a budget is only shown and cannot make the run fail.
 */
interface Figure {
  name: string;
  value: number;
  unit: string;
  /** The most that it may be. */
  budget?: number;
}

/**
 * Options that are not listed here end the run with an error, as `parseArgs` is strict unless told
 * otherwise. `minutes` arrives as text and becomes a number where the day is started.
 */
const { values: options } = parseArgs({
  options: {
    /** Writes what each part of the first load weighs now. */
    keep: { type: 'boolean', default: false },
    /** Measures nothing but the first load. */
    load: { type: 'boolean', default: false },
    /** Measures nothing but the day. */
    day: { type: 'boolean', default: false },
    /** How long the day lasts. */
    minutes: { type: 'string', default: '10' },
  },
});

const files = builtInterface();
/**
 * Has to stand before the server, whose settings come from it. The functions further down read
 * `files`, `options` and `bench`, so they may only be called once these are set.
 */
const demo = await startDemo({ lamps: 500, live: false, language: 'en' });
const server = await serveInterface({ folder: files, settings: demo.buildSettings(), packed: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const bench: Bench = { browser, demo, base: server.url };

// Before the home answers otherwise than usual for some of the other figures.
const day = options.load ? undefined : await measureDay(bench, Number(options.minutes));
/**
 * The entries are awaited from left to right, one group after the other, so the groups do not
 * compete for the processor. The day has been measured by now and is only put last in the table.
 */
const figures = [
  ...(options.day ? [] : await measureLoad()),
  ...(options.day || options.load ? [] : await measureUse()),
  ...(day ? figuresOf(day) : []),
];

await browser.close();
await Promise.all([server.close(), demo.stop()]);

console.log(`\n${cpus().length} × ${cpus()[0].model.trim()}, Chromium ${browser.version()}\n`);
for (const { name, value, unit, budget } of figures) {
  // One decimal below 100, none from there on: 12.34 becomes "12.3" and 134.6 becomes "135".
  // Counts of frames, whose unit starts with "of", stay whole.
  const shown = `${value.toFixed(value < 100 && !unit.startsWith('of') ? 1 : 0).padStart(8)} ${unit}`;
  // A value equal to its budget is still within. The test is for `undefined`, because 0 is a real
  // budget: the errors and leftovers of a day have it.
  const limit = budget === undefined ? '' : `${value > budget ? 'OVER' : 'within'} ${budget}`;
  console.log(`${name.padEnd(50)}${shown.padEnd(20)}${limit}`);
}
const found = day ? [...day.errors, ...Object.values(day.left).flat()] : [];
// A message that came in several laps is printed once, while the figures above count each time it
// came.
for (const line of new Set(found)) console.log(`\n${line}`);
const over = figures.some(({ value, budget }) => budget !== undefined && value > budget);
// 1 as soon as a single figure is over its budget, so that whoever started the run can tell. By
// now the browser, the server and the demo are closed.
process.exit(over ? 1 : 0);

async function measureLoad(): Promise<Figure[]> {
  const { weights, time } = await measureFirstLoad(bench, files);
  // The comparison with the kept weights is printed before `keep` overwrites them.
  printWeights(weights, options.keep);
  return [
    {
      name: 'first load, over the wire',
      value: Object.values(weights).reduce((sum, bytes) => sum + bytes, 0) / 1000,
      unit: 'kB',
      budget: 250,
    },
    { name: 'first load, to the first live tile', value: time, unit: 'ms' },
    { name: '  to a room full of tiles', value: await measureFirstRoom(bench, false), unit: 'ms' },
    { name: '  on a phone with a slow line', value: await measureFirstRoom(bench, true), unit: 'ms' },
  ];
}

/** Everything that follows on the first load. */
async function measureUse(): Promise<Figure[]> {
  // Four measurements share this page, one after the other, and it is closed before the dashboard
  // opens its own: a second busy page would take processor time from the first.
  const page = await openLamps(bench);
  const batches = await measureBatches(bench, page);
  const swipes = await measureSwipes(bench, page);
  const turns = await measureTurns(bench, page);
  const heap = await measureHeap(bench, page);
  await page.context().close();
  const dashboard = await measureDashboard(bench);
  // The journal and the chart come last, since both change for good what the demo home answers.
  // The dashboard before them still gets the usual replies.
  const journal = await measureJournal(bench);
  const chart = await measureChart(bench);
  return [
    { name: '500 devices in one batch: main thread', value: batches.app, unit: 'ms' },
    { name: '  the same changes by hand', value: batches.byHand, unit: 'ms' },
    { name: '  ratio', value: batches.app / batches.byHand, unit: '×', budget: 2 },
    { name: '  longest task', value: batches.longest, unit: 'ms', budget: 50 },
    { name: '50 changes a second under a swipe: longest task', value: swipes.longest, unit: 'ms' },
    { name: '  dropped frames', value: swipes.dropped, unit: `of ${swipes.frames}` },
    { name: 'to a floor of 500 devices: longest task', value: turns.longest, unit: 'ms', budget: 50 },
    {
      name: 'dashboard of 60 items, 50 changes a second: task',
      value: dashboard.longest,
      unit: 'ms',
      budget: 50,
    },
    { name: '  dropped frames', value: dashboard.dropped, unit: `of ${dashboard.frames}` },
    { name: '  places redrawn for one changed value', value: dashboard.redrawn, unit: '' },
    { name: 'journal of 5000 events: longest task', value: journal.longest, unit: 'ms', budget: 50 },
    { name: '  dropped frames', value: journal.dropped, unit: `of ${journal.frames}` },
    { name: 'chart of 10 000 points: longest task', value: chart.longest, unit: 'ms', budget: 100 },
    { name: 'heap after 30 000 changes: growth', value: heap.growth / 1000, unit: 'kB', budget: 500 },
  ];
}

/**
 * Turns a day into lines of the table. Errors and leftovers have a budget of 0, so a single timer
 * more than after the first measured lap is enough to fail the run. The names come from `KINDS`:
 * "timer" gives "timers left", and a new kind gets its line by itself.
 */
function figuresOf({ laps, errors, growth, left }: Day): Figure[] {
  return [
    { name: `a day of ${laps} walks through all views: errors`, value: errors.length, unit: '', budget: 0 },
    // Nearly all of it is what the browser compiles by and by.
    { name: '  heap: growth', value: growth / 1000, unit: 'kB', budget: 5000 },
    ...KINDS.map((kind) => ({ name: `  ${kind}s left`, value: left[kind].length, unit: '', budget: 0 })),
  ];
}
