/*
 * Serves one client's socket from sign-in to disconnect. Events enter through receive:
 * authenticate sets the user and the key, and other events are turned away until that is done.
 * They are then opened with the key unless they are plain, logged, checked against their shape and
 * handled. What the client does wrong goes to the logbook as a complaint, which need not stop the
 * event. Answers leave through send, sealed with the same key, as do the events of the home that
 * tell passes on.
 */
import { isDeepStrictEqual } from 'node:util';
import { gte } from 'semver';
import type { Socket } from 'socket.io';
import { HubError, type DemoUser, type DeviceCommandMessage } from '../contract';
import { open, seal, type Envelope } from '../envelope';
import { speak, text } from '../home/text';
import type { Transport } from '../record';
import { fieldsOf, isRecord, type Fields } from '../shape';
import { AUTHENTICATE, ENVELOPE, EVENTS, PLAIN, SEALED_AUTHENTICATE } from './events';
import type { Hub } from './hub';

interface RequestMessage {
  headers: { Authorization: string };
  id: string;
  method: string;
  path: string;
  body?: unknown;
  reportPluginProgress?: boolean;
}

interface LogItem {
  message: string;
  stack: string;
  url: string;
}

/** Refusals for which the client cannot be blamed, or was blamed already. */
const NO_FAULT = [
  'DEVICE_OFFLINE',
  'DEVICE_REFUSED',
  'FORBIDDEN',
  'LOGIN_TAKEN',
  'IDENT_TAKEN',
  'BAD_REQUEST',
  'JsonWebTokenError',
];

/**
 * Maps a question to the event that answers it, so 'get-data' is answered by 'device'.
 */
const SNAPSHOTS = {
  'get-data': 'device',
  'get-summary': 'summary',
  'get-channels': 'channels',
  'get-room-sensors': 'room-sensors',
} as const;

/** Only for clients that asked for them. */
const ON_REQUEST = ['logs', 'device-health'];

const NEVER_SEALED = ['exception', 'video'];

/** One client on the hub's line, whether it came directly or through the relay. */
export class Channel {
  /**
   * Set only when a sign-in succeeds; receive and tell take its absence to mean that nobody is
   * signed in.
   */
  user?: DemoUser;
  /**
   * Set together with the user. Both open and send work with it, so neither may run before the
   * sign-in.
   */
  private key = '';
  private readonly asked = new Set<string>();
  /**
   * The payload last sent as "channels", kept to compare with what the client sends back.
   */
  private channels: unknown;
  /**
   * The expired token that the client was last told about.
   */
  private expired?: string;

  constructor(
    private readonly socket: Socket,
    readonly transport: Transport,
    private readonly hub: Hub,
  ) {
    socket.on(
      'disconnect',
      hub.home.subscribe((event, payload) => this.tell(event, payload)),
    );
  }

  get id(): string {
    return this.socket.id;
  }

  /** What happens at home, for a client that is there to hear it. */
  tell(event: string, payload: unknown): void {
    if (!this.user || this.hub.off || (ON_REQUEST.includes(event) && !this.asked.has(event))) return;
    this.send(event, payload);
  }

  close(): void {
    // With true the underlying connection is closed too, not just this namespace.
    this.socket.disconnect(true);
  }

  receive(event: string, payload: unknown): void {
    if (event === 'authenticate') {
      this.authenticate(payload);
      return;
    }
    // The own-property test keeps inherited names such as "constructor" from passing for known
    // events.
    const shape = Object.hasOwn(EVENTS, event) ? EVENTS[event] : undefined;
    if (!shape || !this.user) {
      this.complain(shape ? `"${event}" before the authentication` : `unknown event "${event}"`);
      return;
    }
    const message = PLAIN.has(event) ? payload : this.open(event, payload);
    // The method open has complained already. A symbol marks the failure because an opened message
    // can hold any JSON value, null included.
    if (message === UNREADABLE) return;
    this.note(event, message);
    // A fault does not end the matter here, because request and post-data still owe the client an
    // answer; handle gets the fault along with the message.
    const fault = shape(message, event);
    if (fault) this.complain(fault);
    this.handle(event, message, fault);
  }

  private open(event: string, payload: unknown): unknown {
    if (!isRecord(payload) || !payload['data']) {
      this.complain(`"${event}" is not sealed`);
      return UNREADABLE;
    }
    const fault = ENVELOPE(payload, `the envelope of ${event}`);
    // A badly formed envelope is reported, but opening it is tried all the same.
    if (fault) this.complain(fault);
    try {
      return open(payload as unknown as Envelope, this.key);
    } catch {
      this.complain(`"${event}" does not open with the key of ${this.user?.login}`);
      return UNREADABLE;
    }
  }

