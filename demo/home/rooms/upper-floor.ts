/*
 * Builds the second floor: `upperFloor` calls one function for each room, and these list their
 * devices through `room` and `device`. Two bedroom devices have functions of their own, `sleep`
 * and `breather`, because their tiles send commands that are written out here. Those commands find
 * their targets by `ident`, even across rooms: `sleep` puts out `nursery_light` and moves
 * `bedroom_curtains`, so renaming either device means changing `sleep` as well. Switching `sleep`
 * off moves the curtains again but sends nothing to the nursery, so a light that it put out stays
 * out.
 */
import { device, model } from '../device';
import { text } from '../text';
import { choice, power, reading, tile, toggle } from '../traits/basics';
import { camera } from '../traits/camera';
import { chart } from '../traits/charts';
import { co2, dust, floorTemperature, humidity, target, temperature, thermostat } from '../traits/climate';
import { curtain } from '../traits/house';
import { brightness, colour, load } from '../traits/light';
import { station, volume } from '../traits/media';
import { battery, noise } from '../traits/sensors';
import { room, type DemoFloor } from './room';

/** One tile that sets the whole floor to sleep: a command to each of several devices. */
const sleep = () =>
  device(
    { ident: 'upper_sleep', name: text('Сон', 'Sleep'), icon: 'night', driver: 'virtual.modes' },
    power(false),
    {
      tile: {
        datasOn: [
          { data: { command: 'power', ident: ':ident', value: true }, path: 'device' },
          { data: { command: 'power', ident: 'nursery_light', value: false }, path: 'device' },
          { data: { command: 'move', ident: 'bedroom_curtains', value: 1 }, path: 'device' },
        ],
        datasOff: [
          { data: { command: 'power', ident: ':ident', value: false }, path: 'device' },
          { data: { command: 'move', ident: 'bedroom_curtains', value: 2 }, path: 'device' },
        ],
      },
    },
    choice('wake', 7, text('Разбудить в', 'Wake up at'), [
      { value: 6, title: '6:00' },
      { value: 7, title: '7:00' },
      { value: 8, title: '8:00' },
    ]),
  );

/**
 * One list for both the `speed` choice and the buttons on the tile, so the two can't offer
 * different speeds. The values are what `set_speed` sends in place of `:value`: the button for
 * High gives `{ command: 'set_speed', ident: 'bedroom_breather', value: 2 }`. The choice starts at
 * 0, so an entry with that value has to remain. Both uses receive the same array, which must not
 * be changed in place.
 */
const SPEEDS = [
  { value: 0, title: text('Выкл.', 'Off') },
  { value: 1, title: text('Тихо', 'Low') },
  { value: 2, title: text('Сильно', 'High') },
];

/** Its tile has more to choose from than on and off. */
const breather = () =>
  device(
    { ident: 'bedroom_breather', name: text('Бризер', 'Air supply'), icon: 'fan', driver: 'wifi.breather' },
    choice('speed', 0, text('Скорость', 'Speed'), SPEEDS),
    tile({
      model: model('speed'),
      buttons: SPEEDS,
      data: { command: 'set_speed', ident: ':ident', value: ':value' },
    }),
    reading('filter', 0, text('Износ фильтра', 'Filter used'), '%'),
  );

/**
 * Several devices here lean on each other's `ident`. The headboard names `bedroom_sconce` as its
 * parent, and the thermostat lists `bedroom_humidifier` as equipment, so each name has to match a
 * device in this list; `radiator_3` appears only as equipment and has no tile of its own. The
 * headboard also gives its switch a title, since it shares a screen with the switch of the sconce.
 * The id 16 leaves 4 when divided by six, which decides the colour.
 */
