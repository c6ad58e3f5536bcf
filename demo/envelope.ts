import { createCipheriv, createDecipheriv } from 'node:crypto';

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
  const text = JSON.stringify(payload) ?? '';
  return { data: cipher.update(text, 'utf8', 'hex') + cipher.final('hex'), iv_date: counter };
}

/** Throws when the envelope was not sealed with this key. */
export function open(envelope: Envelope, key: string): unknown {
  if (!/^\d+$/.test(envelope.iv_date)) throw new Error('iv_date is no decimal number');
  const decipher = createDecipheriv('aes-256-cbc', Buffer.from(key, 'hex'), ivOf(envelope.iv_date));
  return JSON.parse(decipher.update(envelope.data, 'hex', 'utf8') + decipher.final('utf8'));
}

export const isEnvelope = (value: unknown): value is Envelope =>
  value !== null && typeof value === 'object' && typeof (value as Envelope).data === 'string';
