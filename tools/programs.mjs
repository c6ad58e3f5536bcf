// Programs of the system that the tests use beside Node.
import { execFileSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

export function executable(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Where each of the programs could be, in the order of PATH. */
export function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => names.map((name) => join(folder, name)));
}

/** Installs the first of the packages that there is. False where that is not for us to do, or fails. */
export function install(...packages) {
  if (process.getuid?.() !== 0 || !executable('/usr/bin/apt-get')) return false;
  const run = (...args) => execFileSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'] });
  console.log(`Installing ${packages[0]} with apt-get …`);
  try {
    run('update');
  } catch {
    // An old list may do.
  }
  return packages.some((name) => {
    try {
      run('install', '-y', '--no-install-recommends', name);
      return true;
    } catch {
      return false;
    }
  });
}

/** Whether the demo home can make films. Without them the journeys that watch some are left out. */
export const ffmpeg = () => onPath(['ffmpeg']).some(executable) || install('ffmpeg');
