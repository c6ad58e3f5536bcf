/*
 * Turns a `MenuState` into lists of menu items and tells which item is active. The footer is
 * filled from the left with the rooms button, dashboards and custom pages, while the places of the
 * trailing buttons are set aside beforehand. Marking the active dashboard repeats that split, so
 * both paths must count the same leading and trailing buttons. Ids carry meaning: an offset plus a
 * device id or a page's place, which is subtracted again to compare with the selection. No menu is
 * kept here, and the only thing written to the state is `roomParent`.
 */
import { Injectable } from '@angular/core';
import { clientWidth } from '../helpers/dom';
import { jsonStringify } from '../helpers/json';
import type { DashboardDefinition } from '../records/dashboards';
import type { Room } from '../records/home';
import type { ServerList } from '../servers/server-list';
import type { HeaderItem } from './frames-table';
import {
  CUSTOM_PAGE,
  DEVICE_DASHBOARD,
  FEW_DASHBOARDS,
  MenuItem,
  MenuItemList,
  type FindDevice,
  type HubListItem,
  type MenuItemFields,
  type MenuState,
  type SubMenuItem,
} from './menu-item';
import { UiCapabilitiesService } from './ui-capabilities.service';

export type { HubListItem, MenuState };

/** How the dashboards share the footer. */
export interface FooterDashboards {
  visibleFooterButtons: MenuItemFields[];
  /**
   * The device ids of the same buttons, without the offset; they decide about the shared button
   * when the selection has no ident.
   */
  visibleFooterDeviceIds: number[];
  visibleFooterDashboardIdents: string[];
  needGeneralDashboard: boolean;
  subItems: SubMenuItem[];
}

/**
 * Must stay below `DEVICE_DASHBOARD`, since `isActiveDashboard` takes ids from there on for
 * buttons of single dashboards.
 */
const GENERAL_DASHBOARD = 6;
const BUTTON_WIDTH = 140;
/** Not the one of the dashboards, which stand beside it: in English both are called "Dashboard". */
const ROOMS_ICON = 'home';

/**
 * Numbers inside titles compare by value and case does not matter: "room 9" comes before "Room
 * 10".
 */
const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Builds the footer, the side menu, the floor tabs and the hub list anew from the state of the moment. */
@Injectable({ providedIn: 'root' })
export class UiMenuService {
  constructor(private readonly capabilities: UiCapabilitiesService) {}

  updateFooterMenu(
    state: MenuState,
    findDevice: FindDevice,
  ): { footer: MenuItemList; footerItemsCount: number } {
    const capacity = footerCapacity();
    const items = this.leadingButtons(state);
    // Worked out before the dashboards, because its length reduces the places they may take.
    const trailing = this.trailingButtons(state);

    // A home without dashboards gets no shared button either.
    if (state.dashboard.length) {
      const split = this.getFooterDashboardData(state, capacity, findDevice, trailing.length, items.length);
      const { visibleFooterButtons, needGeneralDashboard, subItems } = split;
      items.push(...visibleFooterButtons);
      if (needGeneralDashboard) {
        // With `FEW_DASHBOARDS` or more, or with nothing to share, the button has no sub-menu and
        // `subItems` is null.
        const subMenu = state.dashboard.length < FEW_DASHBOARDS && subItems.length > 0;
        items.push({
          id: GENERAL_DASHBOARD,
          icon: 'footer-dashboard',
          view: 'dashboard',
          subItems: subMenu ? subItems : null,
        });
      }
    }

    // `customPages` keeps the order and length of `customSettings`, so the index fits both; with
    // null settings it returns an empty list and the callback never runs. Filtering after the
    // numbering keeps the ids equal to places in the whole list.
    const pages = customPages(state).filter((_, index) => !state.customSettings![index].hidden);
    // Without the lower limit, 3 places less 2 trailing and 2 earlier buttons would give -1, and
    // `slice(0, -1)` would show every page but the last. The trailing buttons are added even when
    // there is no room.
    items.push(...pages.slice(0, Math.max(0, capacity - trailing.length - items.length)), ...trailing);
    return { footer: new MenuItemList({ items }), footerItemsCount: items.length };
  }

