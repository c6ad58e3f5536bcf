export type Delay = number | 'lost';

/** Answers that come late, or never. */
export class Delays {
  private readonly delays = new Map<string, Delay>();

  /**
   * @param match part of an event's name, of "get /api/v2/zones/devices" or of "GET /site/v1/user/servers"
   * @param delay milliseconds; 0 for at once
   */
  set(match: string, delay: Delay): void {
    if (delay === 0) this.delays.delete(match);
    else this.delays.set(match, delay);
  }

  clear(): void {
    this.delays.clear();
  }

  /** Answers now, later, or not at all. */
  answer(name: string, answer: () => void): void {
    const delay = [...this.delays].find(([match]) => name.includes(match))?.[1] ?? 0;
    if (delay === 0) answer();
    else if (delay !== 'lost') setTimeout(answer, delay).unref();
  }
}
