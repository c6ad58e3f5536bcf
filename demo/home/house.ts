/*
 * Keeps a home as two flat arrays: zones, where floors and rooms are tied by parent_id, and
 * devices, each tied to a zone by its id. The constructor fills both from floor descriptions, and
 * later calls add, move or drop entries in place. Adding, moving or removing a device leaves its
 * ident in a private set, and tree() reads that set to choose between a short answer and a full
 * snapshot. A separate function generates a floor of lamps in the shape the constructor takes.
 */
import type { Room } from '../../src/core/records/home';
import { HubError } from '../contract';
import { DRIVERS, traitsOf, type DriverRecord } from './catalogue';
import { loadDashboard } from './dashboards/load';
import { device, model, type DemoDevice } from './device';
import type { DemoFloor } from './rooms/room';
import { speak } from './text';

export interface Zone {
  id: number;
  name: string;
  /** The name in both languages, for what the hub itself writes. */
  label: string;
  is_parent: boolean;
  parent_id: number | null;
  position: number;
  params: Record<string, unknown>;
}

/** Floors, rooms and the devices in them. */
export class House {
  readonly zones: Zone[] = [];
  readonly devices: DemoDevice[] = [];
  /** Idents of the devices that came, moved or went while somebody may have been looking. */
  private readonly moved = new Set<string>();
  /**
   * One counter serves both zones and devices made at run time, so no number is handed out twice.
   */
  private nextId = 5000;

  constructor(floors: DemoFloor[]) {
    floors.forEach(({ id, label, params, rooms }, place) => {
      const floor = { is_parent: true, parent_id: null, position: place, params };
      this.zones.push({ id, name: speak(label, 'ru'), label, ...floor });
      rooms.forEach((room, position) => {
        this.zones.push({
          id: room.id,
          name: speak(room.label, 'ru'),
          label: room.label,
          is_parent: false,
          parent_id: id,
          position,
          params: room.params,
        });
        // The id comes from the room: the third device of room 12 gets 12 * 100 + 2 + 1 = 1203. Up
        // to 100 devices in a room keep clear of the ids of the next one.
        room.devices.forEach((item, index) => this.moveIn(item, room.id * 100 + index + 1, room.id, index));
      });
    });
  }

  /** Gives a device its id, its charts theirs, and a room. */
  moveIn(item: DemoDevice, id: number, zone: number | null, position: number): DemoDevice {
    // Writes into the item that was passed in, its tiles and their functions, and stores that same
    // object, so the caller's reference stays the live one.
    Object.assign(item, { id, zone, position });
    item.tiles.forEach((tile, place) => {
      tile.device_id = id;
      tile.position = position + place;
      tile.functions?.forEach((func, index) => {
        if (func.view !== 'graph') return;
        // The index counts every function of the tile, not just graphs. For device 1203 a graph in
        // third place gets 120302, and its model becomes stats.1203.120302.current.
        func.device_function_id = id * 100 + index;
        // Always the period that the client last asked for.
        func.model = `stats.${id}.${func.device_function_id}.current`;
      });
    });
    this.devices.push(item);
    return item;
  }

  find(ident: unknown): DemoDevice {
    const found = this.devices.find((item) => item.ident === ident);
    if (!found) throw new HubError(`There is no device "${String(ident)}"`, 'UNKNOWN_DEVICE', 404);
    return found;
  }

  findById(id: number): DemoDevice {
    const found = this.devices.find((item) => item.id === id);
    if (!found) throw new HubError(`There is no device ${id}`, 'UNKNOWN_DEVICE', 404);
    return found;
  }

  zone(id: number): Zone {
    const found = this.zones.find((zone) => zone.id === id);
    if (!found) throw new HubError(`There is no zone ${id}`, 'UNKNOWN_ZONE', 404);
    return found;
  }

  driver(item: DemoDevice): DriverRecord | undefined {
    return DRIVERS.find((driver) => driver.class_name === item.driver);
  }

  /** The whole tree; or, for a device that everybody knows, the rooms that hold it. */
  tree(ident?: string | null): Room[] {
    // Nothing is ever taken out of the moved set, so a device that was once added, placed
    // elsewhere or removed gets the full tree from then on.
    const known = ident && !this.moved.has(ident) && this.devices.some((item) => item.ident === ident);
    const rooms = this.zones.map((zone): Room => {
      const here = this.devices.filter((item) => item.zone === zone.id && !item.params['disabled']);
      return {
        id: zone.id,
        title: zone.name,
        parent_id: zone.parent_id,
        is_parent: zone.is_parent,
        position: zone.position,
        params: zone.params,
        devices: here.filter((item) => !known || item.ident === ident).flatMap((item) => item.tiles),
      };
    });
    if (known) return rooms.filter((room) => room.devices.length);
    // An ident was asked for but the short answer would not do, and the flag says that these are
    // all the rooms. The room objects are made anew on each call, so it does not stick to the
    // zones.
    if (ident) for (const room of rooms) room.full_snapshot = true;
    return rooms;
  }

