/*
 * Builds the demo living room, the one with the widest mix of traits: lamps, curtains, climate and
 * media, with a speaker that is offline and a record player that refuses commands. `living` passes
 * `room` the devices, and each takes one of three shared `tile` values that puts it in a group of
 * the screen. Devices refer to one another by `ident` only: the thermostat lists `living_ac` and
 * `living_floor` as equipment, and both are devices further down the same list. Renaming either
 * means changing it in both places.
 */
import { device, model } from '../device';
import { text } from '../text';
import { choice, offline, power, reading, refusing, stepper, tile, toggle } from '../traits/basics';
import { chart } from '../traits/charts';
import {
  co2,
  dust,
  fanSpeed,
  floorTemperature,
  humidity,
  target,
  temperature,
  thermostat,
} from '../traits/climate';
import { curtain, onFor } from '../traits/house';
import { brightness, colour, load, whiteness } from '../traits/light';
import { player, volume } from '../traits/media';
import { GROUPS, room } from './room';

/**
 * The curtains take this group too, next to the three lamps, so they appear under light. The value
 * is made once and passed to four devices, so whoever receives it must not change it in place.
 */
const light = tile({ device_group_id: GROUPS.light });
/**
 * The humidifier passes a second `tile` after this one, for its short icon title. It needs both,
 * the group from here and the title from there, so the two have to add up rather than replace each
 * other.
 */
const climate = tile({ device_group_id: GROUPS.climate });
/**
 * Used by the television, the speaker and the record player; the id behind it is 3, from `GROUPS`.
 */
const media = tile({ device_group_id: GROUPS.media });
/**
 * Needs no translation, unlike the watts below.
 */
const celsius = '°C';
/**
 * Unit of the chandelier's `power_load` chart. `history` lets that field stray by 30 around the
 * device's status: with a status of 52 and a chance of 0.5, the hourly values run from 22 at 4:00
 * to 82 at 16:00, and a result below zero is raised to 0.
 */
const watts = text('Вт', 'W');

/**
 * Order matters in the speaker: `{ status: { volume: null } }` follows `volume(30)` in order to
 * blank the value which that trait brings, so keep it behind. Starting values have to lie within
 * their own limits: the air conditioner's 24 is between 16 and 30, the floor's 26 between 5 and
 * 35, and the humidifier's 45 is 30 plus three steps of 5. The id 15 leaves 3 when divided by six,
 * which decides the colour.
 */
