/*
 * Holds the table of drivers for devices and decides which traits a device added by hand receives.
 * The short tuples of ROWS are expanded once, at load, into the full records of DRIVERS, with the
 * common settings placed before each driver's own. traitsOf then takes such a record and chooses
 * by class name first and by driver type second. The type numbers tie the parts together: the
 * fourth column of a row, the ids in DEVICE_TYPES and the checks in traitsOf must agree. Most
 * names pass through text while the module loads, so they are not worked out again later.
 */
import type { Trait } from './device';
import { text } from './text';
import { power } from './traits/basics';
import { humidity, temperature } from './traits/climate';
import { curtain } from './traits/house';
import { brightness, load } from './traits/light';
import { battery, door, leak, motion } from './traits/sensors';

/**
 * A driver in full, as DRIVERS lists it. Settings, steps and pre_config are loosely typed, so the
 * compiler does not catch a misspelt key inside them; a name in there may be a finished string
 * from text or a pair of ru and en.
 */
export interface DriverRecord {
  /**
   * The place in ROWS plus one, so it changes when rows are moved.
   */
  id: number;
  /**
   * traitsOf compares this with fixed strings, so renaming a class in ROWS can silently change the
   * traits of its devices.
   */
  class_name: string;
  name: string;
  icon: string;
  /**
   * An id from DEVICE_TYPES. It is a plain number, so nothing but care keeps it within 1 to 8.
   */
  driver_type: number;
  manufacturer: string;
  /**
   * True unless the row says otherwise, as virtual.battery and system.hub do.
   */
  selectable: boolean;
  /**
   * In DRIVERS the five common settings come first, then the driver's own. The kettle has one of
   * its own and ends up with six.
   */
  settings: Record<string, unknown>[];
  /**
   * Ordered stages, each with its params and, in most cases, a command. A param may repeat the key
   * of a setting, as address does for the DALI bridge, or bring a field that exists only in the
   * step, such as the code of the kettle.
   */
  steps?: Record<string, unknown>[];
  /**
   * Preparation to show for a driver. In the Zigbee lamp, :application and :app_store inside a
   * title match the fields of the same names beside it.
   */
  pre_config?: Record<string, unknown>;
  /**
   * Lets a row carry flags that are not declared above, such as find_devices_support or
   * wifi_connect. The price is that a misspelt flag compiles too.
   */
  [field: string]: unknown;
}

/**
 * Rows and traitsOf refer to these ids by bare number, so renumbering an entry means changing
 * both. A new type without a check of its own in traitsOf gets power and load.
 */
export const DEVICE_TYPES = [
  { id: 1, name: text('Свет', 'Lighting') },
  { id: 2, name: text('Климат', 'Climate') },
  { id: 3, name: text('Датчики', 'Sensors') },
  { id: 4, name: text('Безопасность', 'Safety') },
  { id: 5, name: text('Мультимедиа', 'Multimedia') },
  { id: 6, name: text('Шторы и ворота', 'Curtains and gates') },
  { id: 7, name: text('Приборы', 'Appliances') },
  { id: 8, name: text('Система', 'System') },
];

/** Every device has these. */
const COMMON = [
  { key: 'icon', name: text('Иконка', 'Icon'), type: 'select', icon_items: true, common: true },
  { key: 'disabled', name: text('Отключено', 'Disabled'), type: 'checkbox' },
  {
    key: 'summary',
    name: text('Показывать в сводке', 'Show in the summary'),
    type: 'checkbox',
    group: 'settingsAssociations',
  },
  {
    key: 'access_user_ids',
    name: text('Кто видит устройство', 'Who sees the device'),
    type: 'select',
    multi: true,
    items: [],
  },
  {
    key: 'push_offline',
    name: text('Уведомлять о потере связи', 'Notify when it goes offline'),
    type: 'checkbox',
    group: 'settingsPush',
  },
];

/**
 * One object shared by all the drivers that list it, not a copy for each, so changing it in place
 * for one driver would change it for the others. It has the same key as foundAt but is also marked
 * common.
 */
const address = {
  key: 'address',
  name: text('IP-адрес', 'IP address'),
  type: 'text',
  required: true,
  common: true,
};

/** Of what answers a search: the wizard fills it in. */
const foundAt = {
  key: 'address',
  name: text('Адрес в сети', 'Network address'),
  type: 'text',
  required: true,
};

/**
 * The labels only help the reader: values are matched by position. Name, icon and maker are all
 * strings, so the compiler would not notice two of them swapped.
 */
type Row = [
  className: string,
  name: string,
  icon: string,
  type: number,
  maker: string,
  more?: Partial<DriverRecord>,
];

/**
 * Append new rows at the end. An id is the place plus one, so dali.light is 1 and relay is 3, and
 * a row put between them would move relay to 4 along with everything after it.
 */
