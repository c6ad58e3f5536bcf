/*
 * Finds the route that fits a request and runs it. The small helpers make plain records, and
 * answer goes through them in order until method, hub version and path all fit, so the first match
 * wins. The result is handed back untouched, and it may be a promise.
 */
import { gte } from 'semver';
import { HubError, type DemoUser } from '../../contract';

export interface Call {
  params: string[];
  query: URLSearchParams;
  body: Record<string, unknown>;
  user: DemoUser;
  /** There when the client asked for the progress of a long call. */
  progress?: (entries: unknown[]) => void;
}

export interface Route {
  method: string;
  /** ":id" stands for a number, ":name" for any one segment. */
  path: string;
  /** The first hub version that knows the call. */
  since?: string;
  run(call: Call): unknown;
}

type Run = Route['run'];

export const get = (path: string, run: Run, since?: string): Route => ({ method: 'get', path, run, since });
export const post = (path: string, run: Run, since?: string): Route => ({ method: 'post', path, run, since });
export const put = (path: string, run: Run, since?: string): Route => ({ method: 'put', path, run, since });
export const remove = (path: string, run: Run, since?: string): Route => ({
  method: 'delete',
  path,
  run,
  since,
});

export function answer(
  routes: Route[],
  version: string,
  method: string,
  address: string,
  body: unknown,
  user: DemoUser,
  progress?: Call['progress'],
): unknown {
  // The group keeps all that follows the first question mark together: "/a?b=c?d" gives "/a" and
  // "b=c?d".
  const [path, query = ''] = address.split(/\?(.*)/s);
  for (const route of routes) {
    // A call newer than the hub is passed over, and ends like an unknown path.
    if (route.method !== method || (route.since && !gte(version, route.since))) continue;
    const found = pattern(route.path).exec(path);
    if (!found) continue;
    const record = body !== null && typeof body === 'object' ? (body as Record<string, unknown>) : {};
    return route.run({
      params: found.slice(1).map(decodeURIComponent),
      query: new URLSearchParams(query),
      body: record,
      user,
      progress,
    });
  }
  throw new HubError(`Cannot ${method.toUpperCase()} ${path}`, 'NOT_FOUND', 404);
}

/**
 * Both ends are anchored: "/roles/:id" fits "/roles/7", but not "/roles/7/x".
 */
function pattern(path: string): RegExp {
  const source = path
    .replace(/[.]/g, '\\.')
    .replace(/:id\b/g, '(\\d+)')
    .replace(/:name\b/g, '([^/]+)');
  return new RegExp(`^${source}$`);
}
