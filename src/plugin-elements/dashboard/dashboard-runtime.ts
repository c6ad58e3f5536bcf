import { injectRuntime } from '../inject';
import { defineDashboardElements } from './dashboard-elements';

const TAGS = [
  'vesk-dashboard-header',
  'vesk-dashboard-tabs',
  'vesk-device-table',
  'vesk-network-map',
  'vesk-device-dialog',
];

/** Brings the header, tabs, table, network map and dialog into a plugin's document that uses one of them. */
export function injectDashboardElements(document: string): string {
  return injectRuntime(document, TAGS, 'data-vesk-dashboard-components', defineDashboardElements);
}