const ROWS: Row[] = [
  ['dali.light', text('Светильник DALI', 'DALI lamp'), 'chandelier', 1, 'Lumen'],
  [
    'zigbee.light',
    text('Лампа Zigbee', 'Zigbee lamp'),
    'light',
    1,
    'Halo',
    {
      find_devices_support: true,
      settings: [foundAt],
      pre_config: {
        title: text('Подготовьте лампу', 'Get the lamp ready'),
        items: [
          { title: text('Включите её пять раз подряд.', 'Switch it on five times in a row.') },
          {
            title: text(
              'Или установите :application из :app_store.',
              'Or install :application from the :app_store.',
            ),
            application: 'Halo Home',
            app_store: 'https://example.com/halo',
          },
        ],
      },
    },
  ],
  ['relay', text('Реле', 'Relay'), 'socket', 1, 'Vesk'],
  [
    'dali.bridge',
    text('Мост DALI', 'DALI bridge'),
    'hub',
    1,
    'Lumen',
    {
      has_sub_devices: true,
      settings: [address],
      steps: [{ command: 'search', save_before_command: false, params: [{ key: 'address' }] }],
    },
  ],
  [
    'modbus.relay',
    text('Реле Modbus', 'Modbus relay'),
    'socket',
    1,
    'Nord',
    {
      select_parent_support: true,
      // The home names its controllers.
      settings: [
        { key: 'parent_id', name: text('Контроллер', 'Controller'), type: 'select', required: true },
      ],
    },
  ],
  ['zigbee.relay', text('Выключатель на две клавиши', 'Two-key switch'), 'light', 1, 'Halo'],
  [
    'zigbee.socket',
    text('Розетка Zigbee', 'Zigbee socket'),
    'socket',
    7,
    'Halo',
    { find_devices_support: true, settings: [foundAt] },
  ],
  [
    'zigbee.sensor',
    text('Датчик Zigbee', 'Zigbee sensor'),
    'multisensor',
    3,
    'Halo',
    { find_devices_support: true, settings: [foundAt] },
  ],
  ['zigbee.climate', text('Климат Zigbee', 'Zigbee climate'), 'humidifier', 2, 'Halo'],
  ['zigbee.lock', text('Замок Zigbee', 'Zigbee lock'), 'doorlock', 4, 'Halo'],
  ['knx.curtain', text('Привод KNX', 'KNX drive'), 'view_column', 6, 'Lumen'],
  ['modbus.ac', text('Кондиционер Modbus', 'Modbus air conditioner'), 'ac_unit', 2, 'Nord'],
  ['modbus.boiler', text('Котёл Modbus', 'Modbus boiler'), 'heater', 2, 'Nord'],
  ['modbus.meter', text('Счётчик Modbus', 'Modbus meter'), 'counter', 3, 'Nord'],
  [
    'wifi.kettle',
    text('Чайник Wi-Fi', 'Wi-Fi kettle'),
    'kettle',
    7,
    'Nord',
    {
      wifi_connect: true,
      settings: [address],
      steps: [
        {
          params: [{ key: 'address', name: text('Адрес чайника', 'Address of the kettle') }],
        },
        {
          command: 'check-code',
          command_value: 'code',
          save_before_command: false,
          params: [{ key: 'code', name: text('Код с дна чайника', 'The code under the kettle') }],
        },
      ],
    },
  ],
  ['wifi.fridge', text('Холодильник Wi-Fi', 'Wi-Fi fridge'), 'fridge', 7, 'Nord', { settings: [address] }],
  [
    'wifi.washer',
    text('Стиральная машина', 'Washing machine'),
    'washing_machine',
    7,
    'Nord',
    { settings: [address] },
  ],
  [
    'wifi.vacuum',
    text('Робот-пылесос', 'Robot vacuum cleaner'),
    'vacuum_cleaner',
    7,
    'Nord',
    {
      settings: [
        { key: 'account', name: text('Учётная запись Nord', 'Nord account'), type: 'text', required: true },
        { key: 'password', name: text('Пароль', 'Password'), type: 'password', required: true },
        { key: 'model', name: text('Модель', 'Model'), type: 'label', group: 'settingsDevice' },
        {
          key: 'speech',
          name: text('Как он представляется', 'What it calls itself'),
          type: 'text_button',
          button_title: text('Найти', 'Locate'),
          command: 'locate',
          reload_device: true,
          group: 'settingsDevice',
        },
        {
          key: 'reset',
          name: text('Забыть карту', 'Forget the map'),
          type: 'button',
          command: 'reset',
          group: 'settingsDevice',
        },
      ],
      steps: [
        {
          command: 'login',
          continue: false,
          params: [
            {
              key: 'help',
              text: {
                ru: 'Войдите с учётной записью <b>Nord</b>. Её можно завести на :url.',
                en: 'Sign in with your <b>Nord</b> account. You can make one at :url.',
              },
              url: 'https://example.com/nord',
            },
            { key: 'account' },
            { key: 'password' },
          ],
        },
        {
          command: 'confirm',
          command_value: 'letters',
          save_before_command: false,
          params: [
            {
              key: 'letters',
              name: { ru: 'Буквы с картинки', en: 'Characters in the picture' },
              autocomplete: 'off',
            },
          ],
        },
      ],
    },
  ],
  ['wifi.breezer', text('Бризер', 'Breezer'), 'fan', 2, 'Nord', { settings: [address] }],
  ['wifi.heater', text('Обогреватель', 'Heater'), 'heater1', 2, 'Nord', { settings: [address] }],
  [
    'wifi.charger',
    text('Зарядная станция', 'Charging station'),
    'socket',
    7,
    'Nord',
    { settings: [address] },
  ],
  ['onvif.camera', text('Камера ONVIF', 'ONVIF camera'), 'camera', 4, 'Vista', { settings: [address] }],
  ['sip.intercom', text('Домофон SIP', 'SIP intercom'), 'intercom', 4, 'Vista', { settings: [address] }],
  [
    'media.box',
    text('Телеприставка', 'Set-top box'),
    'tv',
    5,
    'Vista',
    { find_devices_support: true, settings: [foundAt] },
  ],
  ['media.speaker', text('Сетевая колонка', 'Network speaker'), 'speaker', 5, 'Vista'],
  ['media.station', text('Умная колонка', 'Smart speaker'), 'speaker', 5, 'Vista'],
  [
    'virtual.thermostat',
    text('Термостат', 'Thermostat'),
    'multisensor',
    2,
    'Vesk',
    {
      supports_settings_preview: true,
      settings_ex_tabs: [{ ident: 'control', name: { ru: 'Регулирование', en: 'Control' } }],
      settings: [
        {
          key: 'mode',
          name: text('Что он умеет', 'What it does'),
          type: 'select',
          common: true,
          defaultValue: 'heating',
          params: { refresh_settings: true },
          items: [
            { id: 'heating', title: text('Греет', 'Heats') },
            { id: 'cooling', title: text('Охлаждает', 'Cools') },
            { id: 'both', title: text('Греет и охлаждает', 'Heats and cools') },
          ],
        },
        {
          key: 'night',
          name: text('Ночью теплее или холоднее', 'Another temperature at night'),
          type: 'checkbox',
        },
        {
          key: 'night_temperature',
          name: text('Температура ночью, °C', 'Temperature at night, °C'),
          type: 'text',
          number: true,
          visibleField: 'night',
        },
      ],
    },
  ],
  ['virtual.security', text('Охрана', 'Security'), 'security', 4, 'Vesk'],
  ['virtual.modes', text('Режимы', 'Modes'), 'home', 8, 'Vesk'],
  ['virtual.skud', text('Контроль проезда', 'Gate control'), 'gates', 4, 'Vesk'],
  ['virtual.battery', text('Заряд телефонов', 'Phone batteries'), 'home', 8, 'Vesk', { selectable: false }],
  ['system.hub', text('Хаб', 'Hub'), 'hub', 8, 'Vesk', { selectable: false }],
  [
    'gismeteo.v1',
    text('Погода', 'Weather'),
    'temp_sensor',
    8,
    'Vesk',
    { settings: [{ key: 'city_id', name: text('Город', 'City'), type: 'text', common: true }] },
  ],
];

