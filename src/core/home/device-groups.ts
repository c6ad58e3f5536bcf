import { groupBy } from '../helpers/group-by';
import type { DeviceHealthUpdate } from '../records/hub';
import { matchDeviceSearch, type DeviceItem, type DiscoveredDeviceItem } from './catalog-items';

export type DeviceHealth = DeviceHealthUpdate['items'][number];

/** A line of the device list. */
export interface DeviceListEntry {
  id: number | undefined;
  name: string;
  displayName: string;
  icon?: string;
  iconColor?: Record<string, boolean>;
  disabled?: boolean;
  statusSeverity: string | null;
  statusMarker: string | null;
  statusTitle: string | null;
  statusDescription: string | null;
}

/** A group of the device list. The list control keeps on it whether it is open. */
export interface DeviceListGroup {
  name: string;
  devices: DeviceListEntry[];
  statusSeverity: string | null;
  statusMarker: string | null;
  statusTitle: string | null;
  statusCount: number;
  icon?: string;
  iconColor?: string | Record<string, boolean>;
  expanded?: boolean;
}

type AnyDevice = DeviceItem | DiscoveredDeviceItem;

const WEIGHT: Partial<Record<string, number>> = { warning: 1, error: 2 };

const marker = (severity: string | null | undefined) => (severity ? `status-marker-${severity}` : null);

export const isDisabled = (device: AnyDevice): boolean => Boolean(device.params?.disabled);

export function listEntry(device: AnyDevice, health?: DeviceHealth, zoneName?: string): DeviceListEntry {
  return {
    id: device.id,
    name: device.name,
    displayName: zoneName === undefined ? device.name : `${zoneName} / ${device.name}`,
    icon: device.icon,
    iconColor: 'iconColor' in device ? device.iconColor : undefined,
    disabled: device.params?.disabled,
    statusSeverity: health?.severity ?? null,
    statusMarker: marker(health?.severity),
    statusTitle: health?.title ?? null,
    statusDescription: health?.description || health?.title || null,
  };
}

/** A group says how many of its devices are unwell, and what the worst of them has. */
export function listGroup(name: string, devices: DeviceListEntry[], icon?: string): DeviceListGroup {
  const weight = (entry: DeviceListEntry) => WEIGHT[entry.statusSeverity!] ?? 0;
  const marked = devices.filter((entry) => entry.statusSeverity);
  const worst = marked.length
    ? marked.reduce((one, other) => (weight(other) > weight(one) ? other : one))
    : undefined;
  return {
    name,
    devices,
    statusSeverity: worst?.statusSeverity ?? null,
    statusMarker: marker(worst?.statusSeverity),
    statusTitle: worst?.statusTitle ? `${marked.length}: ${worst.statusTitle}` : null,
    statusCount: marked.length,
    ...(icon !== undefined && { icon, iconColor: 'primary-icon-color' }),
  };
}

/** Turns a list into what `groups` says; a group that was there already stays the same object, and stays open. */
export function replaceGroups(list: DeviceListGroup[], groups: DeviceListGroup[]): void {
  const before = [...list];
  const take = (name: string) => {
    const index = before.findIndex((group) => group.name === name);
    return index < 0 ? undefined : before.splice(index, 1)[0];
  };
  list.splice(0, list.length, ...groups.map((group) => Object.assign(take(group.name) ?? {}, group)));
}

/** Each device on which others hang, with them; the first group holds those that stand alone. */
export function parentGroups(
  devices: readonly DeviceItem[],
  alone: string,
  search: string | undefined,
  entry: (device: DeviceItem) => DeviceListEntry,
): DeviceListGroup[] {
  const matches = (device: DeviceItem) => matchDeviceSearch(search, device, '***');
  const children = groupBy(devices.filter(matches), (device) => device.params?.parent_id);
  const single: DeviceItem[] = [];
  const groups: DeviceListGroup[] = [];
  const known = new Set(devices.map(({ id }) => id));
  for (const device of devices) {
    const own = children.get(device.id);
    const parent = device.params?.parent_id;
    if (own) groups.push(listGroup(device.name, [device, ...own].map(entry)));
    // What it hung on may have been deleted.
    else if (!(parent && known.has(parent)) && matches(device)) single.push(device);
  }
  return [listGroup(alone, single.map(entry)), ...groups];
}
