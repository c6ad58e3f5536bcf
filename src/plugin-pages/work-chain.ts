/** Work that must not overlap, as writes to one place of the store: each after the one before, whatever became of that. */
export class WorkChain {
  private last: Promise<unknown> = Promise.resolve();

  /** @param patience after so many milliseconds the next one begins all the same */
  constructor(private readonly patience?: number) {}

  add<T>(work: () => Promise<T>): Promise<T> {
    const { last, patience } = this;
    const done = last.then(work);
    const ends: Promise<unknown>[] = [done.catch(() => undefined)];
    if (patience) ends.push(last.then(() => new Promise((end) => setTimeout(end, patience))));
    this.last = Promise.race(ends);
    return done;
  }

  /** When all that was added so far is over: whoever reads before sees half of it. */
  get settled(): Promise<unknown> {
    return this.last;
  }
}
