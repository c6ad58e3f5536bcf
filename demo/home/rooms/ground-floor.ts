/*
 * Builds the floor with id 1 and its six rooms. The bathroom and the study are put together here,
 * while the other four come from modules of their own. A device is a short description followed by
 * traits, such as power, load or humidity, that give it its abilities and starting values. The
 * rooms are functions, so groundFloor runs them anew on each call, and times that count back from
 * now are taken at that moment.
 */
import { device } from '../device';
import { text } from '../text';
import { choice, power, reading } from '../traits/basics';
import { chart } from '../traits/charts';
import { co2, fanSpeed, floorTemperature, humidity, target, temperature } from '../traits/climate';
import { keys } from '../traits/house';
import { anyWhiteness, load } from '../traits/light';
import { projector } from '../traits/media';
import { battery, door, leak } from '../traits/sensors';
import { hall } from './hall';
import { kitchen } from './kitchen';
import { living } from './living';
import { room, type DemoFloor } from './room';
import { utility } from './utility';

const watts = text('Вт', 'W');

/**
 * Idents and icons matter beyond the screen, because statistics.ts sorts consumers by them. The
 * icons "floor_heater" and "fan" put the floor and the fan under Climate, whereas the washer
 * matches neither table of names and is sorted by its driver type, or else as an appliance. The
 * leak sensor starts with a leak already reported, and lastLeak is in seconds, 120 before the room
 * was built.
 */
const bathroom = () =>
  room(14, text('Ванная', 'Bathroom'), [
    device(
      { ident: 'bath_light', name: text('Свет', 'Light'), icon: 'light', driver: 'relay' },
      power(false),
      load(18),
    ),
    device(
      { ident: 'bath_floor', name: text('Пол', 'Floor'), icon: 'floor_heater', driver: 'zigbee.climate' },
      power(true),
      target(28, 5, 35),
      temperature(24.2),
      humidity(61),
      floorTemperature(27.5),
    ),
    device(
      { ident: 'bath_fan', name: text('Вытяжка', 'Fan'), icon: 'fan', driver: 'relay' },
      power(true),
      fanSpeed(2, 3),
      load(16),
    ),
    device(
      {
        ident: 'bath_washer',
        name: text('Стирка', 'Washing'),
        icon: 'washing_machine',
        driver: 'wifi.washer',
      },
      power(false),
      choice(
        'program',
        'mix',
        text('Программа', 'Programme'),
        [
          { value: 'mix', title: text('Смешанные ткани', 'Mixed') },
          { value: 'cotton', title: text('Хлопок', 'Cotton') },
          { value: 'wool', title: text('Шерсть', 'Wool') },
          { value: 'quick', title: text('Быстрая', 'Quick') },
        ],
        { view: 'select' },
      ),
      load(1900),
    ),
    device(
      {
        ident: 'bath_leak',
        name: text('Датчик протечки', 'Leak sensor'),
        icon: 'leak',
        driver: 'zigbee.sensor',
      },
      leak(),
      { status: { leak: true, lastLeak: Math.round(Date.now() / 1000) - 120 } },
      battery(58),
    ),
  ]);

/**
 * The laptop in system.ts has this room's number, 21, as its zone_id. The desk switch is one
 * device with two keys, the first on and the second off. The socket's chart uses the name
 * "power_load", which is also the status that the load request in statistics.ts reads. In the
 * breezer, a view set to undefined differs from a missing one: a merge by spread copies it over an
 * earlier value.
 */
const study = () =>
  room(
    21,
    text('Кабинет', 'Study'),
    [
      device(
        { ident: 'study_switch', name: text('Стол', 'Desk'), icon: 'table_lamp', driver: 'zigbee.relay' },
        keys(
          { title: text('Стол', 'Desk'), icon: 'table_lamp', on: true },
          { title: text('Свет', 'Light'), icon: 'light', on: false },
        ),
      ),
      device(
        { ident: 'study_socket', name: text('Розетка', 'Socket'), icon: 'socket', driver: 'zigbee.socket' },
        power(true),
        load(96),
        reading('voltage', 231, text('Напряжение', 'Voltage'), text('В', 'V'), { round: 0, drift: 4 }),
        chart('power_load', text('Нагрузка', 'Load'), watts),
      ),
      device(
        { ident: 'study_breezer', name: text('Бризер', 'Breezer'), icon: 'fan', driver: 'wifi.breezer' },
        power(false),
        fanSpeed(1, 6),
        temperature(22),
        humidity(41),
        co2(890),
        floorTemperature(23.5),
        { info: { view: undefined } },
      ),
      device(
        { ident: 'study_window', name: text('Окно', 'Window'), icon: 'door_sensor', driver: 'zigbee.sensor' },
        door(),
        { status: { magnet: true } },
        battery(12),
      ),
      device(
        { ident: 'study_lamp', name: text('Лампа', 'Lamp'), icon: 'light', driver: 'zigbee.light' },
        power(true),
        anyWhiteness(4000),
        load(9),
      ),
      device(
        {
          ident: 'study_projector',
          name: text('Проектор', 'Projector'),
          icon: 'projector',
          driver: 'media.box',
        },
        power(true),
        projector(),
        load(180),
      ),
    ],
    { name_ru: 'Кабинет', name_en: 'Study' },
  );

/**
 * The rooms are listed in this order. Requests in zones.ts find floors and rooms by number in one
 * list, so the id of a floor must not be that of another floor or a room.
 */
export const groundFloor = (): DemoFloor => ({
  id: 1,
  label: text('1 этаж', 'First floor'),
  params: {},
  rooms: [living(), kitchen(), hall(), bathroom(), study(), utility()],
});
