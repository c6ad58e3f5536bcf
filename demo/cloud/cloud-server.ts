/*
 * Plays the cloud on one HTTP server: calls under /site/ and /cloud/ are answered from the
 * accounts, other paths are fetched from a hub as media, and each socket connection gets a Relay
 * to a hub. An account call passes through `answer`, which logs it and lets the delays decide when
 * it runs, and then `run`, which checks the body, tries the handlers open to everybody, and only
 * then judges the token for those that need an account. Handlers return the body of the reply and
 * refuse by throwing Refused.
 */
import { randomBytes } from 'node:crypto';
import { Server } from 'socket.io';
import { speak, text } from '../home/text';
import { bearer, close, jsonServer, listen, noteCall, Refused, type HttpCall, type HttpReply } from '../http';
import type { Hub, World } from '../hub/hub';
import { media, SOCKETS } from '../hub/hub-server';
import type { Fields } from '../shape';
import type { Account, Accounts } from './accounts';
import { Relay } from './relay';
import { BODIES, NO_BODY } from './shapes';

type Call = HttpCall & { say: (ru: string, en: string) => string };

/** The maker's cloud: accounts, and the relay to hubs that are somewhere else. */
export class CloudServer {
  port = 0;
  /** Takes requests and never answers. */
  silent = false;
  private readonly http = jsonServer((call) => this.answer(call));
  /**
   * Has to stand below `http`: fields are set in the order in which they are written, and this one
   * takes the server.
   */
  private readonly io = new Server(this.http, SOCKETS);
  private readonly endFilms: () => void;

  /** @param cloudHub the hub that people get who have none at home */
  constructor(
    private readonly world: World,
    private readonly accounts: Accounts,
    private readonly hubs: Hub[],
    private readonly cloudHub: Hub,
  ) {
    this.io.on('connection', (socket) => new Relay(socket, hubs));
    this.endFilms = world.streams.listen(this.http, (query) => this.hubOf(query));
  }

  async start(port: number): Promise<void> {
    this.port = await listen(this.http, port);
  }

  async stop(): Promise<void> {
    // Sockets and streams end first, because an HTTP server finishes closing only after its open
    // connections are gone.
    this.io.disconnectSockets(true);
    this.endFilms();
    await close(this.http);
    await this.io.close();
  }

