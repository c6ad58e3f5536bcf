/*
 * Checks the menus that are built from a hand-made state: the footer for a given window width, the
 * button marked as active, the groups of the side menu, and the floor tabs. `state` supplies a
 * complete `MenuState` of which a test overrides only what it is about, and `menus` supplies a
 * service for a hub of some version. The expectations on the footer depend on the faked window
 * width, so it has to be set before the footer is built.
 */
import { LOCALIZATION_EN as lcl } from '../../assets/texts/en';
import type { BackendService } from '../cloud/backend.service';
import type { DashboardDefinition } from '../records/dashboards';
import type { Room, RoomDevice } from '../records/home';
import type { CustomSetting } from '../records/hub';
import { ServerList } from '../servers/server-list';
import type { MenuItemFields, MenuState } from './menu-item';
import { UiCapabilitiesService } from './ui-capabilities.service';
import { UiMenuService } from './ui-menu.service';

const menus = (serverVersion: string | null = '1.1.264') =>
  new UiMenuService(new UiCapabilitiesService({ serverVersion } as BackendService));

/**
 * Only d1 to d4 exist, so a fifth dashboard gets an ident for which `findDevice` finds nothing.
 */
const devices: Record<string, RoomDevice> = {};
for (const id of [1, 2, 3, 4])
  devices[`d${id}`] = { device_id: id, ident: `d${id}`, title: '' } as RoomDevice;

/** Dashboards by their titles; "+" marks those that want a footer button, in the order of the devices. */
function dashboards(...titles: string[]): DashboardDefinition[] {
  return titles.map((title, index) => {
    const ident = `d${index + 1}`;
    return {
      ident,
      deviceIdent: ident,
      id: index + 1,
      title,
      footer: title.endsWith('+'),
    } as DashboardDefinition;
  });
}

/**
 * A leading "-" makes a page hidden; it stays part of the name.
 */
const pages = (...names: string[]) =>
  names.map((name) => ({ ident: name, name, hidden: name.startsWith('-') }) as CustomSetting);

function state(fields: Partial<MenuState> = {}): MenuState {
  const result: MenuState = {
    cameraExists: true,
    multimediaExists: false,
    multimedia: [],
    customSettings: null,
    dashboard: [],
    functions: { view_video: true, view_events: true },
    lcl,
    rooms: [],
    servers: new ServerList(),
    roomParent: undefined,
    // Reads the finished object at every call, so a `roomParent` that the service corrects or a
    // test sets later is seen.
    getRoomParent: () => result.roomParent,
    getFloorTitle: (floor) => floor?.title ?? lcl.zones.default_parent,
    findDevice: (ident) => devices[ident],
    selectedDashboard: null,
    selectedDashboardId: null,
    selectedCustomId: null,
    view: null,
    dashboardList: false,
    toolbarHidden: false,
    ...fields,
  };
  return result;
}

function windowWidth(width: number): void {
  // The width is faked on the prototype, so it holds for whichever element is measured; the event
  // informs code that listens for a new size.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(width);
  window.dispatchEvent(new Event('resize'));
}

afterEach(() => vi.restoreAllMocks());

describe('the footer', () => {
  // An undefined version becomes the default of `menus`, while null is passed on and stands for a
  // hub whose version is not known.
  const footer = (menuState: MenuState, version?: string | null) =>
    menus(version).updateFooterMenu(menuState, menuState.findDevice).footer.items;
  // Dashboards and pages appear by their own name, fixed buttons by their view; a plain
  // 'dashboard' is therefore the shared button.
  const names = (items: MenuItemFields[]) => items.map((item) => item._name ?? item.view);

  // A button takes 140 pixels, so 700 gives 5 places. Rooms, cameras and events use 3, and of the
  // 2 left the shared button takes one, which leaves one dashboard. At 1000 there are 7 places, so
  // four dashboards just fit and need no shared button. At 500 there are 3 and none is free, yet
  // the shared button still comes.
  it.each([
    {
      case: 'one dashboard has room, the others share a button, sorted by title',
      width: 700,
      dashboard: dashboards('Bath +', 'Room 10 +', 'room 9 +', 'Attic +'),
      shown: ['rooms', 'Bath +', 'dashboard', 'cameras', 'events'],
      shared: ['Attic +', 'room 9 +', 'Room 10 +'],
    },
    {
      case: 'all have room',
      width: 1000,
      dashboard: dashboards('A +', 'B +', 'C +', 'D +'),
      shown: ['rooms', 'A +', 'B +', 'C +', 'D +', 'cameras', 'events'],
    },
    {
      case: 'one without a device, and one that wants no button, are shared',
      width: 1400,
      dashboard: dashboards('A', 'B +', 'C +', 'D +', 'Lost +'),
      shown: ['rooms', 'B +', 'C +', 'D +', 'dashboard', 'cameras', 'events'],
      shared: ['A', 'Lost +'],
    },
    {
      case: 'from six on there is no sub-menu',
      width: 500,
      dashboard: dashboards('1', '2', '3', '4', '5', '6'),
      shown: ['rooms', 'dashboard', 'cameras', 'events'],
      shared: undefined,
    },
  ])('$case', ({ width, dashboard, shown, shared }) => {
    windowWidth(width);
    const items = footer(state({ dashboard }));
    expect(names(items)).toEqual(shown);
    // Undefined stands for two results here: there is no shared button, or its `subItems` are
    // null.
    expect(items.find((item) => item.id === 6)?.subItems?.map((item) => item.title)).toEqual(shared);
  });

  it('fills up with custom pages that are not hidden', () => {
    windowWidth(700);
    const items = footer(state({ customSettings: pages('Cars', '-Secret', 'Plants', 'Pets') }));
    expect(names(items)).toEqual(['rooms', 'Cars', 'Plants', 'cameras', 'events']);
    // Five places less three fixed buttons leave two pages. The ids count hidden pages too:
    // "Plants" is third in the hub's list, hence 1002 and not 1001.
    expect(items.map((item) => item.id)).toEqual([5, 1000, 1002, 12, 3]);
  });

  it.each([
    ['1.1.201', false],
    ['1.1.200', true],
    [null, true],
  ])('hides the rooms from a role without them on a hub of version %s: %s', (version, shown) => {
    // The right `hide_rooms` counts only from version 1.1.201 on; an older or unknown hub keeps
    // its rooms button.
    const items = footer(state({ functions: { hide_rooms: true } }), version);
    expect(items.some((item) => item.view === 'rooms')).toBe(shown);
  });

  it.each([
    { selected: 'd1', active: ['Bath +'] },
    { selected: 'd3', active: ['dashboard'] },
    { selected: 'd1', dashboardList: true, active: ['dashboard'] },
  ])('marks $active for $selected', ({ selected, dashboardList = false, active }) => {
    // With room for one dashboard only d1 has its own button, so d3 is marked on the shared one.
    // An open dashboard list marks the shared button even for d1.
    windowWidth(700);
    const menuState = state({
      dashboard: dashboards('Bath +', 'B +', 'C +', 'D +'),
      view: { view: 'dashboard' },
      selectedDashboard: selected,
      dashboardList,
    });
    // The service that marks is not the one that built the footer: it works the split out again
    // from the state and the width.
    const marked = footer(menuState).filter((item) => menus().isActiveView(menuState, item));
    expect(names(marked)).toEqual(active);
  });
});

