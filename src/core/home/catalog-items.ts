import { copyFields } from '../helpers/copy-fields';
import { roomColorClass } from '../helpers/room-color';
import { ChildRecord } from '../records/data-object';

/** What the items read of the catalogue that they stand in. */
export interface Catalog {
  readonly zones: ZoneGroup[];
  readonly drivers: DriverItem[];
  readonly discovered: DiscoveredDeviceItem[];
  readonly activeDevices: DeviceItem[];
  searchDevice?: string;
  searchDriver?: string;
}

/** A record of the hub's device catalogue. What it derives is worked out anew on every read. */
export class CatalogItem extends ChildRecord<Catalog> {
  update(fields: object): void {
    copyFields(this, fields);
  }
}

export class ZoneGroup extends CatalogItem {
  id!: number | null;
  name!: string;
  /** What the hub calls it, where people read another name. */
  hub_name?: string;
  is_parent?: boolean;
  parent_id?: number | null;
  params?: Record<string, unknown>;
  /** The group of what was found on the network and is not added yet. */
  is_discovered?: boolean;

  get devices(): (DeviceItem | DiscoveredDeviceItem)[] {
    const { discovered, activeDevices, searchDevice } = this.parent;
    if (this.is_discovered) return discovered;
    const id = this.id || 0;
    return activeDevices.filter(
      (device) => device.zone_id === id && matchDeviceSearch(searchDevice, device, this.name),
    );
  }
}

export class DeviceItem extends CatalogItem {
  id!: number;
  ident!: string;
  name!: string;
  zone_id!: number | null;
  driver_id?: number;
  driver_type?: number;
  manufacturer?: string;
  params?: { icon?: string; disabled?: boolean; parent_id?: number; [key: string]: unknown };
  settings?: unknown[];
  link_devices_command?: string;
  link_devices_title?: string;
  add_sub_devices_class_name?: string;
  add_sub_devices_title?: string;

  constructor(parent: Catalog, fields?: object | null) {
    super(parent, fields);
    this.zone_id ??= null;
  }

  get zone(): ZoneGroup | undefined {
    return this.parent.zones.find((zone) => zone.id === this.zone_id && !zone.is_discovered);
  }

  get driver(): DriverItem | undefined {
    return findDriver(this);
  }

  get driverName(): string {
    return this.driver?.name ?? '';
  }

  get icon(): string {
    return this.params?.icon || 'close';
  }

  get iconColor(): Record<string, boolean> {
    return roomColorClass(this.zone_id);
  }

  get disabled(): boolean | null | undefined {
    return this.params ? this.params.disabled : null;
  }
}

/** A device that answered a search of the network. */
export class DiscoveredDeviceItem extends CatalogItem {
  id?: number;
  discover_id!: string | number;
  name!: string;
  ident?: string;
  driver_id?: number;
  icon?: string;
  params?: DeviceItem['params'];

  get driver(): DriverItem | undefined {
    return findDriver(this);
  }

  get driverName(): string {
    return this.driver?.name ?? '';
  }
}

export class DeviceTypeItem extends CatalogItem {
  id!: number;
  name!: string;

  /** What can be chosen when a device of this type is added. */
  get drivers(): DriverItem[] {
    const { drivers, searchDriver } = this.parent;
    return drivers.filter(
      (driver) =>
        driver.selectable && driver.driver_type === this.id && matchSearchText(searchDriver, [driver.name]),
    );
  }

  /** Devices of this type, then those that say only which driver they have. */
  get devices(): DeviceItem[] {
    const { activeDevices, searchDevice } = this.parent;
    const drivers = this.parent.drivers.filter((driver) => driver.driver_type === this.id);
    if (!drivers.length) return [];
    const typed = activeDevices.filter((device) => device.driver_type === this.id);
    const untyped = activeDevices.filter((device) => device.driver_type == null);
    const driven = drivers.flatMap((driver) => untyped.filter((device) => device.driver_id === driver.id));
    return [...new Set([...typed, ...driven])].filter((device) =>
      matchDeviceSearch(searchDevice, device, this.name),
    );
  }
}

export class ManufacturerGroup extends CatalogItem {
  name!: string;

  get devices(): DeviceItem[] {
    const { activeDevices, searchDevice } = this.parent;
    return activeDevices.filter(
      (device) => device.manufacturer === this.name && matchDeviceSearch(searchDevice, device, this.name),
    );
  }
}

