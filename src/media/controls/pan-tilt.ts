import { swipeDirection, type SwipeDirection } from '../../core/helpers/gestures';

/** At the right edge a finger scrolls the page, also over a camera that turns. */
const SCROLL_EDGE = 30;

export interface PanTiltEvents {
  /** Whether a finger that comes down now turns the camera. */
  canTurn(): boolean;
  onStart(): void;
  onEnd(direction: SwipeDirection): void;
}

/** Turns a camera by swipes over its picture; the page below stays where it is meanwhile. Ends with `signal`. */
export function listenPanTilt(surface: HTMLElement, events: PanTiltEvents, signal: AbortSignal): void {
  const options = { signal, passive: false };
  let start: Touch | null = null;
  const finish = (direction: SwipeDirection): void => {
    if (!start) return;
    start = null;
    events.onEnd(direction);
  };
  surface.addEventListener(
    'touchstart',
    ({ touches }) => {
      // With a second finger it is no swipe any more.
      finish('none');
      const [touch] = touches;
      const reach = surface.getBoundingClientRect().right - SCROLL_EDGE;
      start = touches.length === 1 && touch.clientX < reach && events.canTurn() ? touch : null;
      if (start) events.onStart();
    },
    options,
  );
  surface.addEventListener(
    'touchmove',
    (event) => {
      if (start && event.cancelable) event.preventDefault();
    },
    options,
  );
  const end = (event: TouchEvent): void => {
    if (!start) return;
    const [{ clientX, clientY }] = event.changedTouches;
    const { clientX: x, clientY: y } = start;
    const direction = event.type === 'touchend' ? swipeDirection(x, clientX, y, clientY) : 'none';
    if (direction !== 'none') event.stopPropagation();
    finish(direction);
  };
  surface.addEventListener('touchend', end, options);
  surface.addEventListener('touchcancel', end, options);
  // A finger that rests on a camera while it goes: nothing would hear of its end.
  signal.addEventListener('abort', () => finish('none'));
}
