/*
 * Wraps one handler function in a small HTTP server. A request is read whole, parsed and handed
 * over as an HttpCall, and the HttpReply that comes back goes out as JSON, as a body of another
 * type or as a stream. A handler turns a call down by throwing Refused, while other errors cut the
 * connection. The remaining functions read the token, log a call, and start and stop the server.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import type { Language } from './home/text';
import type { Logbook } from './record';
import type { Fields } from './shape';

export interface HttpCall {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: IncomingMessage['headers'];
  body: Fields;
  /** Of the browser. */
  language: Language;
}

export interface HttpReply {
  status?: number;
  /** JSON, unless a type is given. A stream goes on until the browser has enough. */
  body: unknown;
  /**
   * With a type the body is written as it is, without JSON.stringify, so it must be text, bytes or
   * a stream.
   */
  type?: string;
}

/** Ends a call with a failure. */
export class Refused extends Error {
  constructor(
    readonly status: number,
    readonly body: Fields,
  ) {
    super(JSON.stringify(body));
  }
}

/**
 * Goes out with preflights and normal replies alike, since a browser keeps a reply without it from
 * pages of another origin. A further custom header must be added to the list, or its preflight
 * fails.
 */
const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
  'Access-Control-Allow-Headers': 'authorization, serverid, timeout, content-type',
  'Access-Control-Allow-Private-Network': 'true',
  'Access-Control-Max-Age': '600',
};

type Handler = (call: HttpCall) => Promise<HttpReply> | HttpReply;

export function jsonServer(handle: Handler): Server {
  return createServer((request, response) => {
    // Without this a failing handler would leave the browser waiting and the rejection unhandled.
    answer(request, response, handle).catch((error: unknown) => {
      console.error(error);
      response.destroy();
    });
  });
}

async function answer(request: IncomingMessage, response: ServerResponse, handle: Handler): Promise<void> {
  if (request.method === 'OPTIONS') {
    response.writeHead(204, CORS).end();
    return;
  }
  const { status = 200, body, type } = await reply(request, handle);
  response.writeHead(status, {
    ...CORS,
    'Content-Type': type ?? 'application/json',
    'Cache-Control': 'no-store',
  });
  if (body instanceof Readable) {
    // pipe does not end its source when the receiver goes away, so the stream would keep running
    // after the browser has left.
    response.on('close', () => body.destroy());
    body.pipe(response);
  } else {
    response.end(type ? body : JSON.stringify(body));
  }
}

async function reply(request: IncomingMessage, handle: Handler): Promise<HttpReply> {
  const { method = 'GET', headers } = request;
  // The request holds only path and query, and URL needs some base to parse them; the host is not
  // used.
  const url = new URL(request.url ?? '/', 'http://demo');
  let text = '';
  for await (const chunk of request) text += String(chunk);
  let body: Fields;
  try {
    // An empty body becomes an empty object, so handlers get one for a GET too.
    body = text ? (JSON.parse(text) as Fields) : {};
  } catch {
    return { status: 400, body: { message: 'The body is no JSON' } };
  }
  try {
    // The await matters: without it a rejected promise would leave this try block, and Refused
    // would not become a reply.
    return await handle({
      method,
      path: url.pathname,
      query: url.searchParams,
      headers,
      body,
      language: /^ru\b/i.test(headers['accept-language'] ?? '') ? 'ru' : 'en',
    });
  } catch (error) {
    // It carries a status and a body, so the error itself serves as the reply.
    if (error instanceof Refused) return error;
    throw error;
  }
}

/**
 * Without the header this gives an empty text, and a value without the prefix comes back
 * unchanged.
 */
export const bearer = ({ headers }: HttpCall): string =>
  (headers.authorization ?? '').replace(/^Bearer /, '');

/** Writes a JSON call down, with what is wrong about its headers. */
export function noteCall(logbook: Logbook, { method, path, headers, body }: HttpCall): void {
  const { authorization, serverid, timeout } = headers;
  const event = `${method} ${path}`;
  logbook.note({ transport: 'http', event, payload: body, headers: { authorization, serverid, timeout } });
  // A GET must have no Content-Type and other methods exactly this one, so even an added charset
  // draws a complaint. Complaints do not stop the call.
  const type = method === 'GET' ? undefined : 'application/json';
  if (headers['content-type'] !== type) {
    logbook.complain(`${event}: Content-Type must be ${type ?? 'absent'}`);
  }
  if (headers.accept !== 'application/json') logbook.complain(`${event}: Accept must be application/json`);
}

/** Listens on the loopback address, on another port where this one is taken; resolves with the port. */
export function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const fail = (error: NodeJS.ErrnoException): void => {
      // Port 0 lets the system choose a free port. The listener stays on for this second try.
      if (error.code === 'EADDRINUSE') server.listen(0, '127.0.0.1');
      else reject(error);
    };
    server.on('error', fail);
    server.once('listening', () => {
      // Left in place, it would swallow later errors of the running server, since the promise is
      // settled by then.
      server.off('error', fail);
      resolve((server.address() as AddressInfo).port);
    });
    server.listen(port, '127.0.0.1');
  });
}

export function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    // close waits for open connections, so a running stream would hold the promise back until it
    // is cut here.
    server.closeAllConnections();
  });
}
