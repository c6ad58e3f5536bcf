/**
 * Answers that overtake each other: only the answer to the newest question counts. Ask for the mark of a question before
 * waiting, and it after every wait.
 */
export class Latest {
  private number = 0;

  /** A new question. What it returns says whether it is still the newest one. */
  next(): () => boolean {
    const own = ++this.number;
    return () => own === this.number;
  }

  /** Nobody waits for an answer any more. */
  drop(): void {
    this.number++;
  }
}
