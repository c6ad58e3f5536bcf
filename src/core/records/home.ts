/**
 * The rooms tree as the hub describes it. Names in snake case, model paths and command templates are the hub's;
 * fields under "client" are written here and kept across reloads only where the merge says so.
 */

/** What a command button, tile or slider sends. Texts that begin with ":" are filled in before sending. */
export interface CommandTemplate {
  command: string;
  ident?: string;
  value?: unknown;
  [key: string]: unknown;
}

export interface FunctionButton {
  value: unknown;
  title?: string;
  icon?: string;
}

/** Names the device that a function or a reading was taken over from. */
export interface DeviceLink {
  device_id: number;
  ident: string;
  title?: string;
  path?: string;
}

export type FunctionView =
  | 'buttons'
  | 'select'
  | 'slider_buttons'
  | 'slider'
  | 'rgb'
  | 'ct'
  | 'switcher'
  | 'button'
  | 'touch_panel'
  | 'buttons_panel'
  | 'graph'
  | 'camera'
  | 'camera-hls'
  | 'image'
  | 'title'
  | 'info'
  | 'station_controls';

/** One control or reading line of a device. */
export interface DeviceFunction {
  type: string;
  view: FunctionView;
  ident?: string;
  title?: string | string[];
  subtitle?: string;
  icon?: string | string[];
  model?: string;
  valueOn?: unknown;
  valueOff?: unknown;
  round?: number;
  valueMin?: number;
  valueMax?: number;
  valueStep?: number;
  valueStep2?: number;
  measure?: string;
  infoType?: string;
  extra_capability?: string;
  sendUnchanged?: boolean;
  availableModel?: string;
  readOnlyBase?: boolean;
  offPowerModel?: string;
  offPowerCommand?: string;
  modelHidden?: string;
  hiddenOn?: unknown;
  modelDiff?: string;
  modelUpdated?: string;

  /** Readings of an "info" function: parallel lists, one entry a reading. */
  types?: string[];
  models?: string[];
  titles?: string[];
  measures?: string[];
  rounds?: (number | null)[];
  modelsDiff?: string[];

  buttons?: FunctionButton[];
  visibilityModel?: (string | null)[];
  data?: CommandTemplate;
  options?: Record<string, unknown>;

  /** Charts. */
  device_function_id?: number;
  kind?: number;

  /** Whatever a single view needs besides: read by the screen that draws it. */
  [field: string]: unknown;

  // client
  value?: unknown;
  fixedValue?: unknown;
  pendingValue?: unknown;
  pendingTimeout?: ReturnType<typeof setTimeout>;
  pendingVersion?: number;
  moving?: boolean;
  loading?: unknown;
  error?: unknown;
  readOnly?: boolean;
  hidden?: boolean;
  diff?: unknown;
  updated_at?: unknown;
  values?: unknown[];
  valuesDiff?: unknown[];
  /** The folded device that this function came from: commands and values go there. */
  device?: DeviceLink;
  sourceDevices?: (DeviceLink | null)[];
  displayTitles?: string[];
  color?: string;
}

export interface DeviceHeaderItem {
  ident: string;
  title: string;
  value?: unknown;
  command?: string;
}

/** A toggle that the user sees as done while the hub has not reported it yet. */
export interface PendingToggle {
  key: 'value' | 'valueIconState';
  value: unknown;
  /** True until the hub has answered the command. */
  sending: boolean;
}

/** One tile. A device may have several, told apart by `identifier`. */
export interface RoomDevice {
  device_id: number;
  ident: string;
  identifier?: string;
  title: string;
  icon?: string;
  position?: number;
  path?: string;
  model?: string;
  valueOn?: unknown;
  valueOff?: unknown;
  model2?: string;
  value2On?: unknown;
  modelIconState?: string;
  modelIconSwitch?: string;
  valueIconOff?: unknown;
  dataIconOn?: CommandTemplate;
  dataIconOff?: CommandTemplate;
  modelIcon?: string;
  modelIcons?: Record<string, string>;
  modelHidden?: string;
  hiddenOn?: unknown;
  modelUpdated?: string;
  header_model?: string;
  header_value?: unknown;
  header_items?: DeviceHeaderItem[];
  data?: CommandTemplate;
  datasOn?: { data: CommandTemplate; path?: string }[];
  datasOff?: { data: CommandTemplate; path?: string }[];
  buttons?: FunctionButton[];
  hide_switch?: boolean;
  hide_icon?: boolean;
  functions?: DeviceFunction[];
  dashboard?: unknown;
  dashboards?: unknown[];
  multimedia?: boolean;
  camera_position?: number | null;
  group_parent_device?: string;
  device_group_id?: number;
  switch_type?: number;
  device_view?: string;
  player_view?: string;
  refresh?: boolean;
  iconTitle?: string;
  side_menu?: boolean;
  params?: Record<string, unknown>;

  /** Whatever a single screen needs besides. */
  [field: string]: unknown;

  // client
  /** What the hub gave it as `icon`, where that changes with a state. */
  ownIcon?: string;
  value?: unknown;
  valueIconState?: unknown;
  hidden?: boolean;
  updated_at?: unknown;
  loading?: unknown;
  error?: unknown;
  pendingToggle?: PendingToggle;
  /** When the user last picked a value on the icon or a switcher, and what: shown for 3 s. */
  clickTime?: number;
  fixedValue?: unknown;
  expanded?: boolean;
  group?: string;
  cam_pos?: number;
  active_header?: string | null;
}

export interface RoomDeviceGroup {
  title: string;
  index: number;
  devices: RoomDevice[];
}

export interface RoomParams {
  name_ru?: string;
  name_en?: string;
  icon?: string;
  [key: string]: unknown;
}

/** One zone; floors (`is_parent`) and rooms alike. */
export interface Room {
  id: number;
  title: string;
  position?: number;
  /** The floor; null on the top level. */
  parent_id?: number | null;
  is_parent?: boolean;
  params?: RoomParams;
  devices: RoomDevice[];
  /** On any room of a reply: the reply is the whole tree. */
  full_snapshot?: boolean;

  // client
  groups?: RoomDeviceGroup[];
  flag?: boolean;
  delay?: string;
}

/** One page of the rooms pager: the top level, or a floor with its rooms. */
export interface RoomPage extends Partial<Omit<Room, 'id'>> {
  id: number | null;
  rooms: Room[];
  visible: boolean;
  animation: string;
  counter: number;
}

/** A kind of device that the hub groups tiles by; the order of the list is the order on the screen. */
export interface DeviceGroup {
  id: number;
  title: string;
}

/** One reading in the sensor strip of a room. */
export interface RoomSensorTile {
  ident: string;
  value: unknown;
  title?: string;
  measure?: string;
  displayValue: string;
  loading: boolean;
  index: number;
  /** A placeholder made from the tree, until the hub has sent the sensors. */
  temp: boolean;
  status?: unknown;
  updated_at?: number;
  disconnected?: boolean;
}

/** The place of a camera that the user chose. */
export interface CameraOrderEntry {
  device: { device_id: number; position: number };
}

/** A colour, each part from 0 to 255. */
export interface RgbValue {
  red: number;
  green: number;
  blue: number;
}
