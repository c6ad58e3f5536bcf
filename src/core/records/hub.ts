/** What the hub and the client say to each other besides the rooms tree and the live state. */

export type RoleFunctions = Record<string, boolean>;

export interface AuthenticateReply {
  user_id?: number | string;
  functions?: RoleFunctions;
  version?: string;
  external_url?: string;
  virtual_battery?: { ident: string; path: string };
}

/** What the browser says about itself. */
export interface DeviceInfo {
  browser?: string;
  browser_version?: string;
  device?: string;
  device_type?: string;
  os?: string;
  os_version?: string;
  user_agent: string;
}

export interface HubException {
  type?: string;
  name?: string;
  message?: unknown;
  code?: string;
  server_id?: string;
  timeout?: number;
}

export interface PostDataCommand {
  path?: string;
  data: Record<string, unknown>;
}

/** The hub's answer to a device command that carried an id. */
export interface PostDataReply {
  id?: unknown;
  /** Nothing, false or an empty text mean success. */
  error?: unknown;
  result?: unknown;
}

/** The second road for a command: its reply carries a result. */
export interface DeviceCommand {
  ident: string;
  command: string;
  value?: unknown;
  [field: string]: unknown;
}

export interface TunnelRequest {
  headers: { Authorization: string };
  method: 'get' | 'post' | 'put' | 'delete';
  path: string;
  id: string;
  body?: unknown;
  reportPluginProgress?: true;
}

export interface TunnelError {
  body?: { message?: string; code?: string; statusCode?: number };
  message?: string;
}

export interface TunnelResponse {
  id?: string;
  body?: unknown;
  error?: TunnelError;
  pluginProgress?: unknown[];
}

export interface RequestOptions {
  /** Milliseconds; 60 s unless given. */
  timeout?: number;
  /** Done twice is done once: after a break it is asked again, as questions are. */
  repeatable?: boolean;
  onPluginProgress?: (progress: unknown[]) => void;
}

export interface UnassignedDevice {
  id: number;
  name?: string;
  icon?: string;
  zone_id?: number | null;
  [field: string]: unknown;
}

export interface NotifyMessage {
  system?: boolean;
  type?: string;
  ident?: string;
  device?: UnassignedDevice;
  plugin_ident?: string;
  ui_action?: { type?: string; ident?: string };
  message?: string;
  received?: number;
  total?: number;
  [field: string]: unknown;
}

export type DashboardUiAction = { type: 'camera.close' } | { type: 'camera.open'; ident: string };

export interface DashboardCameraAction {
  pluginIdent: string;
  action: DashboardUiAction;
}

export interface EventsNotice {
  is_readable?: boolean;
  [field: string]: unknown;
}

export interface DeviceHealthUpdate {
  full?: boolean;
  items: { device_id?: number; id?: number; severity?: string; title?: string; description?: string }[];
}

export interface HubSettings {
  CLOUD_CONNECTED?: boolean;
  EXTERNAL_URL?: string;
  [key: string]: unknown;
}

export interface IconPack {
  provider?: string;
  version?: number | string;
  base_url?: string;
  baseUrl?: string;
}

/** One field of a custom page: shown in its form and its list. */
export interface CustomSettingField {
  id: string;
  name?: string;
  type?: string;
  class?: string;
  items?: unknown[];
  defaultValue?: unknown;
  required?: boolean;
  multi?: boolean;
  visibleField?: string;
  visibleFieldValue?: unknown;
  requireOneOf?: unknown;
  manualInput?: { id: string; placeholder?: string; createTitle?: string };
  disabled_field?: boolean;
  filter?: boolean;
  [field: string]: unknown;
}

/** A page that the hub defines. */
export interface CustomSetting {
  ident: string;
  id: number | string;
  name: string;
  icon?: string;
  hidden?: boolean;
  fields?: CustomSettingField[];
  footer?: unknown[];
  work_offline?: unknown;
  workOffline?: unknown;
  plugin?: { work_offline?: unknown; icon_pack?: IconPack };
  icon_pack?: IconPack;
  [field: string]: unknown;
}
