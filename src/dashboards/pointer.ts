import { onMouseTaken } from '../core/helpers/gestures';
import type { UiService } from '../core/ui/ui.service';

export interface PointerHandlers {
  move?(event: PointerEvent): void;
  /** Released, wherever that was; `cancelled` when the browser took the pointer over, to scroll for instance. */
  end?(cancelled: boolean): void;
}

/**
 * Follows the pointer that was pressed until it is let go. The page does not swipe meanwhile. To be called outside the
 * zone; returns how to give up.
 */
export function followPointer(
  start: PointerEvent,
  ui: Pick<UiService, 'blockSwipe'>,
  handlers: PointerHandlers,
): () => void {
  const over = new AbortController();
  const { signal } = over;
  ui.blockSwipe = true;

  const end = (cancelled: boolean): void => {
    if (signal.aborted) return;
    over.abort();
    // The page's own handler for this touch still has to see the block.
    setTimeout(() => (ui.blockSwipe = false));
    handlers.end?.(cancelled);
  };
  const on = (type: string, handler: (event: PointerEvent) => void): void =>
    window.addEventListener(
      type,
      (event) => {
        if ((event as PointerEvent).pointerId === start.pointerId) handler(event as PointerEvent);
      },
      { capture: true, signal },
    );
  if (handlers.move) on('pointermove', handlers.move);
  on('pointerup', () => end(false));
  on('pointercancel', () => end(true));
  if (start.pointerType === 'mouse') onMouseTaken(() => end(true), signal);
  return () => end(true);
}

/** A browser tells a touch once more, as a click. */
const AFTER_TOUCH = 100;

/** The release that is under way is no click, whatever lies under the pointer by now. */
export function swallowClick(): void {
  const over = new AbortController();
  const swallow = (event: Event): void => {
    event.stopPropagation();
    event.preventDefault();
    over.abort();
  };
  window.addEventListener('click', swallow, { capture: true, signal: over.signal });
  setTimeout(() => over.abort(), AFTER_TOUCH);
}
