/*
 * Builds the energy page: a strip of meter readings on top, a table of consumers on the left, and
 * controls for charger, socket, boiler and water on the right. The table grows out of CONSUMERS,
 * one row for each entry, with the load read through live() and the switch made by switchCell().
 * energyDashboard() puts both cards among its items under the names that its two drawings use, and
 * placed() joins names and places.
 */
import { text } from '../text';
import { arrangement, live, panel, placed, plan, switchCell, type Item } from './plan';

/**
 * The rooms go into the rows as whole objects, so both languages reach the dashboard. They are
 * shared between entries and must not be changed in place.
 */
const GARAGE = { ru: 'Гараж', en: 'Garage' };
const BATHROOM = { ru: 'Ванная', en: 'Bathroom' };
const LIVING = { ru: 'Гостиная', en: 'Living room' };
const KITCHEN = { ru: 'Кухня', en: 'Kitchen' };

/** What draws power, and where it can be switched. */
const CONSUMERS: [room: { ru: string; en: string }, name: { ru: string; en: string }, ident: string][] = [
  [GARAGE, { ru: 'Зарядка', en: 'Charger' }, 'garage_charger'],
  [BATHROOM, { ru: 'Стирка', en: 'Washing' }, 'bath_washer'],
  [BATHROOM, { ru: 'Вентилятор', en: 'Fan' }, 'bath_fan'],
  [LIVING, { ru: 'Кондиционер', en: 'Air conditioner' }, 'living_ac'],
  [LIVING, { ru: 'Тёплый пол', en: 'Floor heating' }, 'living_floor'],
  [LIVING, { ru: 'Телевизор', en: 'Television' }, 'apple_tv_living'],
  [KITCHEN, { ru: 'Чайник', en: 'Kettle' }, 'kitchen_kettle'],
  [KITCHEN, { ru: 'Вытяжка', en: 'Hood' }, 'kitchen_hood'],
  [{ ru: 'Кабинет', en: 'Study' }, { ru: 'Розетка', en: 'Socket' }, 'study_socket'],
];

/**
 * Worked out once, when the module loads, and shared by the load cell of the meters and the rows
 * of consumers; the text() calls inside the functions run at each build.
 */
const watts = text(' Вт', ' W');

function meters(): Item {
  // Four cells on four column tracks, the first half as wide again as the others (3fr to 2fr). It
  // needs the room: its value is put together from the live load, a slash and the constant 11000,
  // both in watts. That is why live() is a part of the value there, while the other cells spread
  // it.
  return {
    type: 'status_grid',
    title: { ru: 'Электричество', en: 'Electricity' },
    subtitle: { ru: 'с начала суток', en: 'since midnight' },
    ident: 'main_meter',
    summaryColumns: '3fr 2fr 2fr 2fr',
    compactBelowHeight: 600,
    cells: [
      {
        label: { ru: 'Нагрузка', en: 'Load' },
        value: { i18n_parts: [live('main_meter', 'power_load'), ' / ', 11_000] },
        measure: watts,
        activity: true,
      },
      {
        label: { ru: 'Ночной тариф', en: 'Night tariff' },
        ...live('main_meter', 'energy_night'),
        measure: text(' кВт·ч', ' kWh'),
        state: 'ok',
      },
      {
        label: { ru: 'До ночного тарифа', en: 'Until the night tariff' },
        ...live('main_meter', 'night_starts'),
        countdown: true,
        countdownElapsed: { ru: 'сейчас', en: 'now' },
      },
      {
        label: { ru: 'Напряжение', en: 'Voltage' },
        ...live('main_meter', 'voltage'),
        measure: text(' В', ' V'),
      },
    ],
  };
}

function consumers(): Item {
  // Each row has three cells to match the three columns, so a new column needs a cell here too. A
  // device added to CONSUMERS is read for power_load and for power, and the last cell also sends
  // it a command. The first cell joins room and name, as in "Garage / Charger".
  return {
    type: 'status_grid',
    title: text('Кто сколько берёт', 'Who takes how much'),
    ident: 'main_meter',
    columns: [
      { label: { ru: 'Прибор', en: 'Device' }, width: '56%' },
      { label: { ru: 'Нагрузка', en: 'Load' }, align: 'right' },
      { label: { ru: 'Питание', en: 'Power' }, align: 'right' },
    ],
    rows: CONSUMERS.map(([room, name, ident]) => ({
      cells: [
        { value: { i18n_parts: [room, ' / ', name] } },
        { ...live(ident, 'power_load'), measure: watts },
        switchCell(ident),
      ],
    })),
  };
}

export function energyDashboard() {
  return {
    title: text('Энергия', 'Energy'),
    description: text('Счётчики, приборы и вода', 'Meters, devices and water'),
    options: 'footer icon=socket autoselect=false',
    ...panel(24),
    items: placed(
      plan(
        '2 meters:24',
        '2 equipment:14 charger:5 socket:5',
        '2 equipment:14 current:10',
        '2 equipment:14 heating:10',
        '2 equipment:14 hotWater:10',
        '2 equipment:14 water:10',
      ),
      {
        meters: meters(),
        equipment: consumers(),
        charger: { type: 'switch', ident: 'garage_charger', options: 'noheader background=green' },
        socket: { type: 'switch', ident: 'study_socket', options: 'noheader background=blue' },
        current: { type: 'dimmer3', ident: 'garage_charger', title: text('Ток зарядки', 'Charging current') },
        hotWater: {
          type: 'climate_control',
          ident: 'boiler',
          title: text('Горячая вода', 'Hot water'),
          options: 'capabilities=hot_water',
        },
        heating: {
          type: 'climate_control',
          ident: 'boiler',
          title: text('Отопление', 'Heating'),
          options: 'capabilities=supply',
        },
        water: { type: 'switch2', ident: 'water_meter', title: text('Вода в доме', 'Water supply') },
      },
    ),
    layouts: [
      arrangement(
        2,
        { maxViewportWidth: 899 },
        plan(
          '1 meters:2',
          '1 charger socket',
          '1 equipment:2',
          '1 current:2',
          '1 heating:2',
          '1 hotWater:2',
          '1 water:2',
        ),
      ),
    ],
  };
}
