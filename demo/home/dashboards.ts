/*
 * Builds the evening, energy and family dashboards as plain data and wraps a plugin's item in a
 * dashboard of its own. at() copies an item and adds its grid lines, and each of the three pages
 * spreads grid beside the list for tracks, gaps and margins. The same list then goes through
 * stacked(), which refers to items by their index to place them anew in windows up to 899 wide. No
 * reading is fetched here: live() gives a model path and an ident, and the cells of the cards
 * carry that pair.
 */
import { text } from './text';

/**
 * Just the type is required; whatever else an item carries is typed as unknown, so a misspelt
 * property isn't caught here.
 */
type Item = Record<string, unknown> & { type: string };

/** Places an item between grid lines: columns, then rows. */
const at = (colStart: number, colEnd: number, rowStart: number, rowEnd: number, item: Item): Item => ({
  ...item,
  colStart,
  colEnd,
  rowStart,
  rowEnd,
});

/**
 * ":ident" stays in the path as written, since only the field is filled in; the device travels
 * beside it. live('boiler', 'water_temperature') gives the model
 * "device.:ident.status.water_temperature" with the ident "boiler".
 */
const live = (ident: string, field: string) => ({ model: `device.:ident.status.${field}`, ident });

/** One column, one item under the other, where the window is narrow. */
const narrow = {
  maxViewportWidth: 899,
  columns: 'repeat(2, minmax(0, 1fr))',
  rows: 'none',
  height: 'auto',
};

const grid = {
  columns: 'repeat(24, minmax(0, 1fr))',
  rows: 'repeat(12, minmax(0, 1fr))',
  rowGap: '12px',
  columnGap: '12px',
  marginTop: '0px',
  marginBottom: '16px',
  marginLeft: '24px',
  marginRight: '24px',
  minHeight: '560px',
};

/** Every item as wide as the page, in its order. */
const stacked = (items: Item[], half: string[] = []) => ({
  ...narrow,
  items: items.map((item, index) => ({
    index,
    colStart: half.includes(item.type) ? 'auto' : 1,
    colEnd: half.includes(item.type) ? 'span 1' : 3,
    rowStart: 'auto',
    rowEnd: 'auto',
  })),
});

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

export function eveningDashboard() {
  const lamps = [
    'living_chandelier',
    'kitchen_island',
    'living_floor_lamp',
    'terrace_lamp',
    'apple_tv_living',
    'kitchen_worktop',
  ];
  const items = [
    at(1, 6, 1, 5, { type: 'weather' }),
    ...lamps.map((ident, index) =>
      at(6 + index * 2, 8 + index * 2, 1, 4, { type: 'switch', ident, options: 'noheader' }),
    ),
    at(6, 18, 4, 6, { type: 'mode', ident: 'home_mode', options: 'noheader notitle' }),
    at(1, 6, 5, 7, { type: 'dimmer3', ident: 'living_chandelier', options: 'capabilities=power,brightness' }),
    at(1, 6, 7, 9, { type: 'curtains', ident: 'living_curtains' }),
    at(1, 6, 9, 11, { type: 'switch2', ident: 'hall_lock', title: text('Входная дверь', 'Front door') }),
    at(6, 18, 6, 11, {
      type: 'thermostat',
      ident: 'living_climate',
      roomTitle: { i18n_source: { type: 'zone', id: 15 } },
      hiddenChannels: ['ventilation'],
    }),
    at(1, 18, 11, 13, { type: 'climate', ident: 'living_climate' }),
    at(18, 25, 1, 6, {
      type: 'camera',
      ident: ['gate_camera', 'hall_camera'],
      title: text('Ворота', 'Gate'),
      options: 'titlepos=topleft snapshot=5000 beepsound',
    }),
    at(18, 25, 6, 10, { type: 'media', ident: 'apple_tv_living' }),
    at(18, 25, 10, 13, energySummary()),
    { type: 'skud', ident: 'garage_barrier' },
  ];
  // In the narrow layout the six switches pair up into three lines, and curtains and lock share
  // one. The indexes come from the finished list, so they follow when items are reordered.
  return {
    title: text('Вечер', 'Evening'),
    options: 'footer icon=night autoselect=false',
    ...grid,
    items,
    layouts: [stacked(items, ['switch', 'curtains', 'switch2'])],
  };
}

/**
 * Each call builds a new object, so energyDashboard() can change its copy without touching the
 * evening page. The cells name their own devices, which may differ from the main_meter of the
 * card. The states of the night and boiler cells are constants that don't follow the reading; the
 * leak cell has one for on and one for off.
 */
