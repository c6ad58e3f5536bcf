/*
 * Builds a page with two tables in one place, each shown on its own tab, and a few controls beside
 * them. The rows of the first table come from ROOMS, those of the second are written out through a
 * small helper, and both read devices through live(). houseDashboard() draws just the rooms table
 * and gives its place to the equipment as well. The tabs and the tables are tied together by the
 * words "rooms" and "equipment", which must agree in both.
 */
import { text } from '../text';
import { arrangement, live, panel, placed, plan, switchCell, type Item } from './plan';

interface RoomLine {
  /**
   * The zone, from which the first cell takes the name of the room; no name is stored here.
   */
  id: number;
  /** The device that measures there. */
  air: string;
  /**
   * One button for each entry, in this order, all in the last cell of the row.
   */
  lamps: [ident: string, ru: string, en: string][];
}

/**
 * The order here is the order of the rows. The device in air is read for both temperature and
 * humidity, whatever else it is: the hall uses a motion sensor's ident and the bathroom that of
 * its floor.
 */
const ROOMS: RoomLine[] = [
  {
    id: 15,
    air: 'living_climate',
    lamps: [
      ['living_chandelier', 'Люстра', 'Chandelier'],
      ['living_strip', 'Подсветка', 'Backlight'],
    ],
  },
  {
    id: 13,
    air: 'kitchen_air',
    lamps: [
      ['kitchen_island', 'Остров', 'Island'],
      ['kitchen_worktop', 'Фартук', 'Worktop'],
    ],
  },
  { id: 12, air: 'hall_motion', lamps: [['hall_light', 'Свет', 'Light']] },
  { id: 14, air: 'bath_floor', lamps: [['bath_light', 'Свет', 'Light']] },
  {
    id: 16,
    air: 'virtual_thermostat_ex_bedroom',
    lamps: [
      ['bedroom_sconce', 'Бра', 'Sconce'],
      ['bedroom_night_light', 'Ночник', 'Night light'],
    ],
  },
  { id: 17, air: 'nursery_air', lamps: [['nursery_light', 'Свет', 'Light']] },
  {
    id: 22,
    air: 'wardrobe_air',
    lamps: [
      ['wardrobe_light', 'Свет', 'Light'],
      ['wardrobe_shelves', 'Полки', 'Shelves'],
    ],
  },
  { id: 19, air: 'garage_air', lamps: [['garage_light', 'Свет', 'Light']] },
  { id: 20, air: 'terrace_air', lamps: [['terrace_lamp', 'Фонарь', 'Lantern']] },
];

function rooms(): Item {
  // Zone 20, the terrace, is read from street_temperature and street_humidity; the other zones use
  // temperature and humidity. Lamps are written as switchCell() with a label, so a tap sends a
  // command to that lamp. The terrace lamp alone also gets errorModels, which points at its fault
  // field; for the others an empty object is spread, which adds nothing.
  return {
    type: 'status_grid',
    key: 'rooms',
    active_headers: ['rooms'],
    title: text('Комнаты', 'Rooms'),
    subtitle: { ru: 'нажмите на лампу, чтобы включить её', en: 'tap a lamp to switch it' },
    columns: [
      { label: { ru: 'Комната', en: 'Room' }, width: '20%' },
      { label: { ru: 'Темп.', en: 'Temp.' }, align: 'right' },
      { label: { ru: 'Влажн.', en: 'Humid.' }, align: 'right' },
      { label: { ru: 'Свет', en: 'Light' }, width: '48%', align: 'right' },
    ],
    rows: ROOMS.map(({ id, air, lamps }) => ({
      cells: [
        { value: { i18n_source: { type: 'zone', id } } },
        { ...live(air, id === 20 ? 'street_temperature' : 'temperature'), measure: ' °C' },
        { ...live(air, id === 20 ? 'street_humidity' : 'humidity'), measure: ' %' },
        {
          items: lamps.map(([ident, ru, en]) => ({
            label: { ru, en },
            ...switchCell(ident),
            ...(ident === 'terrace_lamp' ? { errorModels: [live(ident, 'fault')] } : {}),
          })),
        },
      ],
    })),
  };
}