  /** Dashboards that want a footer button get one while there is room; the others share the general button. */
  getFooterDashboardData(
    state: MenuState,
    capacity: number,
    findDevice: FindDevice,
    trailing: number,
    leading: number,
  ): FooterDashboards {
    const buttons: (MenuItemFields & { id: number; ident: string; _name: string })[] = [];
    const subItems: SubMenuItem[] = [];
    for (const { ident, deviceIdent, title, icon, footer } of state.dashboard) {
      // The device's own ident goes first, the dashboard's stands in for it. A dashboard that
      // finds no device has no id for a button and joins the shared ones.
      const device = footer ? findDevice(deviceIdent || ident) : null;
      if (device) {
        buttons.push({
          id: DEVICE_DASHBOARD + device.device_id,
          icon: icon || 'footer-dashboard',
          view: 'dashboard',
          ident,
          _name: title,
        });
      } else subItems.push({ ident, title, view: 'dashboard' });
    }

    // Can be negative in a narrow window.
    const free = capacity - leading - trailing;
    const needGeneralDashboard =
      state.dashboard.length > FEW_DASHBOARDS || subItems.length > 0 || buttons.length > free;
    // The shared button takes one of the free places itself. With 5 places, 1 leading and 2
    // trailing buttons, 2 are free; four dashboards exceed that, so 1 keeps its button and 3 are
    // shared. A negative value would make `splice` count from the end.
    const room = Math.max(0, needGeneralDashboard ? free - 1 : free);
    // `splice` does two things at once: it shortens `buttons` to what fits and hands back the
    // rest.
    const shared = buttons
      .splice(room)
      .map(({ ident, _name }) => ({ ident, title: _name, view: 'dashboard' }));
    subItems.push(...shared);
    // Sorted only now, so that dashboards that found no room mix with those that never wanted a
    // button.
    subItems.sort((a, b) => compare(a.title ?? '', b.title ?? ''));

    return {
      visibleFooterButtons: buttons,
      visibleFooterDeviceIds: buttons.map(({ id }) => id - DEVICE_DASHBOARD),
      visibleFooterDashboardIdents: buttons.map(({ ident }) => ident),
      needGeneralDashboard,
      subItems,
    };
  }

  updateHeaderLeftMenu(state: MenuState): MenuItem[] {
    const { lcl } = state;
    // Hubs below 1.1.201 get none of the entries that go through `may`, whatever the role allows.
    const rights = this.capabilities.checkServerVersion('>=1.1.201');
    const may = (...names: string[]) => rights && this.may(state, ...names);
    const entries: (MenuItemFields | false)[] = [
      { view: 'rooms', icon: ROOMS_ICON },
      { view: 'summary', _name: lcl.main.summary, icon: 'summary' },
      may('view_scripts') && { view: 'scripts', icon: 'scenes' },
      may('view_actions') && { view: 'actions', icon: 'footer-automation' },
      state.cameraExists && { view: 'cameras', icon: 'footer-video' },
      state.multimediaExists && { view: 'multimedia', icon: 'multimedia' },
      may('view_events', 'view_events_user') && { view: 'events', icon: 'calendar' },
      may('view_stats') && { view: 'stats', icon: 'settings-stats' },
      ...framed([dashboardEntries(state.dashboard), deviceEntries(state.rooms), customPages(state)]),
      { view: 'settings', icon: 'settings-common' },
      state.servers.items.length > 1 && { view: 'change_server', icon: 'hub' },
      { view: 'about', icon: 'settings-about' },
    ];
    const parent = { lcl };
    // Only `false` is dropped, so the conditions above have to be real booleans; an undefined one
    // would reach `MenuItem`.
    return entries.filter((entry) => entry !== false).map((entry) => new MenuItem(parent, entry));
  }

