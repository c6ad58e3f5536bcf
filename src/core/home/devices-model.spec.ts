/*
 * Checks the lists that DevicesModel builds from one small catalogue of zones, devices, drivers
 * and types, and beside them the helpers for driver instructions, room settings and icons. Most
 * tests take a filled model, change a field, call update where the lists depend on it, and compare
 * groups as lines of text. Object identity is checked apart from that, since an open group must
 * survive a change of its devices.
 */
import { LOCALIZATION_EN as lcl } from '../../assets/texts/en';
import { DriverPreConfigItem, fillZoneSelectItems } from './catalog-items';
import { DEVICE_ICONS } from './device-icons';
import type { DeviceListGroup } from './device-groups';
import { DevicesModel } from './devices-model';
import { resolveRoomIcon } from './room-icons';

/**
 * Two rooms share the name Hall on purpose: grouping by name alone would throw their devices
 * together.
 */
const ZONES = [
  { id: 1, name: 'Ground floor', is_parent: true },
  { id: 2, name: 'Kitchen' },
  { id: 3, name: 'Hall' },
  { id: 4, name: 'Hall' },
];

/**
 * Bus has a driver type of its own, while Lamp, Floor and Relay have just a driver_id to reach
 * theirs. Old lamp has no driver at all.
 */
const DEVICES = [
  { id: 1, ident: 'lamp', name: 'Lamp', zone_id: 2, driver_id: 1, params: { icon: 'light' } },
  { id: 2, ident: 'heat', name: 'Floor', zone_id: 2, driver_id: 2, params: { icon: 'floor_heater' } },
  { id: 3, ident: 'bus', name: 'Bus', zone_id: 3, driver_type: 5, driver_id: 2 },
  { id: 4, ident: 'relay', name: 'Relay', zone_id: 4, driver_id: 2, params: { parent_id: 3 } },
  { id: 5, ident: 'old', name: 'Old lamp', zone_id: 3, params: { disabled: true, icon: 'light' } },
];

/** On a relay, which hangs on the bus; on nothing any more; in no room, and in one that was deleted. */
const STRAYS = [
  { id: 6, ident: 'valve', name: 'Valve', zone_id: null, params: { parent_id: 4 } },
  { id: 7, ident: 'meter', name: 'Meter', zone_id: 9, params: { parent_id: 99 } },
];

/**
 * Each call makes a new model, but hands over the same ZONES and DEVICES arrays, so a test
 * replaces a list instead of changing it.
 */
function catalogue(): DevicesModel {
  const model = new DevicesModel();
  model.lcl = lcl;
  model.zones = ZONES;
  model.devices = DEVICES;
  model.drivers = [
    { id: 1, name: 'Dimmer', driver_type: 4, selectable: true },
    { id: 2, name: 'Modbus', driver_type: 5, selectable: true },
  ];
  model.types = [
    { id: 4, name: 'Light' },
    { id: 5, name: 'Wired' },
  ];
  model.manufacturers = [{ name: 'None' }];
  model.update();
  return model;
}

/**
 * One line per group, so a comparison covers the order of groups and devices too. It reads
 * displayName, which is how "Hall / Old lamp" shows its room.
 */
const outline = (groups: DeviceListGroup[]) =>
  groups.map(({ name, devices }) => `${name}: ${devices.map((device) => device.displayName).join(', ')}`);

const { disabled_devices, discovered_devices } = lcl.devices;

