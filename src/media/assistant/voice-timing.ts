/**
 * Logs the pace of a turn. `beep-start` sets the zero point on two clocks, and later beeps and
 * recognitions are logged in milliseconds since then. Before the first one, beeps log null and
 * recognitions nothing.
 */
type Log = (...values: unknown[]) => void;

export type BeepEvent = 'beep-start' | 'beep-end' | 'beep-success' | 'beep-error';

/** Measures the assistant's turn for the log: from the beep that it listens to what it understood. */
export class VoiceTiming {
  private startedAt: number | null = null;
  private startedPerf = 0;
  private hasPartial = false;

  constructor(private readonly log: Log) {}

  beep(event: BeepEvent): void {
    const now = performance.now();
    if (event === 'beep-start') {
      this.startedAt = Date.now();
      this.startedPerf = now;
      this.hasPartial = false;
    }
    this.log('voice->timing', event, this.delay);
    this.log('voice->perf', event, this.startedAt === null ? null : now - this.startedPerf);
    // The timer has no delay, so the figure logged is how long other work kept the event loop busy
    // after the beep.
    setTimeout(() => this.log('voice->perf', `${event}-eventloop`, performance.now() - now));
  }

  recognized(isFinal: boolean): void {
    if (this.startedAt === null || (!isFinal && this.hasPartial)) return;
    if (!isFinal) this.hasPartial = true;
    this.log('voice->timing', isFinal ? 'recognized-final' : 'recognized-first', this.delay);
  }

  private get delay(): number | null {
    return this.startedAt === null ? null : Date.now() - this.startedAt;
  }
}
