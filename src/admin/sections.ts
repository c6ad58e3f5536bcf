import type { MenuItemFields } from '../core/ui/menu-item';

/** What the menu asks of the hub and its user. */
export interface Rights {
  /** Older hubs know none: the page would stay empty. */
  hasRoles: boolean;
  may(right: string): boolean;
}

const WIZARD = [
  'deviceEdit',
  'devicePreConfig',
  'driverSelect',
  'deviceAddSelect',
  'connectionType',
  'wifiSelect',
  'findDevice',
  'deviceSettings',
  'deviceParent',
  'deviceFinalSettings',
];

/** The pages of each section beside the one that has its name. */
const PAGES: Record<string, readonly string[]> = {
  profile: [],
  servers: ['serverEdit'],
  roles: ['roleEdit'],
  users: ['userEdit'],
  sessions: [],
  zones: ['zoneEdit', 'roomEdit'],
  devices: WIZARD,
  common: ['common_sub', 'homekit', 'yandex'],
  updates: [],
  network: ['networkEdit'],
  logs: ['client_logs', 'server_logs'],
};

/** The section that a page of the settings belongs to; none for the menu. */
export function sectionOf(page: string | null): string | undefined {
  return Object.keys(PAGES).find((section) => page === section || PAGES[section].includes(page ?? ''));
}

export function menuEntries({ hasRoles, may }: Rights): MenuItemFields[] {
  const entry = (id: number, icon: string, view: string, shown = true) =>
    shown ? [{ id, icon: `settings-${icon}`, view }] : [];
  return [
    entry(13, 'profile', 'profile'),
    entry(8, 'servers', 'servers'),
    entry(17, 'users', 'roles', hasRoles && may('view_roles')),
    entry(11, 'users', 'users', may('view_users')),
    entry(11, 'users', 'sessions', may('view_sessions')),
    entry(6, 'zones', 'zones', may('view_zones')),
    entry(5, 'devices', 'devices', may('view_devices')),
    entry(14, 'common', 'common'),
    entry(15, 'updates', 'updates', may('view_updates')),
  ].flat();
}

/** What only developers see. */
export const DEVELOPER_ENTRIES: MenuItemFields[] = [
  { id: 99, icon: 'settings-network', view: 'network' },
  { id: 100, icon: 'settings-logs', view: 'logs' },
];
