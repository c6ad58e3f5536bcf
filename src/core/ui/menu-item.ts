import type { LocalizationDictionary } from '../../assets/texts';
import { ChildRecord, DataObject } from '../records/data-object';
import type { DashboardDefinition } from '../records/dashboards';
import type { Room, RoomDevice } from '../records/home';
import type { CustomSetting, RoleFunctions } from '../records/hub';
import type { ServerList } from '../servers/server-list';
import type { ViewItem } from './ui-navigation.service';

/** The ids of menu entries for a custom page are this and its index, those for a device's dashboard this and its id. */
export const CUSTOM_PAGE = 1000;
export const DEVICE_DASHBOARD = 10_000;

/** More dashboards than this are chosen in a picker, which takes the place of the sub-menu. */
export const FEW_DASHBOARDS = 6;

/** An entry of a footer button's sub-menu: a dashboard or a media device. */
export interface SubMenuItem {
  ident: string;
  title: string;
  view: string;
  device?: RoomDevice;
}

/** Whatever a menu stands in; with a dictionary, its entries have names by their view. */
export interface MenuParent {
  lcl?: LocalizationDictionary;
}

export class MenuItem extends ChildRecord<MenuParent> {
  /** 5 rooms, 6 all dashboards, 13 media, 12 cameras, 3 events; see above for the others. */
  id?: number;
  /** The view it opens, or "device", "separator", "change_server". */
  view!: string;
  icon?: string;
  /** Its own title; without one it is called like its view. */
  _name?: string;
  ident?: string;
  device_id?: number;
  identifier?: string;
  room_id?: number;
  subItems?: SubMenuItem[] | null;
  separator?: boolean;
  hidden?: boolean;
  expanded?: boolean;
  loading?: boolean;

  constructor(parent: MenuParent, fields: MenuItemFields) {
    super(parent, fields);
  }

  get name(): string {
    const titles: Partial<Record<string, string>> | undefined = this.parent.lcl?.menu;
    return this._name || (titles?.[this.view] ?? '');
  }
}

/** What a menu entry is made from. */
export type MenuItemFields = Omit<MenuItem, 'parent' | 'name'>;

export class MenuItemList extends DataObject implements MenuParent {
  lcl?: LocalizationDictionary;
  items: MenuItem[];

  constructor(fields: { items: MenuItemFields[]; lcl?: LocalizationDictionary }) {
    super(fields);
    this.items = fields.items.map((item) => new MenuItem(this, item));
  }
}

/** What the menus are made from: the facade's state at one moment. */
export interface MenuState {
  cameraExists: boolean;
  multimediaExists: boolean;
  multimedia: SubMenuItem[];
  customSettings: CustomSetting[] | null;
  dashboard: DashboardDefinition[];
  functions: RoleFunctions;
  lcl: LocalizationDictionary;
  rooms: Room[];
  servers: ServerList;
  /** The chosen floor: null is the top level, undefined not chosen yet. `getParentRooms` may correct it. */
  roomParent: number | null | undefined;
  /** What the facade says when a tab is drawn; null is the top level. */
  getRoomParent: () => number | null | undefined;
  getFloorTitle: (floor: Room | null) => string;
  findDevice: FindDevice;
  selectedDashboard: string | null | undefined;
  selectedDashboardId: number | null | undefined;
  selectedCustomId: number | null | undefined;
  view: ViewItem | null;
  /** The dashboard picker is open. */
  dashboardList: boolean;
  toolbarHidden: boolean;
}

export type FindDevice = (ident: string) => RoomDevice | null | undefined;

/** A saved hub in the header's menu. `params` holds its key: never log an item. */
export interface HubListItem {
  ident: string;
  title: string;
  active: boolean;
  imageUrl?: string | null;
  /** Where there is no picture. */
  icon?: string;
  params: string;
}
