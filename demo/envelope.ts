import { createCipheriv, createDecipheriv, pbkdf2Sync } from 'node:crypto';

/** What travels sealed between the hub and a client. Written apart from the client's own, so that each checks the other. */
export interface Envelope {
  data: string;
  iv_date: string;
}

const SPAN = 180_000;

function ivOf(counter: string): Buffer {
  return Buffer.from(Array.from({ length: 16 }, (_, n) => Number(counter[n % counter.length]) * n));
}

export function seal(
  payload: unknown,
  key: string,
  counter = String(Math.round(Date.now() / SPAN)),
): Envelope {
  const cipher = createCipheriv('aes-256-cbc', Buffer.from(key, 'hex'), ivOf(counter));
  return {
    data: cipher.update(JSON.stringify(payload), 'utf8', 'hex') + cipher.final('hex'),
    iv_date: counter,
  };
}

/** Throws when the envelope was not sealed with this key. */
export function open({ data, iv_date }: Envelope, key: string): unknown {
  const decipher = createDecipheriv('aes-256-cbc', Buffer.from(key, 'hex'), ivOf(iv_date));
  return JSON.parse(decipher.update(data, 'hex', 'utf8') + decipher.final('utf8'));
}

/** The cloud's copies of connections are sealed with what the user's sync password gives. */
const copyKey = (password: string): string =>
  pbkdf2Sync(Buffer.from(password, 'latin1'), 'zoth', 1, 32, 'sha1').toString('hex');

const COPY = 'vesk-crypt-v2\n';

export const sealCopy = (connection: object, password: string): string =>
  COPY + seal(connection, copyKey(password), '0').data;

export const openCopy = (copy: string, password: string): unknown =>
  open({ data: copy.slice(COPY.length), iv_date: '0' }, copyKey(password));
