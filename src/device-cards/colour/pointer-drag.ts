import type { NgZone } from '@angular/core';
import { onMouseTaken } from '../../core/helpers/gestures';
import { canScroll } from '../../ui-kit/slider/can-scroll';
import { direction } from '../../ui-kit/slider/slider.component';

interface DragHandlers {
  /** The pointer means the control. */
  begin(event: PointerEvent): void;
  move(event: PointerEvent): void;
  /** Released anywhere, or taken away by the system. */
  end(): void;
}

/** A finger that rests for so long does not want to scroll. */
const REST = 250;

/**
 * Follows one pointer from its press to its release, wherever it goes. A finger that goes up or down at first scrolls the
 * page instead: it means the control once it rests, goes sideways or taps.
 */
export class PointerDrag {
  private listeners?: AbortController;
  private resting?: ReturnType<typeof setTimeout>;
  private begun = false;

  constructor(private readonly zone: NgZone) {}

  /** For a second finger, or another button of the mouse, nothing happens. */
  start(event: PointerEvent, { begin, move, end }: DragHandlers, isGrip = false): void {
    if (this.listeners || !event.isPrimary || event.button !== 0) return;
    const element = event.currentTarget as HTMLElement;
    const { pointerId, clientX, clientY } = event;
    this.listeners = new AbortController();
    const { signal } = this.listeners;
    const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', work: (event: PointerEvent) => void) =>
      document.addEventListener(type, (next) => next.pointerId === pointerId && work(next), { signal });
    const mean = (next: PointerEvent) => {
      clearTimeout(this.resting);
      this.begun = true;
      this.zone.run(() => begin(next));
    };
    const stop = () => {
      const { begun } = this;
      this.stop();
      if (begun) this.zone.run(end);
    };
    this.zone.runOutsideAngular(() => {
      on('pointermove', (next) => {
        if (this.begun) return this.zone.run(() => move(next));
        const way = direction(next.clientX - clientX, next.clientY - clientY);
        if (way === 'horizontal') mean(next);
        else if (way) this.stop();
      });
      on('pointerup', (next) => {
        if (!this.begun) mean(next);
        stop();
      });
      on('pointercancel', stop);
      if (event.pointerType === 'mouse') onMouseTaken(stop, signal);
      if (!isGrip && event.pointerType !== 'mouse' && canScroll(element))
        this.resting = setTimeout(() => mean(event), REST);
      else mean(event);
    });
    try {
      // So that nothing else lights up under the pointer on its way.
      element.setPointerCapture(pointerId);
    } catch {
      // It has been released already: its end is on the way.
    }
  }

  /** To be asked at each "touchmove": else the browser would scroll after all. */
  hold(event: TouchEvent): void {
    if (this.begun && event.cancelable) event.preventDefault();
  }

  get active(): boolean {
    return this.begun;
  }

  stop(): void {
    clearTimeout(this.resting);
    this.listeners?.abort();
    this.listeners = undefined;
    this.begun = false;
  }
}
