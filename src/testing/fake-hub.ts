/*
 * Lets a test play the hub's side of a link. `fakeHub` builds a real `HubConnections` on stubs of
 * storage, backend and errors, and gives it a factory that makes a `FakeSocket` for each URL it
 * asks for. What the link emits is unpacked into `sent`; what the test says runs through the
 * listeners that the link registered. Log lines, notices and uncaught errors gather in arrays for
 * the test to read.
 */
import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { Socket } from 'socket.io-client';
import { TokenChange } from '../core/cloud/backend.service';
import { HubConnections } from '../core/link/hub-connections';
import { PlatformName } from '../core/platform/platform';
import { AuthenticateReply } from '../core/records/hub';

interface Sent {
  event: string;
  /** As the hub reads it. */
  payload: unknown;
  /** As it went over the wire. */
  message: unknown;
}

/** A socket whose other end is the test. */
export class FakeSocket {
  connected = false;
  readonly sent: Sent[] = [];
  dials = 1;
  /** Nobody has answered the last dial yet. */
  dialling = true;
  /** The line is dead, and nobody has noticed: messages wait here. */
  dead = false;
  sendBuffer: unknown[] = [];
  private listeners: [string, (payload?: unknown) => void][] = [];

  constructor(readonly url: string) {}

  on(event: string, listener: (payload?: unknown) => void): void {
    // Nothing is filtered: a listener registered twice is called twice, in the order of
    // registration.
    this.listeners.push([event, listener]);
  }

  off(): void {
    this.listeners = [];
  }

  emit(event: string, message?: unknown): void {
    if (this.dead) {
      // Only the message is kept, without its event name, and `sent` does not grow.
      this.sendBuffer.push(message);
      return;
    }
    // An envelope with `data` '{"a":1}' is recorded with the payload { a: 1 }; a message without
    // `data`, or none at all, is its own payload.
    const { data } = (message ?? {}) as { data?: string };
    this.sent.push({ event, message, payload: data ? JSON.parse(data) : message });
  }

  connect(): void {
    this.dials++;
    this.dialling = true;
  }

  disconnect(): void {
    this.dialling = false;
    // A socket that never opened only stops dialling; its listeners hear no disconnect.
    if (this.connected) this.drop('io client disconnect');
  }

  /** The transport comes up. */
  open(): void {
    // The state changes before the listeners run, so that one reading `connected` already sees the
    // new value.
    this.connected = true;
    this.dialling = false;
    this.fire('connect');
  }

  drop(reason = 'transport close'): void {
    this.connected = false;
    this.fire('disconnect', reason);
  }

  fire(event: string, payload?: unknown): void {
    // Goes over a copy, so that listeners may call `on` or `off` meanwhile; one added during the
    // event does not hear it.
    for (const [name, listener] of [...this.listeners]) if (name === event) listener(payload);
  }

  /** The hub says something, sealed. */
  say(event: string, payload: unknown): void {
    this.fire(event, { data: JSON.stringify(payload), iv_date: '1' });
  }

  payloads(event: string): unknown[] {
    return this.sent.filter((sent) => sent.event === event).map(({ payload }) => payload);
  }
}

/** A link to hubs that the test plays, with envelopes that can be read. Use it under a fake clock. */
export function fakeHub(platform: PlatformName = 'web') {
  const sockets: FakeSocket[] = [];
  const tokenChanges = new Subject<TokenChange>();
  const lines: string[] = [];
  const notices: unknown[][] = [];
  const errors = {
    log: (...values: unknown[]) => void lines.push(values.join(' ')),
    error: (text: string) => void lines.push(`error: ${text}`),
    onException: (...notice: unknown[]) => void notices.push(notice),
  };
  const storage = {
    email: 'ann@home',
    device_id: 'push-user',
    push_token: 'push-token',
    deviceIdOrRandomId: 'push-user',
    settings: { localization: 'en' },
    seals: false,
    // `email` is read at each call, so a test may change it on the returned storage.
    encrypt: (payload: unknown, withEmail?: boolean) => ({
      data: JSON.stringify(payload),
      iv_date: '1',
      ...(withEmail && { email: storage.email }),
    }),
    decrypt: (message: unknown) => {
      const { data } = message as { data?: string };
      return data ? JSON.parse(data) : message;
    },
  };
  const backend = {
    token: 'T',
    clientVersion: '1.1.264',
    serverVersion: undefined as string | null | undefined,
    // Stays 'T' even when a test changes `token`.
    getToken: () => Promise.resolve('T'),
    tokenChangeSub: () => tokenChanges,
  };
  const zone = new NgZone({});
  const uncaught: unknown[] = [];
  zone.onError.subscribe((error) => uncaught.push(error));
  const hub = new HubConnections(
    storage as never,
    backend as never,
    errors,
    zone,
    { name: platform },
    (url) => {
      const socket = new FakeSocket(url);
      // Kept in the order of creation: `sockets[0]` is the first that the link asked for.
      sockets.push(socket);
      return socket as unknown as Socket;
    },
  );

  return {
    hub,
    zone,
    storage,
    backend,
    errors,
    lines,
    notices,
    uncaught,
    sockets,
    tokenChanges,
    /** Opens a socket's transport and lets the hub accept the client. */
    async authenticate(socket: FakeSocket, reply: AuthenticateReply = { user_id: 1 }): Promise<void> {
      if (!socket.connected) socket.open();
      // Lets the promises and timers that are already due after connecting finish before the reply
      // arrives.
      await vi.advanceTimersByTimeAsync(0);
      socket.say('authenticate', reply);
    },
  };
}
