import { hubMatches } from '../helpers/version';
import {
  CatalogueDevice,
  CatalogueDriver,
  DeviceCatalogue,
  DriverSetting,
  HubRoles,
  HubUser,
  Manufacturer,
} from '../records/catalogue';

/** One list without repeated names; the first manufacturer of a name stays. */
export function mergeManufacturers(...lists: (Manufacturer[] | undefined)[]): Manufacturer[] {
  const byName = new Map<string, Manufacturer>();
  for (const manufacturer of lists.flatMap((list) => list ?? [])) {
    if (!byName.has(manufacturer.name)) byName.set(manufacturer.name, manufacturer);
  }
  return [...byName.values()];
}

/** Lets the drivers' access settings offer the hub's users and roles. */
export function fillAccessSettings(drivers: CatalogueDriver[], users?: HubUser[], roles?: HubRoles): void {
  for (const setting of drivers.flatMap((driver) => driver.settings ?? [])) {
    if (setting.key === 'access_user_ids' && users) {
      setting.items = users.map(({ id, login }) => ({ id, title: login }));
    } else if (setting.key === 'access_role_ids' && roles) {
      setting.items = roles.items.map(({ id, name }) => ({ id, title: name }));
    }
  }
}

/** Lets every setting that asks for devices offer the ones that fit. */
export function fillDeviceSettings(
  version: string | null | undefined,
  { devices, drivers }: Pick<DeviceCatalogue, 'devices' | 'drivers'>,
): void {
  if (!hubMatches(version, '>=1.1.244')) return;
  const fill = deviceFiller(devices, drivers);
  for (const driver of drivers) driver.settings?.forEach((setting) => fill(setting));
  if (hubMatches(version, '>=1.1.256')) return;
  for (const device of devices) {
    if (!device.params?.disabled) device.settings?.forEach((setting) => fill(setting, device));
  }
}

const { compare } = new Intl.Collator();

function deviceFiller(devices: CatalogueDevice[], drivers: CatalogueDriver[]) {
  const driverById = new Map(drivers.map((driver) => [driver.id, driver]));
  const withoutDriver = new Set<CatalogueDevice>();

  const hasDriverClass = (device: CatalogueDevice, className: string) => {
    const driver = driverById.get(device.driver_id as number);
    if (!driver && !withoutDriver.has(device)) {
      withoutDriver.add(device);
      console.log(`${device.name}: Driver ${device.driver_id} not found`);
    }
    return driver?.class_name === className;
  };

  return (setting: DriverSetting, owner?: CatalogueDevice) => {
    const { driver_types, driver_support, driver_class_names, icon_support } = setting;
    if (setting.type !== 'select') return;
    // Icons alone choose no devices: the driver's own items stay as they are.
    if (!driver_types && !driver_support && !driver_class_names) return;

    const fits = (device: CatalogueDevice) =>
      driver_types?.some((type) => type === -1 || type === device.driver_type) ||
      driver_support?.some((field) => device[field]) ||
      driver_class_names?.some((className) => hasDriverClass(device, className));

    const items = (setting.items ??= []);
    const offered = new Set(items.map((item) => item.id));
    for (const device of devices) {
      if (device === owner || device.params?.disabled || offered.has(device.ident) || !fits(device)) continue;
      offered.add(device.ident);
      items.push({
        id: device.ident,
        title: device.zone_title ? `${device.name} (${device.zone_title})` : device.name,
        icon: device.params?.icon,
        zone_title: device.zone_title || '',
      });
    }
    items.sort(
      (a, b) =>
        (a['zone_title'] && b['zone_title'] ? compare(`${a['zone_title']}`, `${b['zone_title']}`) : 0) ||
        compare(a.title ?? '', b.title ?? ''),
    );
    if (icon_support) setting.items = items.filter((item) => icon_support.includes(item.icon as string));
  };
}