  private handle(event: string, message: unknown, fault?: string): void {
    const { delays } = this.hub.world;
    // Not awaited, so a slow request does not hold up the events after it.
    if (event === 'request' && isRecord(message)) void this.request(message as never, fault);
    if (event === 'post-data' && isRecord(message)) this.command(message as never, fault);
    // The two events above answer a fault with BAD_REQUEST; the rest are dropped here, so the
    // casts below rest on a checked shape.
    if (fault) return;
    if (event === 'client-log') this.findSecrets(message as { items: LogItem[] });
    // The snapshot is taken inside the callback, so it shows the home at the moment of the answer
    // and not of the question.
    if (event in SNAPSHOTS) delays.answer(event, () => this.snapshot(SNAPSHOTS[event as 'get-data']));
    if (event === 'get-stats') delays.answer(event, () => this.send('stats', this.hub.home.stats(message)));
    if (event === 'subscribe-to-channel' && !isDeepStrictEqual(message, this.channels)) {
      this.complain('"subscribe-to-channel" must send back what "channels" brought');
    }
    // "subscribe-" has 10 characters, so "subscribe-logs" gives "logs", the name that tell looks
    // for. "subscribe-to-channel" may pass here as well, but "to-channel" is not in ON_REQUEST and
    // so has no effect on what is sent.
    if (event.startsWith('subscribe-') && isRecord(message))
      this.subscribe(event.slice(10), message['value']);
  }

  private snapshot(event: 'device' | 'summary' | 'channels' | 'room-sensors'): void {
    const payload = this.hub.home.snapshot(event);
    if (event === 'channels') this.channels = payload;
    this.send(event, payload);
  }

  private subscribe(event: string, on: unknown): void {
    if (on) this.asked.add(event);
    else this.asked.delete(event);
    // The present state goes out at once; later changes follow through tell.
    if (on && event === 'logs') this.send(event, this.hub.readLog());
    if (on && event === 'device-health') this.send(event, this.hub.home.snapshot(event));
  }

  /**
   * Finds the user by email and takes an envelope that opens with that user's key as proof of the
   * sign-in. Then the token is judged, and only after that does the channel count as
   * authenticated.
   */
  private authenticate(payload: unknown): void {
    const { home, world } = this.hub;
    const plain = fieldsOf(payload);
    const opens = (key: string): unknown => {
      try {
        return open(plain as unknown as Envelope, key);
      } catch {
        return undefined;
      }
    };
    const user = this.hub.find(plain['email']);
    const sealed = user && opens(user.key);
    // Noted before any verdict, so failed attempts are in the logbook too. The opened content
    // stands in for the sealed data.
    this.note('authenticate', { ...plain, data: undefined, sealed });
    if (!user || !sealed) {
      // The hub is handed a test instead of a key, since only this method has the envelope to try
      // keys on. While the sign-in is held, the client hears nothing; later the whole method runs
      // again with the same payload.
      if (this.hub.isWaiting(plain['email'], (key) => Boolean(opens(key)))) {
        this.hub.hold(() => this.authenticate(payload));
        return;
      }
      const reason = text('Хаб не знает этот логин и ключ', 'The hub does not know this login and key');
      this.exception(
        'AccessError',
        speak(reason, plain['localization'] === 'en' ? 'en' : 'ru'),
        'ACCESS_DENIED',
      );
      return;
    }
    // Faults found here are only written down; what can still refuse the client is the token.
    this.judgeAuthentication(plain, sealed, user);

    const verdict = world.tokens.judge(plain['token']);
    if (verdict !== 'ok') {
      this.exception(verdict, verdict === 'TokenExpiredError' ? 'jwt expired' : 'jwt malformed');
      return;
    }
    // User and key are set in the callback, just before the answer that needs them. Events that
    // arrive earlier are still met as "before the authentication".
    world.delays.answer('authenticate', () => {
      this.user = user;
      this.key = user.key;
      // The language belongs to the home and not to this channel, so the latest sign-in decides
      // it.
      home.language = plain['localization'] === 'en' ? 'en' : 'ru';
      this.hub.write(`${user.login} is connected (${this.transport})`);
      this.send('authenticate', {
        user_id: user.id,
        functions: user.functions,
        version: home.version,
        external_url: home.externalUrl,
        virtual_battery: home.virtualBattery,
      });
    });
  }

  private judgeAuthentication(plain: Fields, sealed: unknown, user: DemoUser): void {
    // The sealed part is checked only when the plain part has no fault. The comparisons below need
    // both to have passed.
    const fault = AUTHENTICATE(plain, 'authenticate') ?? SEALED_AUTHENTICATE(sealed, 'sealed authenticate');
    if (fault) {
      this.complain(fault);
      return;
    }
    const { key, token } = sealed as Fields;
    if (plain['server_id'] !== this.hub.home.id) this.complain('"authenticate" names another hub');
    if (plain['token'] !== token) this.complain('"authenticate" has two different tokens');
    if (key !== undefined && key !== user.auth_key)
      this.complain('the key of the strong sign-in is another one');
  }

