import type { LocalizationDictionary } from '../../assets/texts';

/** A tab of the strip under the header. */
export interface HeaderItem {
  ident: string | number | null;
  title: () => string;
  active: () => boolean;
  /** Of a device's tab: what the hub calls it. */
  value?: unknown;
  position?: number;
  /** Takes its place, but is not to be seen. */
  hidden?: boolean;
  /** Not there at all while this says no. */
  visible?: () => boolean;
  [field: string]: unknown;
}

/** One page of a view: whether it is drawn, how it moves, where back leads, what the header offers on it. */
export interface FrameEntry {
  /** True while the page is current, and while it leaves. */
  visible: boolean;
  animation: string;
  /** Where it stood when it was left. */
  scrollTop?: number;
  /** The page of the same view that back leads to; true for a page that handles back itself. */
  back?: string | boolean;
  edit?: boolean;
  /** What is changed on it waits for the hub: without a connection it can be edited all the same. */
  worksOffline?: boolean;
  save?: boolean;
  add?: boolean;
  filter?: boolean;
  /** Something is left out at the moment: the filter's button shows it. */
  isFiltered?: boolean;
  find?: boolean;
  readAll?: boolean;
  lite?: boolean;
  intercom?: boolean;
  record?: boolean;
  devices?: boolean;
  values?: boolean;
  headerItems?: HeaderItem[] | null;
  /** The card of the open room, or of the open device, stands under the header. */
  roomVisible?: boolean;
  deviceVisible?: boolean;
  /** From this window width on, the page stays beside the others and does not move. */
  width?: number;
  /** The header shows back even where the page it leads to stands beside this one. */
  ignoreWidth?: boolean;
}

/** What the tabs read when they are drawn. */
export interface FrameTexts {
  lcl: LocalizationDictionary;
  /** The device catalogue, while a page holds one. */
  devices?: { group: string; editGroup: string } | null;
}

type Key<Section extends keyof LocalizationDictionary> = keyof LocalizationDictionary[Section] & string;

const frame = (back?: string | boolean, fields: Partial<FrameEntry> = {}): FrameEntry => ({
  visible: false,
  animation: '',
  back,
  ...fields,
});

const FADE = { animation: 'fadeIn' };

