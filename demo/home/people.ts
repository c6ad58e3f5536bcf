/*
 * Keeps the home's users, their roles and the sessions of their clients in memory, and works out
 * what each user may do. Roles hold the rights as a record of switches; users only name roles by
 * id. From these two lists grant() derives the `functions` of the users, so a change to a user's
 * roles or to a role has to end with it. Removals and session lookups go through indexOf(), which
 * throws rather than report a miss.
 */
import { HubError, type DemoUser } from '../contract';
import { randomHex, type Random } from './random';
import { text } from './text';

export interface HubUser extends DemoUser {
  is_active: boolean;
  read_only: boolean;
  roles: number[];
}

interface Role {
  id: number;
  name: string;
  params: Record<string, boolean>;
}

/** Every right that the hub knows, in the order of the role editor. */
const RIGHTS: [code: string, name: string][] = [
  ['view_video', text('Видеонаблюдение', 'Cameras')],
  ['view_events', text('Все события', 'All events')],
  ['view_events_user', text('Свои события', 'Own events')],
  ['view_scripts', text('Сценарии', 'Scenes')],
  ['view_actions', text('Автоматизация', 'Automation')],
  ['view_stats', text('Статистика', 'Statistics')],
  ['view_users', text('Пользователи', 'Users')],
  ['view_roles', text('Роли', 'Roles')],
  ['view_sessions', text('Сеансы', 'Sessions')],
  ['delete_sessions', text('Удалять сеансы', 'Delete sessions')],
  ['activate_sessions', text('Отключать сеансы', 'Switch sessions off')],
  ['view_zones', text('Зоны и комнаты', 'Floors and rooms')],
  ['view_devices', text('Устройства', 'Devices')],
  ['edit_devices', text('Размещать новые устройства', 'Place new devices')],
  ['view_updates', text('Обновления', 'Updates')],
  ['view_custom_settings', text('Настройки хаба', 'Hub settings')],
  ['edit_dashboard', text('Менять панели', 'Edit dashboards')],
  ['hide_rooms', text('Скрыть комнаты', 'Hide the rooms')],
];

/**
 * Gives a full record, with true or false for each code in RIGHTS, so a right that is not granted
 * reads as false and not as missing. A code that RIGHTS lacks never gets in.
 */
const params = (granted: (code: string) => boolean): Record<string, boolean> =>
  Object.fromEntries(RIGHTS.map(([code]) => [code, granted(code)]));

const FAMILY = ['view_video', 'view_events', 'view_scripts', 'view_actions', 'view_stats', 'edit_dashboard'];

/** Users, what they may do, and the clients on which they are signed in. */
export class People {
  readonly roles: Role[] = [
    { id: 1, name: text('Хозяин', 'Owner'), params: params((code) => code !== 'hide_rooms') },
    { id: 2, name: text('Семья', 'Family'), params: params((code) => FAMILY.includes(code)) },
    { id: 3, name: text('Ребёнок', 'Child'), params: params((code) => code === 'view_events_user') },
  ];
  readonly users: HubUser[] = [];
  readonly sessions: Record<string, unknown>[];
  /**
   * Shared by users and roles. It starts above the ids set by hand here and only rises, so the id
   * of a removed role is not given to a new one while users still list it.
   */
  private nextId = 100;

  constructor(random: Random) {
    const add = (id: number, name: string, login: string, role: number, fields: Partial<HubUser> = {}) =>
      this.users.push({
        id,
        name,
        login: `${login}@example.com`,
        key: randomHex(random, 32),
        is_admin: false,
        is_active: true,
        read_only: false,
        roles: [role],
        functions: {},
        ...fields,
      });
    add(1, text('Анна', 'Anna'), 'anna', 1, { is_admin: true });
    add(2, text('Максим', 'Maxim'), 'maxim', 2);
    add(3, text('Соня', 'Sonya'), 'sonya', 3);
    add(4, text('Гость', 'Guest'), 'guest', 3, { is_active: false, read_only: true });
    // The users are added with empty `functions`, so this has to follow the last of them.
    this.grant();
    this.sessions = sessions(random);
  }

