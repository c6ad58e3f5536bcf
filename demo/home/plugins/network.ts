/*
 * Offers a map of the house's devices and how they are connected, and lets clients link one device
 * to another. The links live in one array in the closure of radioNetwork(): `link` and `unlink`
 * change it, and map() reads it afresh for each query. Routes and wiring come from constants and
 * stay as they are. Each change of the links raises the counter `changes` in the device's status,
 * by which a client can tell that its map is out of date.
 */
import { HubError, type DemoUser } from '../../contract';
import { networkDashboard } from '../dashboards/plugins';
import { device, type DemoDevice, type Status } from '../device';
import type { House } from '../house';
import { text } from '../text';
import { digest, pluginPage, type PluginPage } from './plugin';

/** Devices on the mains pass on what others say. */
const ROUTERS = [
  'living_floor_lamp',
  'kitchen_air',
  'bath_floor',
  'study_socket',
  'bedroom_humidifier',
  'nursery_air',
  'garage_air',
];

/** Who speaks through whom, and how well: per cent. */
const ROUTES: Record<string, [router: string, quality: number]> = {
  living_strip: ['living_floor_lamp', 92],
  living_humidifier: ['living_floor_lamp', 88],
  kitchen_smoke: ['kitchen_air', 71],
  hall_lock: ['kitchen_air', 64],
  hall_motion: ['study_socket', 83],
  hall_door: ['study_socket', 35],
  bath_leak: ['bath_floor', 90],
  study_switch: ['study_socket', 95],
  study_window: ['study_socket', 58],
  bedroom_night_light: ['bedroom_humidifier', 94],
  wardrobe_air: ['bedroom_humidifier', 42],
  nursery_night_light: ['nursery_air', 96],
  terrace_lamp: ['garage_air', 0],
  terrace_air: ['garage_air', 0],
};

/**
 * The order counts: the position plus one is the number of the input on the curtain module, both
 * in its node and in its edges, so bedroom_curtains is input 2.
 */
const INPUTS = ['living_curtains', 'bedroom_curtains', 'nursery_curtains'];

/**
 * The bounds belong to the lower step: 75 is still medium, 50 still low. Of the routes, 83 gives
 * good, 71 medium, 35 low and 0 unknown.
 */
const quality = (percent: number): string =>
  percent > 75 ? 'good' : percent > 50 ? 'medium' : percent ? 'low' : 'unknown';

interface Link {
  source: string;
  target: string;
  sourceInput?: number;
}

/** A map of the house's radio network and its bus, with the links that people make from device to device. */
export function radioNetwork(house: House, page: PluginPage): DemoDevice {
  const links: Link[] = [{ source: 'study_switch', target: 'living_strip' }];
  // Direction matters, so a link and its reverse are two links; `sourceInput` is not compared.
  const isSame = (link: Link, other: Link) => link.source === other.source && link.target === other.target;

  const channel = (key: string, command: string, writable = true) => ({
    key,
    ident: 'radio_network',
    command,
    path: ['changes'],
    buttons: [],
    writable,
  });
  // Only the user's id varies. The links are not part of the mapping but come with the map, so the
  // revision can stay at 1.
  const mapping = (user: DemoUser) => ({
    mappingVersion: 1,
    userId: user.id,
    planHash: digest(''),
    planVersion: 1,
    mappingRevision: 1,
    kind: 'plugin',
    functions: [channel('state', 'snapshot', false), channel('link', 'link'), channel('unlink', 'unlink')],
    features: {
      network: { state: 'state', actions: { connect: 'link', disconnect: 'unlink' }, queries: ['map'] },
    },
  });
  /** Whoever looks at the map hears that there is something new to see. */
  const changed = (_: unknown, status: Status) => ({ changes: Number(status['changes']) + 1 });
  const change = (run: (link: Link) => void) => ({
    check: (value: unknown) => (isLink(value) ? null : 'a link has a source and a target'),
    run: (value: unknown, status: Status) => {
      const link = value as Link;
      // Looks both ends up before the list is touched, so a lookup that throws leaves links and
      // counter as they were.
      for (const end of [link.source, link.target]) house.find(end);
      // Throws for a link that is there already, or is not there to remove; the counter then
      // stays, and only real changes raise it.
      run(link);
      return changed(value, status);
    },
    result: () => ({ result: { links: links.length } }),
  });

  return device(
    {
      ident: 'radio_network',
      name: text('Сеть устройств', 'Device network'),
      icon: 'hub',
      driver: 'plugin.network',
    },
    { status: { changes: 1 }, tile: { dashboard: networkDashboard({ ...page.item, configuration: '{}' }) } },
    pluginPage({ page, mapping, query: () => map(house, links) }),
    {
      commands: {
        link: change((link) => {
          if (links.some((other) => isSame(link, other))) {
            throw new HubError(text('Связь уже есть', 'They are linked already'), 'LINKED');
          }
          links.push(link);
        }),
        unlink: change((link) => {
          const index = links.findIndex((other) => isSame(link, other));
          if (index < 0) throw new HubError(text('Связи нет', 'They are not linked'), 'NOT_LINKED');
          // Removes in place, since the commands and the map query share this one array.
          links.splice(index, 1);
        }),
      },
    },
  );
}

