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

/** Answers a request for one of the interface's files. `range` is its header: without it no sound can be rewound. */
export async function answer(folder: string, address: string, range?: string | null): Promise<Response> {
  const file = fileOf(folder, address);
  const content = file && (await readFile(file).catch(() => null));
  if (!content) return new Response('Not found', { status: 404 });
  const headers = new Headers({
    'Content-Type': TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'Accept-Ranges': 'bytes',
  });
  const [, first, last] = range?.match(/^bytes=(\d+)-(\d*)$/) ?? [];
  const part = first ? content.subarray(Number(first), last ? Number(last) + 1 : undefined) : content;
  if (!first || part.length === 0) return new Response(new Uint8Array(content), { headers });
  headers.set('Content-Range', `bytes ${first}-${Number(first) + part.length - 1}/${content.length}`);
  return new Response(new Uint8Array(part), { status: 206, headers });
}
