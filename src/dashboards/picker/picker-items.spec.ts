/*
 * Runs small made-up dashboards through the tile builder with the English texts and checks order,
 * titles, composition, icons and descriptions.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import type { DashboardDefinition } from '../../core/records/dashboards';
import { buildDashboardPickerItems } from './picker-items';

/**
 * Given fields are spread last, so they replace the default ident, which is `board-` and the
 * position.
 */
const tiles = (...boards: { ident?: string; title?: string; types?: string[]; [field: string]: unknown }[]) =>
  buildDashboardPickerItems(
    boards.map(({ types = [], ...fields }, index) => ({
      ident: `board-${index}`,
      items: types.map((type) => ({ type })),
      ...fields,
    })) as unknown as DashboardDefinition[],
    LOCALIZATION_EN.dashboardPicker,
  );

it('lists each dashboard once, by title, and says what is on it', () => {
  // Six boards give four tiles: 'Again' repeats the ident of the first board, and the empty ident
  // is skipped.
  const list = tiles(
    { title: 'Hall 10', types: ['switch', 'dimmer', 'camera', 'weather', 'mode'] },
    { title: 'hall 2', types: ['border', 'logo'], description: '  ', icon: 'home' },
    { title: 'Hall 3', types: ['service_grid', 'fan', 'toString'], description: 'Upstairs' },
    { ident: 'board-0', title: 'Again' },
    { ident: '' },
    {},
  );
  // In 'Hall 10' the switch and the dimmer share one kind, and the cut at three leaves out the
  // last item.
  expect(list.map(({ title, composition }) => `${title}: ${composition}`)).toEqual([
    'Dashboard: This dashboard is empty',
    'hall 2: This dashboard is empty',
    'Hall 3: Services · Controls',
    'Hall 10: Lighting · Cameras · Weather',
  ]);
  expect(list.map(({ icon, description }) => [icon, description])).toEqual([
    ['footer-dashboard', ''],
    ['home', ''],
    ['footer-dashboard', 'Upstairs'],
    ['footer-dashboard', ''],
  ]);
});
