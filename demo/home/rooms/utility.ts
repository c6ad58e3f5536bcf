/*
 * Builds the boiler room, where the devices that serve the whole house stand: two meters, the
 * boiler, the hub and a house-wide thermostat. The meter for electricity and the hub open
 * dashboards that are built along with them. The boiler splits its screen in two through the
 * hidden `section` choice: the header items set it with `set_section`, and a control shows under
 * the headers listed in its `active_headers`. The values `heating` and `water` therefore have to
 * agree in the header items, the choice and the controls. With `heating` chosen, `supply` is
 * shown, while `hot_water` and `recirculation` wait for `water`.
 */
import { energyDashboard } from '../dashboards/energy';
import { houseDashboard } from '../dashboards/house';
import { device, model } from '../device';
import { text } from '../text';
import { choice, power, range, reading, tile, toggle } from '../traits/basics';
import { chart } from '../traits/charts';
import { co2, humidity, temperature, thermostat } from '../traits/climate';
import { linking } from '../traits/house';
import { counter } from '../traits/sensors';
import { room } from './room';

/**
 * Shared by both electricity counters and the `energy` chart. `history` doesn't read the meter's
 * total for `energy`: it works out what each step adds, so a day with a chance of 0.5 gives 19.2
 * where `winter` is 0 and 38.4 where it is 1. `energy_night` is not in `PER_DAY`, so a chart of it
 * would show a level around the status value instead of an amount per step. `night_starts` is
 * 23:00 of the current local day in milliseconds, even once that hour has passed.
 */
const kilowattHours = text('кВт·ч', 'kWh');
/**
 * Shared by the water counter and its chart. As with energy, `history` gives amounts and not the
 * state of the meter: 0.42 for a day with a chance of 0.5, and for an hour 0.0175, rounded to
 * 0.02. The hub's two charts differ: `connected` is worked out without any status, while
 * `bytes_free` starts from the status value, which is why the hub sets 103e9 by hand. Divided by
 * 1024 three times, that is about 96, the figure in `gigabytes_free`, so change both together.
 */
const cubicMetres = text('м³', 'm³');

