import { randomBytes } from 'node:crypto';
import type { Server as HttpServer } from 'node:http';
import { Server } from 'socket.io';
import { jsonServer, listen, type HttpCall, type HttpReply } from '../http';
import type { Transport } from '../record';
import { Channel, type ChannelWorld } from './channel';

/** Takes clients on a server of its own: the hub's address, or the relay's. */
export function acceptClients(http: HttpServer, transport: Transport, world: ChannelWorld): Server {
  const io = new Server(http, { cors: { origin: '*' }, maxHttpBufferSize: 20e6 });
  io.on('connection', (socket) => new Channel(socket, transport, world));
  return io;
}

/** The hub at its own address. */
export class HubServer {
  private readonly http = jsonServer((call) => this.answer(call));
  private readonly io: Server;
  port = 0;

  constructor(private readonly world: ChannelWorld) {
    this.io = acceptClients(this.http, 'local', world);
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
  }

  /** Switches the hub's computer off and on again. */
  async setAway(away: boolean): Promise<void> {
    if (this.world.controls.hubAway === away) return;
    this.world.controls.hubAway = away;
    if (away) {
      this.dropClients();
      this.http.close();
      this.http.closeAllConnections();
    } else {
      await this.start(this.port);
    }
  }

  /** Ends every connection; the hub stays where it is. */
  dropClients(): void {
    this.io.disconnectSockets(true);
  }

  async stop(): Promise<void> {
    await this.io.close();
  }

  private answer({ method, path, body }: HttpCall): HttpReply {
    const { home, controls, logbook } = this.world;
    if (method === 'POST' && path === '/api/hello') {
      logbook.note({ transport: 'http', event: 'hello', payload: body, login: String(body['email']) });
      return this.hello(body);
    }
    const picture = home.picture(path);
    if (picture && !controls.hubAway)
      return { type: picture.type, body: Buffer.from(picture.data, 'base64') };
    return { status: 404, body: { message: `No such address: ${path}` } };
  }

  private hello({ email, key, crypto }: Record<string, unknown>): HttpReply {
    const { home, controls, logbook } = this.world;
    if (typeof key !== 'string' || !/^[0-9a-f]{64}$/i.test(key) || typeof email !== 'string') {
      logbook.complain('hello: no login or no key of 64 hexadecimal digits');
      return { status: 400, body: { message: 'Login and key are needed' } };
    }
    if (controls.approval) return { body: { message: 'Подтвердите новое устройство у администратора' } };
    const known = home.users.find(({ login }) => login === email);
    if (known) {
      known.key = key.toLowerCase();
    } else {
      const [admin] = home.users;
      home.users.push({
        ...admin,
        id: home.users.length + 1,
        name: email,
        login: email,
        key: key.toLowerCase(),
      });
    }
    return { body: crypto ? { key: randomBytes(32).toString('hex') } : {} };
  }
}
