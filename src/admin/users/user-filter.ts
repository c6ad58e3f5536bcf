import type { User } from './user-list';

export interface UserFilter {
  name?: string | null;
  login?: string | null;
}

/** Whether a text is there and holds another one, whatever the case. */
export const holds = (text: string | null | undefined, part: string): boolean =>
  Boolean(text?.toLowerCase().includes(part.toLowerCase()));

export const filterUsers = (users: readonly User[], filter: UserFilter): User[] =>
  users.filter(
    ({ name, login }) =>
      (!filter.name || holds(name, filter.name)) && (!filter.login || holds(login, filter.login)),
  );
