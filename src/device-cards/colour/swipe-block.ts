/** Keeps the page from turning while a finger is on a control. */
export class SwipeBlock {
  /** A finger is on the control. */
  held = false;
  private release?: ReturnType<typeof setTimeout>;

  constructor(private readonly ui: { blockSwipe: boolean }) {}

  take(): void {
    clearTimeout(this.release);
    this.held = true;
    this.ui.blockSwipe = true;
  }

  /** One turn later: the page's own handler for the end of this touch still has to see the block. */
  giveBack(): void {
    if (!this.held) return;
    clearTimeout(this.release);
    this.release = setTimeout(() => this.end());
  }

  end(): void {
    clearTimeout(this.release);
    if (!this.held) return;
    this.held = false;
    this.ui.blockSwipe = false;
  }
}
