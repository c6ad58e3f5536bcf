/*
 * Lists, creates, changes, orders and removes the zones of the house, and sets the places of
 * device tiles. Floors and rooms are both zones and differ by is_parent. Request bodies pass
 * through changes, which picks the permitted fields, and places through whole; the house is then
 * altered directly and record shapes what goes back. Handlers that alter something call notify
 * afterwards, so listeners are told once the new state is in place.
 */
import { HubError } from '../../contract';
import type { Zone } from '../house';
import type { HomeParts } from '../parts';
import { text } from '../text';
import { get, post, put, remove, type Route } from './router';

/** The order of the screen; devices name theirs by id. */
const DEVICE_GROUPS = [
  { id: 1, title: text('Свет и шторы', 'Light and curtains') },
  { id: 2, title: text('Климат', 'Climate') },
  { id: 3, title: text('Медиа', 'Media') },
  { id: 4, title: text('Безопасность', 'Safety') },
];

export function zones({ house, notify }: HomeParts): Route[] {
  /** Rooms that nobody has put on a floor are on one of the hub's own. */
  const list = () => {
    // The extra floor is added only when some room has a null parent_id, and its own id is null so
    // that those rooms match it.
    const stray = house.zones.some((zone) => !zone.is_parent && zone.parent_id === null);
    const own = { id: null, name: text('Без этажа', 'Default'), is_parent: true };
    return [...(stray ? [own] : []), ...house.zones.map(record)];
  };
  return [
    get('/api/v2/zones', list),
    get('/api/v2/zones/devices', ({ query }) => house.tree(query.get('ident'))),
    get('/api/v2/refs/device_groups', () => DEVICE_GROUPS, '1.1.180'),
    post('/api/v2/zones', ({ body }) => {
      const fields = changes(body);
      if (!fields.name) throw new HubError('A zone needs a name', 'WRONG_VALUE');
      const zone = house.addZone(fields);
      notify('settings-update');
      return record(zone);
    }),
    put('/api/v2/zones/:id', ({ params, body }) => {
      const zone = house.zone(Number(params[0]));
      // The parameters are split off and merged on their own. Assigned with the other fields they
      // would replace the whole object, and sending just an icon would lose name_ru and name_en.
      const { params: names, ...fields } = changes(body);
      Object.assign(zone, fields);
      Object.assign(zone.params, names);
      // The label is a separate field that the statistics and the network list show, so it has to
      // follow a new name.
      if (fields.name) zone.label = fields.name;
      notify('settings-update');
      return record(zone);
    }),
    remove('/api/v2/zones/:id', ({ params }) => {
      house.removeZone(Number(params[0]));
      notify('settings-update');
      return list();
    }),
    post('/api/v2/zones/position', ({ body }) => {
      const places = Object.entries((body['items'] ?? {}) as Record<string, unknown>);
      if (!places.length) throw new HubError('items must name the place of each room', 'WRONG_VALUE');
      for (const [id, place] of places) house.zone(Number(id)).position = whole(place);
      notify('settings-update');
      return { ok: true };
    }),
    post('/api/v2/devices/position', ({ body }) => {
      const positions = body['positions'];
      if (!Array.isArray(positions)) throw new HubError('positions must be a list', 'WRONG_VALUE');
      for (const { device_id, identifier = null, position } of positions) {
        const tiles = house.findById(device_id).tiles;
        // A tile without an identifier and a request without one both count as null, so the two
        // match.
        const tile = tiles.find((item) => (item.identifier ?? null) === identifier);
        if (!tile) throw new HubError(`Device ${device_id} has no tile "${identifier}"`, 'UNKNOWN_TILE', 404);
        tile.position = whole(position);
      }
      notify('settings-update');
      return { ok: true };
    }),
  ];
}

function record({ id, name, is_parent, parent_id, position, params }: Zone) {
  return { id, name, is_parent, parent_id, position, params };
}

/** Only what the client sent; names by language and the icon belong to the parameters. */
function changes(body: Record<string, unknown>): Partial<Zone> {
  // Tests for undefined rather than for a false value, so false and null get through: a null
  // parent_id takes a room off its floor.
  const taken = (names: string[]) =>
    Object.fromEntries(names.filter((name) => body[name] !== undefined).map((name) => [name, body[name]]));
  return { ...taken(['name', 'is_parent', 'parent_id']), params: taken(['name_ru', 'name_en', 'icon']) };
}

/**
 * Checks without converting, so the text "3" is refused while 0 and negative whole numbers pass.
 */
function whole(value: unknown): number {
  if (!Number.isInteger(value))
    throw new HubError(`A place must be a whole number, got ${value}`, 'WRONG_VALUE');
  return Number(value);
}
