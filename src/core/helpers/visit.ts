/** Somebody's stay, in a form or in an account: what was asked during one concerns nobody after it. */
export class Visit {
  private controller = new AbortController();
  private changes = 0;

  /** Of the present one. */
  get signal(): AbortSignal {
    return this.controller.signal;
  }

  /** The next one begins. */
  end(): void {
    this.controller.abort();
    this.controller = new AbortController();
  }

  /** The next one begins when all is ready for it: what is asked before concerns nobody. */
  async endFor(preparation: Promise<unknown>): Promise<void> {
    this.changes++;
    this.controller.abort();
    await preparation.catch(() => undefined);
    if (--this.changes === 0) this.end();
  }
}
