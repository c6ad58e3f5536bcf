import { randomBytes } from 'node:crypto';
import type { Server } from 'socket.io';
import type { ChannelWorld } from '../hub/channel';
import { acceptClients } from '../hub/hub-server';
import { jsonServer, listen, type HttpCall, type HttpReply } from '../http';
import type { Account, Accounts } from './accounts';

const done = (body: unknown = {}): HttpReply => ({ body });
const refused = (status: number, body: object): HttpReply => ({ status, body });

const COPY = /^vesk-crypt-v2\n([0-9a-f]{32})+$/;

/** The maker's cloud: accounts at "/site", and the relay to hubs that are somewhere else. */
export class CloudServer {
  private readonly http = jsonServer((call) => this.answer(call));
  private readonly relay: Server;
  port = 0;
  /** The last code of a password reset, which would have gone out by mail. */
  lastResetCode?: string;

  constructor(
    private readonly world: ChannelWorld,
    private readonly accounts: Accounts,
  ) {
    this.relay = acceptClients(this.http, 'cloud', world);
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
  }

  dropClients(): void {
    this.relay.disconnectSockets(true);
  }

  async stop(): Promise<void> {
    await this.relay.close();
  }

  private answer(call: HttpCall): HttpReply | null {
    const { controls, logbook } = this.world;
    const name = `${call.method} ${call.path}`;
    logbook.note({ transport: 'http', event: name, payload: call.body });
    if (controls.cloudSilent) return null;
    if (call.method !== 'GET' && call.headers['content-type'] !== 'application/json') {
      logbook.complain(`cloud ${name}: no JSON content type`);
    }
    return this.open(name, call) ?? this.signedIn(name, call);
  }

  /** Calls for everybody. */
  private open(name: string, { body, headers }: HttpCall): HttpReply | undefined {
    const user = (body['user'] ?? {}) as Record<string, unknown>;
    switch (name) {
      case 'POST /site/v2/user/login': {
        const account = this.accounts.find(user['email']);
        if (!account || account.password !== user['password']) {
          return refused(422, { errors: { message: 'Неверная почта или пароль' } });
        }
        const servers = account.copies.filter((copy) => !copy.deletedAt);
        return done({ servers, user: this.accounts.signIn(account) });
      }
      case 'POST /site/v1/user': {
        if (this.accounts.find(user['email']))
          return refused(422, { errors: { username: 'Эта почта уже занята' } });
        if (user['password'] !== user['password_confirmation'])
          return refused(422, { message: 'Пароли различаются' });
        const account = this.accounts.add(String(user['email']), String(user['password']));
        return done({ user: { token: this.accounts.signIn(account).token } });
      }
      case 'POST /site/v1/user/forgot': {
        const account = this.accounts.find(user['email']);
        if (account) this.lastResetCode = this.accounts.resetCode(account);
        return done({ message: 'Письмо отправлено' });
      }
      case 'POST /site/v1/user/reset':
        return this.accounts.reset(body['code'], String(body['password']))
          ? done({ message: 'Пароль изменён' })
          : refused(422, { errors: { message: 'Ссылка больше не действует' } });
      case 'GET /site/v2/user/refresh': {
        const fresh = this.accounts.renew(bearer(headers.authorization));
        return fresh
          ? done({ user: fresh })
          : refused(401, { name: 'JsonWebTokenError', message: 'Войдите снова' });
      }
      default:
        return undefined;
    }
  }

  /** Calls that need a valid access token. */
  private signedIn(name: string, call: HttpCall): HttpReply {
    const token = bearer(call.headers.authorization);
    const verdict = this.accounts.judge(token);
    if (verdict !== 'ok') return refused(401, { name: verdict, message: 'jwt refused' });
    const account = this.accounts.of(token)!;
    const deleted = /^DELETE \/site\/v1\/user\/save_server\/(\d+)$/.exec(name);
    if (deleted) return this.deleteCopy(account, Number(deleted[1]), call);

    switch (name) {
      case 'DELETE /site/v1/user':
        this.accounts.remove(account);
        return done();
      case 'GET /site/v1/user/servers':
        return done({ servers: account.copies });
      case 'POST /site/v1/user/save_user_server':
        return this.saveCopy(account, call.body);
      case 'POST /site/v1/user/save_notification':
        if (!call.body['device_identifier'])
          this.world.logbook.complain('push registration without a device');
        return done();
      case 'POST /site/v1/user/max/link-code':
        return done({ link_code: randomBytes(4).toString('hex') });
      case 'POST /cloud/v1/':
        return done(this.hubInTheCloud(account));
      default:
        return refused(404, { message: `No such call: ${name}` });
    }
  }

  private saveCopy(account: Account, { serverData, serverId, image }: Record<string, unknown>): HttpReply {
    if (typeof serverData !== 'string' || !COPY.test(serverData)) {
      this.world.logbook.complain('a copy that is not sealed');
      return refused(422, { message: 'The copy is not sealed' });
    }
    return done({ server: { id: this.accounts.saveCopy(account, serverId, serverData, image).id } });
  }

  private deleteCopy(account: Account, id: number, { query }: HttpCall): HttpReply {
    if (!query.get('identifier')) this.world.logbook.complain('a copy deleted without its hub’s identifier');
    const copy = account.copies.find((known) => known.id === id);
    if (!copy) return refused(404, { message: 'No such copy' });
    copy.deletedAt = new Date().toISOString();
    return done();
  }

  /** For people without a hub at home: a login on the one that the cloud has. */
  private hubInTheCloud(account: Account): object {
    const { home } = this.world;
    const key = randomBytes(32).toString('hex');
    const email = account.email;
    const known = home.users.find(({ login }) => login === email);
    if (known) known.key = key;
    else home.users.push({ ...home.users[0], id: home.users.length + 1, name: email, login: email, key });
    return { server_id: home.id, user: { email, key } };
  }
}

const bearer = (header: string | undefined): string => (header ?? '').replace(/^Bearer /, '');
