/*
 * Runs a table of settings through `assistantAddress`, with a hub address that has port, path,
 * query and fragment, and expects the base address and path built from them, or null, with
 * `hasAssistant` agreeing.
 */
import { assistantAddress, hasAssistant, type AssistantSettings } from './assistant';

/**
 * Only needs to be non-empty: this host appears in no expected address.
 */
const DIRECT = { listen_address: 'anywhere.example' };

it.each<[string, AssistantSettings | null, string | null]>([
  [
    'through the hub, whatever else there is',
    { ...DIRECT, proxy_socket_path: '/voice', listen_port: 1 },
    'http://hub:8080 /voice',
  ],
  ['encrypted', { ...DIRECT, listen_port: 80, listen_https_port: 443 }, 'https://hub:443 null'],
  ['in plain', { ...DIRECT, proxy_socket_path: '', listen_port: 80 }, 'http://hub:80 null'],
  ['nowhere without a port', DIRECT, null],
  ['nowhere on old hubs', null, null],
  ['nowhere by a path to another host', { proxy_socket_path: '@elsewhere.example/' }, null],
  ['nowhere by a port at another host', { ...DIRECT, listen_port: '80@elsewhere.example' }, null],
])('the assistant is reached %s', (_, settings, expected) => {
  const address = assistantAddress(settings, 'http://hub:8080/page/?a=1#b');
  expect(address && `${address.baseUrl} ${address.path}`).toBe(expected);
  expect(hasAssistant(settings)).toBe(expected !== null);
});
