import { parseUrl } from '../helpers/url';

/** Where the hub's voice assistant listens; every field may be missing or empty. */
export interface AssistantSettings {
  /** The Socket.IO path under which the hub passes clients on, at its own address. */
  proxy_socket_path?: string | null;
  listen_address?: string | null;
  listen_port?: number | string | null;
  listen_https_port?: number | string | null;
}

export interface AssistantAddress {
  baseUrl: string;
  /** The Socket.IO path, where it is not the usual one. */
  path: string | null;
}

/** Scheme, host and port of an address at the hub. What is no web address stays as it is. */
function baseOf(address: string): string {
  const url = parseUrl(address);
  return url && /^https?:$/.test(url.protocol) ? url.origin : address;
}

/**
 * Through the hub where it offers that, else straight to the assistant's port, encrypted where it can be. Always at the
 * hub's own address: what else it names could be anywhere in the world.
 */
export function assistantAddress(
  settings: AssistantSettings | null | undefined,
  hubAddress: string | null | undefined,
): AssistantAddress | null {
  const { proxy_socket_path: path, listen_address, listen_port, listen_https_port } = settings ?? {};
  if (!hubAddress) return null;
  // Path and port stand right behind the hub's name: with an "@" in them it would be a mere login at another address.
  if (path) return String(path).startsWith('/') ? { baseUrl: baseOf(hubAddress), path } : null;
  const hub = parseUrl(hubAddress);
  const [scheme, port] = listen_https_port ? ['https', listen_https_port] : ['http', listen_port];
  if (!listen_address || !/^[1-9]\d*$/.test(String(port)) || !hub) return null;
  return { baseUrl: `${scheme}://${hub.hostname}:${port}`, path: null };
}

/** Whether the hub has an assistant at all. */
export const hasAssistant = (settings: AssistantSettings | null | undefined): boolean =>
  assistantAddress(settings, 'http://hub') !== null;
