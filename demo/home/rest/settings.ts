/*
 * Keeps the settings of the hub in memory and answers the calls that read, save or act on them.
 * Plain values and the holiday fields live inside settings, while the version, the language, the
 * outside address and the HomeKit code belong to the home and its bridge and are read anew for
 * each answer. A save sends every key to its owner and ends with one notice. HomeKit calls pick a
 * function by name from a table, and the separate routes for a restart and a new code lead to the
 * same work.
 */
import { gte } from 'semver';
import { HubError } from '../../contract';
import { accessoryId } from '../homekit-bridge';
import type { HomeParts } from '../parts';
import { text, type Language } from '../text';
import { get, post, type Route } from './router';
import { TARIFF } from './statistics';

/** Where the weather can be asked for. */
export const PLACES = [
  { id: 4368, name: text('Москва', 'Moscow'), country: { name: text('Россия', 'Russia') } },
  {
    id: 11441,
    name: text('Московский', 'Moskovsky'),
    country: { name: text('Россия', 'Russia') },
    district: { name: text('Москва', 'Moscow') },
  },
  {
    id: 4079,
    name: text('Санкт-Петербург', 'Saint Petersburg'),
    country: { name: text('Россия', 'Russia') },
  },
  { id: 5205, name: text('Казань', 'Kazan'), country: { name: text('Россия', 'Russia') } },
  { id: 744, name: 'London', country: { name: text('Великобритания', 'United Kingdom') } },
  { id: 2640, name: 'Oslo', country: { name: text('Норвегия', 'Norway') } },
];

/** Milliseconds until the bridge to Apple Home is back. */
const RESTARTING = 1500;

export function settings(home: HomeParts): Route[] {
  // These keys also decide what can be saved: apart from the two that saveSettings handles by name
  // and those in away, it takes only what stands here.
  const values: Record<string, unknown> = {
    CLOUD_CONNECTED: true,
    CLOUD_KEY: 'demo-cloud-key',
    // Spreading values into an answer runs this getter, so the address is the current one and not
    // a copy from the start.
    get EXTERNAL_URL() {
      return home.externalUrl();
    },
    // An assignment to this key ends up in the home, and values stores nothing itself.
    set EXTERNAL_URL(url) {
      home.setExternalUrl(String(url));
    },
    restart_server: true,
    reboot_server: true,
    ELECTRICITYCOST: TARIFF,
    HOMEKIT_RESTART_AVAILABLE: true,
    HOMEKIT_CAMERA_VAAPI: false,
  };
  const away = { VACATION_START: '', VACATION_LIGHTS: true };
  const { bridge } = home;
  // Keeps the call open for 1500 ms. The reply is put together at the beginning, so a code renewed
  // during the wait is not in it.
  const restart = () =>
    new Promise((resolve) => {
      const reply = { HOMEKIT_URI: bridge.code.HOMEKIT_URI, HOMEKIT_SETUP_AVAILABLE: true };
      setTimeout(() => resolve(reply), RESTARTING);
    });
  // The keys are the action names that a client sends in its body. Each function gets the args
  // object, though only camera-vaapi reads it.
  const bridgeActions: Record<string, (args: Record<string, unknown>) => unknown> = {
    'setup-status': () => bridge.status(),
    'setup-begin': () => bridge.begin(),
    'setup-publish': () => bridge.publish(),
    'setup-finish': () => bridge.finish(),
    // Rooms are told by accessoryId, not by the id of the device.
    rooms: () => ({
      accessories: bridge.devices.map((item) => ({ id: accessoryId(item), zoneId: item.zone })),
    }),
    'camera-vaapi': ({ enabled }) => ({
      HOMEKIT_CAMERA_VAAPI: (values['HOMEKIT_CAMERA_VAAPI'] = Boolean(enabled)),
    }),
    restart,
    'regenerate-code': () => bridge.renew(),
  };

  return [
    get('/version', () => ({ version: home.version(), identifier: home.id })),
    get('/api/v2/settings', () => {
      // Both flags turn true at the version from which the HomeKit call below exists, so older
      // hubs do not offer what would end in a 404.
      const commands = gte(home.version(), '1.1.265');
      return {
        ...values,
        ...bridge.code,
        HOMEKIT_COMMAND_AVAILABLE: commands,
        HOMEKIT_SETUP_AVAILABLE: commands,
        localization: home.language(),
        vacation: {
          title: text('Отпуск', 'Holiday'),
          items: [
            {
              name: 'VACATION_START',
              title: text('Уезжаем', 'Leaving on'),
              type: 'text',
              defaultValue: away.VACATION_START,
            },
            {
              name: 'VACATION_LIGHTS',
              title: text('Включать свет по вечерам', 'Light the house in the evening'),
              type: 'checkbox',
              defaultValue: away.VACATION_LIGHTS,
            },
          ],
        },
      };
    }),
    post('/api/v2/settings/saveSettings', ({ body }) => {
      for (const [key, value] of Object.entries(body)) {
        if (key === 'localization') home.setLanguage(value as Language);
        else if (key === 'external_url') values['EXTERNAL_URL'] = value;
        else if (key in away) Object.assign(away, { [key]: value });
        else if (key in values) values[key] = value;
        else throw new HubError(`There is no setting "${key}"`, 'UNKNOWN_SETTING');
      }
      home.notify('settings-update');
      return { ok: true };
    }),
    post('/api/v2/settings/cloud', ({ body }) => ({
      connect: (values['CLOUD_CONNECTED'] = Boolean(body['connect'])),
    })),
    post(
      '/api/v2/settings/homekit',
      ({ body }) => {
        // A missing action becomes the text "undefined", which is not in the table, and so ends in
        // the same error as an unknown one.
        const action = bridgeActions[String(body['action'])];
        if (!action) throw new HubError(`HomeKit does not know "${body['action']}"`, 'UNKNOWN_ACTION');
        // Without args the functions get an empty object, so camera-vaapi can take enabled out of
        // it and reads a missing one as false.
        return action((body['args'] ?? {}) as Record<string, unknown>);
      },
      '1.1.265',
    ),
    post('/api/v2/settings/homekit/restart', restart),
    post('/api/v2/settings/updateHomeKitURI', () => bridge.renew()),
    post('/api/v2/settings/restart', () => ({ ok: true })),
    post('/api/v2/settings/reboot', () => ({ ok: true })),
    post('/api/v2/settings/force_update', ({ body }) => ({ ok: true, environment: body['environment'] })),
    get(
      '/api/v2/settings/intercom',
      () => ({
        camera_ident: 'hall_camera',
        ...(home.telephone() ?? {
          open_device: 'hall_intercom',
          intercom_accept: { ident: 'hall_intercom', capability: 'power' },
          intercom_reject: { ident: 'hall_intercom', capability: 'silent' },
          intercom_call: { ident: 'hall_intercom', capability: 'call' },
        }),
      }),
      '1.1.140',
    ),
    get(
      '/api/v2/settings/assistant',
      () => home.assistant() ?? { proxy_socket_path: '', listen_address: '', listen_port: null },
      '1.1.248',
    ),
    get('/api/v2/gismeteo', ({ query }) => {
      const asked = (query.get('query') ?? '').toLowerCase();
      // An empty query finds nothing; without that test includes would fit every place. Capitals
      // do not matter: "lon" finds London.
      return { items: PLACES.filter((place) => asked && place.name.toLowerCase().includes(asked)) };
    }),
  ];
}
