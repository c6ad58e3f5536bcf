import { cbc } from '@noble/ciphers/aes.js';
import { jsonStringify } from '../helpers/json';

/** What travels over the socket in place of a payload. */
export interface SocketEnvelope {
  /** The sealed JSON text in hexadecimal digits. */
  data: string;
  /** The digits that the initialisation vector was made from. */
  iv_date: string;
  email?: string;
}

const BLOCK = 16;

/** Steps every three minutes, at the middle of the span. */
export const currentIvDate = (): string => String(Math.round(Date.now() / 180_000));

/** Byte n is n times the counter's digit at that place, the digits starting again after the last one. */
export function buildIv(counter?: string): Uint8Array {
  const digits = String(counter || currentIvDate());
  // Whoever could choose the vector's bytes could choose what the first block says.
  if (!/^\d+$/.test(digits)) throw new TypeError('The counter has other characters than digits');
  return Uint8Array.from({ length: BLOCK }, (_, at) => Number(digits[at % digits.length]) * at);
}

const DIGITS = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/** The value of each digit by its character code, and -1: large payloads pass here, so nothing is parsed. */
const VALUES = Int8Array.from({ length: 128 }, (_, code) => {
  const value = parseInt(String.fromCharCode(code), 16);
  return Number.isNaN(value) ? -1 : value;
});

export function toHex(bytes: Uint8Array): string {
  let text = '';
  for (const byte of bytes) text += DIGITS[byte];
  return text;
}

/** Reads each pair up to its first character that is no digit; a pair without digits gives 0. */
export function fromHex(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length >> 1);
  for (let at = 0; at < bytes.length; at++) {
    const high = VALUES[text.charCodeAt(2 * at)] ?? -1;
    const low = VALUES[text.charCodeAt(2 * at + 1)] ?? -1;
    if (high >= 0) bytes[at] = low >= 0 ? (high << 4) | low : high;
  }
  return bytes;
}

export const randomHex = (count = 64): string => toHex(crypto.getRandomValues(new Uint8Array(count)));

/** The value's JSON text, sealed with AES-256 in CBC mode, in hexadecimal digits. */
export function sealJson(value: unknown, hexKey: string, iv: Uint8Array): string {
  return toHex(cbc(fromHex(hexKey), iv).encrypt(new TextEncoder().encode(jsonStringify(value))));
}

/** Throws when the text does not open to JSON in UTF-8: a wrong key, damaged data, or pieces of it put together anew. */
export function openJson(data: string, hexKey: string, iv: Uint8Array): unknown {
  const sealed = fromHex(data);
  const whole = sealed.subarray(0, sealed.length - (sealed.length % BLOCK));
  const plain = cbc(fromHex(hexKey), iv, { disablePadding: true }).decrypt(whole);
  return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(withoutPadding(plain)));
}

/** Padding that is not valid stays: the JSON text decides whether the payload opened. */
function withoutPadding(bytes: Uint8Array): Uint8Array {
  const count = bytes[bytes.length - 1];
  const valid = count >= 1 && count <= BLOCK && bytes.subarray(-count).every((byte) => byte === count);
  return valid ? bytes.subarray(0, -count) : bytes;
}

export function encryptPayload(
  payload: unknown,
  hexKey: string,
  email?: string | null,
  counter = currentIvDate(),
): SocketEnvelope {
  const envelope: SocketEnvelope = {
    data: sealJson(payload, hexKey, buildIv(counter)),
    iv_date: counter,
  };
  if (email) envelope.email = email;
  return envelope;
}

/** A payload without `data` was sent in plain and comes back as it is. */
export function decryptPayload(envelope: unknown, hexKey: string): unknown {
  const { data, iv_date } = (envelope ?? {}) as Partial<SocketEnvelope>;
  return data ? openJson(data, hexKey, buildIv(iv_date)) : envelope;
}