export const living = () =>
  room(15, text('Гостиная', 'Living room'), [
    device(
      {
        ident: 'living_chandelier',
        name: text('Люстра', 'Chandelier'),
        icon: 'chandelier',
        driver: 'dali.light',
      },
      light,
      power(true),
      brightness(80),
      whiteness(3200),
      load(52),
      chart('power_load', text('Нагрузка', 'Load'), watts),
    ),
    device(
      {
        ident: 'living_floor_lamp',
        name: text('Торшер', 'Floor lamp'),
        icon: 'table_lamp',
        driver: 'zigbee.light',
      },
      light,
      power(true),
      brightness(45),
      load(20),
    ),
    device(
      {
        ident: 'living_strip',
        name: text('Подсветка', 'Backlight'),
        icon: 'rgb_strip',
        driver: 'zigbee.light',
      },
      light,
      power(false, undefined, { info_model: model('power_note') }),
      onFor(165),
      brightness(60),
      colour(124, 182, 204),
      choice('effect', 'none', text('Эффект', 'Effect'), [
        { value: 'none', title: text('Нет', 'None') },
        { value: 'dawn', title: text('Рассвет', 'Dawn') },
        { value: 'candle', title: text('Свеча', 'Candle') },
        { value: 'wave', title: text('Волна', 'Wave') },
      ]),
      load(24),
      reading('energy', 912, text('Энергия', 'Energy'), text('Вт·ч', 'Wh')),
      reading('voltage', 24.1, text('Напряжение', 'Voltage'), text('В', 'V'), {
        round: 1,
        drift: 0.2,
        field: 'driver_voltage',
      }),
      reading('signal', 84, text('Сигнал', 'Signal'), '%', { round: 0, drift: 6 }),
      reading('driver_temperature', 31.6, text('Драйвер', 'Driver'), celsius, { round: 1, drift: 0.6 }),
      {
        tile: { modelUpdated: model('updated') },
        readings: [{ type: 'updated', title: text('Обновлено', 'Updated'), measure: 'datetime' }],
        // Gives the start of the current minute in seconds: at 90,500 ms the division yields 1.5,
        // the floor 1, and the result is 60. Calls within the same minute therefore return the
        // same value. The key `updated` has to match both `model('updated')` and the type of the
        // reading above.
        settle: () => ({ updated: Math.floor(Date.now() / 60_000) * 60 }),
      },
      chart('energy', text('Энергия', 'Energy'), text('Вт·ч', 'Wh')),
    ),
    device(
      {
        ident: 'living_curtains',
        name: text('Шторы', 'Curtains'),
        icon: 'view_column',
        driver: 'knx.curtain',
      },
      light,
      curtain(true),
    ),
    device(
      {
        ident: 'living_climate',
        name: text('Климат', 'Climate'),
        icon: 'multisensor',
        driver: 'virtual.thermostat',
      },
      climate,
      thermostat('comfort', {
        heating: {
          target: 22.5,
          kind: 'valve',
          equipment: [
            { ident: 'radiator_1', title: { ru: 'Радиатор у окна', en: 'Window radiator' } },
            { ident: 'radiator_2', title: { ru: 'Радиатор у дивана', en: 'Sofa radiator' } },
          ],
        },
        floor: {
          target: 26,
          kind: 'valve',
          equipment: [{ ident: 'living_floor', title: { ru: 'Контур пола', en: 'Floor loop' } }],
        },
        cooling: {
          target: 25,
          blocked: true,
          equipment: [{ ident: 'living_ac', title: { ru: 'Кондиционер', en: 'Air conditioner' } }],
        },
        ventilation: {
          target: 700,
          kind: 'damper',
          equipment: [{ ident: 'damper_1', title: { ru: 'Заслонка', en: 'Damper' } }],
        },
      }),
      temperature(22.4),
      humidity(43),
      co2(612),
      dust(6),
      floorTemperature(26.1),
      chart('temperature', text('Температура', 'Temperature'), celsius),
      chart('co2', 'CO₂', 'ppm'),
    ),
    device(
      {
        ident: 'living_ac',
        name: text('Кондиционер', 'Air conditioner'),
        icon: 'ac_unit',
        driver: 'modbus.ac',
      },
      climate,
      power(true),
      target(24, 16, 30, 1),
      choice(
        'mode',
        'cool',
        text('Режим', 'Mode'),
        [
          { value: 'cool', title: text('Холод', 'Cool'), icon: 'cooling' },
          { value: 'heat', title: text('Тепло', 'Heat'), icon: 'heating' },
          { value: 'fan', title: text('Обдув', 'Fan'), icon: 'fan' },
          { value: 'dry', title: text('Сушка', 'Dry'), icon: 'humidity_sensor' },
        ],
        { column: false },
      ),
      fanSpeed(2, 4),
      toggle('swing', true, text('Жалюзи', 'Louvres'), { modelHidden: model('power'), hiddenOn: true }),
      reading('temperature', 22.4, text('Температура', 'Temperature'), celsius, {
        round: 1,
        drift: 0.3,
        field: 'intake',
      }),
      load(610),
    ),
    device(
      {
        ident: 'living_floor',
        name: text('Тёплый пол', 'Floor heating'),
        icon: 'floor_heater',
        driver: 'relay',
      },
      climate,
      power(true),
      target(26, 5, 35),
      reading('temperature', 26.1, text('Темп. пола', 'Floor temp.'), celsius, {
        round: 1,
        drift: 0.3,
        field: 'surface',
      }),
      load(340),
    ),
    device(
      {
        ident: 'living_humidifier',
        name: text('Увлажнитель', 'Humidifier'),
        icon: 'humidifier',
        driver: 'zigbee.climate',
      },
      climate,
      tile({ iconTitle: text('Увлажн.', 'Humid.') }),
      power(false),
      stepper('target_humidity_4', 45, {
        title: text('Целевая влажность', 'Target humidity'),
        min: 30,
        max: 70,
        valueStep2: 5,
        measure: '%',
        off: text('Выкл.', 'Off'),
      }),
      humidity(43),
      load(38),
    ),
    device(
      {
        ident: 'apple_tv_living',
        name: text('Телевизор', 'Television'),
        icon: 'tv',
        driver: 'media.box',
        path: 'media',
      },
      media,
      player(true),
      load(96),
    ),
    device(
      {
        ident: 'living_speaker',
        name: text('Колонка', 'Speaker'),
        icon: 'speaker',
        driver: 'media.speaker',
        path: 'media',
      },
      media,
      power(false),
      volume(30),
      { status: { volume: null } },
      offline(140),
    ),
    device(
      {
        ident: 'living_player',
        name: text('Проигрыватель', 'Record player'),
        icon: 'music_note',
        driver: 'relay',
      },
      media,
      power(false),
      load(14),
      refusing(
        text(
          'Проигрыватель не отвечает: крышка открыта',
          'The record player does not answer: its lid is open',
        ),
      ),
    ),
  ]);
