type Timer = ReturnType<typeof setTimeout>;

const HOLD = 500;
/** The click that follows the release of a long press is no tap. */
const AFTER = 100;
/** So far a resting finger trembles. */
const STILL = 10;

/** Tells a tap from a press that is held. What a tap does hangs on the click, so keys and screen readers can do it too. */
export class LongPress {
  /** The kind of the press that is being followed. */
  private dimmerTouched = '';
  private dimmerLongClick = false;
  private dimmerTimeout?: Timer;
  private reset?: Timer;
  private released = new AbortController();

  constructor(private readonly log: (text: string) => void) {}

  dimmerTouchStart({ pointerType, button, clientX: x, clientY: y }: PointerEvent, held: () => void): void {
    const isMouse = pointerType === 'mouse';
    this.log(`dimmerTouchStart mouse=${isMouse}`);
    if (this.dimmerTouched || button !== 0) return;
    this.log(`dimmerTouchStart-enter mouse=${isMouse}`);
    clearTimeout(this.reset);
    this.dimmerTouched = isMouse ? 'mouse' : 'touch';
    this.dimmerLongClick = false;
    this.follow(x, y);
    this.dimmerTimeout = setTimeout(() => {
      this.dimmerLongClick = true;
      this.log(`dimmerTouchStart-timeout long=${this.dimmerLongClick}`);
      held();
    }, HOLD);
  }

  private dimmerTouchEnd(): void {
    this.log(`dimmerTouchEnd long=${this.dimmerLongClick} mouse=${this.dimmerTouched}`);
    if (!this.dimmerTouched) return;
    this.log(`dimmerTouchEnd-enter long=${this.dimmerLongClick}`);
    clearTimeout(this.dimmerTimeout);
    this.dimmerTouched = '';
    if (!this.dimmerLongClick) return;
    this.reset = setTimeout(() => {
      this.dimmerLongClick = false;
      this.log(`dimmerTouchEnd-timeout long=${this.dimmerLongClick}`);
    }, AFTER);
  }

  click(toggle: () => void): void {
    if (this.dimmerLongClick) return;
    toggle();
    this.log(`dimmerTouchEnd-stop long=${this.dimmerLongClick}`);
  }

  end(): void {
    this.released.abort();
    clearTimeout(this.dimmerTimeout);
    clearTimeout(this.reset);
  }

  /** The press may end anywhere; and a finger that goes on its way swipes the page. */
  private follow(x: number, y: number): void {
    this.released = new AbortController();
    const options = { capture: true, signal: this.released.signal };
    const end = (): void => {
      this.released.abort();
      this.dimmerTouchEnd();
    };
    window.addEventListener('pointerup', end, options);
    window.addEventListener('pointercancel', end, options);
    window.addEventListener(
      'pointermove',
      ({ clientX, clientY }) => {
        if (Math.hypot(clientX - x, clientY - y) > STILL) clearTimeout(this.dimmerTimeout);
      },
      options,
    );
  }
}
