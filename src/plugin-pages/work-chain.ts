/** Work that must not overlap, as writes to one place of the store: each after the one before, whatever became of that. */
export class WorkChain {
  private last: Promise<unknown> = Promise.resolve();

  add<T>(work: () => Promise<T>): Promise<T> {
    const done = this.last.then(work);
    this.last = done.catch(() => undefined);
    return done;
  }

  /** When all that was added so far is over: whoever reads before sees half of it. */
  get settled(): Promise<unknown> {
    return this.last;
  }
}
