/*
 * Turns raw hub replies into catalogue items and sorts the devices into the groups that the device
 * lists show. The setters wrap each record in an item that also gets this model, and `update` then
 * rebuilds the five group arrays from those items, the search texts and the health records.
 * Assigning a list or a search text regroups nothing, so `update` has to follow, while
 * `updateHealth` calls it by itself. `lcl` must be set before `zones` and `types`, because their
 * setters add an entry named from it.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { groupBy } from '../helpers/group-by';
import { roomColorClass } from '../helpers/room-color';
import type { DeviceHealthUpdate } from '../records/hub';
import {
  DeviceItem,
  DeviceTypeItem,
  DiscoveredDeviceItem,
  DriverItem,
  ManufacturerGroup,
  matchDeviceSearch,
  ZoneGroup,
  type Catalog,
} from './catalog-items';
import {
  isDisabled,
  listEntry,
  listGroup,
  parentGroups,
  replaceGroups,
  type DeviceHealth,
  type DeviceListEntry,
  type DeviceListGroup,
} from './device-groups';
import { resolveRoomIcon } from './room-icons';

/**
 * Both names are also properties of `DevicesModel`; `activeDevices` picks one of the two lists by
 * this value.
 */
export type DeviceSource = 'devices' | 'listDevices';

export type DeviceGrouping =
  'visibleZones' | 'visibleParents' | 'visibleTypes2' | 'visibleManufacturers' | 'visibleIcons';

/** A way to add a device: through a device that finds others, or from the list of drivers. */
export interface DeviceAddChoice {
  /**
   * The ident of a device that links others, the class name for a sub-device, or the fixed id of
   * the last choice.
   */
  id: string;
  name: string;
  sub_device?: boolean;
}

interface DeviceOwner {
  name: string;
  devices: (DeviceItem | DiscoveredDeviceItem)[];
}

/**
 * The setters take null and undefined as an empty list.
 */
type HubList = readonly object[] | null | undefined;

/**
 * The hub's device catalogue, as the administration pages and the set-up wizard work with it. Each of them makes its
 * own, gives it the texts, fills it from the hub's replies and calls `update`.
 */
export class DevicesModel implements Catalog {
  lcl!: LocalizationDictionary;

  /** The open tab of the device list, and of the device editor. */
  group: DeviceGrouping = 'visibleZones';
  editGroup = 'settingsMain';

  searchDevice?: string;
  searchDriver?: string;
  activeDeviceSource: DeviceSource = 'devices';

  /**
   * The five arrays are never reassigned. `update` passes them to `replaceGroups` with the new
   * groups.
   */
  readonly visibleZones: DeviceListGroup[] = [];
  readonly visibleParents: DeviceListGroup[] = [];
  readonly visibleTypes2: DeviceListGroup[] = [];
  readonly visibleManufacturers: DeviceListGroup[] = [];
  readonly visibleIcons: DeviceListGroup[] = [];

  /** What the hub last said about devices that are not well. */
  healthByDeviceId: Record<number, DeviceHealth> = {};

  private zoneList: ZoneGroup[] = [];
  private deviceList: DeviceItem[] = [];
  private shortDeviceList: DeviceItem[] = [];
  private driverList: DriverItem[] = [];
  private typeList: DeviceTypeItem[] = [];
  private manufacturerList: ManufacturerGroup[] = [];
  private discoveredList: DiscoveredDeviceItem[] = [];

  get zones(): ZoneGroup[] {
    return this.zoneList;
  }

  /** The zones of the hub, and one more group for what was found on the network. */
  set zones(zones: HubList) {
    // The null id would count as room 0 in `homeless`, and devices without a room would then seem
    // to have one. The flag `is_discovered` keeps this group out of that check.
    const discovered = { id: null, is_discovered: true, name: this.lcl.devices.discovered_devices };
    this.zoneList = [...(zones ?? []), discovered].map((zone) => new ZoneGroup(this, zone));
  }

  get devices(): DeviceItem[] {
    return this.deviceList;
  }

  set devices(devices: HubList) {
    this.deviceList = (devices ?? []).map((device) => new DeviceItem(this, device));
  }

