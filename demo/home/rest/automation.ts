/*
 * Builds the routes that read, save, remove and run scenes and rules. The engine holds both lists,
 * and the handlers change these arrays in place, so the payload builders, which read them when
 * they are called, show a change at once. A rule has to pass wrongRule before its list is touched,
 * while a scene only needs a name. Most changes are answered with the whole payload again, and a
 * save may get a short answer where the client asks for it and the hub is new enough.
 */
import { gte } from 'semver';
import { HubError } from '../../contract';
import { describe } from '../automation/abilities';
import { spoken } from '../automation/conditions';
import { Automation } from '../automation/engine';
import {
  AND,
  COMPARISONS,
  MESSAGES,
  OR,
  SCENE_ACTION,
  SCENES,
  type Rule,
  type Scene,
} from '../automation/records';
import { DRIVERS } from '../catalogue';
import { KIND } from '../journal-entry';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, remove, type Route } from './router';

/** Hubs from here on give a single scene, a catalogue of scenes without their steps, and short answers to a save. */
const SINGLE_SCENE = '1.1.262';

/**
 * A saved body is merged into the stored rule as it is, so wrongRule turns down any name outside
 * this set before it can stick to the rule.
 */
const RULE_FIELDS = new Set([
  'id',
  'name',
  'action_id',
  'is_active',
  'action_name',
  'device_id',
  'device_name',
  'device_parameter',
  'params',
  'conditions',
]);

