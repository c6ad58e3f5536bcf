/*
 * Serves the plugin and network pages from lists held in memory. Each call of system creates its
 * own environment, plugin lists and machines, and the handlers change them in place, so later
 * requests see what earlier ones did. A posted plan first selects the environment, then marks
 * plugins in its list as installed or removed. If the caller accepts progress, step plays the
 * installation out before the final catalogue is returned.
 */
import { HubError } from '../../contract';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, type Route } from './router';

/** The numbers that a plan of plugin changes uses. */
const ACTION = { install: 1, update: 2, delete: 3 };

/**
 * The field installed holds the version in place and is absent while the plugin is not installed.
 * A difference from version means an update is waiting, as with 2.3.1 against 2.4.0.
 */
interface Plugin {
  id: string;
  name: string;
  version: string;
  installed?: string;
  description: string;
  changelog?: string;
}

interface Installed {
  id: string;
  status: string;
  error?: string;
}

/** What keeps the hub itself running: plugins and the network. */
export function system({ house }: HomeParts): Route[] {
  let environment = 'production';
  let enabled = true;
  const plugins: Plugin[] = [
    {
      id: 'zigbee',
      name: 'Zigbee',
      version: '2.4.0',
      installed: '2.3.1',
      description: text('Лампы, розетки и датчики Zigbee', 'Zigbee lamps, sockets and sensors'),
      changelog: text('Быстрее находит новые устройства\nЗамки', 'Finds new devices faster\nLocks'),
    },
    {
      id: 'dali',
      name: 'DALI',
      version: '1.8.2',
      installed: '1.8.2',
      description: text('Светильники DALI', 'DALI lamps'),
    },
    {
      id: 'knx',
      name: 'KNX',
      version: '3.0.1',
      installed: '3.0.1',
      description: text('Шина KNX', 'The KNX bus'),
    },
    {
      id: 'pool',
      name: text('Бассейн', 'Pool'),
      version: '0.9.0',
      description: text('Фильтры и подогрев', 'Filters and heating'),
    },
    {
      id: 'modbus',
      name: 'Modbus',
      version: '1.4.0',
      installed: '1.3.2',
      description: text('Контроллеры Modbus', 'Modbus controllers'),
    },
  ];
  /** There is always one that does not go in: its server cannot be reached. */
  const BROKEN = { modbus: text('Сервер обновлений не отвечает', 'The update server does not answer') };
  // The spread makes a separate object, so installing the beta leaves the production entry alone.
  // It starts out with the same installed version, 2.3.1.
  const testing: Plugin[] = [
    { ...plugins[0], version: '2.5.0-beta.1' },
    {
      id: 'matter',
      name: 'Matter',
      version: '0.3.0',
      description: text('Устройства Matter', 'Matter devices'),
    },
  ];
  // A function rather than a constant, because plugins depends on the environment at the moment of
  // the call.
  const catalogue = () => ({
    environment,
    enabled,
    plugins: environment === 'development' ? testing : plugins,
    branches: { production: plugins, development: testing },
  });

  // One number sets the end of both network identifiers and the age in seconds: 31 becomes 1f in
  // the hexadecimal one, and updated_at lies 31 seconds before the list was made.
  const machine = (name: string, last: number, zone_id: number, icon: string, connected = true) => ({
    name,
    ip: `192.168.1.${last}`,
    mac: `02:42:c0:a8:01:${last.toString(16).padStart(2, '0')}`,
    icon,
    connected,
    zone_id,
    updated_at: new Date(Date.now() - last * 1000).toISOString(),
  });
  const machines = [
    machine(text('Телевизор', 'Television'), 31, 15, 'tv'),
    machine(text('Колонка', 'Speaker'), 32, 15, 'speaker', false),
    machine(text('Чайник', 'Kettle'), 41, 13, 'kettle'),
    machine(text('Камера у входа', 'Entrance camera'), 51, 12, 'camera'),
    machine(text('Ноутбук', 'Laptop'), 61, 21, 'home'),
    machine(text('Зарядка', 'Charger'), 71, 19, 'socket'),
  ];
  // Machines are matched to rooms on each request, so a changed zone_id shows at once. One whose
  // zone_id belongs to no room is not listed.
  const network = () => ({
    items: house.zones
      .filter((zone) => !zone.is_parent)
      .map(({ id, label }) => ({ id, title: label, items: machines.filter((item) => item.zone_id === id) })),
  });

  return [
    get('/api/plugins', catalogue, '1.1.165'),
    post(
      '/api/plugins',
      ({ body, progress }) => {
        const plan = Object.entries((body['plugins'] ?? {}) as Record<string, { action: number }>);
        const installation: Installed[] = [];
        // Has to come before the loop, since catalogue picks the list in which the plan's ids are
        // looked up by this value.
        environment = String(body['environment'] ?? environment);
        for (const [id, { action }] of plan) {
          const plugin = catalogue().plugins.find((item) => item.id === id);
          if (!plugin) throw new HubError(`There is no plugin "${id}"`, 'NOT_FOUND', 404);
          if (action === ACTION.delete) delete plugin.installed;
          // A removal is finished by now and goes no further, so it gets no entry in installation
          // and no progress.
          if (action !== ACTION.install && action !== ACTION.update) continue;
          const error = (BROKEN as Record<string, string>)[id];
          // A failed plugin keeps the version it had: modbus stays at 1.3.2 and is reported as
          // failed with its error.
          if (!error) plugin.installed = plugin.version;
          installation.push({ id, status: error ? 'failed' : 'installed', error });
        }
        enabled = Boolean(body['enabled'] ?? enabled);
        // Called only after step has ended, so the answer shows the catalogue as it is then.
        const done = () => ({ ...catalogue(), installation });
        return progress ? step(installation, progress).then(done) : done();
      },
      '1.1.165',
    ),
    get('/api/v3/network', network),
    post('/api/v3/network', ({ body }) => {
      // The hardware identifier is the key, because the name and the room are what this request
      // changes.
      const found = machines.find((item) => item.mac === body['mac']);
      if (!found) throw new HubError(`The network has no device ${body['mac']}`, 'NOT_FOUND', 404);
      Object.assign(found, { name: body['name'], zone_id: Number(body['zone_id']) });
      return network();
    }),
  ];
}

/** Reports each plugin as it goes in, one after the other. */
async function step(items: Installed[], progress: (entries: unknown[]) => void): Promise<void> {
  // Each round shows finished entries with their result, the current one as installing and the
  // rest as pending. Two plugins make two reports 700 ms apart; the result of the last one arrives
  // only with the final answer.
  for (let current = 0; current < items.length; current++) {
    progress(
      items.map((item, place) =>
        place < current ? item : { id: item.id, status: place === current ? 'installing' : 'pending' },
      ),
    );
    await new Promise((resolve) => setTimeout(resolve, 700));
  }
}
