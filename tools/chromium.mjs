// Finds the system's Chromium, and installs it where the system's package manager can.
import { executable, install, onPath } from './programs.mjs';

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

function find() {
  return [process.env.CHROME_BIN, ...onPath(NAMES), ...ELSEWHERE].find((path) => path && executable(path));
}

export function chromium() {
  const found = find() ?? (install('chromium-headless-shell', 'chromium') && find());
  if (found) return found;
  console.error('The tests need Chromium or Chrome: install it, or name its executable in CHROME_BIN.');
  process.exit(1);
}