/** Where the house is supplied: meters, boiler and the hub itself. */
export const utility = () =>
  room(18, text('Котельная', 'Boiler room'), [
    device(
      {
        ident: 'main_meter',
        name: text('Электричество', 'Electricity'),
        icon: 'counter',
        driver: 'modbus.meter',
      },
      tile({ hide_switch: true, dashboard: energyDashboard() }),
      // The sum of what all others take: see the home's clock.
      reading('power_load', 0, text('Тек. нагрузка', 'Load'), text('Вт', 'W')),
      reading('voltage', 231, text('Напряжение', 'Voltage'), text('В', 'V'), { round: 0, drift: 4 }),
      counter('energy', 18_342.6, text('Расход', 'Used'), kilowattHours, 1.8),
      counter('energy_night', 6.2, text('Ночной тариф', 'Night tariff'), kilowattHours, 0.2),
      { settle: () => ({ night_starts: new Date().setHours(23, 0, 0, 0) }) },
      chart('energy', text('Расход электроэнергии', 'Electricity used'), kilowattHours),
      chart('voltage', text('Напряжение', 'Voltage'), text('В', 'V')),
    ),
    device(
      { ident: 'water_meter', name: text('Вода', 'Water'), icon: 'faucet', driver: 'modbus.meter' },
      power(true, text('Вода в доме', 'Water supply')),
      counter('water_usage', 412.38, text('Расход', 'Used'), cubicMetres, 0.02),
      chart('water_usage', text('Расход воды', 'Water used'), cubicMetres),
    ),
    device(
      {
        ident: 'boiler',
        name: text('Бойлер', 'Boiler'),
        icon: 'heater',
        driver: 'modbus.boiler',
        path: 'boiler',
      },
      tile({
        header_model: model('section'),
        header_items: [
          { ident: 'heating', title: text('Отопление', 'Heating'), value: 'heating', command: 'set_section' },
          {
            ident: 'water',
            title: text('Горячая вода', 'Hot water'),
            value: 'water',
            command: 'set_section',
          },
        ],
        header_value: 'heating',
      }),
      power(true),
      choice('section', 'heating', '', [{ value: 'heating' }, { value: 'water' }], { hidden: true }),
      range('supply', 55, {
        title: text('Подача', 'Supply'),
        view: 'slider_buttons',
        min: 35,
        max: 75,
        step: 1,
        measure: '°C',
        active_headers: ['heating'],
      }),
      range('hot_water', 60, {
        title: text('Горячая вода', 'Hot water'),
        view: 'slider_buttons',
        min: 40,
        max: 70,
        step: 1,
        measure: '°C',
        active_headers: ['water'],
      }),
      toggle('recirculation', true, text('Рециркуляция', 'Recirculation'), { active_headers: ['water'] }),
      reading('temperature_1', 54.2, text('Отопление', 'Heating'), '°C', {
        round: 1,
        drift: 2,
        field: 'heat_temperature',
      }),
      reading('temperature_2', 68, text('Вода', 'Water'), '°C', {
        round: 0,
        drift: 2,
        field: 'water_temperature',
      }),
      reading('pressure', 1.6, text('Давление', 'Pressure'), text('бар', 'bar'), { round: 1 }),
    ),
    device(
      { ident: 'hub', name: text('Хаб', 'Hub'), icon: 'hub', driver: 'system.hub' },
      tile({ hide_switch: true, dashboard: houseDashboard() }),
      linking(),
      reading('cpu_temperature', 47, text('Процессор', 'Processor'), '°C', { round: 0, drift: 4 }),
      reading('gigabytes_free', 96, text('Свободно', 'Free space'), text('ГБ', 'GB')),
      {
        status: { bytes_free: 103e9 },
      },
      chart('bytes_free', text('Свободно', 'Free space'), ''),
      chart('connected', text('На связи', 'Online'), '%'),
      reading('balance', 640, text('Баланс', 'Balance'), '₽'),
    ),
    // Everything that a controller can look after, with a valve that fails, a missing sensor and reports that grow old.
    device(
      {
        ident: 'house_climate',
        name: text('Климат дома', 'House climate'),
        icon: 'multisensor',
        driver: 'virtual.thermostat',
      },
      thermostat(
        'comfort',
        {
          heating: {
            target: 22.5,
            kind: 'valve',
            equipment: [
              { ident: 'manifold_1', title: { ru: 'Гребёнка, 1 этаж', en: 'Manifold, first floor' } },
              {
                ident: 'manifold_2',
                title: { ru: 'Гребёнка, 2 этаж', en: 'Manifold, second floor' },
                shaky: true,
              },
            ],
          },
          floor: { target: 27, kind: 'valve', equipment: [] },
          cooling: {
            target: 25,
            on: false,
            equipment: [{ ident: 'chiller', title: { ru: 'Чиллер', en: 'Chiller' } }],
          },
          humidifier: {
            target: 50,
            equipment: [{ ident: 'steam', title: { ru: 'Парогенератор', en: 'Steam generator' } }],
          },
          dehumidifier: {
            target: 60,
            blocked: true,
            equipment: [{ ident: 'dryer', title: { ru: 'Осушитель', en: 'Dryer' } }],
          },
          ventilation: {
            target: 600,
            kind: 'damper',
            equipment: [
              { ident: 'supply', title: { ru: 'Приток', en: 'Supply' } },
              { ident: 'exhaust', title: { ru: 'Вытяжка', en: 'Exhaust' } },
            ],
          },
          supplyHeating: {
            target: 24,
            equipment: [{ ident: 'duct_heater', title: { ru: 'Калорифер', en: 'Duct heater' } }],
          },
        },
        5,
      ),
      temperature(22.1),
      humidity(47),
      co2(640),
    ),
  ]);
