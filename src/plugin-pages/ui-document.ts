import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { isRecord } from '../core/records/intake';
import { isRevision } from './mapping-document';

/** A plugin's page as its device hands it out: packed, and named by its digest. */
export interface PluginUiResource {
  apiVersion: 1;
  encoding: 'gzip-base64';
  /** SHA-256 of the document in UTF-8. */
  revision: string;
  document: string;
}

export const MAX_PACKED = 2 * 1024 * 1024;
const MAX_UNPACKED = 4 * 1024 * 1024;
/** So much is hashed before the screen has its turn again. */
const HASH_PIECE = 512 * 1024;
const DOCTYPE = /^<!doctype html>/i;

const isResource = (value: unknown, revision: string): value is PluginUiResource =>
  isRecord(value) &&
  value['apiVersion'] === 1 &&
  value['encoding'] === 'gzip-base64' &&
  isRevision(value['revision']) &&
  value['revision'] === revision &&
  typeof value['document'] === 'string' &&
  value['document'].length <= MAX_PACKED;

/** The page's text, when the resource is exactly the one that was asked for. */
export async function decodePluginUiDocument(resource: unknown, revision: string): Promise<string> {
  if (!isResource(resource, revision)) {
    throw new Error('Несовместимая версия интерфейса плагина. Обновите клиент и плагин.');
  }
  if (typeof DecompressionStream === 'undefined') {
    throw new Error('Этот браузер не поддерживает интерфейс плагина. Обновите браузер.');
  }
  const text = new TextDecoder().decode(await unpack(fromBase64(resource.document)));
  if (!DOCTYPE.test(text)) throw new Error('Некорректный интерфейс плагина');
  return text;
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const letters = atob(text);
  const bytes = new Uint8Array(letters.length);
  for (let at = 0; at < bytes.length; at++) bytes[at] = letters.charCodeAt(at);
  return bytes;
}

async function unpack(packed: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const reader = new Blob([packed]).stream().pipeThrough(new DecompressionStream('gzip')).getReader();
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) break;
      size += value.length;
      // Before it is kept: a small packet can hold gigabytes.
      if (size > MAX_UNPACKED) throw new Error('Слишком большой интерфейс плагина');
      chunks.push(value);
    }
  } finally {
    reader.cancel().catch(() => undefined);
  }
  const bytes = new Uint8Array(size);
  let at = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, at);
    at += chunk.length;
  }
  return bytes;
}

/** In pieces: the browser's own digest, which would not hold the screen up, is missing on plain http pages. */
export async function digest(bytes: Uint8Array): Promise<string> {
  const hash = sha256.create();
  for (let at = 0; at < bytes.length; at += HASH_PIECE) {
    if (at) await new Promise((resolve) => setTimeout(resolve));
    hash.update(bytes.subarray(at, at + HASH_PIECE));
  }
  return bytesToHex(hash.digest());
}
