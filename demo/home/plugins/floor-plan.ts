/*
 * Shows the house as a plan on a plugin's page and keeps that plan in a device. The plan is held
 * as JSON text with a version in the closure of floorPlan(); `dashboard_action` replaces the text
 * and raises the version, and `snapshot`, which pluginPage() adds, reads both through `mapping`.
 * planMapping() turns the plan's items into bindings and on the way collects the device commands
 * that the page may use. The mapping is not cached, so each one is built from the latest plan.
 */
import type { DemoUser } from '../../contract';
import { planDashboard } from '../dashboards/plugins';
import { device, type DemoDevice, type Status } from '../device';
import type { House } from '../house';
import { text } from '../text';
import { asked, digest, isJson, pluginPage, type PluginPage } from './plugin';

interface PlanItem {
  kind: 'light' | 'heating' | 'curtain' | 'television' | 'camera';
  id: string;
  /** In hundredths of the plan. */
  x: number;
  y: number;
}

interface PlanFloor {
  id: string;
  name: { ru: string; en: string };
  /**
   * Zones as rectangles in the same hundredths as the items: on the ground floor 48 + 30 + 22 fill
   * the upper edge. An item names no room; only its place puts it in one.
   */
  rooms: { zoneId: number; x: number; y: number; w: number; h: number }[];
  items: PlanItem[];
}

const at = (kind: PlanItem['kind'], id: string, x: number, y: number): PlanItem => ({ kind, id, x, y });

const FLOORS: PlanFloor[] = [
  {
    id: 'ground',
    name: { ru: '1 этаж', en: 'First floor' },
    rooms: [
      { zoneId: 15, x: 0, y: 0, w: 48, h: 58 },
      { zoneId: 13, x: 48, y: 0, w: 30, h: 40 },
      { zoneId: 21, x: 78, y: 0, w: 22, h: 40 },
      { zoneId: 12, x: 48, y: 40, w: 52, h: 24 },
      { zoneId: 14, x: 0, y: 58, w: 30, h: 42 },
      { zoneId: 18, x: 30, y: 58, w: 18, h: 42 },
      { zoneId: 19, x: 48, y: 64, w: 52, h: 36 },
    ],
    items: [
      at('light', 'living_chandelier', 24, 20),
      at('light', 'living_floor_lamp', 8, 43),
      at('light', 'living_strip', 40, 20),
      at('curtain', 'living_curtains', 8, 20),
      at('television', 'apple_tv_living', 40, 43),
      at('heating', 'radiator_1', 24, 43),
      at('light', 'kitchen_island', 57, 20),
      at('light', 'kitchen_worktop', 70, 20),
      at('light', 'study_switch', 89, 20),
      at('light', 'hall_light', 62, 52),
      at('camera', 'hall_camera', 84, 52),
      at('light', 'bath_light', 15, 82),
      at('light', 'garage_light', 62, 84),
      at('camera', 'garage_camera', 84, 84),
    ],
  },
  {
    id: 'upper',
    name: { ru: '2 этаж', en: 'Second floor' },
    rooms: [
      { zoneId: 16, x: 0, y: 0, w: 50, h: 100 },
      { zoneId: 17, x: 50, y: 0, w: 50, h: 60 },
      { zoneId: 22, x: 50, y: 60, w: 50, h: 40 },
    ],
    items: [
      at('light', 'bedroom_sconce', 14, 30),
      at('light', 'bedroom_night_light', 36, 30),
      at('curtain', 'bedroom_curtains', 14, 66),
      at('heating', 'radiator_3', 36, 66),
      at('light', 'nursery_light', 64, 19),
      at('light', 'nursery_night_light', 86, 19),
      at('curtain', 'nursery_curtains', 64, 42),
      at('camera', 'nursery_camera', 86, 42),
      at('light', 'wardrobe_light', 75, 84),
    ],
  },
];

/** The thermostat that reports each radiator's valve. */
const THERMOSTATS: Record<string, string> = {
  radiator_1: 'living_climate',
  radiator_3: 'virtual_thermostat_ex_bedroom',
};