function equipment(): Item {
  // Makes a row of a label and one cell, to match the two columns below.
  const line = (ru: string, en: string, cell: object, state?: object) => ({
    ...state,
    cells: [{ value: { ru, en } }, cell],
  });
  // Units and states are set line by line. The "warn" of the hot water and the "ok" of the
  // processor are fixed, while the leak takes its words and its state from whether the reading is
  // on or off.
  return {
    type: 'status_grid',
    active_headers: ['equipment'],
    title: text('Оборудование', 'Equipment'),
    columns: [
      { label: { ru: 'Что', en: 'What' }, width: '60%' },
      { label: { ru: 'Сейчас', en: 'Now' }, align: 'right' },
    ],
    rows: [
      line('Давление в контуре', 'Heating pressure', {
        ...live('boiler', 'pressure'),
        measure: text(' бар', ' bar'),
      }),
      line('Горячая вода', 'Hot water', {
        ...live('boiler', 'water_temperature'),
        measure: ' °C',
        state: 'warn',
      }),
      line('Подача', 'Supply', { ...live('boiler', 'supply'), measure: ' °C' }),
      line('Процессор хаба', 'Hub processor', {
        ...live('hub', 'cpu_temperature'),
        measure: ' °C',
        state: 'ok',
      }),
      line('Свободно на диске', 'Free space', {
        ...live('hub', 'gigabytes_free'),
        measure: text(' ГБ', ' GB'),
      }),
      line('Ванная: протечка', 'Bathroom: leak', {
        ...live('bath_leak', 'leak'),
        values: { on: { ru: 'Вода!', en: 'Water!' }, off: { ru: 'Сухо', en: 'Dry' } },
        stateOn: 'alarm',
        stateOff: 'ok',
      }),
    ],
  };
}

/** How everything is: two tables, one on each tab. */
export function houseDashboard() {
  // The keys must match the names in both drawings below. The equipment is the exception: it gets
  // its place by hand.
  const items = {
    rooms: rooms(),
    equipment: equipment(),
    island: { type: 'dimmer2', ident: 'kitchen_island' },
    floorLamp: { type: 'dimmer', ident: 'living_floor_lamp' },
    blinds: {
      type: 'curtains',
      ident: 'bedroom_curtains',
      options: 'single',
      title: text('Шторы в спальне', 'Bedroom curtains'),
    },
    bath: {
      type: 'switch',
      ident: 'bath_light',
      options: 'noheader status_icons=leak,smoke status_icons_pos=top-right background=brown',
    },
  };

  // The table stands in all three lines, 6 + 3 + 3, and so takes the full 12 rows and 16 of the 24
  // columns.
  const places = plan('6 rooms:16 island:4 floorLamp:4', '3 rooms:16 blinds:8', '3 rooms:16 bath:8');
  const phone = plan('1 rooms:2', '1 island floorLamp', '1 blinds bath');
  // The value of each header must be a word that a table lists in its active_headers, and
  // header_value picks the one to begin with. A drawing can't put two names in one place, so the
  // equipment borrows that of the rooms, in the wide grid and on the phone; placed() copies the
  // numbers into each item.
  return {
    title: text('Дом', 'House'),
    description: text('Все комнаты и оборудование в таблицах', 'All rooms and the equipment in tables'),
    options: 'icon=settings-zones autoselect=false max-width=1600px',
    // In edit mode the tables of both tabs would lie on each other.
    editable: false,
    header_items: [
      { ident: 'rooms', title: text('Комнаты', 'Rooms'), value: 'rooms' },
      { ident: 'equipment', title: text('Оборудование', 'Equipment'), value: 'equipment' },
    ],
    header_value: 'rooms',
    ...panel(24),
    items: placed({ ...places, equipment: places['rooms'] }, items),
    layouts: [arrangement(2, { maxViewportWidth: 899 }, { ...phone, equipment: phone['rooms'] })],
  };
}
