import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface HttpCall {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingMessage['headers'];
  body: Record<string, unknown>;
}

export interface HttpReply {
  status?: number;
  /** JSON, unless a type is given. */
  body: unknown;
  type?: string;
}

const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE, OPTIONS',
  'Access-Control-Allow-Headers': 'authorization, serverid, timeout, content-type, accept',
  'Access-Control-Allow-Private-Network': 'true',
};

/** A server for JSON calls; `null` from the handler leaves the caller without an answer. */
export function jsonServer(handle: (call: HttpCall) => Promise<HttpReply | null> | HttpReply | null): Server {
  return createServer((request, response) => {
    void answer(request, response, handle);
  });
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  handle: (call: HttpCall) => Promise<HttpReply | null> | HttpReply | null,
): Promise<void> {
  if (request.method === 'OPTIONS') {
    response.writeHead(204, CORS).end();
    return;
  }
  const url = new URL(request.url ?? '/', 'http://demo');
  let text = '';
  for await (const chunk of request) text += String(chunk);
  let reply: HttpReply | null;
  try {
    const body = text ? (JSON.parse(text) as Record<string, unknown>) : {};
    const { method = 'GET', headers } = request;
    reply = await handle({ method, path: url.pathname, query: url.searchParams, headers, body });
  } catch (error) {
    reply = { status: 400, body: { message: (error as Error).message } };
  }
  if (!reply) return;
  const type = reply.type ?? 'application/json';
  response.writeHead(reply.status ?? 200, { ...CORS, 'Content-Type': type });
  response.end(reply.type ? reply.body : JSON.stringify(reply.body));
}

/** Listens on the loopback address; resolves with the port. */
export function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}
