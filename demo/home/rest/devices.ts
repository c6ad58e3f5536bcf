import { HubError } from '../../contract';
import { DEVICE_TYPES, DRIVERS } from '../catalogue';
import type { DemoDevice } from '../device';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, put, remove, type Call, type Route } from './router';

/** Hubs from here on know the short device list and the newer device calls. */
const SHORT_LIST = '1.1.256';

export function devices(home: HomeParts): Route[] {
  const { house, notify } = home;
  const manufacturers = [...new Set(DRIVERS.map((driver) => driver.manufacturer))].map((name) => ({ name }));
  const settings = (item: DemoDevice) => house.driver(item)?.settings ?? [];
  const short = (item: DemoDevice) => {
    const driver = house.driver(item);
    return {
      id: item.id,
      ident: item.ident,
      name: item.name,
      zone_id: item.zone,
      driver_id: driver?.id,
      driver_type: driver?.driver_type,
      manufacturer: driver?.manufacturer,
      supports_yandex: driver?.driver_type !== 8,
      supports_homekit: driver?.driver_type !== 8,
      params: { icon: item.icon, ...item.params },
    };
  };
  const full = (item: DemoDevice) => ({ ...short(item), settings: settings(item) });
  const list = () => ({ devices: house.devices.map(full), manufacturers });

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
    Object.assign(made.params, params);
    home.emit('device', [{ ident: made.ident, status: made.status }]);
    notify('device-create', made.ident, made.zone === null ? { device: unassigned(made) } : {});
    return { created: { id: made.id, ident: made.ident }, ...list() };
  };
  const save = ({ params, body }: Call) => {
    const item = house.findById(Number(params[0]));
    const changes = record(body['params']);
    Object.assign(item.params, changes);
    if (body['name'] || changes['icon']) {
      house.rename(item, String(body['name'] ?? item.name), changes['icon'] as string | undefined);
    }
    if (body['zone_id'] !== undefined) house.place(item, body['zone_id'] as number | null);
    notify('device-update', item.ident);
    return { created: null, ...full(item) };
  };
  const drop = ({ params }: Call) => {
    const item = house.findById(Number(params[0]));
    house.remove(item);
    notify('device-update', item.ident);
    return { ok: true };
  };
  const preview = ({ body }: Call) => ({
    settings_ex: [
      {
        key: 'hysteresis',
        name: text('Гистерезис, °C', 'Hysteresis, °C'),
        type: 'text',
        defaultValue: record(body['params'])['hysteresis'] ?? 0.3,
      },
    ],
  });

  return [
    get('/api/v2/devices', () => ({ ...list(), drivers: DRIVERS, types: DEVICE_TYPES })),
    get('/api/v2/devices/devices', () => ({ ...list(), created: null }), '1.1.166'),
    get(
      '/api/v3/devices/list',
      () => ({ devices: house.devices.map(short), created: null, manufacturers }),
      SHORT_LIST,
    ),
    get('/api/v2/devices/types', () => DEVICE_TYPES, '1.1.166'),
    get('/api/v2/devices/drivers', () => ({ drivers: DRIVERS, manufacturers }), '1.1.166'),
    get('/api/v3/devices/:id', ({ params }) => full(house.findById(Number(params[0]))), SHORT_LIST),
    post('/api/v3/devices', add, SHORT_LIST),
    put('/api/v3/devices/:id', save, SHORT_LIST),
    remove('/api/v3/devices/:id', drop, SHORT_LIST),
    post('/api/v2/devices', add),
    put('/api/v2/devices/:id', save),
    remove('/api/v2/devices/:id', drop),
    put('/api/v2/devices/unassigned/:id', ({ params, body }) => {
      const item = house.findById(Number(params[0]));
      house.rename(item, String(body['name'] || item.name), body['icon'] as string | undefined);
      house.place(item, Number(body['zone_id']));
      notify('device-update', item.ident);
      return { ok: true };
    }),
    post(
      '/api/v2/devices/command',
      ({ body, user }) =>
        home.act(body['ident'], String(body['command']), body['value'], user) ?? { result: null },
    ),
    post('/api/v3/devices/:id/settings-preview', preview, SHORT_LIST),
    post('/api/v3/drivers/:id/settings-preview', preview, SHORT_LIST),
    get('/api/v2/devices/merge/:id', ({ params }) => {
      const like = house.findById(Number(params[0]));
      const others = house.devices.filter((item) => item.driver === like.driver && item !== like);
      return { items: others.map(({ id, name }) => ({ id, title: name })) };
    }),
    get('/api/v2/devices/find/:name', ({ params: [driver] }) => {
      later(() => {
        for (const last of [41, 57]) {
          const address = `192.168.1.${last}`;
          home.emit('find-device', { id: `${driver}-${last}`, name: `${driver} (${address})`, address });
        }
      });
      return { ok: true };
    }),
    get('/api/v2/scan-wifi', () => {
      // Devices that were never set up open a Wi-Fi of their own.
      later(() => {
        for (const { id, class_name } of DRIVERS.filter((driver) => driver['wifi_connect'])) {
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

function record(value: unknown): Record<string, unknown> {
  return value !== null && typeof value === 'object' ? (value as Record<string, unknown>) : {};
}
