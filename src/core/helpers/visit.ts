/** Somebody's stay, in a form or in an account: what was asked during one concerns nobody after it. */
export class Visit {
  private controller = new AbortController();

  /** Of the present one. */
  get signal(): AbortSignal {
    return this.controller.signal;
  }

  /** The next one begins. */
  end(): void {
    this.controller.abort();
    this.controller = new AbortController();
  }
}