function energySummary(): Item {
  return {
    type: 'status_grid',
    title: text('Энергия', 'Energy'),
    subtitle: { ru: 'сегодня', en: 'today' },
    options: 'variant=summary',
    ident: 'main_meter',
    summaryColumns: '1fr 1fr',
    cells: [
      {
        id: 'now',
        label: { ru: 'Сейчас', en: 'Now' },
        ...live('main_meter', 'power_load'),
        measure: text(' Вт', ' W'),
        description: { ru: 'из 11 кВт', en: 'of 11 kW' },
      },
      {
        id: 'night',
        label: { ru: 'Ночной тариф', en: 'Night tariff' },
        ...live('main_meter', 'energy_night'),
        measure: text(' кВт·ч', ' kWh'),
        description: { ru: 'с 23:00', en: 'since 23:00' },
        state: 'ok',
      },
      {
        id: 'boiler',
        label: { ru: 'Бойлер', en: 'Boiler' },
        ...live('boiler', 'water_temperature'),
        measure: ' °C',
        description: { ru: 'выше нормы', en: 'above normal' },
        state: 'warn',
      },
      {
        id: 'leak',
        label: { ru: 'Протечка', en: 'Leak' },
        ...live('bath_leak', 'leak'),
        textOn: text('Ванная', 'Bathroom'),
        textOff: text('Нет', 'None'),
        stateOn: 'alarm',
        stateOff: 'ok',
      },
    ],
  };
}

export function energyDashboard() {
  // Russian name, English name, device: the rows below unpack these by position. Each device is
  // read for both power_load and power.
  const meters = [
    ['Гостиная', 'Living room', 'living_ac'],
    ['Кухня', 'Kitchen', 'kitchen_fridge'],
    ['Кабинет', 'Study', 'study_socket'],
    ['Гараж', 'Garage', 'garage_charger'],
  ];
  // Two cards of 12 columns fill the upper six rows, three items of 8 columns the lower six. In
  // the first card options comes after the spread; put before it, the value from energySummary()
  // would win.
  const items = [
    at(1, 13, 1, 7, { ...energySummary(), options: '' }),
    at(13, 25, 1, 7, {
      type: 'status_grid',
      key: 'rooms',
      title: text('Сейчас по комнатам', 'Now by room'),
      ident: 'main_meter',
      columns: [
        { label: { ru: 'Комната', en: 'Room' }, width: '50%' },
        { label: { ru: 'Нагрузка', en: 'Load' }, align: 'right' },
        { label: { ru: 'Питание', en: 'Power' }, align: 'right' },
      ],
      rows: meters.map(([ru, en, ident]) => ({
        cells: [
          { value: { ru, en } },
          { ...live(ident, 'power_load'), measure: text(' Вт', ' W') },
          {
            ...live(ident, 'power'),
            textOn: text('Вкл.', 'On'),
            textOff: text('Выкл.', 'Off'),
            stateOn: 'on',
            stateOff: 'off',
            badge: true,
          },
        ],
      })),
    }),
    at(1, 9, 7, 13, { type: 'switch', ident: 'garage_charger' }),
    at(9, 17, 7, 13, { type: 'switch', ident: 'study_socket' }),
    at(17, 25, 7, 13, { type: 'switch2', ident: 'water_meter' }),
  ];
  // stacked() compares whole type names: charger and socket, both "switch", share a line, while
  // the "switch2" of the water meter keeps the full width.
  return {
    title: text('Энергия', 'Energy'),
    options: 'footer icon=socket autoselect=false',
    ...grid,
    items,
    layouts: [stacked(items, ['switch'])],
  };
}

/** Without a place in the footer: offered by the general dashboard button. */
export function familyDashboard() {
  // Above, three items of 8 columns; below, 12 + 6 + 6. Both lines end at 25.
  const items = [
    at(1, 9, 1, 7, { type: 'weather' }),
    at(9, 17, 1, 7, { type: 'climate', ident: 'kitchen_air' }),
    at(17, 25, 1, 7, {
      type: 'camera',
      ident: ['nursery_camera', 'hall_camera', 'garage_camera'],
      options: 'titlepos=topleft',
    }),
    at(1, 13, 7, 13, { type: 'thermostat', ident: 'virtual_thermostat_ex_bedroom' }),
    at(13, 19, 7, 13, { type: 'dimmer2', ident: 'nursery_night_light', options: 'expandable' }),
    at(19, 25, 7, 13, { type: 'climate_control', ident: 'living_climate', options: 'control=heating' }),
  ];
  // The two half-width types stand next to each other at the end of the list, so they share the
  // last line of the narrow page.
  return {
    key: 'family',
    title: text('Панель', 'Panel'),
    description: text('Погода, дети и тепло', 'Weather, children and warmth'),
    options: 'autoselect=false',
    ...grid,
    items,
    layouts: [stacked(items, ['dimmer2', 'climate_control'])],
  };
}
