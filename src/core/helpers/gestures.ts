import type { NgZone } from '@angular/core';

export type SwipeDirection = 'none' | 'left' | 'right' | 'up' | 'down';

/** Where a finger went; a tie counts as vertical, so that a slanted scroll turns no page. */
export function swipeDirection(
  startX: number,
  endX: number,
  startY: number,
  endY: number,
  threshold = 50,
): SwipeDirection {
  const dx = startX - endX;
  const dy = startY - endY;
  if (Math.abs(dx) <= threshold && Math.abs(dy) <= threshold) return 'none';
  if (Math.abs(dx) > Math.abs(dy)) return dx > 0 ? 'left' : 'right';
  return dy > 0 ? 'up' : 'down';
}

/** Keys click without a pointer, and so do screen readers, which tell of a pressed mouse before that. */
export const hasPointer = ({ detail }: MouseEvent): boolean => detail > 0;

/** So far a finger trembles while it rests. */
const STILL = 10;

/**
 * Tells once when a finger goes somewhere: it neither holds nor presses any more. Browsers tell no touch that they have
 * begun to scroll with it. To be called at `touchstart`.
 */
export function onceMoved(
  zone: Pick<NgZone, 'runOutsideAngular'>,
  { target, changedTouches: [start] }: TouchEvent,
  moved: () => void,
): void {
  const over = new AbortController();
  const { signal } = over;
  const follow = (event: Event): void => {
    const touch = [...(event as TouchEvent).changedTouches].find(
      ({ identifier }) => identifier === start.identifier,
    );
    if (!touch || Math.hypot(touch.clientX - start.clientX, touch.clientY - start.clientY) < STILL) return;
    over.abort();
    moved();
  };
  zone.runOutsideAngular(() => {
    target!.addEventListener('touchmove', follow, { signal, passive: true });
    for (const end of ['touchend', 'touchcancel'])
      target!.addEventListener(end, () => over.abort(), { signal });
  });
}

/**
 * A menu, as by Ctrl and a click on a Mac, or another window that comes in between takes the release of a mouse, and the page
 * hears nothing of it. Fingers are told of as cancelled. To be called when a mouse begins to hold something.
 */
export function onMouseTaken(taken: () => void, signal: AbortSignal): void {
  for (const type of ['contextmenu', 'blur']) window.addEventListener(type, taken, { signal });
}

type Followed = 'touchmove' | 'touchend' | 'touchcancel';

/**
 * The browser tells the rest of a touch to what it began on. When that is drawn anew meanwhile, nobody around it hears any
 * more: then the handlers of `container` are called from there. To be called at every `touchstart`.
 */
export function followTouch(
  container: HTMLElement,
  { target, targetTouches }: TouchEvent,
  handlers: Record<Followed, (event: TouchEvent) => void>,
  passive = true,
): void {
  if (!(target instanceof Element) || targetTouches.length > 1) return;
  const over = new AbortController();
  for (const type of ['touchmove', 'touchend', 'touchcancel'] as const) {
    const follow = (event: Event): void => {
      if (!container.contains(target)) handlers[type](event as TouchEvent);
      if (type !== 'touchmove') over.abort();
    };
    target.addEventListener(type, follow, { signal: over.signal, passive });
  }
}
