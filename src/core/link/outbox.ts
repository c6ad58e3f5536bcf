import { NgZone } from '@angular/core';
import { HubConnection } from './hub-connection';
import { Timer } from './timer';

export interface Message {
  event: string;
  payload?: unknown;
  /** The only one that it may go out on. */
  connection?: HubConnection | null;
  /** Tells the sender that it was given up. */
  notSent?: () => void;
}

const PATIENCE = 5000;
const LOOK_AGAIN = 500;

/** What is sent while the hub has not let the client in: one queue, so that it arrives in the order it was meant in. */
export class Outbox {
  private waiting: (Message & { since: number })[] = [];
  private readonly timer: Timer;

  constructor(
    zone: NgZone,
    /** False when nothing could go out. */
    private readonly emit: (message: Message) => boolean,
    private readonly giveUp: (message: Message) => void,
  ) {
    this.timer = new Timer(zone);
  }

  add(message: Message): void {
    this.waiting.push({ ...message, since: Date.now() });
    this.flush();
  }

  flush(): void {
    // Also after a sleep, or when the clock was set back: nobody expects then what he has asked for before.
    const now = Date.now();
    const late = this.waiting.filter(({ since }) => Math.abs(now - since) > PATIENCE);
    this.waiting = this.waiting.filter((message) => !late.includes(message) && !this.emit(message));
    if (this.waiting.length) this.timer.start(LOOK_AGAIN, () => this.flush());
    late.forEach(this.giveUp);
  }

  /** Nothing of it is meant for the next hub. */
  clear(): void {
    this.timer.stop();
    this.waiting.splice(0).forEach(this.giveUp);
  }
}
