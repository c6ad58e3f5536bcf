import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { gzipSync } from 'node:zlib';
import { answer } from '../desktop/src/files.js';
import { contentSecurityPolicy } from '../desktop/src/policy.js';

export interface InterfaceServer {
  /** Ends with a slash. */
  url: string;
  /** What pages and their frames tried against the policy ("frame-src: blob"). The browser tells a moment later. */
  violations: string[];
  close(): Promise<void>;
}

const REPORTS = '/policy-violations';

/**
 * Serves the built interface as the desktop window does, under the same policy: only the scheme of its own files is
 * exchanged for this server's address. `settings` are those that a build without any lacks, as a demo names them.
 */
export async function serveInterface({
  folder = fileURLToPath(new URL('../www', import.meta.url)),
  settings = {} as Record<string, string>,
  /** As a web server sends its files: for measuring. */
  packed = false,
} = {}): Promise<InterfaceServer> {
  const violations: string[] = [];
  let url = '';
  // What the build leaves open is looked for among the page's global names.
  const globals = Object.entries(settings).map(([name, value]) => `var ${name}=${JSON.stringify(value)};`);
  const start = `<head><script>${globals.join('').replaceAll('<', '\\x3c')}</script>`;

  const server = createServer(async (request, reply) => {
    if (request.url === REPORTS) {
      const { 'csp-report': report } = JSON.parse(await text(request));
      violations.push(`${report['effective-directive']}: ${report['blocked-uri']}`);
      reply.writeHead(204).end();
      return;
    }
    const policy = contentSecurityPolicy(url.slice(0, -1));
    const response = await answer(folder, new URL(request.url ?? '/', url).href, request.headers.range);
    const type = response.headers.get('Content-Type') ?? '';
    let content = Buffer.from(await response.arrayBuffer());
    if (type.startsWith('text/html'))
      content = Buffer.from(content.toString().replace('<head>', () => start));
    const isPacked = packed && type.startsWith('text/');
    reply.writeHead(response.status, {
      ...Object.fromEntries(response.headers),
      ...(isPacked && { 'Content-Encoding': 'gzip' }),
      'Content-Security-Policy': policy,
      // The same once more: it blocks nothing, and leaves the policy in force exactly as it is.
      'Content-Security-Policy-Report-Only': `${policy}; report-uri ${REPORTS}`,
    });
    reply.end(isPacked ? gzipSync(content) : content);
  });

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', resolve);
  });
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  return {
    url,
    violations,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
