import { readFileSync } from 'node:fs';
import type { PluginPages } from '../home/plugins/plugin';

const read = (name: string): string => readFileSync(new URL(name, import.meta.url), 'utf8');

/** A plugin hands out one document: what its page shares with others is written into it. */
const page = (name: string): string =>
  read(name)
    .replace('<link rel="stylesheet" href="page.css" />', () => `<style>\n${read('page.css')}</style>`)
    .replace('<script src="client.js"></script>', () => `<script>\n${read('client.js')}</script>`);

export const pluginPages = (): PluginPages => ({
  floorPlan: page('floor-plan.html'),
  network: page('network.html'),
});
