import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { median, openHome, type Bench } from './page';

const STARTS = 5;
/** Packed already. */
const AS_THEY_ARE = new Set(['.woff2', '.png', '.mp3']);

/** What a new device loads until the first tile shows the state of its lamp: bytes as a web server sends them, and time. */
export async function measureFirstLoad(
  bench: Bench,
  folder: string,
): Promise<{ bytes: number; time: number }> {
  const times: number[] = [];
  let loaded: string[] = [];
  for (let start = 0; start < STARTS; start++) {
    const page = await openHome(bench);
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
  const sizes = await Promise.all(loaded.map((file) => packedSize(join(folder, file))));
  return { bytes: sizes.reduce((sum, size) => sum + size, 0), time: median(times) };
}

async function packedSize(file: string): Promise<number> {
  const content = await readFile(file);
  return AS_THEY_ARE.has(extname(file)) ? content.length : (await promisify(brotliCompress)(content)).length;
}
