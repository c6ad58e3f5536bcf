/*
 * Wraps an item given by the caller in a dashboard that can't be edited, with the title and icon
 * set here for each plugin.
 */
import { text } from '../text';
import type { Item } from './plan';

/** A page of a plugin, alone on its dashboard. */
const pluginDashboard = (title: string, icon: string, item: Item) => ({
  title,
  options: `icon=${icon} autoselect=false`,
  editable: false,
  items: [item],
});

export const planDashboard = (item: Item) => pluginDashboard(text('План дома', 'Floor plan'), 'home', item);
export const networkDashboard = (item: Item) =>
  pluginDashboard(text('Сеть устройств', 'Device network'), 'hub', item);