describe('the device list', () => {
  it('loses no device that has no room or no controller', () => {
    const model = catalogue();
    model.devices = [...DEVICES, ...STRAYS];
    model.update();
    expect(outline(model.visibleZones).at(-1)).toBe('Unassigned: Valve, Meter');
    // Relay stands twice, under Bus as a child and at the head of its own group because Valve
    // hangs on it. Meter names parent 99, which is no device here, so it counts as standing alone.
    expect(outline(model.visibleParents)).toEqual([
      `${lcl.settings.no_parent}: Lamp, Floor, Old lamp, Meter`,
      'Bus: Bus, Relay',
      'Relay: Relay, Valve',
    ]);
    model.searchDevice = 'valve';
    model.update();
    expect(outline(model.visibleZones)).toEqual(['Unassigned: Valve']);
  });

  it('groups the devices in five ways', () => {
    const model = catalogue();
    const disabled = `${disabled_devices}: Hall / Old lamp`;
    expect(outline(model.visibleZones)).toEqual([
      disabled,
      'Kitchen: Lamp, Floor',
      'Hall: Bus',
      'Hall: Relay',
    ]);
    expect(outline(model.visibleTypes2)).toEqual([disabled, 'Light: Lamp', 'Wired: Bus, Floor, Relay']);
    // No driver here names a manufacturer, so just the disabled group is left, and the empty
    // "None" isn't listed.
    expect(outline(model.visibleManufacturers)).toEqual([disabled]);
    // Bus and Relay have no icon in their params and come together under "close".
    expect(outline(model.visibleIcons)).toEqual([
      disabled,
      'light: Lamp',
      'floor heater: Floor',
      'close: Bus, Relay',
    ]);
    expect(outline(model.visibleParents)).toEqual([
      `${lcl.settings.no_parent}: Lamp, Floor, Old lamp`,
      'Bus: Bus, Relay',
    ]);
  });

  it('finds devices by ident, name, driver, and the name of their group', () => {
    const model = catalogue();
    // Kept as text, so later changes to the groups can't reach it.
    const all = outline(model.visibleZones);
    model.searchDevice = 'KIT';
    model.update();
    expect(outline(model.visibleZones)).toEqual(['Kitchen: Lamp, Floor']);
    // parentGroups matches with "***" in place of a group name, so "KIT" finds nothing there. The
    // first group is returned even when it is empty.
    expect(outline(model.visibleParents)).toEqual([`${lcl.settings.no_parent}: `]);
    // Part of "Dimmer", the driver that Lamp reaches through driver_id 1.
    model.searchDevice = 'dimm';
    model.update();
    expect(outline(model.visibleZones)).toEqual(['Kitchen: Lamp']);
    // The rooms come back where they were.
    model.searchDevice = '';
    model.update();
    expect(outline(model.visibleZones)).toEqual(all);
  });

  it('keeps its groups while the devices change, each for itself', () => {
    const model = catalogue();
    const [, kitchen] = model.visibleZones;
    kitchen.expanded = true;
    model.listDevices = [{ id: 1, name: 'Lamp', zone_id: 2 }, DEVICES[4]];
    model.addDiscovered({ name: 'New' });
    model.update('listDevices');
    // replaceGroups looks up the old group by name and assigns the new fields over it. listGroup
    // sets no expanded, so the flag stays.
    expect(model.visibleZones[1]).toBe(kitchen);
    expect(kitchen.expanded).toBe(true);
    expect(outline(model.visibleZones)).toEqual([
      `${disabled_devices}: Hall / Old lamp`,
      'Kitchen: Lamp',
      `${discovered_devices}: New`,
    ]);
    // Both are the disabled group, under one name. As a shared object, opening it in one list
    // would open it in the other.
    expect(model.visibleZones[0]).not.toBe(model.visibleIcons[0]);
  });

  it('marks devices that are not well, and their group by the worst of them', () => {
    const model = catalogue();
    const kitchen = () => {
      const { statusSeverity, statusMarker, statusCount, statusTitle } = model.visibleZones[1];
      return [statusSeverity, statusMarker, statusCount, statusTitle];
    };
    // One item names its device by device_id, the other by id, and both must arrive.
    model.updateHealth({
      items: [
        { device_id: 1, severity: 'warning', title: 'Weak battery' },
        { id: 2, severity: 'error', title: 'No answer', description: 'No answer since noon' },
      ],
    });
    // Error weighs 2 and warning 1, so Floor gives the title, while the number in front counts
    // both devices.
    expect(kitchen()).toEqual(['error', 'status-marker-error', 2, '2: No answer']);
    expect(model.visibleZones[1].devices.map((device) => device.statusDescription)).toEqual([
      'Weak battery',
      'No answer since noon',
    ]);
    // listGroup counts any severity that isn't empty, so "ok" has to be gone before it gets there.
    // Lamp isn't named in this update and keeps its warning.
    model.updateHealth({ items: [{ device_id: 2, severity: 'ok' }] });
    expect(kitchen()).toEqual(['warning', 'status-marker-warning', 1, '1: Weak battery']);
    // A full update replaces what was known: with no items, no mark remains.
    model.updateHealth({ full: true, items: [] });
    expect(kitchen()).toEqual([null, null, 0, null]);
  });
});

