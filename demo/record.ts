export type Transport = 'local' | 'cloud';

export interface Received {
  at: number;
  transport: Transport | 'http';
  event: string;
  /** As it was meant: opened, when it came sealed. */
  payload: unknown;
  login?: string;
}

/** What reached the servers, and what was wrong with it. */
export class Logbook {
  readonly received: Received[] = [];
  readonly complaints: string[] = [];

  constructor(private readonly print: boolean) {}

  note(received: Omit<Received, 'at'>): void {
    this.received.push({ at: Date.now(), ...received });
    if (this.received.length > 5000) this.received.shift();
  }

  complain(complaint: string): void {
    this.complaints.push(complaint);
    if (this.print) console.warn(`[demo] ${complaint}`);
  }

  /** The payloads of one event, oldest first. */
  of<T = unknown>(event: string, transport?: Transport): T[] {
    return this.received
      .filter((item) => item.event === event && (!transport || item.transport === transport))
      .map((item) => item.payload as T);
  }
}