  addZone(fields: Partial<Zone>): Zone {
    const parent = fields.parent_id ?? null;
    if (parent !== null && !this.zone(parent).is_parent) {
      throw new HubError(`Zone ${parent} is not a floor`, 'WRONG_PARENT');
    }
    // Given fields replace the defaults above the spread, while parent and position come after it
    // and cannot be overridden. The new zone is not in the list yet, so the third room of a floor
    // gets position 2.
    const zone: Zone = {
      id: this.newId(),
      name: '',
      label: fields.name ?? '',
      is_parent: false,
      params: {},
      ...fields,
      parent_id: parent,
      position: this.zones.filter((other) => other.parent_id === parent).length,
    };
    this.zones.push(zone);
    return zone;
  }

  /** A floor takes its rooms along; the devices stay, in no room. */
  removeZone(id: number): void {
    // Looking the zone up first makes an unknown id throw before anything has changed.
    const gone = new Set([this.zone(id).id]);
    for (const zone of this.zones) if (zone.parent_id === id) gone.add(zone.id);
    // Going through place() also marks each device as moved, which a plain assignment would miss.
    for (const item of this.devices) if (gone.has(item.zone ?? 0)) this.place(item, null);
    // Refills the same array, because the field is readonly and holders of it must see the change.
    // The filter runs before the splice empties the list.
    this.zones.splice(0, Infinity, ...this.zones.filter((zone) => !gone.has(zone.id)));
  }

  add(driver: DriverRecord, fields: { ident: string; name: string; icon?: string; zone_id?: number | null }) {
    // Idents must be unique, since find() returns the first match.
    if (this.devices.some((item) => item.ident === fields.ident)) {
      throw new HubError(`There is a device "${fields.ident}" already`, 'IDENT_TAKEN');
    }
    const { ident, name, icon = driver.icon, zone_id = null } = fields;
    const made = device({ ident, name, icon, driver: driver.class_name }, ...traitsOf(driver));
    this.moved.add(ident);
    return this.moveIn(
      made,
      this.newId(),
      zone_id,
      this.devices.filter((item) => item.zone === zone_id).length,
    );
  }

  rename(item: DemoDevice, name: string, icon?: string): void {
    item.name = name;
    item.icon = icon ?? item.icon;
    // The moved set is left alone: the rooms stay as they were, so the short tree is still right.
    Object.assign(item.tiles[0], { title: name, icon: item.icon });
  }

  place(item: DemoDevice, zone: number | null): void {
    if (item.zone === zone) return;
    // Called only for its error: an unknown room throws before the device is touched.
    if (zone !== null) this.zone(zone);
    item.zone = zone;
    this.moved.add(item.ident);
  }

  remove(item: DemoDevice): void {
    // The item must be one of this house's own, for instance from find(), because it is located by
    // identity.
    this.devices.splice(this.devices.indexOf(item), 1);
    this.moved.add(item.ident);
  }

  private newId(): number {
    return this.nextId++;
  }
}

/** Simple lamps for measurements. */
export function manyLamps(count: number): DemoFloor {
  // For 60 lamps this makes rooms 901 to 903 with 25, 25 and 10 lamps; a count of 0 gives a floor
  // without rooms. Lamps with an even index start switched on, and only the first carries a
  // dashboard.
  const perRoom = 25;
  const lamp = (index: number) =>
    device(
      { ident: `load_${index}`, name: `Lamp ${index + 1}`, icon: 'light', driver: 'relay' },
      {
        status: { power: index % 2 === 0, power_load: 10 },
        tile: {
          model: model('power'),
          valueOn: true,
          valueOff: false,
          data: { command: 'power', ident: ':ident', value: ':value' },
          dashboard: index === 0 ? loadDashboard() : undefined,
        },
        readings: [{ type: 'power_load', title: 'Load', measure: 'W' }],
        commands: {
          power: {
            check: (value) => (typeof value === 'boolean' ? null : 'true or false'),
            run: (power) => ({ power }),
          },
        },
      },
    );
  return {
    id: 900,
    label: 'Load',
    params: {},
    rooms: Array.from({ length: Math.ceil(count / perRoom) }, (_, room) => ({
      id: 901 + room,
      label: `Room ${room + 1}`,
      params: {},
      devices: Array.from({ length: Math.min(perRoom, count - room * perRoom) }, (_, index) =>
        lamp(room * perRoom + index),
      ),
    })),
  };
}