  /** The short records of newer hubs. */
  get listDevices(): DeviceItem[] {
    return this.shortDeviceList;
  }

  set listDevices(devices: HubList) {
    this.shortDeviceList = (devices ?? []).map((device) => new DeviceItem(this, device));
  }

  get drivers(): DriverItem[] {
    return this.driverList;
  }

  set drivers(drivers: HubList) {
    this.driverList = (drivers ?? []).map((driver) => new DriverItem(this, driver));
  }

  get types(): DeviceTypeItem[] {
    return this.typeList;
  }

  set types(types: HubList) {
    // Id 0 marks the entry as no real type: `visibleTypes3` drops it by that.
    const untyped = { id: 0, name: this.lcl.devices.untyped_devices };
    this.typeList = [untyped, ...(types ?? [])].map((type) => new DeviceTypeItem(this, type));
  }

  set manufacturers(manufacturers: HubList) {
    this.manufacturerList = (manufacturers ?? []).map((item) => new ManufacturerGroup(this, item));
  }

  get discovered(): DiscoveredDeviceItem[] {
    return this.discoveredList;
  }

  get activeDevices(): DeviceItem[] {
    return this.activeDeviceSource === 'listDevices' ? this.listDevices : this.devices;
  }

  /** While a driver is searched, only the types that have a matching one. */
  get visibleTypes(): DeviceTypeItem[] {
    return this.searchDriver ? this.types.filter((type) => type.drivers.length > 0) : this.types;
  }

  get visibleTypes3(): DeviceTypeItem[] {
    return this.visibleTypes.filter((type) => type.id);
  }

  get deviceAdd(): DeviceAddChoice[] {
    // Reads the full records, whichever source is active. A device with both a link command and a
    // sub-device class gives two choices.
    const devices = this.devices.filter((device) => !device.disabled);
    const links = devices
      .filter((device) => device.link_devices_command)
      .map(({ ident, link_devices_title }) => ({ id: ident, name: link_devices_title ?? '' }));
    const children = devices
      .filter((device) => device.add_sub_devices_class_name)
      .map(({ add_sub_devices_class_name, add_sub_devices_title }) => ({
        id: add_sub_devices_class_name!,
        name: add_sub_devices_title ?? '',
        sub_device: true,
      }));
    // Added in any case and last, so the list of choices is never empty.
    return [...links, ...children, { id: 'vesk', name: this.lcl.devices.other_device }];
  }

  addDiscovered(device: object): void {
    // The lists show the device only after the next `update`.
    this.discoveredList.push(new DiscoveredDeviceItem(this, device));
  }

  newDevice(): DeviceItem {
    return new DeviceItem(this);
  }

  /**
   * A full report replaces all that was known, while a partial one changes just the devices it
   * names. With 3 and 5 unwell, a partial "ok" for 3 leaves 5, and a full report without items
   * leaves none.
   */
  updateHealth({ full, items }: DeviceHealthUpdate): void {
    if (full) this.healthByDeviceId = {};
    for (const item of items ?? []) {
      // `device_id` wins when both are there. Only undefined is skipped, so a device with id 0
      // keeps its health.
      const id = item.device_id ?? item.id;
      if (id === undefined) continue;
      // A missing severity counts as "ok". Deleting the record keeps the map to devices that are
      // unwell.
      if (!item.severity || item.severity === 'ok') delete this.healthByDeviceId[id];
      else this.healthByDeviceId[id] = item;
    }
    // Without the argument the source would fall back to "devices", and a page that shows the
    // short records would change lists.
    this.update(this.activeDeviceSource);
  }

