/*
 * Wraps the console methods and listens for uncaught errors and rejections, turning each into an
 * item with redacted, shortened text. All three sources meet in enqueue, which fills a bounded
 * buffer and starts one timer; flush then sends the oldest batch and starts the timer again while
 * items remain. Without a connected hub the buffer is emptied at the flush, and a disconnect
 * empties it at once.
 */
import { Injectable, NgZone } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { redactAddress, redactField } from '../helpers/redact';
import { SocketService } from '../link/socket.service';
import { StorageService } from '../store/storage.service';

const LEVELS = ['log', 'info', 'warn', 'error', 'debug', 'trace'] as const;
type Level = (typeof LEVELS)[number];

export interface ClientLogItem {
  level: Level;
  message: string;
  stack: string;
  source: 'console' | 'window.onerror' | 'unhandledrejection';
  ts: string;
  url: string;
  file?: string;
  line?: number;
  column?: number;
}

/** Sends what the client prints, and its uncaught errors, to the connected hub, which keeps a log of each client. */
@Injectable({ providedIn: 'root' })
export class ClientLogService {
  readonly maxBuffer = 200;
  readonly maxBatch = 20;
  readonly maxMessageLength = 4000;
  readonly flushIntervalMs = 1000;

  private readonly originalConsole: Partial<Record<Level, (...values: unknown[]) => void>> = {};
  private installed = false;
  /** What the socket prints while it takes a batch must not become the next batch. */
  private sending = false;
  private buffer: ClientLogItem[] = [];
  private flushTimeout?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly socket: SocketService,
    private readonly storage: StorageService,
    private readonly backend: BackendService,
    private readonly zone: NgZone,
  ) {
    this.install();
    // What was printed at one hub is not for the next one.
    socket.disconnectSub().subscribe(() => (this.buffer = []));
  }

  install(): void {
    // A second pass would wrap the wrappers, and each printed line would be recorded twice.
    if (this.installed) return;
    this.installed = true;
    for (const level of LEVELS) {
      // Taken before the replacement below and bound to console, so the wrapper can call it
      // without calling itself.
      const original = (console[level] ?? console.log).bind(console);
      this.originalConsole[level] = original;
      console[level] = (...values: unknown[]) => {
        original(...values);
        this.handleConsole(level, values);
      };
    }
    window.addEventListener('error', (event) => this.handleWindowError(event));
    window.addEventListener('unhandledrejection', (event) => this.handleUnhandledRejection(event));
  }

  handleConsole(level: Level, values: unknown[]): void {
    this.enqueue({ level, ...this.formatArgs(values), source: 'console' });
  }

  handleWindowError(event: ErrorEvent): void {
    this.enqueue({
      level: 'error',
      message: event.message || 'Unhandled error',
      stack: (event.error as Error | undefined)?.stack ?? '',
      source: 'window.onerror',
      file: redactAddress(event.filename ?? ''),
      line: event.lineno,
      column: event.colno,
    });
  }

  handleUnhandledRejection({ reason }: PromiseRejectionEvent): void {
    const text = reason instanceof Error ? reason.message : typeof reason === 'string' ? reason : '';
    // Only for reasons that are neither errors nor text: 42 gives "42", while 0, null and an empty
    // text fall through to the fixed message.
    const other = !text && reason && !(reason instanceof Error) ? this.safeStringify(reason) : '';
    this.enqueue({
      level: 'error',
      message: text || other || 'Unhandled promise rejection',
      stack: (reason instanceof Error && reason.stack) || '',
      source: 'unhandledrejection',
    });
  }

  formatArgs(values: unknown[]): { message: string; stack: string } {
    const texts = values.map((value) => {
      if (value instanceof Error) return value.message || 'Error';
      return typeof value === 'string' ? value : this.safeStringify(value);
    });
    // The first error that has a stack supplies it; the messages of further errors still appear in
    // the joined text.
    const failed = values.find((value): value is Error => value instanceof Error && Boolean(value.stack));
    return { message: texts.join(' '), stack: failed?.stack ?? '' };
  }

  safeStringify(value: unknown): string {
    try {
      // JSON.stringify gives undefined for undefined or a function, hence the empty text. It
      // throws on a circular object, which the catch turns into a marker so that printing does not
      // fail.
      return JSON.stringify(value, redactField) ?? '';
    } catch {
      return '[unserializable]';
    }
  }

  truncate(text: string): string {
    // The dots come on top, so a cut text is 4003 characters long.
    return text.length > this.maxMessageLength ? `${text.slice(0, this.maxMessageLength)}...` : text;
  }

  enqueue({ level, message, stack, source, ...place }: Omit<ClientLogItem, 'ts' | 'url'>): void {
    // Blank lines are dropped here, as is whatever is printed while a batch is being handed over.
    if (this.sending || !message.trim()) return;
    // At 200 items the oldest makes room, so the latest lines survive a burst.
    if (this.buffer.length >= this.maxBuffer) this.buffer.shift();
    // Redaction runs before the cut; the other way round, an address could be cut in the middle
    // before it is looked for.
    this.buffer.push({
      level,
      // The browser and its libraries print whole addresses.
      message: this.truncate(redactAddress(message)),
      stack: this.truncate(redactAddress(stack)),
      source,
      ts: new Date().toISOString(),
      // A connection link carries keys in its query.
      url: location.origin + location.pathname,
      ...place,
    });
    this.scheduleFlush();
  }

  scheduleFlush(): void {
    // A waiting timer is left alone, so steady printing cannot keep pushing the flush back.
    if (this.flushTimeout !== undefined) return;
    // Outside Angular's zone the timer does not set off change detection each second.
    this.zone.runOutsideAngular(() => {
      this.flushTimeout = setTimeout(() => this.flush(), this.flushIntervalMs);
    });
  }

  flush(): void {
    // Cleared first, or scheduleFlush would take the fired timer for a waiting one and start no
    // other.
    this.flushTimeout = undefined;
    if (!this.socket.connected) {
      this.buffer = [];
      return;
    }
    const items = this.buffer.splice(0, this.maxBatch);
    if (items.length === 0) return;
    this.sending = true;
    // The flag must fall even when send throws; left on, it would make enqueue drop every later
    // item.
    try {
      this.socket.send('client-log', {
        device_id: this.storage.deviceIdOrRandomId,
        version: this.backend.clientVersion,
        items,
      });
    } finally {
      this.sending = false;
    }
    // One batch per interval: a full buffer of 200 takes ten flushes.
    if (this.buffer.length > 0) this.scheduleFlush();
  }
}
