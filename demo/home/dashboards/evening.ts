/*
 * Builds the evening page from one set of named items and five drawings of where they stand: the
 * base grid of 34 columns, three arrangements for narrower windows, and one that fits a wall
 * panel. The lamps come from LAMPS and are merged into the other items under their short names.
 * placed() gives items the places of the base grid, while the layouts carry just places under the
 * same names. Renaming an item therefore means changing its key and the five drawings together.
 */
import { text } from '../text';
import { arrangement, live, panel, placed, plan, type Item } from './plan';

/**
 * The keys are the names used in the drawings, the values are the devices. A lamp added here gets
 * no place until the drawings name it, and the lines are already full: six lamps of 3 columns take
 * up the 18 above the mode.
 */
const LAMPS = {
  chandelier: 'living_chandelier',
  island: 'kitchen_island',
  lamp: 'living_floor_lamp',
  lantern: 'terrace_lamp',
  cinema: 'apple_tv_living',
  worktop: 'kitchen_worktop',
};

/** For the panel on the wall: what the family needs in the evening, at one look. */
export function eveningDashboard() {
  // Pairs of key and item, as Object.fromEntries() needs them below. The cinema tile gets a title
  // of its own; for the others title is undefined.
  const lamps = Object.entries(LAMPS).map(([key, ident]): [string, Item] => [
    key,
    {
      type: 'switch',
      ident,
      options: 'noheader',
      title: key === 'cinema' ? text('Кино', 'Cinema') : undefined,
    },
  ]);
  // The order here is the order of the finished list, since placed() walks through these entries
  // and not through the drawing. An item that the drawing doesn't name, such as gate, gets its key
  // but no grid lines.
  const items = {
    weather: { type: 'weather', title: text('Погода', 'Weather') },
    ...Object.fromEntries(lamps),
    mode: { type: 'mode', ident: 'home_mode', options: 'noheader notitle' },
    dimmer: { type: 'dimmer3', ident: 'living_chandelier', options: 'capabilities=power,brightness' },
    camera: {
      type: 'camera',
      ident: ['gate_camera', 'hall_camera'],
      title: text('Ворота', 'Gate'),
      options: 'titlepos=topright snapshot=5000 beepsound',
    },
    thermostat: {
      type: 'thermostat',
      ident: 'living_climate',
      roomTitle: { i18n_source: { type: 'zone', id: 15 } },
      hiddenChannels: ['ventilation'],
    },
    curtains: { type: 'curtains', ident: 'living_curtains' },
    lock: { type: 'switch2', ident: 'hall_lock', title: text('Входная дверь', 'Front door') },
    media: { type: 'media', ident: 'apple_tv_living' },
    climate: { type: 'climate', ident: 'living_climate' },
    energy: energySummary(),
    gate: { type: 'skud', ident: 'garage_barrier' },
  };
  return {
    title: text('Вечер', 'Evening'),
    description: text('Всё для вечера на одном экране', 'All that an evening needs, on one screen'),
    options: 'footer icon=night autoselect=false',
    ...panel(34),
    items: placed(
      plan(
        '3 weather:7 chandelier:3 island:3 lamp:3 lantern:3 cinema:3 worktop:3 camera:9',
        '1 weather:7 mode:18 camera:9',
        '1 dimmer:7 mode:18 media:9',
        '1 dimmer:7 thermostat:18 media:9',
        '2 curtains:7 thermostat:18 media:9',
        '2 lock:7 thermostat:18 climate:9',
        '2 energy:34',
      ),
      items,
    ),
    layouts: [
      arrangement(
        6,
        { maxViewportWidth: 599 },
        plan(
          '1 weather:6',
          '1 chandelier:2 island:2 lamp:2',
          '1 lantern:2 cinema:2 worktop:2',
          '1 mode:6',
          '1 dimmer:6',
          '1 camera:6',
          '1 thermostat:6',
          '1 curtains:3 lock:3',
          '1 media:6',
          '1 climate:6',
          '1 energy:6',
        ),
      ),
      arrangement(
        12,
        { maxViewportWidth: 899 },
        plan(
          '1 weather:12',
          '1 chandelier:2 island:2 lamp:2 lantern:2 cinema:2 worktop:2',
          '1 mode:12',
          '1 dimmer:6 camera:6',
          '1 curtains:6 camera:6',
          '1 thermostat:12',
          '1 lock:6 media:6',
          '1 climate:6 media:6',
          '1 energy:12',
        ),
      ),
      arrangement(
        18,
        { maxViewportWidth: '1199px' },
        plan(
          '1 weather:6 chandelier:2 island:2 lamp:2 lantern:2 cinema:2 worktop:2',
          '1 weather:6 mode:12',
          '1 dimmer:6 thermostat:12',
          '1 curtains:6 thermostat:12',
          '1 lock:6 thermostat:12',
          '1 camera:9 media:9',
          '1 camera:9 climate:9',
          '1 energy:18',
        ),
      ),
      // A panel of 1280 × 800: all of it in sight, and each line of the thermostat is one.
      {
        ...panel(8),
        minViewportWidth: 1200,
        maxViewportWidth: 1399,
        columns: '220px repeat(6, minmax(0, 1fr)) 268px',
        rows: 'repeat(20, minmax(0, 1fr)) 108px',
        minHeight: '660px',
        items: plan(
          '4 weather chandelier island lamp lantern cinema worktop camera',
          '2 weather mode:6 camera',
          '2 weather mode:6 media',
          '4 dimmer thermostat:6 media',
          '1 curtains thermostat:6 media',
          '3 curtains thermostat:6 climate',
          '4 lock thermostat:6 climate',
          '1 energy:8',
        ),
      },
    ],
  };
}

/** The readings of the meters as one card. */
export function energySummary(): Item {
  // Each cell names its own device, so boiler and leak readings stand beside those of the main
  // meter. The limit of 11 kW, the start at 23:00 and the "warn" of the boiler are constants; they
  // don't follow the readings.
  return {
    type: 'status_grid',
    title: text('Энергия', 'Energy'),
    subtitle: { ru: 'сегодня', en: 'today' },
    options: 'variant=summary',
    ident: 'main_meter',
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
