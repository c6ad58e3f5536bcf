import { swallowClick } from '../pointer';

type Timer = ReturnType<typeof setTimeout>;

const HOLD = 500;
/** So far a resting finger trembles. */
const STILL = 10;

/** Tells a tap from a press that is held. What a tap does hangs on the click, so keys and screen readers can do it too. */
export class LongPress {
  /** The kind of the press that is being followed. */
  private dimmerTouched = '';
  private dimmerLongClick = false;
  private dimmerTimeout?: Timer;
  private released = new AbortController();

  constructor(private readonly log: (text: string) => void) {}

  dimmerTouchStart({ pointerType, button, clientX: x, clientY: y }: PointerEvent, held: () => void): void {
    const isMouse = pointerType === 'mouse';
    this.log(`dimmerTouchStart mouse=${isMouse}`);
    if (this.dimmerTouched || button !== 0) return;
    this.log(`dimmerTouchStart-enter mouse=${isMouse}`);
    this.dimmerTouched = isMouse ? 'mouse' : 'touch';
    this.dimmerLongClick = false;
    this.follow(x, y);
    this.dimmerTimeout = setTimeout(() => {
      this.dimmerLongClick = true;
      this.log(`dimmerTouchStart-timeout long=${this.dimmerLongClick}`);
      held();
    }, HOLD);
  }

  click(toggle: () => void): void {
    toggle();
    this.log(`dimmerTouchEnd-stop long=${this.dimmerLongClick}`);
  }

  end(): void {
    this.released.abort();
    clearTimeout(this.dimmerTimeout);
  }

  private readonly dimmerTouchEnd = (): void => {
    this.log(`dimmerTouchEnd long=${this.dimmerLongClick} mouse=${this.dimmerTouched}`);
    this.end();
    this.dimmerTouched = '';
    if (!this.dimmerLongClick) return;
    this.log(`dimmerTouchEnd-enter long=${this.dimmerLongClick}`);
    this.dimmerLongClick = false;
    // What has opened lies under the finger by now.
    swallowClick();
    this.log(`dimmerTouchEnd-timeout long=${this.dimmerLongClick}`);
  };

  /** The press may end anywhere; and a finger that goes on its way swipes the page. */
  private follow(x: number, y: number): void {
    this.released = new AbortController();
    const options = { capture: true, signal: this.released.signal };
    const move = ({ clientX, clientY }: PointerEvent): void => {
      if (Math.hypot(clientX - x, clientY - y) > STILL) clearTimeout(this.dimmerTimeout);
    };
    window.addEventListener('pointermove', move, options);
    window.addEventListener('pointerup', this.dimmerTouchEnd, options);
    window.addEventListener('pointercancel', this.dimmerTouchEnd, options);
  }
}