/** A plan of the house with its lights: drawn by the plugin's page, kept by its device. */
export function floorPlan(house: House, page: PluginPage): DemoDevice {
  // Kept as text, because planHash is the digest of exactly this string.
  let configuration = JSON.stringify({ floors: FLOORS });
  let version = 1;

  const mapping = (user: DemoUser) => planMapping(house, configuration, version, user);
  const configure = (value: unknown): Status => {
    const action = asked(value);
    configuration = String(action['configuration']);
    version++;
    // Changes `item` in place, so that whoever holds the object sees the new plan.
    // bindingsRevision has to move with `version`, which the mapping gives as mappingRevision:
    // after the first save both are 2.
    Object.assign(item, { configuration, bindingsRevision: version });
    return {};
  };
  const item = {
    ...page.item,
    pluginIdent: 'floor_plan',
    bindingsRevision: version,
    configuration,
    configurationParam: 'floorplan',
  };
  return device(
    { ident: 'floor_plan', name: text('План дома', 'Floor plan'), icon: 'home', driver: 'plugin.floor_plan' },
    { tile: { dashboard: planDashboard(item) } },
    pluginPage({ page, mapping }),
    {
      commands: {
        dashboard_action: {
          // isJson() gives null for good text, and only then does the right side parse it, so
          // broken JSON gives a message and no exception.
          check: (value) =>
            isJson(value) ?? (asked(value)['operation'] === 'configure' ? null : 'only "configure" is known'),
          run: configure,
          result: () => ({ result: { saved: true } }),
          // Every client takes the new plan.
          event: ({ ident }) => ({ name: 'notify', payload: { system: true, type: 'device-update', ident } }),
        },
      },
    },
  );
}

function planMapping(house: House, configuration: string, version: number, user: DemoUser) {
  const functions = new Map<string, Status>();
  // Notes a function under a key such as `hall_light.power` and gives the key back. An item that
  // stands on the plan twice still yields one entry, and `more` can override the defaults,
  // `writable` among them.
  const channel = (ident: string, command: string, field: string, more: Status = {}) => {
    const key = `${ident}.${field}`;
    functions.set(key, { key, ident, command, path: [field], buttons: [], writable: true, ...more });
    return key;
  };
  const onOff = (ident: string, more?: Status) => {
    // Of a wall switch with several keys the first one.
    const isSingle = 'power' in house.find(ident).status;
    const power = isSingle
      ? channel(ident, 'power', 'power', more)
      : channel(ident, 'set_power_1', 'power_1', more);
    return { power, values: { on: true, off: false } };
  };
  const bind: Record<PlanItem['kind'], (ident: string) => Status> = {
    light: (ident) => {
      const isDimmed = 'brightness' in house.find(ident).status;
      const range = { valueMin: 0, valueMax: 100 };
      // False for a lamp without brightness; then no such function is noted and `dimmers` stays
      // empty.
      const key = isDimmed && channel(ident, 'set_brightness', 'brightness', range);
      return { target: { ...onOff(ident), dimmers: key ? [{ key, ambiguous: false }] : [] } };
    },
    heating: (valve) => ({ thermostat: THERMOSTATS[valve], valve, type: 'radiator' }),
    curtain: (ident) => {
      // The three actions write different values, 2, 0 and 1, to this one function.
      const key = channel(ident, 'move', 'curtain');
      const actions = { open: { key, value: 2 }, stop: { key, value: 0 }, close: { key, value: 1 } };
      return { bound: { mode: key, position: null, actions, directionSlot: ident }, open: 100, closed: 0 };
    },
    television: (ident) => ({ target: onOff(ident, { writable: false }) }),
    camera: (ident) => ({ target: { deviceId: house.find(ident).id, ident } }),
  };
  const label = (id: string) => (id in THERMOSTATS ? text('Радиатор', 'Radiator') : house.find(id).name);
  const { floors } = JSON.parse(configuration) as { floors: PlanFloor[] };
  // Goes through the floors in order, so the curtains of the built-in plan come as living room,
  // bedroom, nursery. Lights carry their id as `groupId`, the other kinds as `id`.
  const bindings = (kind: PlanItem['kind']) =>
    floors.flatMap((floor) =>
      floor.items
        .filter((item) => item.kind === kind)
        .map(({ id }) => ({
          result: { floorId: floor.id, [kind === 'light' ? 'groupId' : 'id']: id, label: label(id) },
          ...bind[kind](id),
        })),
    );
  // Has to come before `functions` is read for the return: the calls in `bind` fill that map as a
  // side effect, and the list would be empty without them.
  const features = {
    lights: bindings('light'),
    heating: bindings('heating'),
    curtains: bindings('curtain'),
    televisions: bindings('television'),
    cameras: bindings('camera'),
  };
  return {
    mappingVersion: 1,
    userId: user.id,
    planHash: digest(configuration),
    planVersion: version,
    mappingRevision: version,
    functions: [...functions.values()],
    features,
  };
}
