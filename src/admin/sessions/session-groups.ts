import type { LocalizationDictionary } from '../../assets/texts';
import type { UserSession } from '../../core/records/user-session-list';
import { holds } from '../users/user-filter';
import type { User } from '../users/user-list';

export interface SessionFilter {
  name?: string | null;
  version?: string | null;
  browser?: string | null;
  device?: string | null;
  device_type?: string | null;
  os?: string | null;
  user_agent?: string | null;
  ip_address?: string | null;
  is_active?: number | null;
  /** Ask the hub again first. */
  force?: boolean;
}

export interface SessionGroup {
  user: User;
  sessions: UserSession[];
}

/** The filter's fields, and those of a session that they look into. */
const FIELDS = [
  ['version', 'client_version'],
  ['ip_address', 'ip_address'],
  ['user_agent', 'user_agent'],
  ['browser', 'browser'],
  ['device', 'device'],
  ['device_type', 'device_type'],
  ['os', 'os'],
] as const;

export const SELECTS = ['version', 'browser', 'device', 'device_type', 'os'] as const;

function fits(session: UserSession, filter: SessionFilter): boolean {
  const { is_active } = filter;
  const byText = FIELDS.every(([name, field]) => !filter[name] || holds(session[field], filter[name]));
  return (
    byText && (is_active !== 0 && is_active !== 1 ? true : Boolean(session.is_active) === (is_active === 1))
  );
}

/** The sessions by user, in the users' order; `userId` -1 stands for all of them. */
export function sessionGroups(
  users: readonly User[],
  sessions: readonly UserSession[],
  userId: number,
  filter: SessionFilter,
): SessionGroup[] {
  return users
    .filter(({ id, name }) => (userId === -1 || id === userId) && (!filter.name || holds(name, filter.name)))
    .map((user) => ({
      user,
      sessions: sessions.filter(
        (session) => session.user_id === user.id && !session.deleted_at && fits(session, filter),
      ),
    }))
    .filter((group) => group.sessions.length > 0);
}

/** What a select of the filter offers: everything that some session has. */
export function sessionOptions(
  sessions: readonly UserSession[],
  name: (typeof SELECTS)[number],
): { id: string; title: string }[] {
  const field = name === 'version' ? 'client_version' : name;
  const values = new Set(sessions.map((session) => session[field]).filter((value) => !!value) as string[]);
  if (name === 'version') values.add('1.1');
  return [...values].sort((a, b) => a.localeCompare(b)).map((id) => ({ id, title: id }));
}

const escapeText = (text: string): string => {
  const element = document.createElement('i');
  element.textContent = text;
  return element.innerHTML;
};

/** The lines below a session's name in the plain list. */
export function sessionDescription(
  { lastConnection, ip_address, user_agent, device_id }: UserSession,
  texts: LocalizationDictionary['sessions'],
): string {
  const lines = [
    `${texts.last_connection_at}: ${lastConnection.time || lastConnection.date || '—'}`,
    ...(ip_address ? [`${texts.ip_address}: ${ip_address}`] : []),
    `User agent: ${user_agent || '—'}`,
    `${texts.device_id}: ${device_id || '—'}`,
  ];
  return lines.map(escapeText).join('<br>');
}