export function automation(home: HomeParts): Route[] {
  const { house, journal } = home;
  const engine = new Automation(home);
  // These references are taken once. Change the arrays with push and splice, because an array put
  // in their place would no longer be the one that these routes show.
  const { abilities, rules, scenes } = engine;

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

  // Messages and scenes appear as two extra devices, and their action types carry the same device
  // ids, so a client picks them as it picks a device action. For a scene the id is moved up by
  // SCENE_ACTION, while action holds the plain id as text; that text is what wrongRule looks up
  // when the rule comes back.
  const rulesPayload = () => ({
    actions: rules,
    devices: [
      ...devices(),
      { id: MESSAGES, ident: 'push', name: text('Уведомления', 'Notifications'), zone_id: null, params: {} },
      { id: SCENES, ident: 'scripts', name: text('Сценарии', 'Scenes'), zone_id: null, params: {} },
    ],
    actionTypes: [
      {
        id: 0,
        title: text('Уведомление', 'Notification'),
        action: 'send',
        device: 'push',
        device_id: MESSAGES,
        param_name: {
          title: text('Текст уведомления', 'Text of the notification'),
          type: 'text',
          template: true,
        },
      },
      ...abilities.actions.map(({ id, device, func }) => ({
        id,
        title: func.title,
        action: func.type,
        device: device.ident,
        device_id: device.id,
        param_name: describe(func),
      })),
      ...scenes.map(({ id, name }) => ({
        id: SCENE_ACTION + id,
        title: name,
        action: String(id),
        device: 'scripts',
        device_id: SCENES,
      })),
    ],
    settings: abilities.settings.map(({ id, name, device, field, title }) => ({
      id,
      name,
      device_id: device?.id ?? null,
      title,
      value: device ? spoken(device.status[field!] ?? null) : null,
    })),
    conditions: COMPARISONS,
    conditionTypes: [
      { id: AND, title: text('И', 'And') },
      { id: OR, title: text('Или', 'Or') },
    ],
    zones: zones(),
    scripts: scenes.map(({ id, name }) => ({ id, name })),
    drivers: DRIVERS.map(({ id, class_name }) => ({ id, class_name })),
    conditionsEx: {
      speed: [text('Стоит', 'Stands'), text('Тихо', 'Quiet'), text('Быстро', 'Fast')].map((title, value) => ({
        value,
        title,
      })),
      battery: [
        { value: 20, title: text('Садится', 'Low') },
        { value: 50, title: text('Половина', 'Half') },
      ],
    },
  });

  // Every device carries the abilities whose device id equals its own, or an empty list. Callers
  // pass their own scenes to show one of them or to leave out the steps; with no argument the full
  // list is read at that moment.
  const scenesPayload = (shown: Partial<Scene>[] = scenes) => ({
    zones: zones(),
    devices: devices().map((device) => ({
      ...device,
      device_functions: abilities.actions
        .filter((item) => item.device.id === device.id)
        .map(({ id, func }) => ({
          id,
          code: func.type,
          name: func.title,
          valueMin: func.valueMin,
          valueMax: func.valueMax,
        })),
    })),
    scripts: shown,
  });

  // The id is text from the path and is compared as a number. Throwing here also protects the
  // removals below: indexOf never gives -1, with which splice would take away the last item.
  const known = <Item extends { id: number }>(items: Item[], id: string): Item => {
    const found = items.find((item) => item.id === Number(id));
    if (!found) throw new HubError(`There is no rule or scene ${id}`, 'NOT_FOUND', 404);
    return found;
  };
  // Both parts must hold. At 1.1.261 a query with response=minimal still gets the full payload, at
  // 1.1.262 the short one.
  const isShort = (query: URLSearchParams) =>
    query.get('response') === 'minimal' && gte(home.version(), SINGLE_SCENE);

  // Gives the reason why a rule cannot be saved, or null when it can. The order matters:
  // conditions must be a filled array before its items are read, and the target is looked up only
  // once a device has been chosen.
  const wrongRule = (body: Record<string, unknown>): string | null => {
    // The cast checks nothing, so a field may be absent or of another type until a test below has
    // passed.
    const { device_id, device_name, action_name, device_parameter, conditions } = body as unknown as Rule;
    const strange = Object.keys(body).find((field) => !RULE_FIELDS.has(field));
    if (strange) return `nobody knows the field "${strange}"`;
    if (!Array.isArray(conditions) || !conditions.length)
      return text('У правила нет условий', 'The rule has no conditions');
    const { settings } = abilities;
    const lost = conditions.find(({ parameter }) => !settings.some(({ id }) => id === parameter));
    if (lost) return `there is no setting ${lost.parameter}`;
    // condition_type joins a condition to the one before it, so the first must carry 0.
    if (conditions[0].condition_type !== 0) return 'the first condition is joined to nothing';
    // Only null and undefined count as no choice, so an id of 0 would go on to the tests below.
    if (device_id === null || device_id === undefined)
      return text('Не выбрано, что делать', 'The rule has nothing to do');
    if (device_name === 'push') return device_id === MESSAGES ? null : `messages are not device ${device_id}`;
    if (device_name === 'scripts') {
      if (device_id !== SCENES || device_parameter !== null) return 'a scene has no device and no value';
      // action_name holds the id of the scene as text, not its title: scene 12 is named "12".
      return scenes.some(({ id }) => String(id) === action_name) ? null : `there is no scene ${action_name}`;
    }
    const target = abilities.actions.find(
      ({ device, func }) => device.ident === device_name && func.type === action_name,
    );
    // With no such ability the left side is undefined. It cannot equal device_id, because an
    // undefined one has already been turned down above.
    return target?.device.id === device_id ? null : `${device_name} ${device_id} cannot "${action_name}"`;
  };

  return [
    get('/api/v2/scripts', () => scenesPayload()),
    get(
      '/api/v2/scripts/catalog',
      () => scenesPayload(scenes.map(({ actions: _, ...scene }) => scene)),
      SINGLE_SCENE,
    ),
    get('/api/v2/scripts/:id', ({ params }) => scenesPayload([known(scenes, params[0])]), SINGLE_SCENE),
    post('/api/v2/scripts', ({ body, query }) => {
      if (!body['name']) throw new HubError('A scene needs a name', 'WRONG_VALUE');
      const old = scenes.find((item) => item.id === body['id']);
      // Fields missing from the body are not kept from the old scene: without actions it ends up
      // with no steps. The steps get new ids with every save, as id is written after the spread.
      const fields: Omit<Scene, 'id'> = {
        name: String(body['name']),
        is_notification: Boolean(body['is_notification']),
        actions: ((body['actions'] ?? []) as Scene['actions']).map((item) => ({
          ...item,
          id: engine.newId(),
        })),
      };
      // An old scene stays the same object, with its id and its place in the list. An id that
      // matches no scene is dropped and a new one is given.
      const saved = old ? Object.assign(old, fields) : { id: engine.newId(), ...fields };
      if (!old) scenes.push(saved);
      return isShort(query) ? { id: saved.id } : scenesPayload();
    }),
    remove('/api/v2/scripts/:id', ({ params }) => {
      scenes.splice(scenes.indexOf(known(scenes, params[0])), 1);
      return scenesPayload();
    }),
    post('/api/v2/scripts/run/:id', ({ params, user }) => {
      // This throws for an unknown id, so nothing is run or written to the journal.
      const scene = known(scenes, params[0]);
      engine.run(scene, user);
      journal.add({ kind: KIND.manual, user_id: user.id, state: scene.name });
      return { ok: true };
    }),
    get('/api/v2/actions', rulesPayload),
    post('/api/v2/actions', ({ body, query }) => {
      const wrong = wrongRule(body);
      if (wrong) throw new HubError(wrong, 'WRONG_VALUE');
      const old = rules.find((item) => item.id === body['id']);
      // An old rule keeps what the body does not name. For a new one the order of the spread
      // decides: the body may override is_active, but never the new id.
      const saved = old
        ? Object.assign(old, body)
        : ({ is_active: true, ...body, id: engine.newId() } as Rule);
      if (!old) rules.push(saved);
      engine.forget(saved);
      return isShort(query) ? { ok: true } : rulesPayload();
    }),
    remove('/api/v2/actions/:id', ({ params }) => {
      rules.splice(rules.indexOf(known(rules, params[0])), 1);
      return rulesPayload();
    }),
    post('/api/v2/actions/:id/active', ({ params, body }) => {
      // A body without is_active switches the rule off.
      known(rules, params[0]).is_active = Boolean(body['is_active']);
      return rulesPayload();
    }),
  ];
}
