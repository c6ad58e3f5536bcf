/*
 * Runs the hub's HTTP server, on which the Socket.IO line, the films and the assistant share one
 * port. Each socket that connects becomes a local channel of the hub, and its events go to that
 * channel. A plain call is either the hello of a device, which the hub decides, or goes on to
 * media, which wants a session or a token before it looks for a stream and then for a picture.
 * Closing keeps the port number, so clients find the same address when it opens again.
 */
import { Server } from 'socket.io';
import { AssistantServer } from '../assistant/assistant-server';
import { bearer, close, jsonServer, listen, noteCall, Refused, type HttpCall, type HttpReply } from '../http';
import { filled, flag, hex, optional, record } from '../shape';
import type { Hub } from './hub';

export const SOCKETS = { cors: { origin: '*' }, maxHttpBufferSize: 20e6 };

const HELLO = record({ email: filled, key: hex(64), crypto: optional(flag) });

/** The hub's own address: its line, and the few things that it answers over plain HTTP. */
export class HubServer {
  port = 0;
  private readonly http = jsonServer((call) => this.answer(call));
  private readonly io = new Server(this.http, SOCKETS);
  readonly assistant: AssistantServer;
  private open = false;
  private readonly endFilms: () => void;

  constructor(private readonly hub: Hub) {
    this.endFilms = hub.world.streams.listen(this.http, () => hub);
    this.assistant = new AssistantServer(this.http, hub.home, hub.world.logbook);
    this.io.on('connection', (socket) => {
      const channel = hub.connect(socket, 'local');
      socket.onAny((event: string, payload: unknown) => channel.receive(event, payload));
    });
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
    this.open = true;
  }

  /** Closes the port, or opens it again: a client that leaves the house sees the same. */
  async setReachable(reachable: boolean): Promise<void> {
    // stop comes through here too, so a hub that is already out of reach is not closed a second
    // time.
    if (reachable === this.open) return;
    if (reachable) {
      await this.start(this.port);
      return;
    }
    this.open = false;
    // A Node server finishes closing only when its connections have ended, so the open lines are
    // cut first.
    this.io.disconnectSockets(true);
    this.assistant.hangUp();
    this.endFilms();
    await close(this.http);
  }

  async stop(): Promise<void> {
    await this.setReachable(false);
    await this.io.close();
    await this.assistant.stop();
  }

  private answer(call: HttpCall): HttpReply | Promise<HttpReply> {
    if (`${call.method} ${call.path}` !== 'POST /api/hello') return media(this.hub, call);
    const { logbook, delays } = this.hub.world;
    noteCall(logbook, call);
    const fault = HELLO(call.body, 'hello');
    if (fault) {
      logbook.complain(fault);
      throw new Refused(400, { message: fault });
    }
    const { email, key, crypto } = call.body as { email: string; key: string; crypto?: boolean };
    // The hub decides at once and only the reply waits in delays; a missing crypto counts as
    // false.
    const body = this.hub.hello({ email, key }, crypto === true);
    return new Promise((resolve) => delays.answer('POST /api/hello', () => resolve({ body })));
  }
}

/** Pictures and streams, for whoever is signed in. The browser asks by itself, so the token is in the address. */
export function media(hub: Hub, call: HttpCall): Promise<HttpReply> {
  const { method, path, query } = call;
  const event = `${method} ${path}`;
  if (!path.endsWith('.ts')) {
    hub.world.logbook.note({ transport: 'http', event, payload: Object.fromEntries(query) });
  }
  return new Promise((resolve, reject) =>
    hub.world.delays.answer(event, () => {
      // The work runs in a callback, where a throw would not reject the promise by itself.
      try {
        resolve(find(hub, call, event));
      } catch (error) {
        reject(error as Error);
      }
    }),
  );
}

function find(hub: Hub, call: HttpCall, event: string): HttpReply {
  const { path, query } = call;
  // A player of event clips may name a signed-in session in place of a token; for other paths the
  // session does not count.
  const isMember = path.startsWith('/archive/') && hub.isSession(query.get('session'));
  const verdict = isMember ? 'ok' : hub.judge(query.get('token') ?? bearer(call), event);
  if (verdict !== 'ok') throw new Refused(401, { name: verdict, message: 'jwt refused' });
  const stream = hub.world.streams.answer(hub, call);
  if (stream) return stream;
  const found = hub.home.picture(path);
  if (!found) throw new Refused(404, { message: `No such address: ${path}` });
  return { type: found.type, body: Buffer.from(found.data, 'base64') };
}
