/*
 * Describes the body that each account call must have, keyed by method and path; the cloud server
 * applies the shape before it runs the call and refuses with the fault it returns. Calls not
 * listed are held to the empty NO_BODY.
 */
import { anything, filled, flag, matches, oneOf, optional, orNull, record, text, type Shape } from '../shape';

/**
 * Asks for exactly one @ with something on both sides and no spaces; "a@b" passes, as no dot is
 * required.
 */
const email = matches(/^[^\s@]+@[^\s@]+$/, 'an e-mail address');

/** What clients send to the account service. */
export const BODIES: Record<string, Shape> = {
  'POST /site/v2/user/login': record({
    user: record({ email, password: filled, use_biometrics: orNull(flag) }),
  }),
  'POST /site/v1/user': record({
    user: record({ email, password: filled, password_confirmation: filled }),
  }),
  'POST /site/v1/user/forgot': record({ user: record({ email }) }),
  'POST /site/v1/user/reset': record({ code: filled, password: filled, password_confirmation: filled }),
  'POST /site/v1/user/save_user_server': record({
    serverData: matches(/^vesk-crypt-v2\n([0-9a-f]{32})+$/, 'a sealed copy'),
    serverId: orNull(anything),
    image: orNull(text),
  }),
  'POST /site/v1/user/save_notification': (value, name) => {
    // The provider decides the shape: "fcm" adds the four push fields, while for "onesignal" the
    // spread of false adds nothing.
    const cloudPush = (value as { push_provider?: unknown }).push_provider === 'fcm';
    return record({
      gateway_identifier: filled,
      device_identifier: filled,
      server_name: filled,
      notification: flag,
      email: filled,
      push_provider: oneOf('fcm', 'onesignal'),
      ...(cloudPush && {
        push_platform: oneOf('ios', 'android'),
        client_version: filled,
        installation_id: filled,
        previous_device_identifier: optional(text),
      }),
    })(value, name);
  },
  'POST /site/v1/user/max/link-code': record({ gateway_identifier: filled }),
};

/** All other calls have no body. */
export const NO_BODY = record({});