it('offers the types that have a matching driver, and the devices that add others', () => {
  const model = catalogue();
  expect(model.visibleTypes3.map((type) => type.name)).toEqual(['Light', 'Wired']);
  model.searchDriver = 'mod';
  expect(model.visibleTypes3.map((type) => type.name)).toEqual(['Wired']);

  const search = { link_devices_command: 'find', link_devices_title: 'Find lamps' };
  model.devices = [
    { ident: 'hub', ...search, add_sub_devices_class_name: 'Sub', add_sub_devices_title: 'Add a relay' },
    { ident: 'off', ...search, params: { disabled: true } },
  ];
  // One device can give two entries, under its ident and under its class name. The disabled one
  // gives none.
  expect(model.deviceAdd).toEqual([
    { id: 'hub', name: 'Find lamps' },
    { id: 'Sub', name: 'Add a relay', sub_device: true },
    { id: 'vesk', name: lcl.devices.other_device },
  ]);
});

it("fills a driver's instructions, without letting a value become markup", () => {
  const item = new DriverPreConfigItem(catalogue(), {
    title: 'Get :application from :app_store or :google_play, see :url and :url',
    application: '<i>App</i>',
    app_store: 'https://apps.example/?a="b"',
    url: 'https://help.example',
  });
  const help = '<a class="settings-link" href="https://help.example" target="_blank">url</a>';
  // Values are escaped in text and attribute alike. A placeholder without a value stays as
  // written, and so does the second :url, as each is filled once.
  expect(item.formatTitle).toBe(
    'Get <b>&lt;i&gt;App&lt;/i&gt;</b> from ' +
      '<a class="settings-link" href="https://apps.example/?a=&quot;b&quot;">App Store</a> ' +
      `or :google_play, see ${help} and :url`,
  );
});

it('gives room settings the rooms to choose from', () => {
  const settings = [
    { type: 'select', zone_support: ['rooms'], items: [] },
    { type: 'select', zone_support: ['floors'], items: [1] },
    { type: 'select', items: [1] },
  ];
  fillZoneSelectItems(settings, catalogue().zones);
  // The settings are filled in place: "floors" loses the item it had, and the one without
  // zone_support keeps its own.
  expect(settings.map((setting) => setting.items.length)).toEqual([4, 0, 1]);
  expect(settings[0].items[0]).toEqual({ id: 2, title: 'Kitchen' });
});

// The rows fix what wins: bedroom over nursery, title over name, and an icon from params over the
// name, but only if it is a room icon.
it.each([
  [{ title: 'Детская' }, 'room-nursery'],
  [{ title: 'Детская спальня' }, 'room-bedroom'],
  [{ title: 'Hall' }, 'room-home'],
  [{ title: 'Garage', name: 'Kitchen' }, 'room-garage'],
  [{ name: 'Kitchen', params: { icon: 'room-garage' } }, 'room-garage'],
  [{ name: 'Kitchen', params: { icon: 'light' } }, 'room-kitchen'],
  [{ title: '1', params: { name_en: 'Home office' } }, 'room-office'],
  [null, 'room-home'],
])('gives %j the icon %s', (zone, icon) => {
  expect(resolveRoomIcon(zone)).toBe(icon);
});

it('offers each device icon once', () => {
  // The Set counts a repeated name once, so adding an icon to the list means raising this number.
  expect(new Set(DEVICE_ICONS).size).toBe(70);
});