  /**
   * One tab a floor, the top level first; none while there is only one. Corrects the state's `roomParent` when no tab
   * stands for it.
   */
  getParentRooms(state: MenuState): HeaderItem[] | null {
    const { rooms } = state;
    // Before rooms are loaded the chosen floor is left as it is.
    if (!rooms.length) return null;

    // Without the toolbar nobody could switch floors, so the top level is the only page and a
    // chosen floor is reset to null.
    const floors = state.toolbarHidden ? [null] : this.floors(rooms);
    const tabs = floors.map((floor): HeaderItem & { ident: number | null; position: number } => {
      const ident = floor?.id ?? null;
      // The -1 puts the top level before floors whose position is 0 or missing. Equal positions
      // keep the order of `floors`, as the sort is stable.
      return {
        ident,
        position: floor ? (floor.position ?? 0) : -1,
        // Null, undefined and 0 all count as the top level here. This and `title` are functions,
        // so existing tabs follow a later choice of floor or language.
        active: () => (state.getRoomParent() ?? 0) === (ident ?? 0),
        title: () => state.getFloorTitle(floor),
      };
    });
    tabs.sort((a, b) => a.position - b.position);

    // Runs before the tabs may be given up as too few, since a single floor must be selected too.
    // The comparison is strict: undefined matches no tab and is replaced even when the first one
    // is null. Without tabs nothing changes.
    if (tabs.length && !tabs.some((tab) => tab.ident === state.roomParent)) state.roomParent = tabs[0].ident;
    return tabs.length > 1 ? tabs : null;
  }

  updateHeaderItems(state: MenuState): HeaderItem[] | null {
    return this.getParentRooms(state);
  }

  getServerList(servers: ServerList): HubListItem[] | null {
    if (servers.items.length < 2) return null;
    return servers.items.map((record) => ({
      ident: record.id,
      title: record.name,
      active: Boolean(record.active),
      imageUrl: record.imageUrl,
      params: jsonStringify(record),
    }));
  }

  isActiveView(state: MenuState, item: MenuItemFields): boolean {
    if (item.view !== state.view?.view) return false;
    // Id 1002 belongs to the page at place 2.
    if (item.view === 'custom') return Number(item.id) - CUSTOM_PAGE === state.selectedCustomId;
    if (item.view === 'dashboard') return this.isActiveDashboard(state, item);
    return true;
  }

  private isActiveDashboard(state: MenuState, { id = 0, ident }: MenuItemFields): boolean {
    if (state.dashboardList) return id === GENERAL_DASHBOARD;
    const { selectedDashboard, selectedDashboardId } = state;
    // A button of a single dashboard is compared by ident where both sides have one, otherwise by
    // device id.
    if (id >= DEVICE_DASHBOARD) {
      if (ident && selectedDashboard) return ident === selectedDashboard;
      return id - DEVICE_DASHBOARD === selectedDashboardId;
    }
    // Anything else is treated as the shared button, which is active when the selection has no
    // visible button of its own. The split is made with the present width, as a resize can move a
    // dashboard from one group to the other. With nothing selected the answer is true as well.
    const split = this.getFooterDashboardData(
      state,
      footerCapacity(),
      state.findDevice,
      this.trailingButtons(state).length,
      this.leadingButtons(state).length,
    );
    return selectedDashboard
      ? !split.visibleFooterDashboardIdents.includes(selectedDashboard)
      : !split.visibleFooterDeviceIds.includes(selectedDashboardId!);
  }

  private leadingButtons({ functions }: MenuState): MenuItemFields[] {
    const hidden = this.capabilities.checkUserRoleFunction(functions, 'hide_rooms', '>=1.1.201', false, true);
    return hidden ? [] : [{ id: 5, icon: ROOMS_ICON, view: 'rooms' }];
  }

