/*
 * Answers the calls about devices: lists of two lengths, driver settings, adding, changing,
 * removing, commands and the search for new devices. The house holds the devices, and the helpers
 * in devices turn them into payloads or change them. The v2 and v3 routes share add, save and
 * drop, and the older ones put the whole list into their answers. A change reaches the house first
 * and is announced with notify afterwards, so a client that asks again on the notice finds it
 * there.
 */
import { gte } from 'semver';
import { HubError } from '../../contract';
import { DEVICE_TYPES, DRIVERS } from '../catalogue';
import type { DemoDevice } from '../device';
import type { HomeParts } from '../parts';
import { BEHIND_BRIDGE, preview, TALKS } from '../talks';
import { speak, text, type Language } from '../text';
import { get, post, put, remove, type Call, type Route } from './router';

/** Hubs from here on know the short device list and the newer device calls. */
const SHORT_LIST = '1.1.256';

/** The type of what is no device to people. */
const SYSTEM = 8;

/** On older hubs a setting of the driver tells who may see its devices. */
const ASSISTANTS = {
  key: 'voice_assistants',
  name: text('Голосовые помощники', 'Voice assistants'),
  type: 'select',
  multi: true,
  items: [
    { id: 'homekit', title: 'Apple Home' },
    { id: 'yandex', title: text('Яндекс', 'Yandex') },
  ],
};

/** What other devices can hang on. */
const CONTROLLERS = ['dali.bridge', 'modbus.boiler', 'modbus.ac'];

/** Devices through which others are added. */
const ADDS_OTHERS: Record<string, Record<string, string>> = {
  'system.hub': {
    link_devices_command: 'set_linking',
    link_devices_title: text('Устройство Zigbee: подключить к хабу', 'Zigbee device: link to the hub'),
  },
  'dali.bridge': {
    add_sub_devices_class_name: 'dali.light',
    add_sub_devices_title: text('Светильник на мосту DALI', 'Lamp on the DALI bridge'),
  },
};

