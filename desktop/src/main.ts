/*
 * Starts the main process with the real Electron and the settings beside this module; a failed
 * start exits with code 1.
 */
import * as electron from 'electron';
import { readFileSync } from 'node:fs';
import { start } from './start.js';

const settings = JSON.parse(readFileSync(new URL('settings.json', import.meta.url), 'utf8'));

start(electron, { ...settings, system: process.platform }).catch((error: unknown) => {
  console.error(error);
  electron.app.exit(1);
});
