import type { Observable, Subscription } from 'rxjs';
import type { PostDataCommand, PostDataReply } from '../../core/records/hub';

/** So long the hub may take to answer, and so long its answer is believed while the live value says otherwise. */
const ACKNOWLEDGEMENT = 5000;
const HOLD = 5000;

/** A command on its way, or one that has arrived and is not to be seen in the live values yet. */
export interface ThermostatPendingCommand {
  sending: boolean;
  value: unknown;
  /** Where the value will be reported. */
  model?: string;
  timeout?: ReturnType<typeof setTimeout>;
  subscription?: Subscription;
}

export interface ThermostatLink {
  postData(command: PostDataCommand): void;
  postDataSub(): Observable<PostDataReply>;
  /** Older hubs answer nothing. */
  acknowledges(): boolean;
}

const textOfError = (error: unknown): string => {
  const { message, code } = Object(error) as { message?: unknown; code?: unknown };
  return String((typeof error === 'string' && error) || message || code || '');
};

/** The commands of one thermostat: one at a time, each shown as done until the hub reports it or refuses. */
export class ThermostatCommands {
  /** By the function's type, or by the command of the block. */
  readonly pending = new Map<string, ThermostatPendingCommand>();

  private requestId = 0;
  /** The last one, when nobody has answered. */
  private lost?: ThermostatPendingCommand;

  constructor(
    private readonly link: ThermostatLink,
    /** With null: it was done after all. */
    private readonly failed: (text: string | null) => void,
  ) {}

  get sending(): boolean {
    return [...this.pending.values()].some((command) => command.sending);
  }

  /** What is to be shown under a key whose live value is this one. */
  shown(key: string, live: unknown): unknown {
    const command = this.pending.get(key);
    return command ? command.value : live;
  }

  /** Drops what the live values have caught up with. */
  settle(read: (model: string) => unknown): void {
    for (const [key, { sending, value, model }] of this.pending) {
      if (!sending && model && read(model) === value) this.drop(key);
    }
    const { lost } = this;
    if (!lost?.model || read(lost.model) !== lost.value) return;
    this.lost = undefined;
    this.failed(null);
  }

  send(
    target: { ident: string; path?: string },
    key: string,
    command: string,
    value: unknown,
    model?: string,
  ): void {
    this.drop(key);
    this.lost = undefined;
    const entry: ThermostatPendingCommand = { sending: true, value, model };
    this.pending.set(key, entry);
    const id = `thermostat-${Date.now()}-${++this.requestId}`;
    const message = { path: target.path, data: { ident: target.ident, command, value, id } };

    // An answer counts only for the command that still waits for it.
    const finish = (failure?: string) => {
      if (this.pending.get(key) !== entry) return;
      release(entry);
      entry.sending = false;
      if (failure === undefined) {
        entry.timeout = setTimeout(() => this.drop(key), HOLD);
      } else {
        this.pending.delete(key);
        // What was refused stays refused.
        if (!failure) this.lost = entry;
        this.failed(failure);
      }
    };

    if (!this.link.acknowledges()) {
      this.link.postData(message);
      finish();
      return;
    }
    entry.subscription = this.link.postDataSub().subscribe((reply) => {
      if (reply?.id === id) finish(reply.error ? textOfError(reply.error) : undefined);
    });
    entry.timeout = setTimeout(() => finish(''), ACKNOWLEDGEMENT);
    this.link.postData(message);
  }

  /** Without a word: whoever waited is not interested any more. */
  clear(): void {
    this.lost = undefined;
    for (const key of [...this.pending.keys()]) this.drop(key);
  }

  private drop(key: string): void {
    release(this.pending.get(key));
    this.pending.delete(key);
  }
}

function release(command?: ThermostatPendingCommand): void {
  clearTimeout(command?.timeout);
  command?.subscription?.unsubscribe();
}
