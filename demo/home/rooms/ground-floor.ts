import { device, model } from '../device';
import { eveningDashboard, familyDashboard } from '../dashboards';
import { floorPlan } from '../pictures';
import { text } from '../text';
import { choice, offline, power, range, reading, refusing, stepper, tile, toggle } from '../traits/basics';
import { camera } from '../traits/camera';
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
import { boiling, curtain, keys, onFor, press } from '../traits/house';
import { brightness, colour, load, whiteness } from '../traits/light';
import { player, station, volume } from '../traits/media';
import { battery, door, leak, motion, smoke } from '../traits/sensors';
import { GROUPS, room, type DemoFloor } from './room';
import { utility } from './utility';

const light = tile({ device_group_id: GROUPS.light });
const climate = tile({ device_group_id: GROUPS.climate });
const media = tile({ device_group_id: GROUPS.media });
const celsius = '°C';
const watts = text('Вт', 'W');

const living = () =>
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

const kitchen = () =>
  room(13, text('Кухня', 'Kitchen'), [
    device(
      { ident: 'kitchen_island', name: text('Остров', 'Island'), icon: 'spotlight', driver: 'dali.light' },
      power(true),
      brightness(70),
      load(45),
    ),
    device(
      { ident: 'kitchen_worktop', name: text('Фартук', 'Worktop'), icon: 'rgb_strip', driver: 'dali.light' },
      power(true),
      brightness(100),
      whiteness(4000, 'ct'),
      load(18),
    ),
    device(
      { ident: 'kitchen_hood', name: text('Вытяжка', 'Hood'), icon: 'exhaust_hood', driver: 'relay' },
      power(false),
      fanSpeed(0, 3),
      load(120),
    ),
    device(
      { ident: 'kitchen_kettle', name: text('Чайник', 'Kettle'), icon: 'kettle', driver: 'wifi.kettle' },
      power(false),
      range('water_target', 100, {
        title: text('Нагреть до', 'Heat to'),
        min: 40,
        max: 100,
        step: 5,
        measure: celsius,
        availableModel: model('has_water'),
      }),
      press(
        {
          boil: text('Кипяток', 'Boil'),
          tea: text('Зелёный чай', 'Green tea'),
          baby: text('Детская смесь', 'Baby food'),
        },
        {
          boil: { water_target: 100, power: true },
          tea: { water_target: 80, power: true },
          baby: { water_target: 40, power: true },
        },
      ),
      reading('has_water', true, text('Вода есть', 'Has water'), 'boolean'),
      reading('temperature', 38, text('Вода', 'Water'), celsius, {
        round: 0,
        drift: 2,
        field: 'water_temperature',
      }),
      boiling(),
      load(2200),
    ),
    device(
      { ident: 'kitchen_fridge', name: text('Холодильник', 'Fridge'), icon: 'fridge', driver: 'wifi.fridge' },
      tile({ iconTitle: text('Холод.', 'Fridge') }),
      // Nobody switches a fridge off by mistake.
      { status: { unlocked: false } },
      power(true, undefined, { readOnlyBase: true, availableModel: model('unlocked') }),
      reading('temperature', 4.2, text('Внутри', 'Inside'), celsius, {
        round: 1,
        drift: 0.6,
        field: 'inside',
      }),
      range('chamber', 4, {
        title: text('Холодильная камера', 'Fridge compartment'),
        view: 'slider_buttons',
        min: 2,
        max: 8,
        step: 1,
        measure: celsius,
      }),
      range('freezer', -18, {
        title: text('Морозильная камера', 'Freezer'),
        view: 'slider_buttons',
        min: -24,
        max: -14,
        step: 1,
        measure: celsius,
      }),
      load(88),
    ),
    device(
      { ident: 'kitchen_air', name: text('Воздух', 'Air'), icon: 'multisensor', driver: 'zigbee.sensor' },
      tile({ hide_switch: true }),
      temperature(23.1),
      humidity(48),
      co2(705),
      dust(11),
      chart('temperature', text('Температура', 'Temperature'), celsius),
      chart('humidity', text('Влажность', 'Humidity'), '%'),
      { info: { type: 'air' } },
    ),
    device(
      {
        ident: 'kitchen_station',
        name: text('Станция', 'Station'),
        icon: 'speaker',
        driver: 'media.station',
        path: 'media',
      },
      power(true),
      station(),
      volume(35),
    ),
    device(
      {
        ident: 'kitchen_smoke',
        name: text('Датчик дыма', 'Smoke detector'),
        icon: 'smoke',
        driver: 'zigbee.sensor',
      },
      smoke(),
      battery(91),
    ),
  ]);