/** Every view with its pages. A view opens with its first page. */
export function createFramesTable(ui: () => FrameTexts | null, currentSubFrame: () => string | null) {
  const tab = (title: (lcl: LocalizationDictionary) => string, ident: string, active: () => boolean) => ({
    ident,
    title: () => (ui() ? title(ui()!.lcl) : ''),
    active,
  });

  const groupTab = (ident: string, text: Key<'devices'>) =>
    tab(
      (lcl) => lcl.devices[text] as string,
      ident,
      () => ui()?.devices?.group === ident,
    );

  const editTab = (ident: string, text: Key<'devices'>) =>
    tab(
      (lcl) => lcl.devices[text] as string,
      ident,
      () => ui()?.devices?.editGroup === ident,
    );

  const logTabs = () =>
    (['client_logs', 'server_logs'] as const).map((ident) =>
      tab(
        (lcl) => lcl.menu[ident],
        ident,
        () => currentSubFrame() === ident,
      ),
    );

  return {
    rooms: {
      rooms: frame(undefined, {
        ...FADE,
        edit: true,
        intercom: true,
        record: true,
        devices: true,
        values: true,
        headerItems: [],
      }),
      room: frame('rooms', { edit: true, lite: true, roomVisible: true }),
      device1: frame('room', { headerItems: [], deviceVisible: true }),
      device2: frame('room', { headerItems: [], deviceVisible: true }),
    },
    // Shows one of the next two.
    automation: {
      automation: frame(),
    },
    actions: {
      devices: frame(undefined, { ...FADE, filter: true }),
      deviceActions: frame('devices'),
      action: frame('deviceActions', { save: true, edit: true }),
      viewAction: frame('deviceActions'),
      actionActionsZones: frame('actionChooseAction'),
      actionZoneActions: frame('actionActionsZones'),
      actionZoneConditions: frame('actionChooseCondition'),
      actionZoneConditionDevices: frame('actionZoneConditions'),
      actionConditionScriptEdit: frame('action'),
      actionChooseCondition: frame('action'),
      actionChooseAction: frame('action'),
      actionZoneConditionByTime: frame('actionChooseCondition'),
      actionScriptActionZones: frame('action'),
      actionScriptZoneActions: frame('actionScriptActionZones'),
    },
    scripts: {
      scripts: frame(undefined, FADE),
      edit: frame('scripts', { edit: true, save: true }),
      actionZones: frame('edit'),
      zoneActions: frame('actionZones'),
      editValue: frame('edit'),
    },
    cameras: {
      cameras: frame(undefined, { ...FADE, edit: true }),
    },
    events: {
      events: frame(undefined, { ...FADE, filter: true, readAll: true }),
    },
    stats: {
      stats: frame(true, { filter: true }),
    },
    settings: {
      settings: frame(undefined, { ...FADE, width: 900 }),
      servers: frame('settings'),
      serverEdit: frame('servers', { save: true }),
      users: frame('settings', { filter: true }),
      userEdit: frame('users', { save: true }),
      sessions: frame('settings', { filter: true }),
      roles: frame('settings'),
      roleEdit: frame('roles', { save: true }),
      zones: frame('settings'),
      zoneEdit: frame('zones', { save: true }),
      roomEdit: frame('zones', { save: true }),
      homekit: frame('common'),
      yandex: frame('common'),
      common_sub: frame('common'),
      devices: frame('settings', {
        add: true,
        find: true,
        headerItems: [
          groupTab('visibleZones', 'by_rooms'),
          groupTab('visibleParents', 'by_parents'),
          groupTab('visibleTypes2', 'by_types'),
          groupTab('visibleManufacturers', 'by_manufacturers'),
          groupTab('visibleIcons', 'by_icons'),
        ],
      }),
      deviceEdit: frame('devices'),
      devicePreConfig: frame('devices'),
      driverSelect: frame('devices', { find: true }),
      deviceAddSelect: frame('devices'),
      connectionType: frame('devices'),
      wifiSelect: frame('devices'),
      findDevice: frame('devices'),
      deviceSettings: frame('devices'),
      deviceParent: frame('devices'),
      deviceFinalSettings: frame('devices', {
        save: true,
        headerItems: [
          editTab('settingsMain', 'device_settings_main'),
          editTab('settingsAdvanced', 'device_settings_advanced'),
          editTab('settingsDevice', 'device_settings_device'),
          editTab('settingsCapabilities', 'device_settings_capabilities'),
          editTab('settingsAssociations', 'device_settings_associations'),
          editTab('settingsPush', 'device_settings_push'),
        ],
      }),
      profile: frame('settings'),
      updates: frame('settings'),
      common: frame('settings'),
      network: frame('settings'),
      networkEdit: frame('network'),
      logs: frame('settings'),
      client_logs: frame('settings', { headerItems: logTabs() }),
      server_logs: frame('settings', { headerItems: logTabs() }),
    },
    welcome: {
      welcome: frame(undefined, FADE),
      registration: frame('welcome', FADE),
      servers: frame('welcome', FADE),
      login: frame('welcome', FADE),
      forgot: frame('welcome', FADE),
      reset: frame(undefined, FADE),
      sync_profile: frame('welcome', FADE),
      sync_profile_skip: frame('sync_profile', FADE),
      sync_profile_errors: frame('sync_profile', FADE),
      sync_profile_check: frame('sync_profile', FADE),
      sync_profile_edit: frame('sync_profile_check', FADE),
    },
    about: {
      about: frame(),
      license: frame('about'),
    },
    custom: {
      custom: frame(undefined, { add: false, filter: true, edit: true }),
      customEdit: frame('custom', { save: true }),
    },
    multimedia: {
      multimedia: frame(),
    },
    dashboard: {
      dashboard: frame('dashboardList', {
        // Whether the user may edit is known after each sign-in.
        edit: false,
        intercom: true,
        record: true,
      }),
      dashboardList: frame(false),
    },
    summary: {
      summary: frame(),
    },
  };
}

export type FramesTable = ReturnType<typeof createFramesTable>;
