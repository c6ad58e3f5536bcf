/*
 * Describes what a client may send, as shapes that return a fault as text, or undefined when the
 * value fits. The channel looks an event up by name in one table and runs the shape on the opened
 * payload. The sign-in stands apart and is checked in two halves, the fields beside the envelope
 * and those inside it.
 */
import {
  anything,
  check,
  fieldsOf,
  filled,
  flag,
  hex,
  list,
  matches,
  nothing,
  number,
  oneOf,
  optional,
  orNull,
  record,
  recordWith,
  text,
  type Shape,
} from '../shape';

/**
 * Exactly three numbers, such as 1.1.223; a suffix like "-beta" fails.
 */
const version = matches(/^\d+\.\d+\.\d+$/, 'a version');

/**
 * 32 hexadecimal digits are 16 bytes, so the data must be at least one block long and hold no
 * partial block. The date may not begin with a zero.
 */
const envelope = {
  data: matches(/^([0-9a-f]{32})+$/, 'whole blocks in hexadecimal digits'),
  iv_date: matches(/^[1-9]\d*$/, 'a decimal number'),
};

export const ENVELOPE = record(envelope);

/** What the relay, which cannot open the envelope, reads beside it. */
const push = {
  onesignal: { server_id: filled, device_id: text, push_provider: oneOf('onesignal') },
  fcm: {
    server_id: filled,
    device_id: filled,
    device_identifier: text,
    previous_device_identifier: text,
    installation_id: filled,
    push_provider: oneOf('fcm'),
    push_platform: oneOf('ios', 'android'),
  },
};

/**
 * The record is put together anew for each value, because the push provider decides which other
 * fields are due. Anything but 'fcm' is measured against the onesignal fields, whose oneOf then
 * reports an unknown provider.
 */
export const AUTHENTICATE: Shape = (value, name) =>
  record({
    ...envelope,
    email: filled,
    ...push[fieldsOf(value)['push_provider'] === 'fcm' ? 'fcm' : 'onesignal'],
    notification: flag,
    server_name: text,
    version,
    token: orNull(text),
    localization: oneOf('ru', 'en'),
  })(value, name);

/**
 * The content of the envelope once opened. The token is repeated here so that the channel can
 * compare it with the one sent outside, and the key may be missing.
 */
export const SEALED_AUTHENTICATE = record({
  device_id: filled,
  device_info: record({
    browser: optional(text),
    browser_version: optional(text),
    device: optional(text),
    device_type: optional(text),
    os: optional(text),
    os_version: optional(text),
    user_agent: filled,
  }),
  token: orNull(text),
  key: optional(text),
});

/**
 * The form that toISOString writes, milliseconds and Z included; null is accepted too.
 */
const date = orNull(matches(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/, 'a moment as ISO text'));

/**
 * An event without an entry counts as unknown, and "authenticate" needs none because receive takes
 * it first. A new event also needs its branch in the channel's handle, or it is checked and then
 * ignored. An id in "post-data" may be a whole number above zero or a text, and a "client-log"
 * brings 1 to 20 items.
 */
export const EVENTS: Record<string, Shape> = {
  'get-data': nothing,
  'get-summary': nothing,
  'get-channels': nothing,
  'get-room-sensors': nothing,
  'subscribe-to-channel': anything,
  request: record({
    headers: record({ Authorization: matches(/^Bearer ./, 'a bearer token') }),
    method: oneOf('get', 'post', 'put', 'delete'),
    path: matches(/^\//, 'a path'),
    id: hex(16),
    body: optional(anything),
    reportPluginProgress: optional(oneOf(true)),
  }),
  'post-data': record({
    path: filled,
    data: recordWith({
      command: filled,
      id: optional(
        check((id) => (Number.isInteger(id) && Number(id) > 0) || text(id, '') === undefined, 'an id'),
      ),
    }),
  }),
  'get-stats': list(
    record({
      id: number,
      periods: list(
        record({
          id: number,
          kind: number,
          ident: optional(text),
          period: oneOf(0, 1, 2, 3, 4),
          start: date,
          finish: date,
        }),
      ),
    }),
  ),
  'client-log': record({
    device_id: filled,
    version,
    items: list(
      record({
        level: oneOf('log', 'info', 'warn', 'error', 'debug', 'trace'),
        message: matches(/^.{1,4003}$/s, '1 to 4003 characters'),
        stack: matches(/^.{0,4003}$/s, 'at most 4003 characters'),
        source: oneOf('console', 'window.onerror', 'unhandledrejection'),
        ts: date,
        url: text,
        file: optional(text),
        line: orNull(number),
        column: orNull(number),
      }),
      1,
      20,
    ),
  }),
  'subscribe-device-health': record({ value: flag }),
  'subscribe-logs': record({ value: flag }),
  'video-confirm': record({ counter: number, ident: filled }),
  'wifi-connect': record({ ssid: filled, driver_id: number }),
};

/** Nothing in these is worth a seal. */
export const PLAIN = new Set(['get-data', 'get-summary', 'get-channels', 'get-room-sensors']);