  private trailingButtons(state: MenuState): MenuItemFields[] {
    const buttons: (MenuItemFields | false)[] = [
      state.multimediaExists && {
        id: 13,
        icon: 'multimedia',
        view: 'multimedia',
        subItems: state.multimedia,
      },
      state.cameraExists &&
        this.may(state, 'view_video') && { id: 12, icon: 'footer-video', view: 'cameras' },
      this.may(state, 'view_events', 'view_events_user') && { id: 3, icon: 'footer-events', view: 'events' },
    ];
    return buttons.filter((button) => button !== false);
  }

  private may({ functions }: MenuState, ...names: string[]): boolean {
    return this.capabilities.checkUserRoleFunction(functions, names);
  }

  /** The floors that have rooms, in the order of their first room; null is the top level. */
  private floors(rooms: Room[]): (Room | null)[] {
    // For rooms under the parents 1, 2, 1 and null the set holds 1, 2, null. Floors themselves are
    // left out, so an empty floor gets no tab.
    const ids = new Set(rooms.filter((room) => room.id && !room.is_parent).map((room) => room.parent_id));
    // A parent id that no room has gives undefined and falls out, while null is kept on purpose.
    return [...ids]
      .map((id) => (id === null ? null : rooms.find((room) => room.id === id)))
      .filter((floor) => floor !== undefined);
  }
}

/** How many footer buttons the window has room for. */
function footerCapacity(): number {
  // 700 pixels give 5 places, 699 give 4. A width of 0 still counts as one.
  return Math.max(1, Math.floor(clientWidth() / BUTTON_WIDTH));
}

function customPages({ customSettings }: MenuState): MenuItemFields[] {
  // The id tells the place in the hub's list, hidden pages included; filtering before this step
  // would shift it.
  return (customSettings ?? []).map(({ name, icon }, index) => ({
    view: 'custom',
    _name: name,
    icon,
    id: CUSTOM_PAGE + index,
  }));
}

function dashboardEntries(dashboards: DashboardDefinition[]): MenuItemFields[] {
  // The ident decides which entries are the same, the id only where there is none; of equal ones
  // the first stays.
  const keys = dashboards.map(({ ident, id }) => ident || String(id));
  return dashboards
    .filter((_, index) => keys.indexOf(keys[index]) === index)
    .map(({ title, icon, ident, id }) => ({
      view: 'dashboard',
      _name: title,
      icon: icon || 'footer-dashboard',
      ident,
      device_id: id,
      id: Number.isInteger(Number(id)) ? DEVICE_DASHBOARD + Number(id) : undefined,
    }))
    .sort((a, b) => compare(a._name ?? '', b._name ?? ''));
}

/** Devices that the hub wants in the side menu; one that stands in several rooms comes once. */
function deviceEntries(rooms: Room[]): MenuItemFields[] {
  // A Map keeps the order of insertion, so devices come in the order of the rooms and `room_id`
  // names the first room that has the device.
  const entries = new Map<string, MenuItemFields>();
  for (const room of rooms) {
    for (const { side_menu, title, icon, ident, identifier, device_id } of room.devices) {
      // Without an `identifier` only ident and device id together mark a device as the same.
      const key = identifier || `${ident}:${device_id}`;
      if (!side_menu || entries.has(key)) continue;
      entries.set(key, {
        view: 'device',
        _name: title,
        icon: icon || 'settings-common',
        ident,
        identifier,
        device_id,
        room_id: room.id,
      });
    }
  }
  return [...entries.values()];
}

/** Puts a line before the first group and after each; groups without entries leave none. */
function framed(groups: MenuItemFields[][]): MenuItemFields[] {
  const separator = { view: 'separator', separator: true };
  // Groups A and B with an empty one between them become line, A, line, B, line, so two lines
  // never meet.
  const entries = groups.filter((group) => group.length).flatMap((group) => [...group, separator]);
  return entries.length ? [separator, ...entries] : [];
}
