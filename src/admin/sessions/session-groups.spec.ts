/*
 * Runs the session helpers on three users and three sessions, one of them deleted. The groups
 * leave out the deleted session while the version options still include its version, and the
 * description must escape the user agent, which comes from outside.
 */
import { LOCALIZATION_RU } from '../../assets/texts/ru';
import { UserSessionList } from '../../core/records/user-session-list';
import { UserList } from '../users/user-list';
import { sessionDescription, sessionGroups, sessionOptions } from './session-groups';

const users = new UserList([
  { id: 1, name: 'Anna', login: 'a@example.com' },
  { id: 2, login: 'guest@example.com' },
  { id: 3, name: 'Maxim', login: 'm@example.com' },
]).items;
const sessions = new UserSessionList([
  {
    id: 1,
    user_id: 1,
    device: 'iPhone',
    os: 'iOS',
    os_version: null,
    client_version: '1.1.264',
    is_active: true,
  },
  { id: 2, user_id: 1, device: 'Old phone', deleted_at: '2026-01-01', client_version: '1.0.9' },
  { id: 3, user_id: 2, device: '<b>Panel</b>', client_version: '1.1.258', is_active: false },
]).items;

// Name and device match parts in any case; 'guest' finds nothing because user 2 has it only in the
// login. 0 stands for inactive, and version '1.1' covers both 1.1.264 and 1.1.258.
it.each([
  [{}, [1, 3]],
  [{ name: 'ANN' }, [1]],
  [{ name: 'guest' }, []],
  [{ version: '1.1' }, [1, 3]],
  [{ device: 'phone' }, [1]],
  [{ is_active: 0 }, [3]],
])('the filter %o leaves the sessions %o', (filter, ids) => {
  const groups = sessionGroups(users, sessions, -1, filter);
  expect(groups.flatMap((group) => group.sessions.map(({ id }) => id))).toEqual(ids);
});

it('offers what there is, and shows what came from outside as text', () => {
  expect(sessionOptions(sessions, 'version').map(({ id }) => id)).toEqual([
    '1.0.9',
    '1.1',
    '1.1.258',
    '1.1.264',
  ]);
  // The trailing space is left by os_version being null.
  expect(sessions[0].display_name).toBe('VESK 1.1.264 / iPhone / iOS ');
  sessions[0].user_agent = '<img src=x onerror=alert(1)>';
  const description = sessionDescription(sessions[0], LOCALIZATION_RU.sessions);
  expect(description).toContain('User agent: &lt;img');
  expect(description).toMatch(/^Последнее подключение: /);
});