/**
 * The order of the fields matters. The extras come after selectable so that a row can switch it
 * off, and settings comes after the extras because otherwise a row's own list would replace the
 * common one. A row without extras gets the common settings alone.
 */
export const DRIVERS: DriverRecord[] = ROWS.map(
  ([class_name, name, icon, driver_type, manufacturer, more], index) => ({
    id: index + 1,
    class_name,
    name,
    icon,
    driver_type,
    manufacturer,
    selectable: true,
    ...more,
    settings: [...COMMON, ...(more?.settings ?? [])],
  }),
);

/** What a device that is added by hand can do. */
export function traitsOf(driver: DriverRecord): (Trait | Trait[])[] {
  // The weather gets no traits. Without this line its type, 8, would fall through to the last
  // return and give it a power switch.
  if (driver.class_name === 'gismeteo.v1') return [];
  // Has to stand before the check for type 3, which this driver also has; below it, this line
  // would never be reached.
  if (driver.class_name === 'zigbee.sensor') return [motion(), temperature(21), humidity(45), battery(100)];
  // Of the rows above, only modbus.meter still arrives here, since the other driver of type 3 has
  // been dealt with.
  if (driver.driver_type === 3) return [leak(), door(), battery(100)];
  if (driver.driver_type === 6) return [curtain(false)];
  // Covers everything filed under lighting, so relays and the DALI bridge get a brightness as well
  // as the lamps.
  if (driver.driver_type === 1) return [power(false), brightness(100), load(10)];
  // Whatever is left, types 2, 4, 5, 7 and 8, becomes a switch with a load. An unknown type ends
  // here too instead of failing.
  return [power(false), load(40)];
}
