import { HubError } from '../../contract';
import type { DeviceFunction } from '../../../src/core/records/home';
import { DRIVERS } from '../catalogue';
import type { DemoDevice } from '../device';
import { KIND } from '../journal';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, remove, type Route } from './router';

/** Hubs from here on give a single scene, and a catalogue without the scenes. */
const SINGLE_SCENE = '1.1.262';

interface Scene {
  id: number;
  name: string;
  is_notification: boolean;
  actions: { id: number; device_function_id: number; parameter?: unknown; delay?: unknown }[];
}

type Rule = Record<string, unknown> & { id: number };

const COMPARISONS = [
  { id: 0, title: '=', type: 'value' },
  { id: 1, title: '<', type: 'value' },
  { id: 2, title: '>', type: 'value' },
  { id: 3, title: '<', type: 'time' },
  { id: 4, title: '>', type: 'time' },
  { id: 5, title: '<=', type: 'value' },
  { id: 6, title: '>=', type: 'value' },
  { id: 7, title: '<>', type: 'value' },
  { id: 8, title: '=', type: 'time' },
];

/** Something that a device can be told to do, as rules and scenes name it. */
interface Ability {
  id: number;
  device: DemoDevice;
  func: DeviceFunction;
}

export function automation(home: HomeParts): Route[] {
  const { house, journal } = home;
  let nextId = 100;

  const abilities = (): Ability[] =>
    house.devices.flatMap((device) =>
      device.tiles
        .flatMap((tile) => tile.functions ?? [])
        .map((func, index) => ({ id: device.id * 100 + index, device, func }))
        .filter(({ func }) => typeof func.title === 'string' && String(func.data?.value).startsWith(':')),
    );
  const ability = (ident: string, type: string) => {
    const found = abilities().find(({ device, func }) => device.ident === ident && func.type === type);
    if (!found) throw new Error(`${ident} has no function "${type}"`);
    return found;
  };
  const step = (id: number, ident: string, type: string, parameter: unknown, delay = 0) => ({
    id,
    device_function_id: ability(ident, type).id,
    parameter,
    delay,
  });

  const scenes: Scene[] = [
    {
      id: 1,
      name: text('Кино', 'Film night'),
      is_notification: false,
      actions: [
        step(1, 'living_curtains', 'curtain', 1),
        step(2, 'living_chandelier', 'brightness', 15),
        step(3, 'living_floor_lamp', 'power', false),
      ],
    },
    {
      id: 2,
      name: text('Доброе утро', 'Good morning'),
      is_notification: true,
      actions: [step(4, 'bedroom_curtains', 'curtain', 2), step(5, 'kitchen_kettle', 'power', true, 5)],
    },
    {
      id: 3,
      name: text('Все ушли', 'Everybody has left'),
      is_notification: true,
      actions: [step(6, 'living_chandelier', 'power', false), step(7, 'hall_security', 'power', true, 1)],
    },
  ];
  const setting = (ident: string, field: string) => `${ident}___status___${field}`;
  const rules: Rule[] = [
    rule(1, text('Протечка: перекрыть воду', 'Leak: shut the water off'), 'water_meter', 'power', false, [
      ['bath_leak', 'leak', 'true'],
    ]),
    rule(2, text('Свет в прихожей', 'Light in the hallway'), 'hall_light', 'power', true, [
      ['hall_motion', 'motion', 'true'],
    ]),
    {
      ...rule(3, text('Окно открыто', 'A window is open'), 'study_window', '', null, [
        ['study_window', 'magnet', 'true'],
      ]),
      device_id: -2,
      device_name: 'push',
      action_name: 'send',
      action_id: 0,
      device_parameter: text('Окно в кабинете открыто', 'The study window is open'),
    },
  ];

  function rule(
    id: number,
    name: string,
    ident: string,
    type: string,
    value: unknown,
    tests: string[][],
  ): Rule {
    const target = type ? ability(ident, type) : undefined;
    return {
      id,
      name,
      is_active: true,
      action_id: target?.id,
      action_name: target?.func.data?.command,
      device_id: house.find(ident).id,
      device_name: ident,
      device_parameter: value === null ? null : String(value),
      params: {},
      conditions: tests.map(([sensor, field, wanted], index) => ({
        parameter: settings().find((item) => item.name === setting(sensor, field))?.id,
        condition: 0,
        value: wanted,
        condition_type: 0,
        condition_index: index,
        group_index: 0,
        hold_sec: 0,
      })),
    };
  }

  function settings() {
    const time = { id: 1, name: 'TIME', device_id: null, title: text('Время', 'Time'), value: null };
    const measured = house.devices.flatMap((device) =>
      (device.tiles[0]?.functions ?? []).flatMap((func) =>
        (func.models ?? []).map((path, index) => {
          const field = path.split('.').at(-1)!;
          const list = func.measures?.[index] === 'boolean';
          const title = func.titles?.[index];
          return {
            id: device.id * 100 + 50 + index,
            name: setting(device.ident, field),
            device_id: device.id,
            title: list ? { title, type: 'onoff' } : title,
            value: device.status[field] ?? null,
          };
        }),
      ),
    );
    const weather = house.devices.find((device) => device.driver === 'gismeteo.v1');
    const sun = [
      ['sunrise', text('Рассвет', 'Sunrise')],
      ['sunset', text('Закат', 'Sunset')],
    ].map(([field, title], index) => ({
      id: 2 + index,
      name: setting(weather?.ident ?? '', field),
      device_id: weather?.id,
      title,
      value: weather?.status[field],
    }));
    return [time, ...sun, ...measured];
  }

  const zones = () =>
    house.zones.filter((zone) => !zone.is_parent).map(({ id, label }) => ({ id, name: label }));
  const devices = () =>
    house.devices.map((device) => ({
      id: device.id,
      ident: device.ident,
      name: device.name,
      zone_id: device.zone,
      driver_id: house.driver(device)?.id,
      params: { icon: device.icon, disabled: Boolean(device.params['disabled']) },
    }));

  const rulesPayload = () => ({
    actions: rules,
    devices: [
      ...devices(),
      { id: -2, ident: 'push', name: text('Уведомления', 'Notifications'), zone_id: null, params: {} },
      { id: -1, ident: 'scripts', name: text('Сценарии', 'Scenes'), zone_id: null, params: {} },
    ],
    actionTypes: [
      ...abilities().map(({ id, device, func }) => ({
        id,
        title: func.title,
        action: func.data?.command,
        device: device.ident,
        device_id: device.id,
        param_name: parameter(func),
      })),
      ...scenes.map(({ id, name }) => ({
        id: 900_000 + id,
        title: name,
        action: String(id),
        device: 'scripts',
        device_id: -1,
      })),
    ],
    settings: settings(),
    conditions: COMPARISONS,
    conditionTypes: [
      { id: 0, title: text('И', 'And') },
      { id: 1, title: text('ИЛИ', 'Or') },
    ],
    zones: zones(),
    scripts: scenes.map(({ id, name }) => ({ id, name })),
    drivers: DRIVERS.map(({ id, class_name }) => ({ id, class_name })),
    conditionsEx: {
      curtain: [
        { value: 1, title: text('Закрыто', 'Closed') },
        { value: 2, title: text('Открыто', 'Open') },
      ],
    },
  });

  const scenesPayload = (shown = scenes) => ({
    zones: zones(),
    devices: devices().map((device) => ({
      ...device,
      device_functions: abilities()
        .filter((item) => item.device.id === device.id)
        .map(({ id, func }) => ({ id, code: func.type, name: func.title })),
    })),
    scripts: shown,
  });

  const scene = (id: string) => {
    const found = scenes.find((item) => item.id === Number(id));
    if (!found) throw new HubError(`There is no scene ${id}`, 'NOT_FOUND', 404);
    return found;
  };
  const known = (id: string) => {
    const found = rules.find((item) => item.id === Number(id));
    if (!found) throw new HubError(`There is no rule ${id}`, 'NOT_FOUND', 404);
    return found;
  };

  return [
    get('/api/v2/scripts', () => scenesPayload()),
    get('/api/v2/scripts/catalog', () => scenesPayload([]), SINGLE_SCENE),
    get('/api/v2/scripts/:id', ({ params }) => scenesPayload([scene(params[0])]), SINGLE_SCENE),
    post('/api/v2/scripts', ({ body, query }) => {
      if (!body['name']) throw new HubError('A scene needs a name', 'WRONG_VALUE');
      const actions = ((body['actions'] ?? []) as Scene['actions']).map((item) => ({
        ...item,
        id: nextId++,
      }));
      const old = scenes.find((item) => item.id === body['id']);
      const fields = {
        name: String(body['name']),
        is_notification: Boolean(body['is_notification']),
        actions,
      };
      const saved = old ? Object.assign(old, fields) : { id: nextId++, ...fields };
      if (!old) scenes.push(saved);
      return query.get('response') === 'minimal' ? { id: saved.id } : scenesPayload();
    }),
    remove('/api/v2/scripts/:id', ({ params }) => {
      scenes.splice(scenes.indexOf(scene(params[0])), 1);
      return scenesPayload();
    }),
    post('/api/v2/scripts/run/:id', ({ params, user }) => {
      const { name, actions } = scene(params[0]);
      for (const { device_function_id, parameter: value } of actions) {
        const found = abilities().find((item) => item.id === device_function_id);
        if (found) home.act(found.device.ident, found.func.data!.command, typed(value), user);
      }
      journal.add({ kind: KIND.manual, user_id: user.id, state: name });
      return { ok: true };
    }),
    get('/api/v2/actions', rulesPayload),
    post('/api/v2/actions', ({ body, query }) => {
      const old = rules.find((item) => item.id === body['id']);
      if (old) Object.assign(old, body);
      else rules.push({ is_active: true, ...body, id: nextId++ });
      return query.get('response') === 'minimal' ? { ok: true } : rulesPayload();
    }),
    remove('/api/v2/actions/:id', ({ params }) => {
      rules.splice(rules.indexOf(known(params[0])), 1);
      return rulesPayload();
    }),
    post('/api/v2/actions/:id/active', ({ params, body }) => {
      known(params[0])['is_active'] = Boolean(body['is_active']);
      return { ok: true };
    }),
  ];
}

/** How a rule asks for the value of an action. */
function parameter({ title, buttons, icon }: DeviceFunction) {
  if (!buttons) return { title, type: 'text', icon, template: true };
  if (buttons.length === 2 && !buttons[0].title) return { title, type: 'onoff', icon };
  return {
    title,
    type: 'list',
    icon,
    items: buttons.map(({ value, title: name }) => ({ value, title: name })),
  };
}

/** Values come as the user typed them. */
function typed(value: unknown): unknown {
  if (value === 'true' || value === 'on') return true;
  if (value === 'false' || value === 'off') return false;
  return typeof value === 'string' && value !== '' && !Number.isNaN(Number(value)) ? Number(value) : value;
}
