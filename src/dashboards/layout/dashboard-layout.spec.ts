/*
 * Checks how a dashboard's layout is chosen for an area, how its sizes are worked out and where
 * its items go. The functions take plain objects and numbers, so the tests need no page. Results
 * are compared as one list, in the order of the calls.
 */
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';
import {
  activeDashboardLayout,
  getDashboardLayoutItemValue,
  getDashboardSizing,
  parseDashboardLayoutBreakpoint,
  type DashboardLayout,
} from './dashboard-layout';

/**
 * The cast allows a board with just the fields under test; `layouts` must exist, because the
 * search calls `find` on it.
 */
const board = (fields: object): DashboardDefinition =>
  ({ layouts: [], ...fields }) as unknown as DashboardDefinition;

it('takes the first layout whose bounds and tabs fit', () => {
  // Order matters, as the first fit wins. The tab layout has no bounds, so it would win each time
  // if its header were not checked.
  const layouts: (DashboardLayout | null)[] = [
    null,
    { columns: 'tab', active_headers: ['x'] },
    { columns: 'wide', minViewportWidth: '900px', maxViewportHeight: 700 },
    { columns: 'any', maxViewportWidth: 1200 },
  ];
  const chosen = (width: number, height: number, active_header?: string) =>
    activeDashboardLayout(board({ layouts, active_header }), { width, height })?.columns;
  // Bounds are inclusive: 900 by 700 is still 'wide', while a width of 899 or a height of 701
  // falls through to 'any'. At 1201 by 701 both fail.
  expect([
    chosen(900, 700),
    chosen(899, 700),
    chosen(900, 701),
    chosen(1201, 701),
    chosen(900, 700, 'x'),
    chosen(900, 700, 'y'),
  ]).toEqual(['wide', 'any', 'any', undefined, 'tab', 'wide']);
  // Parsing stops at the first character that is no digit, so ' 40em' gives 40 without converting
  // the unit. The number 0 is a real bound, the empty text is none.
  expect(['600px', ' 40em', 'wide', '', 0].map(parseDashboardLayoutBreakpoint)).toEqual([
    600,
    40,
    null,
    null,
    0,
  ]);
});

it('lets a layout take margins away, but not tracks or sizes', () => {
  const own = board({
    columns: '1fr',
    marginTop: '8px',
    marginBottom: '12px',
    minWidth: 300,
    maxWidth: null,
  });
  const sized = (layout: DashboardLayout | null, standalone = false) => {
    const { styles, autoHeight, maxWidth } = getDashboardSizing(own, layout, standalone);
    const { height, 'padding-top': top, 'grid-template-columns': columns, 'min-width': width } = styles;
    return [columns, top, width, height, autoHeight, maxWidth];
  };
  expect(sized(null)).toEqual(['1fr', '8px', '300', 'calc(100% - 12px - 8px)', false, '']);
  expect(sized({ columns: '', marginTop: '', minWidth: '', maxWidth: '900px' })).toEqual([
    '1fr',
    '',
    '300',
    'calc(100% - 12px)',
    false,
    '900px',
  ]);
  // In a sum, 0 without a unit would make the whole height invalid.
  expect(sized({ marginTop: 10, marginBottom: '0' }).slice(1, 4)).toEqual([
    '10px',
    '300',
    'calc(100% - 0px - 10px)',
  ]);
  expect(sized({ height: 'auto' })).toEqual(['1fr', '8px', '300', 'auto', true, '']);
  // A standalone board fills its container even when the layout names a height.
  expect(sized({ height: '600px' }, true)[3]).toBe('100%');
});

it('places items by their key or position, and leaves the others where they are', () => {
  // Without `key` and `id`, the type serves as the key of the item.
  const item = { type: 'weather', colStart: 1, colEnd: 3 } as unknown as DashboardItem;
  const start = (items: DashboardLayout['items'], fields = {}, index = 3) =>
    getDashboardLayoutItemValue({ ...item, ...fields }, index, 'colStart', { items });
  // In the second case both entries could match, and the earlier one gives 5. A place that only
  // sets `colEnd` leaves `colStart` at 1. Key 12 is compared as text, and 'toString' finds no own
  // entry.
  expect([
    start(undefined),
    start([null, { key: 'x', colStart: 5 }, { index: 3, colStart: 7 }], { key: 'x' }),
    start([{ index: 3, colStart: 7 }]),
    start([{ index: 3, colEnd: 7 }]),
    start([{ key: 12, colStart: 6 }], { id: 12 }),
    start({ weather: { colStart: 9 } }),
    start({ weather: { colStart: 9 } }, { id: 'toString' }),
  ]).toEqual([1, 5, 7, 1, 6, 9, 1]);
});