  private answer(call: HttpCall): HttpReply | Promise<HttpReply> {
    // Method and path together, such as "POST /site/v1/user", are the key for the delays, the body
    // shapes and both tables of handlers.
    const name = `${call.method} ${call.path}`;
    // Comes before everything else, so media calls hang too and the logbook gets no note of a call
    // that is left hanging.
    if (this.silent) return new Promise(() => undefined);
    if (!/^\/(site|cloud)\//.test(call.path)) return this.media(call);
    noteCall(this.world.logbook, call);
    return new Promise((resolve, reject) =>
      this.world.delays.answer(name, () => {
        // When a delay runs this later, a throw would no longer reach the promise by itself; the
        // catch turns it into a rejection.
        try {
          resolve({ body: this.run(name, call) });
        } catch (error) {
          reject(error as Error);
        }
      }),
    );
  }

  private hubOf(query: URLSearchParams, otherwise?: unknown): Hub | undefined {
    const id = query.get('server_id') ?? otherwise;
    return this.hubs.find(({ home }) => home.id === id);
  }

  private media(call: HttpCall): Promise<HttpReply> {
    // Parts of a stream have no query of their own.
    const session = call.query.get('session');
    // The query's server_id wins over the header, whose name Node hands over in lower case. The
    // session is tried only when neither of them names a known hub.
    const hub =
      this.hubOf(call.query, call.headers.serverid) ?? this.hubs.find((other) => other.isSession(session));
    if (!hub || hub.off) throw new Refused(502, { message: 'The hub is not connected to the cloud' });
    // This is the function imported from the hub's server, not the method around it.
    return media(hub, call);
  }

  private run(name: string, call: HttpCall): unknown {
    // The body is checked before the token, so a malformed call gets 422 even from a client whose
    // token has expired. Calls without an entry in BODIES are held to NO_BODY.
    const fault = (BODIES[name] ?? NO_BODY)(call.body, name);
    if (fault) {
      this.world.logbook.complain(fault);
      throw new Refused(422, { message: fault, errors: { message: fault } });
    }
    const say = (ru: string, en: string) => speak(text(ru, en), call.language);
    const open = this.forAll[name];
    if (open) return open({ ...call, say });

    const token = bearer(call);
    const verdict = this.accounts.judge(token);
    if (verdict !== 'ok') throw new Refused(401, { name: verdict, message: 'jwt refused' });
    // A number at the end becomes ":id": "DELETE /site/v1/user/save_server/17" finds the handler
    // for "DELETE /site/v1/user/save_server/:id".
    const action = this.forAccounts[name.replace(/\d+$/, ':id')];
    if (!action) {
      this.world.logbook.complain(`the cloud knows no call ${name}`);
      throw new Refused(404, { message: `No such call: ${name}` });
    }
    // The account is there for certain: `judge` says "ok" only for a token that `of` finds in the
    // same map, and nothing runs between the two.
    return action({ ...call, say }, this.accounts.of(token)!);
  }

  private readonly forAll: Record<string, (call: Call) => unknown> = {
    'POST /site/v2/user/login': ({ body, say }) => {
      const { email, password } = body['user'] as Fields;
      const account = this.accounts.find(email);
      // An unknown e-mail gives undefined here, which differs from the password sent, so it gets
      // the same answer as a wrong password.
      if (account?.password !== password) {
        throw new Refused(422, {
          errors: { message: say('Неверная почта или пароль', 'Wrong e-mail or password') },
        });
      }
      // Copies with a deletedAt are left out here, while "GET /site/v1/user/servers" lists them
      // too.
      const servers = account!.copies.filter((copy) => !copy.deletedAt);
      return { servers, user: this.accounts.signIn(account!) };
    },
    'POST /site/v1/user': ({ body, say }) => {
      const { email, password, password_confirmation } = body['user'] as Record<string, string>;
      if (this.accounts.find(email)) {
        throw new Refused(422, {
          errors: { username: say('Эта почта уже занята', 'This e-mail is taken') },
        });
      }
      this.checkPassword(password, password_confirmation, say);
      // Signing up hands out only the access token; the refresh token that `signIn` makes as well
      // is not sent.
      return { user: { token: this.accounts.signIn(this.accounts.add(email, password)).token } };
    },
    'POST /site/v1/user/forgot': ({ body, say }) => {
      const { email } = body['user'] as Fields;
      const account = this.accounts.find(email);
      // Strangers must not learn who has an account.
      if (account) this.write(account);
      return { message: say('Мы отправили письмо со ссылкой', 'We have sent you a letter with a link') };
    },
    'POST /site/v1/user/reset': ({ body, say }) => {
      const { code, password, password_confirmation } = body as Record<string, string>;
      // Compared before the code is used: a successful reset spends the code, but two differing
      // passwords leave it good for another try.
      this.checkPassword(password, password_confirmation, say);
      if (this.accounts.reset(code, password)) return { message: say('Пароль изменён', 'Password changed') };
      throw new Refused(422, {
        errors: { message: say('Ссылка больше не действует', 'The link is no longer valid') },
      });
    },
    'GET /site/v2/user/refresh': (call) => {
      // The bearer is a refresh token here. `judge` knows only access tokens and would refuse it,
      // which is why this call is among those for everybody.
      const user = this.accounts.renew(bearer(call));
      if (user) return { user };
      throw new Refused(401, {
        name: 'JsonWebTokenError',
        message: call.say('Войдите снова', 'Sign in again'),
      });
    },
  };

  private readonly forAccounts: Record<string, (call: Call, account: Account) => unknown> = {
    'DELETE /site/v1/user': (_, account) => {
      this.accounts.remove(account);
      return {};
    },
    'GET /site/v1/user/servers': (_, account) => ({ servers: account.copies }),
    'POST /site/v1/user/save_user_server': ({ body }, account) => {
      const { serverData, serverId, image } = body as {
        serverData: string;
        serverId?: unknown;
        image?: string;
      };
      // A known serverId overwrites that copy, and keeps its old image if none is sent. Without
      // one a new copy is made, since ids start at 1 and neither null nor undefined turns into
      // such a number.
      return { server: { id: this.accounts.saveCopy(account, serverData, serverId, image).id } };
    },
    'DELETE /site/v1/user/save_server/:id': ({ path, query }, account) => {
      // The slash belongs to the comparison: without it a path ending in "/17" would also match
      // copy 7.
      const copy = account.copies.find(({ id }) => path.endsWith(`/${id}`));
      if (!copy) throw new Refused(404, { message: 'No such copy' });
      if (!query.get('identifier')) this.world.logbook.complain(`DELETE ${path}: "identifier" is missing`);
      copy.deletedAt = new Date().toISOString();
      return {};
    },
    'POST /site/v1/user/save_notification': () => ({}),
    'POST /site/v1/user/max/link-code': () => ({ link_code: randomBytes(4).toString('hex') }),
    'POST /cloud/v1/': (_, { email }) => {
      // 32 bytes make the 64 hex digits that a DemoUser's key has. The hub is given the same key
      // as the client, since it seals what they say to each other.
      const key = randomBytes(32).toString('hex');
      this.cloudHub.admit({ email, key });
      return { server_id: this.cloudHub.home.id, user: { email, key } };
    },
  };

  private checkPassword(password: string, again: string, say: Call['say']): void {
    if (password === again) return;
    const message = say('Пароли различаются', 'The passwords differ');
    throw new Refused(422, { message, errors: { message } });
  }

  /** The letter that a forgotten password brings. */
  private write(account: Account): void {
    const code = this.accounts.resetCode(account);
    // The code in this link is what "POST /site/v1/user/reset" expects in its body.
    const link = `?action=reset-password&code=${code}`;
    this.world.logbook.note({ transport: 'http', event: 'letter', payload: { to: account.email, link } });
    this.world.logbook.say(`A letter to ${account.email}: open the page with ${link}`);
  }
}
