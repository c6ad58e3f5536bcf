/** The hub's device catalogue as its replies carry it: what can be added, what is there, who may use it. */

export interface SettingItem {
  id: unknown;
  title?: string;
  icon?: string;
  [field: string]: unknown;
}

/** One setting of a driver or a device. */
export interface DriverSetting {
  key?: string;
  name?: string;
  /** Of the input, as a form describes them. */
  type?: string;
  /** Choices of a select. */
  items?: SettingItem[];
  /** The choices are the icons of devices. */
  icon_items?: boolean;
  defaultValue?: unknown;
  required?: boolean;
  number?: boolean;
  multi?: boolean;
  rows?: number;
  icon?: string;
  text?: string;
  class?: string;
  description?: string;
  autocomplete?: string;
  button_title?: string;
  read_only?: boolean;
  /** Of a button: what it tells the driver, and whether that changes the device. */
  command?: string;
  reload_device?: boolean;
  /** Never shown; of a device's own setting it also hides the driver's of the same key. */
  hidden?: boolean;
  /** Not among the advanced settings. */
  hidden_common?: boolean;
  /** Among the main settings. */
  common?: boolean;
  /** The tab that it stands in: one of those that every device has, or one of its own. */
  group?: string;
  settingsTab?: string;
  /** "refresh_settings": the hub works out further settings from this one. */
  params?: { refresh_settings?: boolean; settingsTab?: string };
  visibleField?: string;
  visibleFieldValue?: unknown;
  visibleFieldEmptyValue?: boolean;
  /** "rooms" makes a select offer the rooms. */
  zone_support?: string[];
  /** These four make a select offer devices: by driver type (-1 is all), by field, by driver class, by icon. */
  driver_types?: number[];
  driver_support?: string[];
  driver_class_names?: string[];
  icon_support?: string[];
  [field: string]: unknown;
}

export interface CatalogueDevice {
  id: number;
  ident: string;
  name: string;
  driver_id?: number;
  driver_type?: number;
  zone_id?: number | null;
  zone_title?: string;
  manufacturer?: string;
  params?: { icon?: string; disabled?: boolean; [key: string]: unknown };
  settings?: DriverSetting[];
  [field: string]: unknown;
}

export interface CatalogueDriver {
  id: number;
  class_name?: string;
  name?: string;
  driver_type?: number;
  settings?: DriverSetting[];
  [field: string]: unknown;
}

export interface Manufacturer {
  name: string;
  [field: string]: unknown;
}

export interface HubUser {
  id: number;
  name?: string;
  login?: string;
  [field: string]: unknown;
}

export interface HubRole {
  id: number;
  name?: string;
  [field: string]: unknown;
}

export interface HubRoles {
  items: HubRole[];
  functions?: unknown;
}

export interface DeviceType {
  id: number;
  name: string;
  [field: string]: unknown;
}

/** The reply of the device list calls, and of adding, saving and deleting a device on older hubs. */
export interface DeviceListReply {
  devices?: CatalogueDevice[];
  created?: { id: number; ident: string; [field: string]: unknown };
  manufacturers?: Manufacturer[];
}

export interface DeviceCatalogue {
  devices: CatalogueDevice[];
  drivers: CatalogueDriver[];
  manufacturers: Manufacturer[];
  types: DeviceType[];
  created?: DeviceListReply['created'];
  users?: HubUser[];
  roles?: HubRoles;
}
