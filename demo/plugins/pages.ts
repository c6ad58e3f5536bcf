import { readFileSync } from 'node:fs';
import type { PluginPages } from '../home/plugins/plugin';

const read = (name: string): string => readFileSync(new URL(name, import.meta.url), 'utf8');

/** A plugin hands out one document: what its page shares with others is written into it. */
function page(name: string): string {
  const client = read('client.js');
  return read(name).replace('<script src="client.js"></script>', () => `<script>\n${client}</script>`);
}

export const pluginPages = (): PluginPages => ({
  floorPlan: page('floor-plan.html'),
  network: page('network.html'),
});
