import { inject, NgZone, Pipe, type OnDestroy, type PipeTransform } from '@angular/core';

/**
 * A long list for `@for`, some items more with every frame: a page with hundreds of devices comes into view without
 * holding up the finger that pulls it.
 */
@Pipe({ name: 'inPieces', pure: false })
export class InPiecesPipe implements PipeTransform, OnDestroy {
  private readonly zone = inject(NgZone);
  private shown = 0;
  private step = 0;
  private frame = 0;

  /** `step` counts as it was when the list was first drawn. */
  transform<T extends readonly unknown[]>(items: T, step: number): T {
    this.step ||= step;
    this.shown ||= step;
    if (this.shown >= items.length) return items;
    // Back in the zone, so that the page is drawn again.
    this.frame ||= requestAnimationFrame(() =>
      this.zone.run(() => {
        this.frame = 0;
        this.shown += this.step;
      }),
    );
    return items.slice(0, this.shown) as readonly unknown[] as T;
  }

  ngOnDestroy(): void {
    cancelAnimationFrame(this.frame);
  }
}
