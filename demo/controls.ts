import type { HomeKitRoomsPlugin } from '../src/core/platform/homekit-rooms';
import type { Delay } from './delays';
import type { Demo } from './demo';
import { jsonServer, Refused, type HttpCall } from './http';
import type { Transport } from './record';

/**
 * Makes the demo misbehave: from a test by `demo.controls`, from a terminal or a page by
 * `curl localhost:4313/delay/3000/zones/devices`, which is `controls.delay(3000, 'zones/devices')`.
 */
export class Controls {
  constructor(private readonly demo: Demo) {}

  /** "unreachable": only at its own address, as when the phone has left the house. "off": also for the relay. */
  async hub(state: 'on' | 'unreachable' | 'off'): Promise<void> {
    this.demo.hub.off = state === 'off';
    await this.demo.hubServer.setReachable(state === 'on');
  }

  /** Cuts all connections, or those of one kind; clients may dial again at once. */
  drop(transport?: Transport): void {
    this.demo.hub.drop(transport);
  }

  /** The hub is of another version. Clients hear of it when they sign in, so they have to do it again. */
  version(version: string): void {
    this.demo.home.version = version;
    this.drop();
  }

  /** See `Delays`. */
  delay(delay: Delay, match: string): void {
    this.demo.delays.set(match, delay);
  }

  /** Everything is answered at once again. */
  prompt(): void {
    this.demo.delays.clear();
  }

  /** All access tokens are too old; a refresh token brings a new one. */
  expire(): void {
    this.demo.accounts.expire();
  }

  /** Every access token is refused for this reason, the next ones too, until it is "none". */
  refuse(name: 'TokenExpiredError' | 'JsonWebTokenError' | 'none'): void {
    this.demo.accounts.refusal = name === 'none' ? null : name;
  }

  /** Sessions cannot be renewed: with the next expired token everybody has to sign in. */
  forget(): void {
    this.demo.accounts.forgetRefreshTokens();
  }

  /** The owner's connections open with another key from now on. */
  key(): void {
    this.demo.hub.changeKey(this.demo.home.users[0]);
  }

  cloud(state: 'on' | 'silent'): void {
    this.demo.cloud.silent = state === 'silent';
  }

  /** "asked": a new device waits until `approve`. */
  pairing(state: 'open' | 'asked'): void {
    this.demo.hub.approval = state === 'asked';
  }

  approve(): void {
    this.demo.hub.approve();
  }

  /** So many lamps change at once. The demo must have been started with that many. */
  burst(lamps: number): void {
    this.demo.home.switchLamps(lamps);
  }

  /** Somebody rings at the door. "stop" lets him go away. */
  async ring(state: 'on' | 'stop' = 'on'): Promise<void> {
    const { home, sip } = this.demo;
    // He may have rung before, and the door has fallen shut again.
    home.set('hall_intercom', { call: false, power: false, silent: false });
    home.set('hall_intercom', { call: state === 'on' });
    if (state === 'stop') sip.hangUp();
    else if (home.telephone) await sip.ring();
  }

  /**
   * The door calls by telephone from now on, or no longer. Clients hear of it when they sign in again. "cut" breaks the
   * telephone's lines, in the middle of a call, too.
   */
  async telephone(state: 'on' | 'off' | 'cut'): Promise<string> {
    const { home, sip } = this.demo;
    if (state === 'cut') {
      sip.drop();
      return 'done';
    }
    if (state === 'on') await sip.start();
    else await sip.stop();
    home.telephone = state === 'on' ? sip.settings : null;
    this.drop();
    if (state === 'off') return 'done';
    const { doorCode } = this.demo;
    return `Let the browser trust https://127.0.0.1:${sip.port} first. The keys ${doorCode} open the door`;
  }

  /** Apple Home, as the plugin of an iPhone's shell reaches it; see `iphone.js`. */
  apple(operation: keyof HomeKitRoomsPlugin, options: unknown): unknown {
    return this.demo.home.apple(operation, options);
  }

  /** Somebody speaks near the clients; hyphens stand for spaces. Only open microphones hear it. */
  speak(sentence: string): string {
    const count = this.demo.hubServer.assistant.hear(sentence.replaceAll('-', ' '));
    return count ? 'heard' : 'no microphone is open';
  }

  /** A new device says hello and waits for a room. */
  device(): string {
    return this.demo.home.welcomeDevice();
  }

  /** A system notice: "stream-started" of a camera, "dashboard-definition-update" of a device. */
  notice(type: string, ident?: string): void {
    this.demo.home.notify({ system: true, type, ident });
  }

  /** A message for everybody who looks. */
  say(message: string): void {
    this.demo.home.notify({ message });
  }

  /** What clients sent last. */
  received(count = 50): unknown {
    return this.demo.logbook.received.slice(-count);
  }

  /** What was wrong with it. */
  complaints(): string[] {
    return this.demo.logbook.complaints;
  }
}

const WORDS = Object.getOwnPropertyNames(Controls.prototype).filter((name) => name !== 'constructor');

export const controlServer = (controls: Controls) =>
  jsonServer(async ({ method, path, body }: HttpCall) => {
    const [word, first, ...rest] = path.slice(1).split('/').map(decodeURIComponent);
    if (!WORDS.includes(word)) throw new Refused(404, { 'known words': WORDS });
    const values = [first, rest.join('/')].filter((value) => value);
    const order = controls[word as 'received'] as (...values: unknown[]) => unknown;
    const result = await order.apply(controls, [
      ...values.map((value) => (/^\d+$/.test(value) ? Number(value) : value)),
      ...(method === 'POST' ? [body] : []),
    ]);
    return { body: result ?? 'done' };
  });
