import type { User } from './user-list';

export interface UserFilter {
  name?: string | null;
  login?: string | null;
}

export interface UserPage {
  users: User[];
  /** None while everybody fits on one. */
  pages: number;
}

/** Whether a text is there and holds another one, whatever the case. */
export const holds = (text: string | null | undefined, part: string): boolean =>
  Boolean(text?.toLowerCase().includes(part.toLowerCase()));

/** The users of one page, counted from 1, of those who fit. */
export function filterUsers(
  users: readonly User[],
  filter: UserFilter,
  page: number,
  limit: number,
): UserPage {
  const fitting = users.filter(
    ({ name, login }) =>
      (!filter.name || holds(name, filter.name)) && (!filter.login || holds(login, filter.login)),
  );
  const pages = fitting.length > limit ? Math.ceil(fitting.length / limit) : 0;
  return { users: fitting.slice((page - 1) * limit, page * limit), pages };
}
