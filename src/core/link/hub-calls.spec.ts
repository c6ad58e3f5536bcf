import { DeviceCatalogue } from '../records/catalogue';
import { HubCalls } from './hub-calls';

describe('the hub calls', () => {
  function setUp(serverVersion?: string, replies: Record<string, unknown> = {}) {
    const sent: unknown[][] = [];
    const tunnel = {
      sendRequest: async <T>(...call: unknown[]) => {
        sent.push(call.filter((part) => part !== undefined));
        return replies[call[1] as string] as T;
      },
    };
    const hub = { serverId: 'vesk-1', externalUrl: 'old' };
    return { calls: new HubCalls(tunnel, { serverVersion }, hub), sent, hub };
  }

  it.each<[string, string | undefined, (calls: HubCalls) => unknown, unknown[]]>([
    ['getScript', '1.1.262', (c) => c.getScript(5), ['get', '/api/v2/scripts/5']],
    ['getScript', '1.1.250', (c) => c.getScript(5), ['get', '/api/v2/scripts']],
    ['getScriptCatalog', undefined, (c) => c.getScriptCatalog(), ['get', '/api/v2/scripts']],
    [
      'saveScript',
      '1.1.262',
      (c) => c.saveScript({}, true),
      ['post', '/api/v2/scripts?response=minimal', {}],
    ],
    ['saveScript', '1.1.261', (c) => c.saveScript({}, true), ['post', '/api/v2/scripts', {}]],
    ['addDevice', '1.1.256', (c) => c.addDevice({}), ['post', '/api/v3/devices', {}]],
    ['saveDevice', '1.1.255', (c) => c.saveDevice(3, {}), ['put', '/api/v2/devices/3', {}]],
    ['deleteDevice', undefined, (c) => c.deleteDevice(3), ['delete', '/api/v2/devices/3']],
    ['getDevicesList', undefined, (c) => c.getDevicesList('1.1.256'), ['get', '/api/v3/devices/list']],
    ['getDevicesList', '1.1.256', (c) => c.getDevicesList('1.1.99'), ['get', '/api/v2/devices/devices']],
    ['getZoneDevices', undefined, (c) => c.getZoneDevices(), ['get', '/api/v2/zones/devices']],
    [
      'getZoneDevices',
      undefined,
      (c) => c.getZoneDevices('a%3A1'),
      ['get', '/api/v2/zones/devices?ident=a%3A1'],
    ],
    [
      'getEvents',
      undefined,
      (c) => c.getEvents(2, '&a=1'),
      ['get', '/api/v2/events?page=2&a=1', { timeout: 180_000 }],
    ],
    [
      'previewDeviceSettings',
      undefined,
      (c) => c.previewDeviceSettings(4, null, { a: 1 }),
      ['post', '/api/v3/drivers/4/settings-preview', { params: { a: 1 } }, { timeout: 15_000 }],
    ],
    [
      'getStatsNew',
      undefined,
      (c) => c.getStatsNew('power', 2, '2026-01-01', '2026-01-31', [1, 2], 2),
      [
        'get',
        '/api/v2/stats?kind=power&type=2&start_date=2026-01-01&end_date=2026-01-31&devices=1,2&group=days',
      ],
    ],
    [
      'getStatsNew',
      undefined,
      (c) => c.getStatsNew('electricity_load', 2, 1, 2, 3, 4),
      ['get', '/api/electricity/load'],
    ],
  ])('%s of a hub %s', async (_name, version, call, expected) => {
    const { calls, sent } = setUp(version);
    await call(calls);
    expect(sent).toEqual([expected]);
  });

  it('asks for the assistant only where the hub has one', async () => {
    const old = setUp(undefined, { '/version': { version: '1.1.247' } });
    expect(await old.calls.getAssistantEx()).toBeNull();
    expect(old.sent).toHaveLength(1);
    const present = setUp(undefined, {
      '/version': { version: '1.1.248' },
      '/api/v2/settings/assistant': { on: 1 },
    });
    expect(await present.calls.getAssistantEx()).toEqual({ on: 1 });
  });

  it('asks a hub once for its version, however many want to know', async () => {
    const { calls, sent } = setUp();
    const asked = [calls.getVersion(), calls.getVersion()];
    expect(sent).toHaveLength(1);
    await Promise.all(asked);
    await calls.getVersion();
    expect(sent).toHaveLength(2);
  });

  it('keeps the outside address of the hub that it asked', async () => {
    const { calls, hub } = setUp(undefined, { '/api/v2/settings': { EXTERNAL_URL: 'https://out' } });
    const late = calls.getSettings();
    hub.serverId = 'vesk-2';
    await late;
    expect(hub.externalUrl).toBe('old');
    await calls.getSettings();
    expect(hub.externalUrl).toBe('https://out');
  });

  const replies = () => ({
    '/api/v2/users': [{ id: 1, login: 'ann' }],
    '/api/v2/roles': { items: [{ id: 2, name: 'Guest' }] },
    '/api/v2/devices/types': [{ id: 1, name: 'Light' }],
    '/api/v3/devices/list': {
      devices: [
        {
          id: 1,
          ident: 'a',
          name: 'Lamp',
          driver_id: 5,
          driver_type: 1,
          zone_title: 'Kitchen',
          params: { icon: 'light' },
        },
        {
          id: 2,
          ident: 'b',
          name: 'Spot',
          driver_id: 5,
          driver_type: 1,
          zone_title: 'Attic',
          params: { icon: 'light' },
        },
        { id: 3, ident: 'c', name: 'Off', driver_id: 5, driver_type: 1, params: { disabled: true } },
        {
          id: 4,
          ident: 'd',
          name: 'Fan',
          driver_id: 6,
          driver_type: 2,
          params: { icon: 'fan' },
          has_power: true,
        },
      ],
      manufacturers: [{ name: 'Acme', id: 1 }],
    },
    '/api/v2/devices/drivers': {
      drivers: [
        {
          id: 5,
          class_name: 'Lamp',
          settings: [
            { key: 'access_user_ids' },
            { key: 'access_role_ids' },
            { key: 'twice', type: 'select', driver_types: [1, -1], driver_class_names: ['Lamp'] },
            { key: 'field', type: 'select', driver_support: ['has_power'] },
            { key: 'icon', type: 'select', driver_types: [-1], icon_support: ['fan'] },
            { key: 'text', type: 'text', driver_types: [-1] },
          ],
        },
        { id: 6, class_name: 'Fan' },
      ],
      manufacturers: [{ name: 'Acme', id: 2 }, { name: 'Bolt' }],
    },
  });

  it('loads the device catalogue and lets its settings offer users, roles and devices', async () => {
    const { calls } = setUp('1.1.256', replies());
    const catalogue = await calls.getDevices('1.1.256');
    expect(catalogue.manufacturers).toEqual([{ name: 'Acme', id: 1 }, { name: 'Bolt' }]);
    const offers = Object.fromEntries(
      catalogue.drivers[0].settings!.map(({ key, items }) => [key, items?.map(({ title }) => title)]),
    );
    expect(offers).toEqual({
      access_user_ids: ['ann'],
      access_role_ids: ['Guest'],
      twice: ['Fan', 'Spot (Attic)', 'Lamp (Kitchen)'],
      field: ['Fan'],
      icon: ['Fan'],
      text: undefined,
    });
  });

  it.each([
    [undefined, ['/api/v2/devices']],
    [
      '1.1.229',
      ['/api/v2/users', '/api/v2/devices/types', '/api/v2/devices/devices', '/api/v2/devices/drivers'],
    ],
    [
      '1.1.230',
      [
        '/api/v2/users',
        '/api/v2/roles',
        '/api/v2/devices/types',
        '/api/v2/devices/devices',
        '/api/v2/devices/drivers',
      ],
    ],
  ])('loads the catalogue of a hub %s with the calls that it knows', async (version, paths) => {
    const { calls, sent } = setUp(version, replies());
    await calls.getDevices(version);
    expect(sent.map(([, path]) => path)).toEqual(paths);
  });

  it('offers a device other devices, not itself, on hubs that keep settings with devices', () => {
    const setting = () => ({ type: 'select', driver_types: [-1], items: undefined as unknown });
    const device = (ident: string) => ({ id: 1, ident, name: ident, settings: [setting()] });
    const catalogue = { devices: [device('a'), device('b')], drivers: [] } as unknown as DeviceCatalogue;
    const { calls } = setUp();
    calls.updateDevices('1.1.255', catalogue);
    expect(catalogue.devices.map(({ settings }) => settings![0].items?.map(({ id }) => id))).toEqual([
      ['b'],
      ['a'],
    ]);
  });
});