  saveUser(fields: Partial<HubUser>): void {
    if (!/^[\da-f]{64}$/i.test(fields.key ?? ''))
      throw new HubError('The key must have 64 hex digits', 'WRONG_KEY');
    if (!fields.login) throw new HubError('The login is missing', 'WRONG_VALUE');
    // The user's own entry is left out, or saving with an unchanged login would collide with
    // itself.
    const other = this.users.find((user) => user.login === fields.login && user.id !== fields.id);
    if (other) throw new HubError(`There is a user "${fields.login}" already`, 'LOGIN_TAKEN');
    const user = this.users.find((item) => item.id === fields.id);
    if (user) Object.assign(user, fields);
    else {
      const fresh = {
        name: '',
        is_admin: false,
        is_active: true,
        read_only: false,
        roles: [],
        functions: {},
      };
      // The id comes after `fields`, so a caller cannot choose it: the first user saved with an
      // unknown id 7 is stored as 100, if no role has taken that number.
      this.users.push({ ...fresh, ...fields, id: this.nextId++ } as HubUser);
    }
    this.grant();
  }

  removeUser(id: number): void {
    this.users.splice(indexOf(this.users, id, 'user'), 1);
  }

  rolesPayload() {
    return {
      items: this.roles,
      functions: RIGHTS.map(([code, name]) => ({ code, name, type: 'checkbox' })),
    };
  }

  saveRole(fields: Partial<Role>): void {
    const role = this.roles.find((item) => item.id === fields.id);
    // Merges one level deep: new `params` replace the old ones as a whole, and a right left out of
    // them is no longer granted.
    if (role) Object.assign(role, fields);
    else this.roles.push({ name: '', params: {}, ...fields, id: this.nextId++ });
    this.grant();
  }

  removeRole(id: number): void {
    this.roles.splice(indexOf(this.roles, id, 'role'), 1);
    // Users may still list the removed id. Working the rights out anew is what takes them away.
    this.grant();
  }

  session(id: number): Record<string, unknown> {
    return this.sessions[indexOf(this.sessions as { id: number }[], id, 'session')];
  }

  removeSession(id: number): void {
    this.sessions.splice(indexOf(this.sessions as { id: number }[], id, 'session'), 1);
  }

  /** A user may do what any of the roles allows. */
  private grant(): void {
    for (const user of this.users) {
      const held = this.roles.filter((role) => user.roles?.includes(role.id));
      // Overwrites whatever `functions` a caller has saved. With the roles 2 and 3 as first set
      // up, a user gets the six rights in FAMILY and `view_events_user`, seven in all; with no
      // roles, every right is false.
      user.functions = params((code) => held.some((role) => role.params[code]));
    }
  }
}

function indexOf(list: { id: number }[], id: number, what: string): number {
  const index = list.findIndex((item) => item.id === id);
  // Without the throw a miss would give -1, and splice(-1, 1) would remove the last entry instead.
  if (index < 0) throw new HubError(`There is no ${what} ${id}`, 'NOT_FOUND', 404);
  return index;
}

function sessions(random: Random): Record<string, unknown>[] {
  const rows: [number, string, string, string, string, string, string, number][] = [
    [1, 'iPhone', 'mobile', 'iOS', '18.2', 'Safari', '18.2', 4],
    [1, 'Macintosh', 'desktop', 'macOS', '15.1', 'Chrome', '131.0', 55],
    [2, 'Pixel 8', 'mobile', 'Android', '15', 'Chrome', '131.0', 12],
    [2, 'Wall panel', 'tablet', 'Android', '13', 'Chrome', '129.0', 1],
    [3, 'iPad', 'tablet', 'iOS', '17.7', 'Safari', '17.7', 900],
  ];
  // The times count back from now: the fifth row has index 4, so it was created 20 + 4 * 9 = 56
  // days ago and last connected 900 minutes, or 15 hours, ago. It is also the one session that
  // starts switched off.
  return rows.map(
    ([user_id, device, device_type, os, os_version, browser, browser_version, minutes], index) => ({
      id: index + 1,
      user_id,
      is_active: index !== 4,
      deleted_at: null,
      device,
      device_type,
      device_id: randomHex(random, 32),
      os,
      os_version,
      browser,
      browser_version,
      user_agent: `Mozilla/5.0 (${device}) ${browser}/${browser_version}`,
      ip_address: `192.168.1.${20 + index}`,
      client_version: index === 3 ? '1.1.258' : '1.1.264',
      created_at: new Date(Date.now() - (20 + index * 9) * 86_400_000).toISOString(),
      last_connected_at: new Date(Date.now() - minutes * 60_000).toISOString(),
    }),
  );
}