export class DriverItem extends CatalogItem {
  id!: number;
  class_name!: string;
  name!: string;
  icon?: string;
  driver_type?: number;
  selectable?: boolean;
  settings?: unknown[];
  steps!: DriverStepItem[];
  pre_config?: DriverPreConfig;
  wifi_connect?: boolean;
  find_devices_support?: boolean;
  select_parent_support?: boolean;
  has_sub_devices?: boolean;
  supports_settings_preview?: boolean;
  settings_ex_tabs?: { ident: string; name?: unknown; title?: unknown }[];

  constructor(parent: Catalog, fields?: object | null) {
    super(parent, fields);
    this.steps = (this.steps ?? []).map((step) => new DriverStepItem(parent, step));
    if (this.pre_config) this.pre_config = new DriverPreConfig(parent, this.pre_config);
  }
}

/** One step of a driver's set-up. */
export class DriverStepItem extends CatalogItem {
  command?: string;
  command_value?: string;
  key?: string;
  param?: unknown;
  params?: { key?: string; name?: unknown; text?: unknown; url?: string; autocomplete?: string }[];
  save_before_command?: boolean;
  continue?: boolean;
}

/** What the user has to do before the first step. */
export class DriverPreConfig extends CatalogItem {
  title?: string;
  items!: DriverPreConfigItem[];

  constructor(parent: Catalog, fields?: object | null) {
    super(parent, fields);
    this.items = (this.items ?? []).map((item) => new DriverPreConfigItem(parent, item));
  }
}

const LINKS = { app_store: 'App Store', google_play: 'Google Play', android: 'Android', url: 'url' };

export class DriverPreConfigItem extends CatalogItem {
  title?: string;
  application?: string;
  app_store?: string;
  google_play?: string;
  android?: string;
  url?: string;

  /** The title with its placeholders filled in, as markup. */
  get formatTitle(): string {
    const done = new Set<string>();
    return (this.title ?? '').replace(
      /:(application|app_store|google_play|android|url)/g,
      (placeholder, key: 'application' | keyof typeof LINKS) => {
        const value = this[key];
        if (!value || done.has(key)) return placeholder;
        done.add(key);
        return key === 'application' ? element('b', value) : link(value, LINKS[key], key === 'url');
      },
    );
  }
}

/** A floor, or a room on it, on the page of floors and rooms. */
export class ZoneItem extends ChildRecord<unknown> {
  id?: number | null;
  name?: string;
  is_parent?: boolean;
  parent_id?: number | null;
  params?: Record<string, unknown>;
  /** The page is making it: it has no id yet. */
  new_item?: boolean;
  /** The rooms of a floor. */
  items: ZoneItem[];

  constructor(parent: unknown, fields?: object | null) {
    super(parent, fields);
    this.items = [];
  }
}

export function matchSearchText(
  search: string | null | undefined,
  texts: readonly (string | null | undefined)[],
): boolean {
  if (!search) return true;
  const wanted = search.toUpperCase();
  return texts.some((text) => typeof text === 'string' && text.toUpperCase().includes(wanted));
}

export function matchDeviceSearch(
  search: string | null | undefined,
  device: { ident?: string; name?: string; driverName?: string },
  groupName?: string | null,
): boolean {
  // Without a search nothing is read: the name of a driver has to be looked up.
  return !search || matchSearchText(search, [device.ident, device.name, device.driverName, groupName]);
}

interface ZoneSetting {
  type?: string;
  zone_support?: unknown;
  items?: unknown[];
}

/** Gives the settings that ask for a room the rooms to choose from. */
export function fillZoneSelectItems(
  settings: ZoneSetting[] | null | undefined,
  zones: readonly Pick<ZoneGroup, 'id' | 'name' | 'is_parent'>[] | null | undefined,
): void {
  if (!Array.isArray(settings) || !Array.isArray(zones)) return;
  const rooms = zones.filter((zone) => !zone.is_parent);
  for (const setting of settings) {
    if (setting.type !== 'select' || !setting.zone_support) continue;
    const wantsRooms = (setting.zone_support as string[]).includes('rooms');
    setting.items = wantsRooms ? rooms.map(({ id, name }) => ({ id, title: name })) : [];
  }
}

function findDriver({ parent, driver_id }: { parent: Catalog; driver_id?: number }): DriverItem | undefined {
  return parent.drivers.find((driver) => driver.id === driver_id);
}

function element(tag: string, text: string, attributes: Record<string, string> = {}): string {
  const node = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, value);
  node.textContent = text;
  return node.outerHTML;
}

function link(href: string, text: string, newWindow: boolean): string {
  return element('a', text, { class: 'settings-link', href, ...(newWindow && { target: '_blank' }) });
}
