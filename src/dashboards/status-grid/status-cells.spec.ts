/*
 * Checks what status grid cells show, how they are marked, what they send and how they go to the
 * summary card. The cells run against a real `DashboardValues` over one stubbed device and one
 * room, at a fixed time. Each table row pairs a cell with its expected result, so a new case is
 * usually one line.
 */
import type { SummaryModel } from '../../plugin-elements/summary/summary-model';
import { DashboardValues } from '../values/dashboard-values';
import { StatusCells, type StatusGridCell, type StatusGridItem } from './status-cells';

/**
 * Fixed, so that countdowns come out exact. Months count from 0 here, so 10 is November, and the
 * ISO text in the countdown cases lies five seconds later.
 */
const NOW = Date.UTC(2026, 10, 12, 21);
/**
 * One field for each sort of reading: booleans, zero, empty text, a fault, and a time as a number
 * and as digits in a text.
 */
const status = {
  on: true,
  off: false,
  level: 0,
  empty: '',
  fault: 'Stuck',
  soon: NOW + 65_000,
  later: String(NOW + 3_725_000),
};

const values = new DashboardValues({
  socket: { data: { device: [{ ident: 'lamp', status }] } as never },
  rooms: [{ id: 1, title: 'Кухня', devices: [] }],
  lc_code: 'en',
  findDeviceById: () => null,
});

/**
 * Later fields win over the defaults, so a case can replace the ident or add a key and rows.
 */
const grid = (fields: object = {}) => {
  const item = { type: 'status_grid', ident: ['lamp'], ...fields } as StatusGridItem;
  return new StatusCells(values, item, NOW);
};
/**
 * `:ident` is filled in from the item, which names the lamp.
 */
const path = (field: string) => `device.:ident.status.${field}`;
const live = (field: string) => ({ model: path(field) });

// The two 'n/a' cases differ on purpose: an empty `model` drops the measure, while a `value` spec
// is resolved with the fallback already in place and keeps it. In the error cases false and empty
// text are passed over until 'Stuck' is found.
it.each<[StatusGridCell, string]>([
  [{}, '—'],
  [{ ...live('level'), measure: '%' }, '0%'],
  [{ ...live('empty'), fallback: 'n/a', measure: '%' }, 'n/a'],
  [{ value: live('empty'), fallback: 'n/a', measure: '%' }, 'n/a%'],
  [live('on'), 'on'],
  [{ ...live('off'), textOff: 'Closed' }, 'Closed'],
  [{ ...live('on'), values: { on: { ru: 'Да', en: 'Yes' } } }, 'Yes'],
  [{ value: 'toString', values: {} }, 'toString'],
  [{ value: 1, errorModels: [live('off'), live('empty'), live('fault')] }, '● Stuck'],
  [{ value: 1, errorModels: [live('on')] }, '● error'],
  [{ ...live('soon'), countdown: true, measure: 's' }, '1:05'],
  [{ ...live('later'), countdown: true }, '1:02:05'],
  [{ value: '2026-11-12T21:00:05Z', countdown: true }, '0:05'],
  [{ value: NOW, countdown: true }, 'now'],
  [{ value: NOW, countdown: true, countdownElapsed: { en: 'over' } }, 'over'],
  [{ value: 'one day', countdown: true }, 'one day'],
  [{ ...live('empty'), countdown: true }, '—'],
])('shows %j as %s', (cell, text) => expect(grid().dashboardCellValue(cell)).toBe(text));

// A level of 0 is no boolean, so `stateOn` does not apply and `state` decides. Read through
// `stateModel`, the same 0 is final and has no look, which leaves 'clickable' alone.
it.each<[StatusGridCell, string[]]>([
  [{ value: 1, state: 'Force_Off', badge: true }, ['forced', 'status-grid-badge']],
  [{ ...live('on'), stateOn: 'alarm' }, ['error']],
  [{ ...live('off'), stateOn: 'alarm' }, []],
  [{ ...live('level'), stateOn: 'alarm', state: 'wait' }, ['wait']],
  [{ value: 1, stateModel: path('off'), state: 'ok' }, ['off']],
  [{ value: 1, stateModel: path('level'), command: 'x' }, ['clickable']],
  [{ value: 1, errorModels: [live('fault')], state: 'ok' }, ['error']],
  [{ fallback: '-', hiddenWhenEmpty: true, multiline: true }, ['multiline', 'empty']],
])('marks %j with %j', (cell, classes) => expect(grid().dashboardCellClass(cell)).toEqual(classes));