describe('the side menu', () => {
  // Separators have no name and show up by their view.
  const entries = (menuState: MenuState, version?: string) =>
    menus(version)
      .updateHeaderLeftMenu(menuState)
      .map((item) => item.name || item.view);

  it('lists dashboards, devices and pages in groups with one line between them', () => {
    const device = { ...devices['d1'], title: 'Gate', side_menu: true, identifier: 'gate' };
    // The same device stands in two rooms and must come once; d2 has no `side_menu` and must not
    // come.
    const rooms = [
      { id: 1, devices: [device, devices['d2']] },
      { id: 2, devices: [{ ...device }] },
    ] as Room[];
    // These functions replace the default ones, so scripts, actions and events are missing below.
    // The hidden page is listed all the same, because only the footer leaves hidden pages out.
    const menuState = state({
      functions: { view_stats: true },
      dashboard: dashboards('Pool', 'Bath'),
      customSettings: pages('-Secret'),
      servers: new ServerList({ items: [{ id: 'a' }, { id: 'b' }] }),
      rooms,
    });
    const { menu, main } = lcl;
    expect(entries(menuState)).toEqual([
      menu.rooms,
      main.summary,
      menu.cameras,
      menu.stats,
      'separator',
      'Bath',
      'Pool',
      'separator',
      'Gate',
      'separator',
      '-Secret',
      'separator',
      menu.settings,
      menu.change_server,
      menu.about,
    ]);
  });

  it('offers only what an old hub knows', () => {
    const { menu, main } = lcl;
    // The default state grants `view_events`, but below 1.1.201 the side menu offers no entry that
    // depends on a right.
    expect(entries(state(), '1.1.200')).toEqual([
      menu.rooms,
      main.summary,
      menu.cameras,
      menu.settings,
      menu.about,
    ]);
  });
});

describe('the floors', () => {
  // Positions run against the ids, so an order by id or by first appearance would be noticed.
  const floor = (id: number, position: number) => ({ id, position, title: `Floor ${id}`, is_parent: true });
  // Without a second argument `parent_id` is undefined, which is no place at all; null means the
  // top level.
  const room = (id: number, parent_id?: number | null) => ({ id, parent_id, title: '' });
  const floors = [floor(1, 2), floor(2, 1)];

  it.each([
    {
      case: 'come by position, the top level first',
      rooms: [...floors, room(11, 1), room(12, 2), room(13, 1), room(14, null)],
      tabs: [lcl.zones.default_parent, 'Floor 2', 'Floor 1'],
      parent: null,
    },
    { case: 'need no tabs when there is one', rooms: [...floors, room(11, 1)], tabs: null, parent: 1 },
    {
      case: 'are one page without the toolbar',
      rooms: [...floors, room(11, 1), room(12, 2)],
      toolbarHidden: true,
      tabs: null,
      parent: null,
    },
    {
      case: 'leave out rooms that stand nowhere',
      rooms: [...floors, room(11), room(12, 99), room(13, 2)],
      tabs: null,
      parent: 2,
    },
  ])('$case', ({ rooms, toolbarHidden, tabs, parent }) => {
    const menuState = state({ rooms: rooms as Room[], toolbarHidden });
    expect(
      menus()
        .getParentRooms(menuState)
        ?.map((tab) => tab.title()) ?? null,
    ).toEqual(tabs);
    // The state began without a `roomParent`. The first tab in order supplies it, even where a
    // single floor yields no tabs.
    expect(menuState.roomParent).toBe(parent);
  });

  it('keep the chosen one, which the tabs follow', () => {
    // Floor 2 has the lower position and comes first, so the chosen floor 1 is the second tab.
    const menuState = state({ rooms: [...floors, room(11, 1), room(12, 2)] as Room[], roomParent: 1 });
    const tabs = menus().getParentRooms(menuState)!;
    expect(tabs.map((tab) => tab.active())).toEqual([false, true]);
    // The tabs are not built again: `active` asks the state each time it is called.
    menuState.roomParent = 2;
    expect(tabs.map((tab) => tab.active())).toEqual([true, false]);
  });
});
