import { HubError, type DemoUser } from '../../contract';

/** Who may change what; the first line that fits counts. Reading is open to everybody who is signed in. */
const NEEDED: [path: RegExp, right: string | null][] = [
  [/\/(position|command|custom_data)\b/, null],
  [/^\/api\/v2\/devices\/unassigned\//, 'edit_devices'],
  [/^\/api\/v[23]\/devices\b/, 'view_devices'],
  [/^\/api\/v2\/zones\b/, 'view_zones'],
  [/^\/api\/v2\/users\b/, 'view_users'],
  [/^\/api\/v2\/roles\b/, 'view_roles'],
  [/^\/api\/v2\/settings\b/, 'view_custom_settings'],
  [/^\/api\/v2\/scripts(\?|\/\d|$)/, 'view_scripts'],
  [/^\/api\/v2\/actions\b/, 'view_actions'],
  [/^\/api\/plugins\b/, 'view_updates'],
];

export function allow(method: string, path: string, user: DemoUser): void {
  if (method === 'get' || user.is_admin) return;
  const right = NEEDED.find(([pattern]) => pattern.test(path))?.[1];
  if (right && !user.functions[right]) throw new HubError('No rights', 'FORBIDDEN', 403);
}
