import { NgZone } from '@angular/core';
import { Socket } from 'socket.io-client';
import { languageOf, NAMES } from '../../assets/texts';
import { jsonStringify } from '../helpers/json';
import { isRecord } from '../records/intake';
import { StorageService } from '../store/storage.service';
import type { SocketEnvelope } from './envelope';
import { HubClock } from './hub-clock';
import { HubConnection } from './hub-connection';
import { Traffic } from './traffic';

type EventHandler<T = unknown> = (payload: T, connection: HubConnection) => void;

/** The hub and the relay send these in plain. */
const NEVER_SEALED = ['exception', 'video'];

/** A hub that seals may still send news in plain, and says so; but never these, which the client acts on. */
const ALWAYS_SEALED = ['authenticate', 'channels', 'request', 'post-data'];

/** What the hub and the client say to each other: sealed, counted, and opened for the one handler of each event. */
export class HubMessages {
  readonly usage = new Traffic();
  readonly clock = new HubClock();
  private readonly handlers = new Map<string, EventHandler>();

  constructor(
    private readonly storage: Pick<StorageService, 'encrypt' | 'decrypt' | 'seals' | 'settings'>,
    private readonly zone: NgZone,
  ) {}

  /** The events that somebody waits for. */
  get events(): Iterable<string> {
    return this.handlers.keys();
  }

  /** Hands an event's opened payload to its one handler, in Angular's zone: the screen follows. */
  readonly on = <T>(event: string, handler: EventHandler<T>): void =>
    this.onOutside<T>(event, (payload, connection) => this.zone.run(() => handler(payload, connection)));

  /** The same for an event that nobody sees at once. */
  readonly onOutside = <T>(event: string, handler: EventHandler<T>): void =>
    void this.handlers.set(event, handler as EventHandler);

  receive(connection: HubConnection, event: string, payload?: unknown): void {
    this.usage.add('bytes_in', event.length + textLength(payload));
    if (NEVER_SEALED.includes(event)) {
      this.handlers.get(event)?.(payload, connection);
      return;
    }
    const sealed = isSealed(payload);
    const opened = sealed ? this.open(event, payload) : payload;
    const isPlainNews = connection.connected && isPlain(payload) && !ALWAYS_SEALED.includes(event);
    if (
      (this.storage.seals && !sealed && !isPlainNews) ||
      (event === 'authenticate' && isOwnSignIn(opened))
    ) {
      console.warn(`${connection.type}: "${event}" came from somebody without the key and was not taken`);
      if (event === 'authenticate') this.tellOfStranger(connection);
      return;
    }
    if (event === 'authenticate' && sealed) this.storage.seals = true;
    this.handlers.get(event)?.(opened, connection);
  }

  /**
   * `inPlain` goes beside the sealed payload, and with it the user's login: the relay in between reads them. False when
   * nothing went out.
   */
  emit(socket: Socket, event: string, payload?: unknown, inPlain?: object): boolean {
    const message =
      payload === undefined || payload === null
        ? undefined
        : { ...this.storage.encrypt(payload, Boolean(inPlain)), ...inPlain };
    if (message) socket.emit(event, message);
    else socket.emit(event);
    if (socket.sendBuffer.length > 0) {
      // The line died while the device slept. What the library keeps for the next one would come before the sign-in there.
      socket.sendBuffer = [];
      return false;
    }
    this.usage.add('bytes_out', event.length + textLength(message));
    return true;
  }

  /** People hear of it as of a refusal by the hub. */
  private tellOfStranger(connection: HubConnection): void {
    const { keyUnknown } = NAMES[languageOf(this.storage.settings.localization)];
    this.handlers.get('exception')?.({ message: keyUnknown }, connection);
  }

  private open(event: string, payload: unknown): unknown {
    try {
      const opened = this.storage.decrypt(payload);
      this.clock.hear(Number((payload as SocketEnvelope).iv_date));
      return opened;
    } catch {
      // The parser's own message quotes the text.
      throw new Error(`The payload of "${event}" does not open`);
    }
  }
}

/** It says itself that it is not sealed. */
const isPlain = (payload: unknown): boolean => isRecord(payload) && payload['encrypt'] === false;

const isSealed = (payload: unknown): boolean =>
  isRecord(payload) && Boolean(payload['data']) && !isPlain(payload);

/** Who has no key can still send back what he was sent. */
const isOwnSignIn = (answer: unknown): boolean => isRecord(answer) && 'device_info' in answer;

/** Sealed text is written as it is: only what stands around it has to be put into words to be counted. */
function textLength(payload: unknown): number {
  if (payload === undefined) return 0;
  const { data } = (payload ?? {}) as { data?: unknown };
  return typeof data === 'string'
    ? jsonStringify({ ...(payload as object), data: '' }).length + data.length
    : jsonStringify(payload).length;
}
