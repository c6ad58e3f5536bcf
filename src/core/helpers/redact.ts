const SECRETS = new Set([
  'token',
  'refresh_token',
  'auth_key',
  'password',
  'password_confirmation',
  'cloudCryptoKey',
  'cloudSyncKey',
  'Authorization',
  'serverData',
]);
const HUB_KEY = /^[0-9a-f]{64}$/i;

/** An address, or any text that holds one, without keys, the token, the session and the hub's id. */
export const redactAddress = (text: string): string =>
  text
    .replace(/\b[0-9a-f]{64}\b/gi, '***')
    .replace(/([?&]token=)[^&#\s"')]*/g, '$1<<<TOKEN>>>')
    .replace(/([?&]session=)[^&#\s"')]*/g, '$1<<<SESSION>>>')
    .replace(/([?&]server_id=)[^&#\s"')]*/g, '$1<<<SERVER_ID>>>');

/** For JSON texts that people, or the hub, get to see: masks tokens, passwords and keys. */
export const redactField = (name: string, value: unknown): unknown =>
  typeof value === 'string' && value && (SECRETS.has(name) || HUB_KEY.test(value)) ? '***' : value;
