/** Writes to one place of the store, each after the one before, whatever became of that. */
export class WriteChain {
  private last: Promise<unknown> = Promise.resolve();

  add<T>(work: () => Promise<T>): Promise<T> {
    const done = this.last.then(work);
    this.last = done.catch(() => undefined);
    return done;
  }

  /** When all writes so far are over: whoever reads before sees half of them. */
  get settled(): Promise<unknown> {
    return this.last;
  }
}
