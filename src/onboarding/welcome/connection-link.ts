import { ENVIRONMENT } from '../../core/environment';
import type { Params } from '../../core/platform/address';
import type { ServerList } from '../../core/servers/server-list';

/** What the application's address may say. */
export interface ConnectQueryParams {
  login?: string;
  key?: string;
  id?: string;
  host?: string;
  name?: string;
  token?: string;
  localization?: string;
  action?: string;
  code?: string;
}

export type ConnectionLink = ConnectQueryParams & Required<Pick<ConnectQueryParams, 'login' | 'key' | 'id'>>;

const KEY = /^[0-9a-f]{64}$/i;
/** A name or an address, and a port perhaps: nothing that could lead elsewhere. */
const HOST = /^([a-z0-9-]+(\.[a-z0-9-]+)*|\[[0-9a-f:]+\])(:\d{1,5})?$/i;

export const isLink = (params: Params): params is Params & ConnectionLink =>
  Boolean(params['login'] && params['key'] && params['id']);

/** Anybody can send a link: only one that names a hub and its key properly is followed. */
export const isSound = ({ key, host }: Params): boolean =>
  KEY.test(String(key)) && (!host || HOST.test(String(host)));

/** Makes the link's connection the active one: the saved one that it means, or a new one. */
export function applyLink(link: ConnectionLink, servers: ServerList): void {
  const { id, key, login } = link;
  const url = link.host ? `http://${link.host}` : ENVIRONMENT.main_url;
  const name = link.name?.trim();
  const known = servers.items.find(
    (record) => record.id === id && record.email === login && record.key === key && record.url === url,
  );
  for (const record of servers.items) record.active = false;
  if (known) servers.update(known, { active: true, ...(name && { name }) });
  else servers.add({ id, key, email: login, url, active: true, name: name || id });
}
