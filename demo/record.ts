export type Transport = 'local' | 'cloud' | 'http' | 'sip' | 'assistant';

export interface Received {
  at: number;
  /** A socket to the hub's own address, one through the relay, or a plain HTTP call. */
  transport: Transport;
  /** An HTTP call's name is its method and path. */
  event: string;
  /** As it was meant: opened, when it came sealed. */
  payload: unknown;
  login?: string;
  headers?: Record<string, string | string[] | undefined>;
}

const KEPT = 5000;

/** What reached the servers, and what was wrong with it. */
export class Logbook {
  readonly received: Received[] = [];
  readonly complaints: string[] = [];
  private readonly waiting = new Set<(received: Received) => void>();

  constructor(private readonly print: boolean) {}

  note(received: Omit<Received, 'at'>): void {
    const item = { at: Date.now(), ...received };
    this.received.push(item);
    if (this.received.length > KEPT) this.received.shift();
    for (const look of this.waiting) look(item);
  }

  complain(complaint: string): void {
    this.complaints.push(complaint);
    if (this.print) console.warn(`[demo] ${complaint}`);
  }

  say(line: string): void {
    if (this.print) console.log(`[demo] ${line}`);
  }

  /** The payloads of one event, oldest first. */
  of<T = unknown>(event: string, transport?: Transport): T[] {
    return this.received
      .filter((item) => item.event === event && (!transport || item.transport === transport))
      .map((item) => item.payload as T);
  }

  /** The next event of that name from now on; ask before the click that causes it. */
  next<T = unknown>(event: string, wanted: (payload: T) => boolean = () => true, limit = 15_000): Promise<T> {
    return new Promise((resolve, reject) => {
      const end = (): void => {
        clearTimeout(timer);
        this.waiting.delete(look);
      };
      const look = (item: Received): void => {
        if (item.event !== event || !wanted(item.payload as T)) return;
        end();
        resolve(item.payload as T);
      };
      const timer = setTimeout(() => {
        end();
        reject(new Error(`No "${event}" came within ${limit} ms`));
      }, limit);
      this.waiting.add(look);
    });
  }
}
