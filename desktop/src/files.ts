import { readFile } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** The file in `folder` that an address names; nothing when it leads out of the folder. */
export function fileOf(folder: string, address: string): string | null {
  try {
    const path = decodeURIComponent(new URL(address).pathname);
    const file = resolve(folder, `.${path.endsWith('/') ? `${path}index.html` : path}`);
    return file.startsWith(resolve(folder) + sep) ? file : null;
  } catch {
    return null;
  }
}

/** Answers a request for one of the interface's files. */
export async function answer(folder: string, address: string): Promise<Response> {
  const file = fileOf(folder, address);
  const content = file && (await readFile(file).catch(() => null));
  if (!content) return new Response('Not found', { status: 404 });
  const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
  return new Response(new Uint8Array(content), { headers: { 'Content-Type': type } });
}
