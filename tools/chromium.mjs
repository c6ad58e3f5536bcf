// Finds the system's Chromium, and installs it where the system's package manager can.
import { execFileSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first one draws no windows and takes half the time of the others. */
const NAMES = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];
const ELSEWHERE = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

function executable(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function find() {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((dir) => NAMES.map((name) => join(dir, name)));
  return [process.env.CHROME_BIN, ...onPath, ...ELSEWHERE].find((path) => path && executable(path));
}

export function chromium() {
  const found = find();
  if (found) return found;
  if (process.getuid?.() === 0 && executable('/usr/bin/apt-get')) {
    console.log('No Chromium found: installing it with apt-get …');
    const run = (...args) => execFileSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'] });
    run('update');
    const install = (name) => run('install', '-y', '--no-install-recommends', name);
    try {
      install('chromium-headless-shell');
    } catch {
      install('chromium');
    }
    const installed = find();
    if (installed) return installed;
  }
  console.error('The tests need Chromium or Chrome: install it, or name its executable in CHROME_BIN.');
  process.exit(1);
}
