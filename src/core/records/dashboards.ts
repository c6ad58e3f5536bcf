import type { DeviceHeaderItem, Room, RoomDevice } from './home';

/** One widget of a dashboard: the hub's record, completed in place. */
export interface DashboardItem {
  type: string;
  /** Cameras in the order that the user gave them. */
  ident: string[];
  /** As the hub has it. */
  ownIdent: string[];
  zone_id?: number;
  zone?: Room | null;
  options?: string;
  selected: number;
  selected2: number;
  animation: string;
  autoplay: boolean;
  autoplay2: boolean;
  beepsound?: boolean;
  header: boolean;
  wrap: boolean;
  showtitle: boolean;
  /** Milliseconds between the snapshots of a camera. */
  previewInterval: number;
  capabilities: string | null;
  titlepos: string | null;
  expandable: boolean;
  icon: string | null;
  leftIcon: string | null;
  statusIcons: string | null;
  statusIconsPos: string;
  background: string | null;
  stream: string | null;
  stream1: string | null;
  stream2: string | null;
  stream3: string | null;
  control: string | null;
  single: boolean;
  scrollX: boolean;
  canPlay: boolean;
  width: string;
  height: string;
  align: string;
  margin: string;
  variant: string;
  pluginIdent?: string;
  licensePlate?: unknown;
  licensePlateColor?: string;
  previewIntervalHandle?: ReturnType<typeof setTimeout>;
  [field: string]: unknown;
}

/** A dashboard that a device declares, prepared for the dashboard page. */
export interface DashboardDefinition {
  ident: string;
  deviceIdent: string;
  id: number;
  title: string;
  icon?: string;
  layouts: unknown[];
  header_items: DeviceHeaderItem[];
  header_value?: unknown;
  footer: boolean;
  maxWidth: string | number | null;
  minWidth: string | number | null;
  minHeight: string | number | null;
  autoSelect: boolean;
  background: string;
  editable?: boolean;
  items: DashboardItem[];
  [field: string]: unknown;
}

export interface DashboardSnapshotEntry {
  ident: string;
  deviceIdent: string;
  deviceId: number;
  title: string;
  icon?: string;
  itemTypes: string[];
  pluginIdents: string[];
}

/** An access-control device and the cameras that read plates for it. */
export interface SkudDeviceEntry {
  device: RoomDevice;
  ident: string;
  external_camera_1: { ident: string; name?: string } | null;
  external_camera_2: { ident: string; name?: string } | null;
  external_camera_3: { ident: string; name?: string } | null;
  external_camera_4: { ident: string; name?: string } | null;
}
