/*
 * Builds the outdoor floor with id 3, made up of a garage and a terrace. As on the other floor,
 * each device combines a description with traits, and plain objects among them add status, tile
 * settings or readings that no trait here supplies. Some devices depend on each other or on other
 * modules through their idents, so these are more than labels. Both rooms are functions that
 * grounds calls, which makes the times in their status relative to the moment of building.
 */
import { device, model } from '../device';
import { text } from '../text';
import { choice, offline, power, range, reading, tile, toggle } from '../traits/basics';
import { camera, snapshots } from '../traits/camera';
import { humidity, temperature } from '../traits/climate';
import { curtain } from '../traits/house';
import { brightness, load } from '../traits/light';
import { room, type DemoFloor } from './room';

/**
 * The ident "garage_charger" is looked up in statistics.ts and puts the charger under Car
 * charging; its icon "socket" would not do that. The barrier refers to the gate camera by the
 * ident "gate_camera", so a new name has to be set in both places. Its two times use different
 * units: info_5_last_change is in milliseconds and lies 400 seconds back, while
 * power_5_last_change is in seconds and lies 420 back. The car was therefore seen 20 seconds
 * before its plate was read.
 */
const garage = () =>
  room(19, text('Гараж', 'Garage'), [
    device(
      { ident: 'garage_light', name: text('Свет', 'Light'), icon: 'light', driver: 'relay' },
      power(false),
      load(36),
    ),
    device(
      { ident: 'garage_charger', name: text('Зарядка', 'Charger'), icon: 'socket', driver: 'wifi.charger' },
      power(true),
      {
        status: { plugged: true },
        // On means: switched on, and a car on the cable.
        tile: { model2: model('plugged'), value2On: true },
        readings: [{ type: 'plugged', title: text('Кабель', 'Cable'), measure: 'boolean' }],
      },
      range('current', 16, {
        title: text('Ток', 'Current'),
        min: 6,
        max: 32,
        step: 1,
        measure: text('А', 'A'),
      }),
      load(3600),
      reading('charge', 63, text('Заряд', 'Charge'), '%'),
    ),
    device(
      { ident: 'garage_gate', name: text('Ворота', 'Gate'), icon: 'gate1', driver: 'relay', path: 'gates' },
      curtain(false),
      tile({ modelIcon: model('curtain'), modelIcons: { 1: 'gate1', 2: 'gate2' } }),
    ),
    device(
      {
        ident: 'gate_camera',
        name: text('Камера у ворот', 'Gate camera'),
        icon: 'camera',
        driver: 'onvif.camera',
        path: 'camera',
      },
      tile({ iconTitle: text('Камера', 'Camera') }),
      camera(() => 'gate', { position: 0, light: true }),
    ),
    device(
      {
        ident: 'garage_camera',
        name: text('Камера в гараже', 'Garage camera'),
        icon: 'camera',
        driver: 'onvif.camera',
        path: 'camera',
      },
      tile({ hide_icon: true }),
      camera(() => 'garage', { position: 3 }),
    ),
    device(
      {
        ident: 'garage_barrier',
        name: text('Шлагбаум', 'Barrier'),
        icon: 'gates',
        driver: 'virtual.skud',
        params: { external_camera_1: 'gate_camera' },
      },
      power(false, text('Открыть', 'Open')),
      snapshots('gate'),
      {
        // The plate that the first outer camera read, and when the loop saw a car.
        status: {
          info_5: 'А123ВС77',
          info_5_last_change: Date.now() - 400_000,
          power_5: true,
          power_5_last_change: Math.round(Date.now() / 1000) - 420,
          input_1: true,
          input_2: false,
        },
        readings: [
          { type: 'title', title: text('Номер', 'Plate'), measure: 'title', model: model('info_5') },
        ],
      },
    ),
    device(
      { ident: 'garage_air', name: text('Воздух', 'Air'), icon: 'temp_sensor', driver: 'zigbee.sensor' },
      tile({ hide_switch: true }),
      temperature(12.4),
      humidity(55),
    ),
  ]);

/**
 * The heater has three levels instead of a plain switch, so its tile says which values stand for
 * on and off. Its icon sends "full" to switch on and "off" to switch off, while "half" can be
 * reached only through the choice itself. These texts must stay equal to the values of the choice.
 * The lamp starts with a fault in its status, and the thermometer reports street_temperature and
 * street_humidity through readings of its own rather than the traits that the garage sensor uses.
 */
const terrace = () =>
  room(
    20,
    text('Терраса', 'Terrace'),
    [
      device(
        {
          ident: 'terrace_lamp',
          name: text('Фонарь', 'Lantern'),
          icon: 'facade_light',
          driver: 'zigbee.light',
        },
        power(false),
        brightness(100),
        offline(25),
        { status: { fault: text('Сбой', 'Fault') } },
      ),
      device(
        { ident: 'terrace_heater', name: text('Обогрев', 'Heater'), icon: 'heater1', driver: 'wifi.heater' },
        choice('heat', 'off', text('Мощность', 'Power level'), [
          { value: 'off', title: text('Выкл.', 'Off') },
          { value: 'half', title: '50 %' },
          { value: 'full', title: '100 %' },
        ]),
        {
          tile: {
            data: { command: 'set_heat', ident: ':ident', value: ':heat' },
            modelIconState: model('heating'),
            modelIconSwitch: model('heat'),
            valueIconOff: 'off',
            dataIconOn: { command: 'set_heat', ident: ':ident', value: 'full' },
            dataIconOff: { command: 'set_heat', ident: ':ident', value: 'off' },
          },
          // Derives the state behind the icon from the chosen level: "off" gives 0, "half" and
          // "full" both give 1. Anything that is not exactly "off" counts as heating, so renaming
          // that value would leave the icon on for good.
          settle: (status) => ({ heating: status['heat'] === 'off' ? 0 : 1 }),
        },
      ),
      device(
        { ident: 'terrace_awning', name: text('Маркиза', 'Awning'), icon: 'marquise', driver: 'knx.curtain' },
        curtain(false),
        toggle('wind_guard', true, text('Убирать при ветре', 'Close in the wind')),
      ),
      device(
        {
          ident: 'terrace_air',
          name: text('Термометр', 'Thermometer'),
          icon: 'temp_sensor',
          driver: 'zigbee.sensor',
        },
        tile({ hide_switch: true }),
        reading('street_temperature', 7.5, text('Темп. на улице', 'Outside temp.'), '°C', { round: 1 }),
        reading('street_humidity', 78, text('Влаж. на улице', 'Outside humidity'), '%'),
        offline(25),
      ),
      device(
        {
          ident: 'terrace_camera',
          name: text('Камера на террасе', 'Terrace camera'),
          icon: 'camera',
          driver: 'onvif.camera',
          path: 'camera',
        },
        tile({ hide_icon: true }),
        camera(() => 'terrace', { position: 4 }),
      ),
    ],
    { name_ru: 'Терраса', name_en: 'Terrace' },
  );

/**
 * Holds the name in both languages under the same keys that zones.ts accepts when a zone is
 * changed.
 */
export const grounds = (): DemoFloor => ({
  id: 3,
  label: text('Участок', 'Grounds'),
  params: { name_ru: 'Участок', name_en: 'Grounds' },
  rooms: [garage(), terrace()],
});