export function devices(home: HomeParts): Route[] {
  const { house, notify } = home;
  // This depends on the catalogue alone, so it is worked out once. The Set leaves one entry for
  // each manufacturer, in the order of their first drivers.
  const manufacturers = [...new Set(DRIVERS.map((driver) => driver.manufacturer))].map((name) => ({ name }));
  // Worked out for each call, because the hub version and the devices offered as parents can
  // change. The spread makes new objects, so the extra setting is never written into the
  // catalogue.
  const drivers = () => {
    const isOld = !gte(home.version(), SHORT_LIST);
    return DRIVERS.map((driver) => {
      const settings = driver.settings.map(withControllers);
      return {
        ...driver,
        settings: isOld && driver.driver_type !== SYSTEM ? [...settings, ASSISTANTS] : settings,
      };
    });
  };
  // Fills the choices of parent_id from the devices that are in the house now, so a bridge added a
  // moment ago is offered too. Other settings pass through untouched.
  const withControllers = (setting: Record<string, unknown>) => {
    if (setting['key'] !== 'parent_id') return setting;
    const items = house.devices.filter((item) => CONTROLLERS.includes(item.driver));
    return { ...setting, items: items.map(({ id, name }) => ({ id, title: name })) };
  };
  /** What somebody has typed when the devices of the house were added. */
  const setUp = (item: DemoDevice) => {
    // The remainder keeps the last part of the address between 0 and 249: id 1003 gives 3.
    const typed = { address: `192.168.1.${item.id % 250}`, account: 'anna', password: 'demo' };
    // Only the keys that the driver has a setting for are kept, so a device without a driver gets
    // none of them.
    const asked = house.driver(item)?.settings.map(({ key }) => key) ?? [];
    return Object.fromEntries(Object.entries(typed).filter(([key]) => asked.includes(key)));
  };
  // The layers of params go from weak to strong: made-up values, the icon, then the device's own
  // params, so what a client has saved wins. A device without a driver does not count as one for
  // people, and drivers that are not in ADDS_OTHERS add no fields.
  const short = (item: DemoDevice) => {
    const driver = house.driver(item);
    const isForPeople = driver !== undefined && driver.driver_type !== SYSTEM;
    return {
      id: item.id,
      ident: item.ident,
      name: item.name,
      zone_id: item.zone,
      driver_id: driver?.id,
      driver_type: driver?.driver_type,
      manufacturer: driver?.manufacturer,
      supports_yandex: isForPeople,
      supports_homekit: isForPeople,
      params: { ...setUp(item), icon: item.icon, ...item.params },
      ...ADDS_OTHERS[item.driver],
    };
  };
  // Adds the settings that settle has stored with the device, or an empty list when there are none
  // yet.
  const full = (item: DemoDevice) => ({
    ...short(item),
    settings: item.params['settings_ex'] ?? [],
  });
  const list = () => ({ devices: house.devices.map(full), manufacturers });

  // Adds a device from a driver of the catalogue. The checks come before the house is touched, so
  // a refused call leaves nothing behind. The status and the notice go out last, when the params
  // and what follows from them are in place.
  const add = ({ body }: Call) => {
    const driver = DRIVERS.find((item) => item.id === body['driver_id']);
    if (!driver) throw new HubError(`There is no driver ${body['driver_id']}`, 'UNKNOWN_DRIVER');
    if (!body['ident'] || !body['name'])
      throw new HubError('A device needs an ident and a name', 'WRONG_VALUE');
    const params = record(body['params']);
    const made = house.add(driver, {
      ident: String(body['ident']),
      name: String(body['name']),
      icon: params['icon'] ? String(params['icon']) : undefined,
      zone_id: body['zone_id'] ? Number(body['zone_id']) : null,
    });
    // This has to stand before settle, which works out the further settings from these params.
    Object.assign(made.params, params);
    settle(made, body);
    home.emit('device', [{ ident: made.ident, status: made.status }]);
    notify('device-create', made.ident, made.zone === null ? { device: unassigned(made) } : {});
    // There is one more to choose from.
    if (CONTROLLERS.includes(made.driver)) notify('settings-update');
    return { created: { id: made.id, ident: made.ident }, ...list() };
  };
  // Changes only what the body names: params are merged over the old ones, and name, icon and zone
  // are left alone when they are not sent. The v2 route lays the full list over this answer.
  const save = ({ params, body }: Call) => {
    const item = house.findById(Number(params[0]));
    const changes = record(body['params']);
    Object.assign(item.params, changes);
    // A new icon alone is enough to get here, and the device then keeps its name.
    if (body['name'] || changes['icon']) {
      house.rename(item, String(body['name'] ?? item.name), changes['icon'] as string | undefined);
    }
    // null is a real choice here, meaning no zone; only a missing zone_id leaves the device where
    // it is.
    if (body['zone_id'] !== undefined) house.place(item, body['zone_id'] as number | null);
    settle(item, body);
    notify('device-update', item.ident);
    return { created: null, ...full(item) };
  };
  const drop = ({ params }: Call) => {
    // The device is looked up before it is removed, as the notice still needs its ident.
    const item = house.findById(Number(params[0]));
    house.remove(item);
    notify('device-update', item.ident);
    return { ok: true };
  };
  /** What follows from the choices stays with the device; what was found behind a bridge gets its rooms. */
  const settle = (item: DemoDevice, body: Call['body']) => {
    const settings = previewOf(item.driver, item.params);
    // When the preview is empty, the stored settings_ex stays as it was.
    if (settings.length) item.params['settings_ex'] = settings;
    if (item.driver !== 'dali.bridge') return;
    for (const lamp of BEHIND_BRIDGE) {
      // The body names lamps by their ids, with three cases: a lamp that is not named stays as it
      // is, null means no zone, and anything else is the number of a zone.
      if (body[lamp.id] === undefined) continue;
      const zone = body[lamp.id] === null ? null : Number(body[lamp.id]);
      const known = house.devices.find(({ ident }) => ident === lamp.id);
      // A lamp that is already in the house is moved, even to no zone. A new one is added only
      // when a zone was chosen for it, so null leaves it out.
      if (known) house.place(known, zone);
      else if (zone !== null) addLamp(item, lamp, zone);
    }
  };
  // Makes a device of a lamp found behind the bridge. The link to the bridge is set before the
  // status and the notice go out, so whoever reads the device then sees it. The catalogue must
  // hold a dali.light driver, because the lookup is not checked.
  const addLamp = (
    bridge: DemoDevice,
    { id: ident, name }: { id: string; name: string },
    zone_id: number,
  ) => {
    const driver = DRIVERS.find(({ class_name }) => class_name === 'dali.light')!;
    const made = house.add(driver, { ident, name, zone_id });
    made.params['parent_id'] = bridge.id;
    home.emit('device', [{ ident, status: made.status }]);
    notify('device-create', ident);
  };
  // Hands preview the devices whose driver_type is 3 as choices, named by ident and not by the
  // numeric id. Both settle and the preview routes use it, so a client is shown beforehand the
  // same settings that a save would store.
  const previewOf = (driver: string, params: Record<string, unknown>) => {
    const sensors = house.devices.filter((item) => house.driver(item)?.driver_type === 3);
    return preview(
      driver,
      params,
      sensors.map(({ ident, name }) => ({ id: ident, title: name })),
    );
  };
  // A command listed in TALKS for the driver of the device is answered there and does not reach
  // home.act. All others go to home.act, and when that gives nothing the client still gets an
  // object, with a null result.
  const answer = ({ body, user }: Call) => {
    const { ident, command, value } = body;
    const item = house.find(ident);
    const talk = TALKS[item.driver]?.[String(command)];
    if (!talk) return home.act(ident, String(command), value, user) ?? { result: null };
    const data = record(body['data']);
    return talk({ value, data, params: record(data['params']) });
  };

  // The router lets :id stand for digits only, so fixed paths such as types or drivers are not
  // caught by it, whatever their order.
  return [
    get('/api/v2/devices', () => ({ ...list(), drivers: drivers(), types: DEVICE_TYPES })),
    get('/api/v2/devices/devices', () => ({ ...list(), created: null }), '1.1.166'),
    get(
      '/api/v3/devices/list',
      () => ({ devices: house.devices.map(short), created: null, manufacturers }),
      SHORT_LIST,
    ),
    get('/api/v2/devices/types', () => DEVICE_TYPES, '1.1.166'),
    get('/api/v2/devices/drivers', () => ({ drivers: drivers(), manufacturers }), '1.1.166'),
    get('/api/v3/devices/:id', ({ params }) => full(house.findById(Number(params[0]))), SHORT_LIST),
    post('/api/v3/devices', add, SHORT_LIST),
    put('/api/v3/devices/:id', save, SHORT_LIST),
    remove('/api/v3/devices/:id', drop, SHORT_LIST),
    post('/api/v2/devices', add),
    // The older calls answer with all devices.
    put('/api/v2/devices/:id', (call) => ({ ...save(call), ...list() })),
    remove('/api/v2/devices/:id', (call) => ({ ...drop(call), ...list() })),
    put('/api/v2/devices/unassigned/:id', ({ params, body }) => {
      const item = house.findById(Number(params[0]));
      // An empty name keeps the old one.
      house.rename(item, String(body['name'] || item.name), body['icon'] as string | undefined);
      house.place(item, Number(body['zone_id']));
      notify('device-update', item.ident);
      return { ok: true };
    }),
    post('/api/v2/devices/command', answer),
    post(
      '/api/v3/devices/:id/settings-preview',
      ({ params, body }) => ({
        settings_ex: previewOf(house.findById(Number(params[0])).driver, record(body['params'])),
      }),
      SHORT_LIST,
    ),
    post(
      '/api/v3/drivers/:id/settings-preview',
      ({ params, body }) => {
        const driver = DRIVERS.find(({ id }) => id === Number(params[0]));
        return { settings_ex: previewOf(driver?.class_name ?? '', record(body['params'])) };
      },
      SHORT_LIST,
    ),
    get('/api/v2/devices/merge/:id', ({ params }) => {
      const like = house.findById(Number(params[0]));
      // The device itself is left out by comparing objects, which relies on findById giving the
      // same object that the list holds.
      const others = house.devices.filter((item) => item.driver === like.driver && item !== like);
      return { items: others.map(({ id, name }) => ({ id, title: name })) };
    }),
    get('/api/v2/devices/find/:name', ({ params: [driver] }) => {
      const name = DRIVERS.find(({ class_name }) => class_name === driver)?.name ?? '';
      later(() => {
        for (const last of [57, 41]) {
          // speak gives the name in one language, so the numbered name is put together once for
          // each and joined again with text.
          const found = (language: Language) => `${speak(name, language)} ${last}`;
          home.emit('find-device', {
            id: `${driver}-${last}`,
            name: text(found('ru'), found('en')),
            address: `192.168.1.${last}`,
          });
        }
      });
      return { ok: true };
    }),
    get('/api/v2/scan-wifi', () => {
      // Devices that were never set up open a Wi-Fi of their own.
      later(() => {
        for (const { id, class_name } of DRIVERS.filter((driver) => driver['wifi_connect'])) {
          // The part after the dot begins the name of the network: a class name like "dali.light"
          // is cut to "light".
          const product = class_name.split('.')[1];
          for (const last of ['4f21', '90ac']) {
            home.emit('find-wifi', { ssid: `${product}-${last}`, driver_id: id });
          }
        }
      });
      return { ok: true };
    }),
  ];
}

export function unassigned(item: DemoDevice) {
  return { id: item.id, name: item.name, icon: item.icon, zone_id: item.zone };
}

/** Results of a search come after the answer that it has begun. */
function later(work: () => void): void {
  setTimeout(work, 300);
}

/**
 * Null, text and numbers become an empty object, so callers can read keys without a check of their
 * own. An array passes as it is.
 */
function record(value: unknown): Record<string, unknown> {
  return value !== null && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}
