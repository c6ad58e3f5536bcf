import { NgZone } from '@angular/core';
import { Timer } from './timer';

/** A phone that wakes up is back sooner than anybody could read that it was away. */
const AWAY_AFTER = 2500;

/** Whether the hub is within reach, as people should see it: not every line that drops is worth a word. */
export class HubReach {
  /** Out of reach for more than a moment: nobody takes commands, and what is known grows old. */
  away = false;
  /** When it was last lost. */
  lastSeen: Date | null = null;
  private readonly timer: Timer;

  constructor(
    private readonly zone: NgZone,
    private readonly isConnected: () => boolean,
  ) {
    this.timer = new Timer(zone);
  }

  /** To be called when a link is being made, and when one that was there has been lost. */
  watch(lost?: Date): void {
    if (lost) this.lastSeen = lost;
    this.timer.start(AWAY_AFTER, () => {
      const away = !this.isConnected();
      if (away !== this.away) this.zone.run(() => (this.away = away));
    });
  }

  /** A hub that was left on purpose is missed by nobody. */
  forget(): void {
    this.timer.stop();
    this.away = false;
    this.lastSeen = null;
  }
}