const bedroom = () =>
  room(16, text('Спальня', 'Bedroom'), [
    device(
      { ident: 'bedroom_sconce', name: text('Бра', 'Sconce'), icon: 'sconce', driver: 'dali.light' },
      power(false),
      brightness(35),
      load(8),
    ),
    device(
      {
        ident: 'bedroom_headboard',
        name: text('Изголовье', 'Headboard'),
        icon: 'rgb_strip',
        driver: 'dali.light',
      },
      // Shown on the screen of the sconce; both have a switch and a dimmer of their own.
      tile({ group_parent_device: 'bedroom_sconce', hide_icon: true }),
      power(true, text('Изголовье', 'Headboard')),
      brightness(20),
      load(6),
    ),
    device(
      {
        ident: 'bedroom_night_light',
        name: text('Ночник', 'Night light'),
        icon: 'night',
        driver: 'zigbee.light',
      },
      power(false, undefined, { leftMenu: true }),
      brightness(15),
    ),
    device(
      {
        ident: 'bedroom_curtains',
        name: text('Шторы', 'Curtains'),
        icon: 'view_column',
        driver: 'knx.curtain',
      },
      curtain(true),
    ),
    device(
      {
        ident: 'bedroom_humidifier',
        name: text('Увлажнитель', 'Humidifier'),
        icon: 'humidifier',
        driver: 'zigbee.climate',
      },
      tile({ iconTitle: text('Увлажн.', 'Humid.') }),
      power(true),
      load(24),
    ),
    device(
      {
        ident: 'virtual_thermostat_ex_bedroom',
        name: text('Климат', 'Climate'),
        icon: 'multisensor',
        driver: 'virtual.thermostat',
      },
      thermostat('eco', {
        heating: {
          target: 20.5,
          kind: 'valve',
          equipment: [{ ident: 'radiator_3', title: { ru: 'Радиатор', en: 'Radiator' } }],
        },
        humidifier: {
          target: 48,
          equipment: [{ ident: 'bedroom_humidifier', title: { ru: 'Увлажнитель', en: 'Humidifier' } }],
        },
      }),
      temperature(20.6),
      humidity(46),
      co2(540),
      floorTemperature(24),
      noise(31),
      chart('temperature', text('Температура', 'Temperature'), '°C'),
    ),
    sleep(),
    device(
      {
        ident: 'bedroom_station',
        name: text('Станция в спальне', 'Bedroom station'),
        icon: 'speaker',
        driver: 'media.station',
        path: 'media',
      },
      power(true),
      station(false),
      volume(15),
    ),
    breather(),
  ]);

/**
 * `nursery_light` is named by the `sleep` tile of the bedroom, which sends it a power command; the
 * night light is not, and so keeps burning when the floor is set to sleep. The floor heating may
 * be set from 5 to 32, a lower top than the 35 of the living room. The camera takes a function for
 * its picture, here one that returns the same name at each call.
 */
const nursery = () =>
  room(17, text('Детская', 'Nursery'), [
    device(
      { ident: 'nursery_light', name: text('Свет', 'Light'), icon: 'light', driver: 'dali.light' },
      power(false),
      brightness(90),
      load(30),
    ),
    device(
      {
        ident: 'nursery_night_light',
        name: text('Ночник', 'Night light'),
        icon: 'rgb_lamp',
        driver: 'zigbee.light',
      },
      power(true),
      brightness(25),
      colour(255, 190, 120),
    ),
    device(
      {
        ident: 'nursery_curtains',
        name: text('Шторы', 'Curtains'),
        icon: 'view_column',
        driver: 'knx.curtain',
      },
      curtain(false),
    ),
    device(
      { ident: 'nursery_floor', name: text('Пол', 'Floor'), icon: 'floor_heater', driver: 'relay' },
      power(true),
      target(25, 5, 32),
    ),
    device(
      {
        ident: 'nursery_camera',
        name: text('Видеоняня', 'Baby monitor'),
        icon: 'camera',
        driver: 'onvif.camera',
        path: 'camera',
      },
      tile({ hide_icon: true }),
      camera(() => 'nursery', { view: 'camera-hls', position: 2 }),
      volume(40),
    ),
    device(
      { ident: 'nursery_air', name: text('Воздух', 'Air'), icon: 'multisensor', driver: 'zigbee.sensor' },
      tile({ hide_switch: true }),
      temperature(21.8),
      humidity(45),
      co2(598),
      dust(5),
      noise(38),
      chart('co2', 'CO₂', 'ppm'),
      chart('temperature', text('Температура', 'Temperature'), '°C'),
    ),
  ]);

/**
 * Both lights hang on a `relay` driver and so have a switch but no `brightness`. The id 22 leaves
 * 4 when divided by six, just as the bedroom's 16 does, so the two rooms share a colour.
 */
const wardrobe = () =>
  room(22, text('Гардеробная', 'Dressing room'), [
    device(
      { ident: 'wardrobe_light', name: text('Свет', 'Light'), icon: 'light', driver: 'relay' },
      power(false),
      load(14),
    ),
    device(
      { ident: 'wardrobe_shelves', name: text('Полки', 'Shelves'), icon: 'rgb_strip', driver: 'relay' },
      power(false),
      toggle('by_door', true, text('Включать с дверью', 'On with the door'), {
        subtitle: text('Гаснет, когда дверь закрыта', 'Goes out when the door is closed'),
      }),
      load(9),
    ),
    device(
      { ident: 'wardrobe_air', name: text('Воздух', 'Air'), icon: 'temp_sensor', driver: 'zigbee.sensor' },
      tile({ hide_switch: true }),
      temperature(21.3),
      humidity(40),
      battery(88),
    ),
  ]);

/**
 * Each call builds the three rooms again, so two calls share no room object or device list. The
 * array keeps the order bedroom, nursery, dressing room.
 */
export const upperFloor = (): DemoFloor => ({
  id: 2,
  label: text('2 этаж', 'Second floor'),
  params: {},
  rooms: [bedroom(), nursery(), wardrobe()],
});
