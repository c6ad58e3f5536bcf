/* What a client may say, event by event. Each check returns what is wrong, or nothing. */

type Fields = Record<string, unknown>;

const isText = (value: unknown): value is string => typeof value === 'string';
/**
 * typeof says "object" for null and for arrays as well, so both are ruled out by hand.
 */
const isRecord = (value: unknown): value is Fields =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

/**
 * Returns the first fault, looking at the plain fields before the sealed part. The names must
 * stand in exactly this order, since both lists are compared as joined text: with a push_provider
 * other than "fcm" they are server_id, device_id, push_provider, notification, server_name,
 * version, token, localization.
 */
export function authenticateFault(plain: Fields, sealed: unknown): string | undefined {
  const expected = [
    'server_id',
    'device_id',
    ...(plain['push_provider'] === 'fcm'
      ? [
          'device_identifier',
          'previous_device_identifier',
          'installation_id',
          'push_provider',
          'push_platform',
        ]
      : ['push_provider']),
    'notification',
    'server_name',
    'version',
    'token',
    'localization',
  ];
  // data, iv_date and email may be there or not, in any place, without being a fault.
  const sent = Object.keys(plain).filter((name) => !['data', 'iv_date', 'email'].includes(name));
  if (sent.join() !== expected.join()) return `plain fields ${sent.join()} in place of ${expected.join()}`;
  if (!['ru', 'en'].includes(plain['localization'] as string)) return 'localization is neither "ru" nor "en"';
  if (!isRecord(sealed)) return 'no record in the sealed part';
  if (!isText(sealed['device_id']) || !/^[0-9a-f]{64}$/.test(sealed['device_id']))
    return 'device_id is no id';
  if (!isRecord(sealed['device_info'])) return 'device_info is missing';
  return undefined;
}

function requestFault(payload: Fields): string | undefined {
  // Only small letters pass: 00ff00ff00ff00ff does, 00FF00FF00FF00FF does not.
  if (!isText(payload['id']) || !/^[0-9a-f]{16}$/.test(payload['id']))
    return 'id is not 16 hexadecimal digits';
  if (!['get', 'post', 'put', 'delete'].includes(payload['method'] as string)) return 'unknown method';
  if (!isText(payload['path']) || !payload['path'].startsWith('/')) return 'path does not begin with "/"';
  // Absent headers become an empty record, so the answer is a missing token and not a thrown
  // error.
  const { Authorization } = (payload['headers'] ?? {}) as Fields;
  return isText(Authorization) && Authorization.startsWith('Bearer ') ? undefined : 'no bearer token';
}

function commandFault(payload: Fields): string | undefined {
  if (!isText(payload['path'])) return 'path is missing';
  if (!isRecord(payload['data'])) return 'data is missing';
  return isText(payload['data']['command']) ? undefined : 'command is missing';
}

const hasFlag = (payload: Fields) =>
  typeof payload['value'] === 'boolean' ? undefined : 'value is no boolean';

function clientLogFault(payload: Fields): string | undefined {
  const items = payload['items'];
  if (!Array.isArray(items) || items.length === 0 || items.length > 20) return 'not 1 to 20 items';
  // As one text the items are searched at any depth, and 64 hexadecimal digits in a row are
  // enough, in capitals too.
  const text = JSON.stringify(items);
  // The log is read by whoever looks after the hub: no key may be in it.
  return /[0-9a-f]{64}/i.test(text) ? 'a key in the log' : undefined;
}

/**
 * payloadFault refuses events that have no entry here, get-stats excepted, so a new event needs
 * one.
 */
const CHECKS: Record<string, (payload: Fields) => string | undefined> = {
  request: requestFault,
  'post-data': commandFault,
  'client-log': clientLogFault,
  'subscribe-device-health': hasFlag,
  'subscribe-logs': hasFlag,
  'video-confirm': ({ ident }) => (isText(ident) ? undefined : 'ident is missing'),
  'wifi-connect': ({ ssid }) => (isText(ssid) ? undefined : 'ssid is missing'),
  'subscribe-to-channel': () => undefined,
};

export function payloadFault(event: string, payload: unknown): string | undefined {
  if (event === 'get-stats') return Array.isArray(payload) ? undefined : 'no list';
  const check = CHECKS[event];
  if (!check) return 'unknown event';
  // The checks take fields out of the payload, so anything but a record is turned away first;
  // subscribe-to-channel looks at nothing and may carry any payload.
  return event === 'subscribe-to-channel' || isRecord(payload) ? check(payload as Fields) : 'no record';
}
