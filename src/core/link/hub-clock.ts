/** A sealed message says when that was, in whole spans: the turn of one is the middle of the next. */
const SPAN = 180_000;

let ahead = 0;

/**
 * The time at the hub, for the age of what it tells. Children set their phones a day ahead, and a tablet on the wall may have
 * lost its clock with the power.
 */
export const hubNow = (here = Date.now()): number => here + ahead;

/** Right to three minutes at once, and to the second as soon as the hub has gone on to the next span. */
export function hearHubClock(span: number): void {
  const [start, end] = [(span - 0.5) * SPAN, (span + 0.5) * SPAN];
  const now = hubNow();
  if (now < start) ahead += start - now;
  else if (now > end) ahead += end - now;
}
