import { randomBytes } from 'node:crypto';
import type { Socket } from 'socket.io';
import type { DemoHome, DemoUser } from '../contract';
import type { Delays } from '../delays';
import { speak, text } from '../home/text';
import type { Logbook, Transport } from '../record';
import type { Streams } from '../media/streams';
import { Channel } from './channel';

/** Knows which access tokens are good: the cloud gives them, hubs ask it. */
export interface TokenJudge {
  judge(token: unknown): 'ok' | 'TokenExpiredError' | 'JsonWebTokenError';
  /** All of them, good or not. */
  all(): string[];
}

export interface World {
  logbook: Logbook;
  delays: Delays;
  tokens: TokenJudge;
  streams: Streams;
}

/** Who says hello: a new device, or a known one. */
export interface Guest {
  email: string;
  key: string;
}

const LOG_LINES = 100;

/** A hub: the home behind it, its clients, and what a new device must do to become one. */
export class Hub {
  /** Its computer is switched off: nobody reaches it, the relay neither. */
  off = false;
  /** New devices wait for the administrator. */
  approval = false;

  private readonly channels = new Set<Channel>();
  private readonly guests: Guest[] = [];
  private readonly held: (() => void)[] = [];
  private readonly sentOnce = new Set<string>();
  private readonly log: { id: number; message: string; error: boolean }[] = [];
  private lines = 0;

  constructor(
    readonly home: DemoHome,
    readonly world: World,
  ) {}

  connect(socket: Socket, transport: Transport): Channel {
    const channel = new Channel(socket, transport, this);
    this.channels.add(channel);
    socket.on('disconnect', () => this.channels.delete(channel));
    return channel;
  }

  /** Whether this is one of the connections to the hub: it opens the clips of events. */
  isSession(id: string | null): boolean {
    return [...this.channels].some((channel) => channel.user && channel.id === id);
  }

  hello(guest: Guest, strong: boolean): { key?: string; message?: string } {
    const known = this.find(guest.email);
    if (this.approval && known?.key !== guest.key) {
      this.guests.push(guest);
      const message = text(
        'Подтвердите новое устройство у администратора дома',
        'The administrator of the home must approve this device',
      );
      return { message: speak(message, this.home.language) };
    }
    const user = this.admit(guest);
    if (strong) user.auth_key = randomBytes(32).toString('hex');
    return strong ? { key: user.auth_key } : {};
  }

  /** The administrator lets everybody in who waits. */
  approve(): void {
    for (const guest of this.guests.splice(0)) this.admit(guest);
    for (const again of this.held.splice(0)) again();
  }

  isWaiting(email: unknown, opens: (key: string) => boolean): boolean {
    return this.guests.some((guest) => guest.email === email && opens(guest.key));
  }

  /** Once the administrator has agreed. */
  hold(again: () => void): void {
    this.held.push(again);
  }

  find(email: unknown): DemoUser | undefined {
    return this.home.users.find(({ login }) => login === email);
  }

  /** Another key for a user; who is connected with the old one is not any more. */
  changeKey(user: DemoUser, key = randomBytes(32).toString('hex')): void {
    if (user.key === key) return;
    user.key = key;
    for (const channel of this.channels) if (channel.user === user) channel.close();
  }

  /** Cuts the connections; clients may dial again at once. */
  drop(transport?: Transport): void {
    for (const channel of this.channels) if (!transport || channel.transport === transport) channel.close();
  }

  /** Whether a call that must not be repeated came a second time. */
  isRepeated(id: string): boolean {
    if (this.sentOnce.has(id)) return true;
    this.sentOnce.add(id);
    return false;
  }

  /** Whether a token that came with an address is good. */
  judge(token: unknown, event: string): ReturnType<TokenJudge['judge']> {
    const verdict = this.world.tokens.judge(token);
    if (verdict === 'JsonWebTokenError') this.world.logbook.complain(`${event}: no good token`);
    return verdict;
  }

  /** What no log may hold. */
  secrets(): string[] {
    return [...this.world.tokens.all(), ...this.home.users.map(({ key }) => key)];
  }

  /** The log that administrators read. */
  write(message: string, error = false): void {
    const line = { id: ++this.lines, message, error };
    this.log.push(line);
    if (this.log.length > LOG_LINES) this.log.shift();
    for (const channel of this.channels) channel.tell('logs', [line]);
  }

  readLog(): unknown[] {
    return this.log;
  }

  /** Whoever pairs sets the home up, so he may do all that its owner may. */
  admit({ email, key }: Guest): DemoUser {
    const known = this.find(email);
    if (known) {
      this.changeKey(known, key);
      return known;
    }
    const { users } = this.home;
    const id = Math.max(...users.map((user) => user.id)) + 1;
    const user = { ...users[0], id, name: email, login: email, key, auth_key: undefined };
    users.push(user);
    return user;
  }
}
