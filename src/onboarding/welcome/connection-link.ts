import { ENVIRONMENT } from '../../core/environment';
import type { Params } from '../../core/platform/address';
import type { LocalizationDictionary } from '../../assets/texts';
import type { ServerList, ServerRecord } from '../../core/servers/server-list';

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

const LONGEST = 40;
/** What shows nothing, breaks a line or turns its direction. */
const BLANKS = /[\s\p{C}\u2800\u3164\uffa0]+/gu;
const KEY = /^[0-9a-f]{64}$/i;
/** A name or an address, and a port perhaps: nothing that could lead elsewhere, or fill the question. */
const HOST = /^(?=.{1,100}$)([a-z0-9-]+(\.[a-z0-9-]+)*|\[[0-9a-f:]+\])(:\d{1,5})?$/i;

export const isLink = (params: Params): params is Params & ConnectionLink =>
  Boolean(params['login'] && params['key'] && params['id']);

/** Anybody can send a link: only one that names a hub and its key properly is followed. */
export const isSound = ({ key, host }: Params): boolean =>
  KEY.test(String(key)) && (!host || HOST.test(String(host)));

const urlOf = ({ host }: ConnectionLink): string => (host ? `http://${host}` : ENVIRONMENT.main_url);

/** The saved connection that the link means. */
export function findLinked(link: ConnectionLink, servers: ServerList): ServerRecord | undefined {
  const { id, key, login } = link;
  const url = urlOf(link);
  return servers.items.find(
    (record) => record.id === id && record.email === login && record.key === key && record.url === url,
  );
}

/** What somebody must know before a link is followed. Each part in one line, so that it says nothing of its own. */
export function describeLink(link: ConnectionLink, texts: LocalizationDictionary['servers']): string {
  const short = (text: string) => text.replace(BLANKS, ' ').trim().slice(0, LONGEST);
  return [
    `${texts.name}: ${short(link.name || link.id)}`,
    `${texts.id}: ${short(link.id)}`,
    // Whose it is says its end.
    `${texts.address}: ${urlOf(link)}`,
    `${texts.login}: ${short(link.login)}`,
  ].join('\n');
}

/** Makes the link's connection the active one: the saved one that it means, as it is, or a new one. */
export function applyLink(link: ConnectionLink, servers: ServerList): void {
  const { id, key, login, name } = link;
  const fields = { id, key, email: login, url: urlOf(link), name: name?.trim() || id };
  servers.use(findLinked(link, servers) ?? servers.add(fields));
}
