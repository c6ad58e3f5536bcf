import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const CACHE = join(ROOT, 'node_modules/.cache/vesk-interface');
const SOURCES = [
  'src',
  'package-lock.json',
  'angular.json',
  'tsconfig.json',
  'tsconfig.app.json',
  'tools/build.mjs',
  'tools/load-early.mjs',
];
const DAY = 24 * 60 * 60 * 1000;

/**
 * The interface, built for production without any addresses: `serveInterface()` puts them into the page. As long as
 * the sources stay the same, so does the folder.
 */
export function builtInterface(): string {
  const folder = join(CACHE, hashOf(SOURCES));
  if (existsSync(folder)) return folder;
  console.log('Building the interface …');
  const unfinished = `${folder}.${process.pid}`;
  const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('VESK_')));
  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    ['tools/build.mjs', '--stats-json', '--output-path', unfinished],
    { cwd: ROOT, env, encoding: 'utf8' },
  );
  if (status !== 0) {
    rmSync(unfinished, { recursive: true, force: true });
    throw new Error(`The interface was not built:\n${stdout}${stderr}`);
  }
  // What stands in which file: `npm run bench` reads it.
  renameSync(join(unfinished, 'stats.json'), join(unfinished, 'browser/stats.json'));
  // Another run may have built the same meanwhile.
  if (!existsSync(folder)) renameSync(join(unfinished, 'browser'), folder);
  rmSync(unfinished, { recursive: true, force: true });
  forgetOldBuilds();
  return folder;
}

/** By name and content, so that another branch and back finds its build again. */
function hashOf(paths: string[]): string {
  const hash = createHash('sha256');
  const add = (path: string) => {
    if (statSync(join(ROOT, path)).isDirectory()) {
      for (const name of readdirSync(join(ROOT, path)).sort()) add(`${path}/${name}`);
    } else if (!path.endsWith('.spec.ts')) {
      hash.update(`\0${path}\0`).update(readFileSync(join(ROOT, path)));
    }
  };
  paths.forEach(add);
  return hash.digest('hex').slice(0, 16);
}

function forgetOldBuilds(): void {
  mkdirSync(CACHE, { recursive: true });
  for (const name of readdirSync(CACHE)) {
    const build = join(CACHE, name);
    if (Date.now() - statSync(build).mtimeMs > DAY) rmSync(build, { recursive: true, force: true });
  }
}