const hall = () =>
  room(12, text('Прихожая', 'Hallway'), [
    device(
      { ident: 'hall_light', name: text('Свет', 'Light'), icon: 'light', driver: 'relay' },
      power(true),
      load(12),
    ),
    device(
      {
        ident: 'hall_lock',
        name: text('Замок', 'Lock'),
        icon: 'doorlock',
        driver: 'zigbee.lock',
        path: 'lock',
      },
      tile({ side_menu: true }),
      // On means open, as the lock of a dashboard shows it.
      power(false, text('Входная дверь', 'Front door'), {
        buttons: [
          { value: false, title: text('Закрыт', 'Locked') },
          { value: true, title: text('Открыт', 'Unlocked') },
        ],
      }),
      battery(76),
    ),
    device(
      {
        ident: 'hall_camera',
        name: text('Камера у входа', 'Entrance camera'),
        icon: 'camera',
        driver: 'onvif.camera',
        path: 'camera',
      },
      tile({ iconTitle: text('Камера', 'Camera') }),
      camera('door', { position: 1, turns: true, light: true, lock: true }),
    ),
    device(
      { ident: 'hall_intercom', name: text('Домофон', 'Intercom'), icon: 'intercom', driver: 'sip.intercom' },
      tile({ buttons: [{ value: 1, title: text('Открыть', 'Open') }] }),
      // The door falls shut by itself; "call" is true while somebody rings.
      { status: { call: false }, drift: (status) => (status['power'] ? { power: false } : {}) },
      power(false, text('Дверь подъезда', 'Street door')),
      press(
        { accept: text('Ответить', 'Answer'), reject: text('Отклонить', 'Decline') },
        { accept: { call: false }, reject: { call: false } },
      ),
    ),
    device(
      {
        ident: 'hall_security',
        name: text('Охрана', 'Security'),
        icon: 'security',
        driver: 'virtual.security',
      },
      tile({ switch_type: 1 }),
      power(false, text('Охрана', 'Security'), { extra_capability: 'security_armed', leftMenu: true }),
    ),
    device(
      { ident: 'hall_motion', name: text('Движение', 'Motion'), icon: 'motion', driver: 'zigbee.sensor' },
      motion(),
      temperature(21),
      humidity(42),
      co2(580),
      reading('motion_value', 34, text('Движение', 'Activity'), '', { round: 0, drift: 20 }),
      battery(64),
    ),
    device(
      {
        ident: 'hall_door',
        name: text('Входная дверь', 'Front door'),
        icon: 'door_sensor',
        driver: 'zigbee.sensor',
      },
      door(),
      battery(82),
    ),
    device(
      {
        ident: 'hall_vacuum',
        name: text('Пылесос', 'Vacuum cleaner'),
        icon: 'vacuum_cleaner',
        driver: 'wifi.vacuum',
      },
      tile({
        refresh: true,
        header_items: [
          { ident: 'cleaning', title: text('Уборка', 'Cleaning'), value: 'cleaning' },
          { ident: 'map', title: text('Карта', 'Map'), value: 'map' },
        ],
        header_value: 'cleaning',
      }),
      power(false, text('Уборка', 'Cleaning'), { active_headers: ['cleaning'] }),
      choice(
        'suction',
        2,
        text('Мощность', 'Suction'),
        [
          { value: 1, title: text('Тихо', 'Quiet') },
          { value: 2, title: text('Норма', 'Normal') },
          { value: 3, title: text('Турбо', 'Turbo') },
        ],
        { active_headers: ['cleaning'] },
      ),
      press(
        { dock: text('На базу', 'To the dock'), find: text('Найти', 'Find') },
        { dock: { power: false } },
      ),
      {
        functions: [
          {
            type: 'map',
            view: 'image',
            title: text('Карта', 'Map'),
            model: model('map'),
            active_headers: ['map'],
          },
        ],
        settle: (status) => ({ map: floorPlan(Number(status['cleaned'])) }),
        drift: (status, { random }) =>
          status['power'] && random() < 0.1 ? { cleaned: (Number(status['cleaned']) + 1) % 101 } : {},
      },
      reading('cleaned', 60, text('Убрано', 'Cleaned'), '%'),
      battery(100),
    ),
    device(
      { ident: 'home_mode', name: text('Режим дома', 'Home mode'), icon: 'home', driver: 'virtual.modes' },
      tile({
        hide_switch: true,
        hide_icon: true,
        dashboard: eveningDashboard(),
        dashboards: [familyDashboard()],
      }),
      choice('mode', 'evening', text('Режим', 'Mode'), [
        { value: 'home', title: text('Дома', 'Home'), icon: 'home' },
        { value: 'evening', title: text('Вечер', 'Evening'), icon: 'tv' },
        { value: 'night', title: text('Ночь', 'Night'), icon: 'night' },
        { value: 'away', title: text('Ушли', 'Away'), icon: 'doorlock' },
      ]),
    ),
  ]);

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
        battery(47),
      ),
    ],
    { name_ru: 'Кабинет', name_en: 'Study' },
  );

export const groundFloor = (): DemoFloor => ({
  id: 1,
  label: text('1 этаж', 'First floor'),
  params: {},
  rooms: [living(), kitchen(), hall(), bathroom(), study(), utility()],
});
