/*
 * Checks how `DashboardValues` turns the hub's forms into values, room names and titles. The
 * sources are plain objects: a live state with two devices, two rooms and a lookup that knows one
 * device. The tests share them and only read them, so their order does not matter.
 */
import type { DashboardItem } from '../../core/records/dashboards';
import type { Room, RoomDevice } from '../../core/records/home';
import { DashboardValues } from './dashboard-values';

/**
 * The price is made of patterns that `String.replace` expands in a replacement string. It comes
 * out unchanged only because the code fills texts with a replacer function and with split and
 * join.
 */
const socket = {
  data: {
    device: [
      { ident: 'lamp', status: { level: 0, name: 'Lamp', none: '', on: false } },
      { ident: 'oven', status: { level: 7, price: "$& $' $$" } },
    ],
  },
};
/**
 * The first room has no `params`, so its English name cannot come from the record; the second is
 * known by its title and by `name_ru`.
 */
const rooms = [
  { id: 15, title: 'Гостиная', devices: [] },
  { id: 16, title: 'Attic', params: { name_ru: 'Мансарда' }, devices: [] },
] as Room[];

const values = (lc_code = 'en') =>
  new DashboardValues({
    socket: socket as never,
    rooms,
    lc_code,
    // The comparison is strict: id 4 finds the oven, while the text '4' finds nothing and that row
    // ends at its fallback.
    findDeviceById: (id) => (id === 4 ? ({ title: 'Oven' } as RoomDevice) : null),
  });
/**
 * The lamp stands first and is therefore the device for every live value that names none.
 */
const item = (fields: object = {}) =>
  ({ type: 'border', ident: ['lamp', 'oven'], ...fields }) as DashboardItem;
const live = (field: string, more = {}) => ({ model: `device.:ident.status.${field}`, ...more });

// Plain '' and 0 pass as they are, but an empty live value gives way to the fallback or the
// default. In the joined parts, `false` is written out while null and the empty reading add
// nothing: 'a ' + 'false' gives 'a false'. A placeholder without a parameter, as `:x`, stays in
// the text.
it.each<[unknown, unknown]>([
  ['', ''],
  [0, 0],
  [null, 'default'],
  [live('level'), 0],
  [live('level', { ident: 'oven' }), 7],
  [live('none'), 'default'],
  [live('none', { fallback: { en: 'kept' } }), { en: 'kept' }],
  [{ i18n_parts: ['a ', live('on'), null, live('none')] }, 'a false'],
  [{ i18n_source: { type: 'zone', id: '15' } }, 'Living room'],
  [{ i18n_source: { type: 'zone', id: 99 }, fallback: 'Кухня' }, 'Kitchen'],
  [{ i18n_source: { type: 'device', id: 4 } }, 'Oven'],
  [{ i18n_source: { type: 'device', id: '4' }, fallback: { en: 'none' } }, 'none'],
  [
    { i18n_key: 'any', fallback: 'In :room :x', i18n_params: { room: live('price', { ident: 'oven' }) } },
    "In $& $' $$ :x",
  ],
  [{ i18n_key: 'any' }, 'default'],
  [{ ru: 'Да', en: 'Yes' }, 'Yes'],
  [{ ru: 'Да', en: '', fallback: null }, 'default'],
  [{ ru: 'Да', en: '' }, 'Да'],
  [{ toString: 'x' }, 'default'],
  [[], 'default'],
])('reads %j as %j', (spec, expected) =>
  expect(values().dashboardValue(spec, item(), 'default')).toEqual(expected),
);

it('names rooms in the chosen language, wherever the name comes from', () => {
  const names = (code: string) =>
    ['Гостиная', 'Attic', 'Other'].map((name) => values(code).dashboardRoomTitle(name, null));
  expect([names('en'), names('ru')]).toEqual([
    ['Living room', 'Attic', 'Other'],
    ['Гостиная', 'Мансарда', 'Other'],
  ]);
});

it('fills a title from the devices in their order; 0 is a reading', () => {
  const [level, name] = ['$device.:ident.status.level$', '$device.:ident.status.name$'];
  const title = (text: unknown, ident?: string[]) =>
    values().getTitle(item({ title: text, ...(ident && { ident }) }));
  // Two devices serve three placeholders: 0, 7, then the third is left as written. The oven has no
  // name, hence '???'. A single dollar sign is no placeholder, and turning the devices round turns
  // round which one each placeholder reads.
  expect([
    title(`${level} / ${level} / ${level}`),
    title({ en: `${name}: ${name}` }),
    title('Costs $5'),
    title('$device.:ident.status.price$ $device.:ident.status.level$', ['oven', 'lamp']),
    title(undefined),
  ]).toEqual([`0 / 7 / ${level}`, 'Lamp: ???', 'Costs $5', "$& $' $$ 0", '']);
});