  /** Groups the devices anew, after any change of lists, searches or health. */
  update(source: DeviceSource = 'devices'): void {
    // Must come first: `homeless`, `iconGroups` and the parent groups all read `activeDevices`,
    // which depends on it.
    this.activeDeviceSource = source;
    // Zones that are parents of others get no group of their own here. Devices without a room come
    // last.
    const zones = [...this.zones.filter((zone) => !zone.is_parent), this.homeless()];
    // Built once and put at the head of four lists. The list by parents gets the active devices as
    // they are, without this group.
    const disabled = this.disabledGroup(zones);

    replaceGroups(this.visibleZones, [...disabled, ...this.groups(zones)]);
    replaceGroups(this.visibleTypes2, [...disabled, ...this.groups(this.types)]);
    replaceGroups(this.visibleManufacturers, [...disabled, ...this.groups(this.manufacturerList)]);
    replaceGroups(this.visibleIcons, [...disabled, ...this.iconGroups()]);
    replaceGroups(
      this.visibleParents,
      parentGroups(this.activeDevices, this.lcl.settings.no_parent, this.searchDevice, this.entry),
    );
  }

  /** What a group of devices with the same icon is called. */
  getIconFilterTitle(icon?: string | null): string {
    // "living-room__lamp" becomes "living room lamp"; no icon gives an empty title.
    return (icon ?? '').replace(/[-_\s]+/g, ' ').trim();
  }

  /**
   * An arrow function in a field, because it is passed on bare to `map` and `parentGroups` and
   * still needs `this`. A device without an id gets no health.
   */
  private readonly entry = (device: DeviceItem | DiscoveredDeviceItem): DeviceListEntry =>
    listEntry(device, device.id === undefined ? undefined : this.healthByDeviceId[device.id]);

  /** Devices in no room, or in one that was deleted. */
  private homeless(): DeviceOwner {
    const name = this.lcl.stats.voltage_unknown;
    // Null, undefined and 0 are one value on both sides. With rooms 1 and 2, a device in zone 7 is
    // homeless, and so is one with a null zone.
    const rooms = new Set(this.zones.filter((zone) => !zone.is_discovered).map(({ id }) => id || 0));
    const devices = this.activeDevices.filter(
      (device) => !rooms.has(device.zone_id || 0) && matchDeviceSearch(this.searchDevice, device, name),
    );
    return { name, devices };
  }

  /**
   * Disabled devices are taken out first and empty groups afterwards, so an owner with nothing but
   * disabled devices disappears.
   */
  private groups(owners: readonly DeviceOwner[]): DeviceListGroup[] {
    return owners
      .map((owner) => {
        const { name, devices } = owner;
        const group = listGroup(name, devices.filter((device) => !isDisabled(device)).map(this.entry));
        // Only rooms of the hub get an icon and a colour. Types, manufacturers, the homeless group
        // and the discovered devices keep the plain group.
        if (!(owner instanceof ZoneGroup) || owner.is_discovered) return group;
        return {
          ...group,
          icon: resolveRoomIcon({ ...owner, name: owner.hub_name ?? name }),
          iconColor: roomColorClass(owner.id),
        };
      })
      .filter((group) => group.devices.length > 0);
  }

  /**
   * Goes through the zones rather than the device list, so that each entry can carry the name of
   * its zone.
   */
  private disabledGroup(zones: readonly DeviceOwner[]): DeviceListGroup[] {
    const entries = zones.flatMap((zone) =>
      zone.devices
        .filter(isDisabled)
        .map((device) => listEntry(device, this.healthByDeviceId[device.id!], zone.name ?? '')),
    );
    // An empty array, so that spreading it in `update` adds no group.
    if (!entries.length) return [];
    // Sorts the new array that `flatMap` made; the zones keep their own order.
    entries.sort((a, b) => a.displayName.localeCompare(b.displayName));
    return [listGroup(this.lcl.devices.disabled_devices, entries)];
  }

  private iconGroups(): DeviceListGroup[] {
    // Grouped by the raw icon, before the search, since the search also gets the group's title.
    // "a-b" and "a_b" share a title but stay two groups.
    const icons = groupBy(this.activeDevices, (device) => device.icon);
    return [...icons]
      .map(([icon, devices]) => {
        const name = this.getIconFilterTitle(icon);
        const shown = devices.filter(
          (device) => !isDisabled(device) && matchDeviceSearch(this.searchDevice, device, name),
        );
        return listGroup(name, shown.map(this.entry), icon);
      })
      .filter((group) => group.devices.length > 0);
  }
}
