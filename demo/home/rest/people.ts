/*
 * Passes calls about users, roles and sessions on to the object that keeps them. Every change is
 * answered with the whole list it belongs to, read after the change, so a client can replace what
 * it shows. The calls for roles and sessions need a hub version, those for users do not.
 */
import type { HomeParts } from '../parts';
import type { HubUser } from '../people';
import { get, post, put, remove, type Route } from './router';

export function people({ people: all }: HomeParts): Route[] {
  // :id matches digits only, so this never gives NaN.
  const number = (params: string[]) => Number(params[0]);
  return [
    get('/api/v2/users', () => all.users),
    post('/api/v2/users', ({ body }) => {
      all.saveUser(body as Partial<HubUser>);
      return all.users;
    }),
    remove('/api/v2/users/:id', ({ params }) => {
      all.removeUser(number(params));
      return all.users;
    }),
    get('/api/v2/roles', () => all.rolesPayload(), '1.1.201'),
    post(
      '/api/v2/roles',
      ({ body }) => {
        all.saveRole(body);
        return all.rolesPayload();
      },
      '1.1.201',
    ),
    remove(
      '/api/v2/roles/:id',
      ({ params }) => {
        all.removeRole(number(params));
        return all.rolesPayload();
      },
      '1.1.201',
    ),
    get('/api/v2/user_sessions', () => all.sessions, '1.1.240'),
    put(
      '/api/v2/user_sessions/:id',
      ({ params }) => {
        const session = all.session(number(params));
        // The body is not read: the same call sent twice brings the session back to its first
        // state.
        session['is_active'] = !session['is_active'];
        return all.sessions;
      },
      '1.1.240',
    ),
    remove(
      '/api/v2/user_sessions/:id',
      ({ params }) => {
        all.removeSession(number(params));
        return all.sessions;
      },
      '1.1.240',
    ),
  ];
}
