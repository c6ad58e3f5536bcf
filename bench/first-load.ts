import { readFileSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { median, openHome, type Bench } from './page';

/** Bytes by part of the program. */
export type Weights = Record<string, number>;

interface Stats {
  outputs: Record<string, { inputs: Record<string, { bytesInOutput: number }> }>;
}

const STARTS = 9;
/** The weights that are known, in kB. */
const KNOWN = new URL('first-load.json', import.meta.url);
/** kB: less is noise. */
const GREW = 0.5;
/** Packed already. */
const AS_THEY_ARE = new Set(['.woff2', '.png', '.mp3']);

/** What a new device loads until the first tile shows the state of its lamp: bytes as a web server sends them, and time. */
export async function measureFirstLoad(
  bench: Bench,
  folder: string,
): Promise<{ weights: Weights; time: number }> {
  const times: number[] = [];
  let loaded: string[] = [];
  for (let start = 0; start < STARTS; start++) {
    const page = await openHome(bench, (opening) => opening.addInitScript(muteConsole));
    const seen = await page.evaluate(() => {
      const { firstTile } = window as unknown as { firstTile: number };
      const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      const early = files.filter(({ name, startTime }) => name.startsWith(origin) && startTime < firstTile);
      return { firstTile, files: early.map(({ name }) => new URL(name).pathname) };
    });
    times.push(seen.firstTile);
    loaded = ['/index.html', ...new Set(seen.files)];
    await page.context().close();
  }
  return { weights: await weigh(folder, loaded), time: median(times) };
}

/** Whoever drives a browser hears its console: each line then costs a whole stack trace, which nobody has at home. */
function muteConsole(): void {
  console.log = console.info = () => {};
}

/** A packed file's weight is shared out to what stands in it by the size that each has unpacked. */
async function weigh(folder: string, files: string[]): Promise<Weights> {
  const { outputs } = JSON.parse(await readFile(join(folder, 'stats.json'), 'utf8')) as Stats;
  const weights: Weights = {};
  for (const file of files) {
    const packed = await packedSize(join(folder, file));
    const inputs = Object.entries(outputs[file.slice(1)]?.inputs ?? { [file]: { bytesInOutput: 1 } });
    const whole = inputs.reduce((sum, [, { bytesInOutput }]) => sum + bytesInOutput, 0) || 1;
    for (const [path, { bytesInOutput }] of inputs) {
      const part = partOf(path);
      weights[part] = (weights[part] ?? 0) + (packed * bytesInOutput) / whole;
    }
  }
  return weights;
}

/** A package, a folder of a feature ("core/home"), or the kind of a file that is no code. */
function partOf(path: string): string {
  const [, name] = /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(path) ?? [];
  if (name) return name;
  const [, folder] = /^src\/([^/]+(?:\/[^/]+)?)\//.exec(path) ?? [];
  return folder ?? extname(path).slice(1);
}

async function packedSize(file: string): Promise<number> {
  const content = await readFile(file);
  return AS_THEY_ARE.has(extname(file)) ? content.length : (await promisify(brotliCompress)(content)).length;
}

/** The parts by weight, and what grew since the figures were kept; `keep` writes these down in their place. */
export function printWeights(weights: Weights, keep: boolean): void {
  const known = JSON.parse(readFileSync(KNOWN, 'utf8')) as Weights;
  const parts = Object.entries(weights)
    .map(([part, bytes]) => ({ part, size: Math.round(bytes / 100) / 10 }))
    .sort((a, b) => b.size - a.size);
  console.log('\nFirst load by part, kB');
  for (const { part, size } of parts) {
    const more = size - (known[part] ?? 0);
    const growth = more > GREW ? `   grew by ${more.toFixed(1)}` : '';
    if (size >= 1 || growth) console.log(`${size.toFixed(1).padStart(8)}  ${part}${growth}`);
  }
  if (keep) {
    const kept = Object.fromEntries(parts.map(({ part, size }) => [part, size]));
    writeFileSync(KNOWN, `${JSON.stringify(kept, null, 2)}\n`);
  }
}
