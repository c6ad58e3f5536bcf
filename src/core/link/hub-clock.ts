import type { LiveData } from '../records/live';

/** A sealed message says when that was, in whole spans: the turn of one is the middle of the next. */
const SPAN = 180_000;

/** How far a hub's clock is ahead of this device's. */
export class HubClock {
  ahead = 0;

  /** Right to three minutes at once, and to the second as soon as the hub has gone on to the next span. */
  hear(span: number): void {
    const [start, end] = [(span - 0.5) * SPAN, (span + 0.5) * SPAN];
    const here = Date.now();
    // The phone is right: it knows the seconds, too.
    if (here >= start && here <= end) this.ahead = 0;
    else if (here + this.ahead < start) this.ahead = start - here;
    else if (here + this.ahead > end) this.ahead = end - here;
  }
}

/**
 * The time at the hub, for the age of what it tells. Children set their phones a day ahead, and a tablet on the wall may have
 * lost its clock with the power.
 */
export const hubNow = ({ clock }: Pick<LiveData, 'clock'>, here = Date.now()): number =>
  here + (clock?.ahead ?? 0);
