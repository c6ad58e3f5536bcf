import type { NgZone } from '@angular/core';

interface DragHandlers {
  move(event: PointerEvent): void;
  /** Released anywhere, or taken away by the system. */
  end(event: PointerEvent): void;
}

/** Follows one pointer from its press to its release, wherever it goes. */
export class PointerDrag {
  private listeners?: AbortController;

  constructor(private readonly zone: NgZone) {}

  get active(): boolean {
    return Boolean(this.listeners);
  }

  /** False for a press that drags nothing: a second finger, or another button of the mouse. */
  start(event: PointerEvent, { move, end }: DragHandlers): boolean {
    if (this.active || !event.isPrimary || event.button !== 0) return false;
    const element = event.currentTarget as HTMLElement;
    const { pointerId } = event;
    this.listeners = new AbortController();
    const { signal } = this.listeners;
    const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', work: (event: PointerEvent) => void) =>
      document.addEventListener(type, (next) => next.pointerId === pointerId && work(next), { signal });
    const stop = (next: PointerEvent) => {
      this.stop();
      this.zone.run(() => end(next));
    };
    this.zone.runOutsideAngular(() => {
      on('pointermove', (next) => this.zone.run(() => move(next)));
      on('pointerup', stop);
      on('pointercancel', stop);
    });
    try {
      // So that nothing else lights up under the pointer on its way.
      element.setPointerCapture(pointerId);
    } catch {
      // It has been released already: its end is on the way.
    }
    return true;
  }

  stop(): void {
    this.listeners?.abort();
    this.listeners = undefined;
  }
}