const isLink = (value: unknown): value is Link => {
  const { source, target } = (value ?? {}) as Link;
  return typeof source === 'string' && typeof target === 'string';
};

function map(house: House, links: Link[]) {
  const zone = (item: DemoDevice) => house.zones.find(({ id }) => id === item.zone)?.label ?? '';
  const node = (ident: string, kind: string, glyph: string) => {
    const item = house.find(ident);
    const { connected, battery } = item.status;
    // Being offline wins over the battery. A connected device counts as asleep as soon as its
    // status has a battery, even at 0, since only undefined means online.
    return {
      id: ident,
      deviceId: item.id,
      kind,
      glyph,
      label: item.name,
      detail: zone(item),
      battery: battery ?? null,
      state: !connected ? 'offline' : battery === undefined ? 'online' : 'asleep',
    };
  };
  const bus = (id: string, kind: string, label: string, glyph: string, more: Status = {}) => ({
    id,
    kind,
    glyph,
    label,
    state: 'online',
    ...more,
  });
  // The edges refer to these ids, so a device that gets an edge below needs its node here.
  const nodes = [
    { ...node('hub', 'controller', '⌂'), detail: '' },
    ...ROUTERS.map((ident) => node(ident, 'router', 'R')),
    ...Object.keys(ROUTES).map((ident) => node(ident, 'device', '•')),
    bus('knx', 'bus', text('Шина KNX', 'KNX bus'), '≋'),
    bus('dali', 'module', text('Шлюз DALI', 'DALI gateway'), 'D'),
    bus('terminal', 'terminal', text('Модуль штор', 'Curtain module'), 'T', {
      inputs: INPUTS.map((ident, index) => ({ number: index + 1, label: house.find(ident).name })),
    }),
    ...INPUTS.map((ident) => node(ident, 'device', '▤')),
    node('living_chandelier', 'device', '◐'),
    node('kitchen_island', 'device', '◐'),
  ];
  // Each router hangs on the hub and on its neighbour in ROUTERS: slice(1) shifts the index by
  // one, so at index 0 kitchen_air is joined to living_floor_lamp, and seven routers give six such
  // edges. A route runs from the router to the device: hall_lock, at 64 per cent, becomes a medium
  // edge from kitchen_air.
  const edges = [
    ...ROUTERS.map((ident) => ({
      source: 'hub',
      target: ident,
      kind: 'route',
      quality: 'good',
      label: '96 %',
    })),
    ...ROUTERS.slice(1).map((ident, index) => ({ source: ROUTERS[index], target: ident })),
    ...Object.entries(ROUTES).map(([ident, [router, percent]]) => ({
      source: router,
      target: ident,
      kind: 'route',
      quality: quality(percent),
      label: `${percent} %`,
    })),
    { source: 'hub', target: 'knx', kind: 'bus' },
    { source: 'hub', target: 'dali', kind: 'bus' },
    { source: 'knx', target: 'terminal', kind: 'bus' },
    ...INPUTS.map((ident, index) => ({
      source: 'terminal',
      sourceInput: index + 1,
      target: ident,
      kind: 'wired',
    })),
    ...['living_chandelier', 'kitchen_island'].map((ident) => ({
      source: 'dali',
      target: ident,
      kind: 'wired',
    })),
  ];
  return { nodes, edges, links };
}
