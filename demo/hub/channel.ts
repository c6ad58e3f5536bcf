import type { Socket } from 'socket.io';
import { HubError, type DemoHome, type DemoUser, type DeviceCommandMessage } from '../contract';
import { answerWhen, type Controls } from '../controls';
import { isEnvelope, open, seal } from '../envelope';
import type { Logbook, Transport } from '../record';
import { authenticateFault, payloadFault } from './shapes';

/** Who may come in: the cloud gives the tokens, and the hub asks it. */
export interface TokenJudge {
  judge(token: string): 'ok' | 'TokenExpiredError' | 'JsonWebTokenError';
}

export interface ChannelWorld {
  home: DemoHome;
  controls: Controls;
  logbook: Logbook;
  tokens: TokenJudge;
  /** The hub's address as it looks from outside. */
  externalUrl: () => string;
}

interface RequestMessage {
  id: string;
  method: string;
  path: string;
  body?: unknown;
  reportPluginProgress?: boolean;
}

const SNAPSHOTS = {
  'get-data': 'device',
  'get-summary': 'summary',
  'get-channels': 'channels',
  'get-room-sensors': 'room-sensors',
} as const;

const NEVER_SEALED = new Set(['exception', 'video']);

/** One client on the hub's line, whether it came directly or through the relay. */
export class Channel {
  private user?: DemoUser;
  private readonly stopListening: () => void;

  constructor(
    private readonly socket: Socket,
    private readonly transport: Transport,
    private readonly world: ChannelWorld,
  ) {
    socket.onAny((event: string, payload: unknown) => this.receive(event, payload));
    this.stopListening = world.home.subscribe((event, payload) => {
      if (this.user && !world.controls.hubAway) this.send(event, payload);
    });
    socket.on('disconnect', this.stopListening);
  }

  private send(event: string, payload: unknown): void {
    if (payload === undefined) this.socket.emit(event);
    else this.socket.emit(event, NEVER_SEALED.has(event) ? payload : seal(payload, this.user!.key));
  }

  private complain(event: string, fault: string): void {
    this.world.logbook.complain(`${this.transport} "${event}": ${fault}`);
  }

  private exception(name: string, message: string, code?: string): void {
    this.socket.emit('exception', { type: 'error', name, message, code, server_id: this.world.home.id });
  }

  private receive(event: string, payload: unknown): void {
    const { controls, logbook, home } = this.world;
    if (controls.hubAway) {
      this.exception('GatewayError', 'The hub is not connected', 'GATEWAY_NOT_CONNECTED_CLOUD');
      return;
    }
    if (event === 'authenticate') {
      this.authenticate(payload as Record<string, unknown>);
      return;
    }
    if (!this.user) {
      this.complain(event, 'before the authentication');
      return;
    }
    if (event in SNAPSHOTS) {
      logbook.note({ transport: this.transport, event, payload: undefined, login: this.user.login });
      if (payload !== undefined && payload !== null) this.complain(event, 'a payload where none belongs');
      const kind = SNAPSHOTS[event as keyof typeof SNAPSHOTS];
      answerWhen(controls, event, () => this.send(kind, home.snapshot(kind)));
      return;
    }
    if (event === 'audio-record') {
      logbook.note({ transport: this.transport, event, payload, login: this.user.login });
      return;
    }
    if (!isEnvelope(payload)) {
      this.complain(event, 'not sealed');
      return;
    }
    let message: unknown;
    try {
      message = open(payload, this.user.key);
    } catch {
      this.complain(event, 'does not open with the key of this user');
      return;
    }
    logbook.note({ transport: this.transport, event, payload: message, login: this.user.login });
    const fault = payloadFault(event, message);
    if (fault) this.complain(event, fault);
    else this.handle(event, message);
  }

  private authenticate(plain: Record<string, unknown>): void {
    const { controls, home, logbook, tokens, externalUrl } = this.world;
    const user = home.users.find(({ login }) => login === plain['email']);
    let sealed: unknown;
    try {
      if (!user || !isEnvelope(plain)) throw new Error('unknown user');
      sealed = open(plain, user.key);
    } catch {
      logbook.note({ transport: this.transport, event: 'authenticate', payload: { refused: 'key' } });
      this.exception('AccessError', 'The hub does not know this login and key', 'ACCESS_DENIED');
      return;
    }
    logbook.note({
      transport: this.transport,
      event: 'authenticate',
      payload: { ...plain, ...(sealed as object), data: undefined, iv_date: undefined },
      login: user.login,
    });
    const fault = authenticateFault(plain, sealed);
    if (fault) this.complain('authenticate', fault);
    if (plain['server_id'] !== home.id) this.complain('authenticate', 'another hub’s server_id');

    const verdict = controls.refuse ?? tokens.judge(String(plain['token'] ?? ''));
    if (verdict !== 'ok') {
      this.exception(verdict, verdict === 'TokenExpiredError' ? 'jwt expired' : 'jwt malformed');
      return;
    }
    this.user = user;
    home.language = plain['localization'] === 'en' ? 'en' : 'ru';
    answerWhen(controls, 'authenticate', () =>
      this.send('authenticate', {
        user_id: user.id,
        functions: user.functions,
        version: home.version,
        external_url: externalUrl(),
        virtual_battery: home.virtualBattery,
      }),
    );
  }

  private handle(event: string, message: unknown): void {
    if (event === 'request') void this.request(message as RequestMessage);
    if (event === 'post-data') this.command(message as DeviceCommandMessage);
    if (event === 'get-stats') this.send('stats', this.world.home.stats(message));
  }

  private async request({ id, method, path, body, reportPluginProgress }: RequestMessage): Promise<void> {
    const progress = reportPluginProgress
      ? (entries: unknown[]) => this.send('request', { id, pluginProgress: entries })
      : undefined;
    let reply: object;
    try {
      reply = { id, body: await this.world.home.request(method, path, body, this.user!, progress) };
    } catch (error) {
      const { message, code, statusCode } = asHubError(error);
      reply = { id, error: { body: { message, code, statusCode }, message } };
    }
    answerWhen(this.world.controls, `${method} ${path}`, () => this.send('request', reply));
  }

  private command(message: DeviceCommandMessage): void {
    const { home, controls } = this.world;
    const id = message.data['id'];
    const knowsIds = isAtLeast(home.version, [1, 1, 223]);
    if (id !== undefined && !knowsIds) this.complain('post-data', 'an id for a hub that knows none');
    let reply: object;
    try {
      reply = { id, result: home.command(message, this.user!) };
    } catch (error) {
      const { message: text, code } = asHubError(error);
      reply = { id, error: { message: text, code } };
    }
    if (id !== undefined && knowsIds) answerWhen(controls, 'post-data', () => this.send('post-data', reply));
  }
}

function asHubError(error: unknown): HubError {
  if (error instanceof HubError) return error;
  console.error(error);
  return new HubError('The demo home has stumbled', 'INTERNAL', 500);
}

function isAtLeast(version: string, wanted: number[]): boolean {
  const parts = version.split('.').map(Number);
  const first = wanted.findIndex((part, index) => part !== parts[index]);
  return first < 0 || parts[first] > wanted[first];
}
