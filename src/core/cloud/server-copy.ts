import { pbkdf2 } from '@noble/hashes/pbkdf2.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { buildIv, openJson, sealJson, toHex } from '../link/envelope';
import type { ServerFields } from '../servers/server-list';

/** The first line of a copy; the second one is the sealed record. */
const TAG = 'vesk-crypt-v2';
const FIELDS = [
  'id',
  'email',
  'key',
  'name',
  'url',
  'cloudAutoConnect',
  'cloudCryptoEx',
  'cloudCryptoKey',
] as const;

/** The cloud's copy of a saved connection. */
export interface CloudServer {
  id: string | number;
  userId?: string | number;
  /** A sealed copy, or the record when it has been opened; old clients stored plain records. */
  serverData: string | ServerFields;
  image?: string | null;
  /** Set when the copy was deleted on another device. */
  deletedAt?: string | null;
}

/** One whose record can be read. */
export type OpenCopy = Omit<CloudServer, 'serverData'> & { serverData: ServerFields };

export interface CloudServerListReply {
  servers?: CloudServer[];
  /** The sync password opens none of the copies that need one. */
  isWrong?: boolean;
}

/** What the cloud wants for a copy: with the copy's id, or without one for a new copy. */
export interface CloudServerUpload {
  serverData: string;
  serverId?: string | number | null;
  image?: string | null;
}

/** All copies are sealed with this one. */
const IV = new Uint8Array(16);

/** The key that the sync password gives. The derivation takes each character as one byte. */
export function serverCopyKey(password: string): string {
  const bytes = Uint8Array.from(password, (char) => char.charCodeAt(0));
  return toHex(pbkdf2(sha1, bytes, new TextEncoder().encode('zoth'), { c: 1, dkLen: 32 }));
}

export const writeServerCopy = (record: ServerFields, hexKey: string): string =>
  `${TAG}\n${sealJson(Object.fromEntries(FIELDS.map((field) => [field, record[field]])), hexKey, IV)}`;

/** Whether a text is a copy at all, whoever may open it. */
export const isServerCopy = (text: unknown): text is string =>
  typeof text === 'string' && text.split('\n', 1)[0] === TAG;

/**
 * Opens copies in place. Those from before there was a sync password, or under the former one, are `outdated`. Copies that
 * do not open stay text: they are `sealed`. A password `isWrong` when neither it nor the former one opens any of the copies
 * that need one; where there are none, it is a new one.
 */
export function openServerCopies(copies: readonly CloudServer[], password: string, former = password) {
  const [key, formerKey, withoutPassword] = [password, former, ''].map(serverCopyKey);
  const outdated: CloudServer[] = [];
  const sealed: CloudServer[] = [];
  let isRight = false;
  for (const copy of copies) {
    const text = copy.serverData;
    if (!isServerCopy(text)) continue;
    const record = readServerCopy(text, key);
    const older = record ? undefined : readServerCopy(text, formerKey);
    copy.serverData = record ?? older ?? readServerCopy(text, withoutPassword) ?? text;
    if (copy.serverData === text) sealed.push(copy);
    else if (!record) outdated.push(copy);
    if (record || (older && former)) isRight = true;
  }
  return { outdated, sealed, isWrong: password !== '' && sealed.length > 0 && !isRight };
}

/** The record in a copy; none when the key does not open it. */
export function readServerCopy(copy: string, hexKey: string): ServerFields | undefined {
  const data = copy.split('\n')[1] ?? '';
  // Some copies were sealed with the digit 1 in place of the number.
  for (const iv of [IV, buildIv('1')]) {
    try {
      const record = openJson(data, hexKey, iv);
      if (record && typeof record === 'object') return record;
    } catch {
      // the next one
    }
  }
  return undefined;
}