  /** Whoever looks after the hub reads these logs. */
  private findSecrets({ items }: { items: LogItem[] }): void {
    const secrets = this.hub.secrets();
    for (const { message, stack, url } of items) {
      const line = [message, stack, url].join(' ');
      const secret = secrets.find((each) => line.includes(each));
      // The secret is masked before the cut to 300 characters, because a cut through its middle
      // would leave a piece that replaceAll no longer finds.
      if (secret) this.complain(`a key or token in the log: ${line.replaceAll(secret, '***').slice(0, 300)}`);
    }
  }

  private async request(message: RequestMessage, fault?: string): Promise<void> {
    const { id, method, path, body } = message;
    const call = `${method} ${path}`;
    // Progress goes out at once under the id of the request, while the final reply waits for its
    // delay.
    const progress = message.reportPluginProgress
      ? (entries: unknown[]) => this.send('request', { id, pluginProgress: entries })
      : undefined;
    let reply: object;
    try {
      // Thrown so that a malformed request takes the way of other refusals and is answered under
      // its id. It must stay ahead of the lines below, which rely on the headers being there.
      if (fault) throw new HubError(fault, 'BAD_REQUEST');
      if (method !== 'get' && this.hub.isRepeated(id)) this.complain(`${call} came twice`);
      this.judgeToken(message.headers.Authorization.replace('Bearer ', ''), call);
      reply = { id, body: await this.hub.home.request(method, path, body, this.user!, progress) };
    } catch (error) {
      const { message: reason, code, statusCode } = this.refusal(call, error);
      reply = { id, error: { body: { message: reason, code, statusCode }, message: reason } };
    }
    this.hub.world.delays.answer(call, () => this.send('request', reply));
  }

  /** An old token is told, once; the call is answered all the same, since the line itself is authenticated. */
  private judgeToken(token: string, call: string): void {
    // Three outcomes: an unknown token stops the request with 401, an expired one brings an
    // exception event but lets the request go on, and a good one passes silently.
    const verdict = this.hub.world.tokens.judge(token);
    if (verdict === 'JsonWebTokenError') {
      this.complain(`${call} with a token that nobody gave`);
      throw new HubError('jwt malformed', verdict, 401);
    }
    // Only the latest expired token is remembered, so a different one is told again.
    if (verdict === 'ok' || this.expired === token) return;
    this.expired = token;
    this.exception(verdict, 'jwt expired');
  }

  private command(message: DeviceCommandMessage, fault?: string): void {
    const { home, world } = this.hub;
    const { id, ident, command } = fieldsOf(message.data);
    // Compared as versions and not as text, so 1.1.99 is older than 1.1.223. An older hub gets a
    // complaint about the id and sends no reply.
    const knowsIds = gte(home.version, '1.1.223');
    if (id !== undefined && !knowsIds) this.complain(`"post-data" with an id for a hub ${home.version}`);
    let reply: object;
    try {
      if (fault) throw new HubError(fault, 'BAD_REQUEST');
      reply = { id, result: home.command(message, this.user!) };
      this.hub.write(`${this.user?.login}: ${String(ident)} ${String(command)}`);
    } catch (error) {
      const { message: reason, code } = this.refusal(`${String(ident)} ${String(command)}`, error);
      reply = { id, error: { message: reason, code } };
    }
    // A command without an id gets no answer, not even when it fails.
    if (id !== undefined && knowsIds) world.delays.answer('post-data', () => this.send('post-data', reply));
  }

  private refusal(what: string, error: unknown): HubError {
    // An unexpected error is printed here in full, while the client gets only a general message
    // with status 500.
    if (!(error instanceof HubError)) {
      console.error(error);
      return new HubError('The demo home has stumbled', 'INTERNAL', 500);
    }
    this.hub.write(`${what}: ${error.message}`, true);
    // BAD_REQUEST is exempt because receive has already complained about the shape, and
    // JsonWebTokenError because judgeToken has.
    if (!NO_FAULT.includes(error.code)) this.complain(`${what}: ${error.message}`);
    return error;
  }

  private send(event: string, payload: unknown): void {
    this.socket.emit(event, NEVER_SEALED.includes(event) ? payload : seal(payload, this.key));
  }

  private exception(name: string, message: string, code?: string): void {
    // Goes straight to the socket, unsealed, since a sign-in can fail before the channel has a
    // key.
    this.socket.emit('exception', { type: 'error', name, message, code, server_id: this.hub.home.id });
  }

  private note(event: string, payload: unknown): void {
    const { transport, user } = this;
    this.hub.world.logbook.note({ transport, event, payload, login: user?.login });
  }

  private complain(fault: string): void {
    this.hub.world.logbook.complain(`${this.transport}: ${fault}`);
  }
}

/**
 * It may stand below the class because the methods that use it run only after the module has
 * loaded.
 */
const UNREADABLE = Symbol('unreadable');