it('names the rooms of a first column, and no others', () => {
  // The cells are passed on as the very objects of the row, since the first column is recognised
  // by identity; a copy would not be translated.
  const row = { cells: [{ value: 'Кухня / Кухня' }, { value: 'Кухня' }] };
  const shown = (key: string) => row.cells.map((cell) => grid({ key, rows: [row] }).dashboardCellValue(cell));
  expect([shown('equipment'), shown('other')]).toEqual([
    ['Kitchen / Кухня', 'Кухня'],
    ['Кухня / Кухня', 'Кухня'],
  ]);
  // Changed in place to keep that identity.
  row.cells[0].value = 'Кухня';
  expect(shown('rooms')).toEqual(['Kitchen', 'Кухня']);
});

it('joins chips that all say the same, unless one has failed', () => {
  const chips = (...items: StatusGridCell[]) => grid().dashboardCellItems({ items }).length;
  const chip = { value: 1, label: 'A' };
  // The last pair says the same twice and still counts two, because a failed chip stops the
  // joining.
  expect([
    chips(),
    chips(chip, { ...chip }, { ...chip }),
    chips(chip, { ...chip, label: 'B' }),
    chips(chip, { ...chip, state: 'on' }),
    chips({ ...chip, errorModels: [live('fault')] }, { ...chip, errorModels: [live('fault')] }),
  ]).toEqual([0, 1, 2, 2, 2]);
});

// 1.5 of 3 is 50, and trailing words do not matter. 5 of 4 would be 125 and is capped; a whole of
// 0 gives 0, not a division by zero.
it.each([
  ['3 / 4', 75],
  [' 1.5/3 rooms', 50],
  ['3 / 0', 0],
  ['5 / 4', 100],
  ['3 of 4', null],
])('takes "%s" as %s per cent', (value, ratio) =>
  expect(grid().dashboardSummaryRatio({ value, activity: true })).toBe(ratio),
);

// With `toggleValue` the opposite of the current value is sent, so the fixed 7 is ignored, and a
// field that is not there counts as off. Without it, the 0 that was read goes out unchanged.
it.each<[StatusGridCell, object | null]>([
  [{}, null],
  [{ command: 'go' }, { ident: 'lamp', value: undefined }],
  [
    { command: 'go', commandValue: { en: 'far' }, commandIdent: { en: 'car' } },
    { ident: 'car', value: 'far' },
  ],
  [
    { command: 'go', commandValueModel: path('level') },
    { ident: 'lamp', value: 0 },
  ],
  [
    { command: 'go', commandValueModel: path('on'), toggleValue: true, commandValue: 7 },
    { ident: 'lamp', value: false },
  ],
  [
    { command: 'go', commandValueModel: path('none'), toggleValue: true },
    { ident: 'lamp', value: true },
  ],
])('sends for %j: %j', (cell, command) =>
  expect(grid().command(cell)).toEqual(command && { command: 'go', ...command }),
);

it('hands the same cells to the summary card; hidden ones keep their number', () => {
  // The first cell is hidden and the second is null, yet the third keeps index 2 in its event. Its
  // id 0 is a real id and becomes '0'; the last two have none and take their positions.
  const cells = [
    { hiddenWhenEmpty: true },
    null,
    { id: 0, value: '3 / 4', activity: true, description: 'rooms', command: 'go' },
    { value: 1, state: 'alarm', label: 'Leak' },
    { value: 1, stateModel: path('on') },
  ];
  expect(grid({ title: 'Home', cells }).dashboardSummaryModel()).toEqual<SummaryModel>({
    title: 'Home',
    description: '',
    items: [
      {
        id: '0',
        kind: 'ratio',
        label: '',
        value: '3 / 4',
        color: 'neutral',
        detail: 'rooms',
        numericValue: 3,
        total: 4,
        event: { name: 'dashboard-cell', payload: { index: 2 } },
      },
      { id: '3', kind: 'alert', label: 'Leak', value: '1', color: 'danger' },
      { id: '4', kind: 'status', label: '', value: '1', color: 'success' },
    ],
  });
});
