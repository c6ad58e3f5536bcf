import { Component, DestroyRef, ElementRef, inject } from '@angular/core';

/** After a failure the file is asked for again, less and less often (ms). */
const [FIRST_PAUSE, LONGEST_PAUSE] = [1000, 30_000];

/**
 * Holds the built-in icons, one symbol each, for every `svg-icon` on the page. They come in a file of their own beside the
 * first screen, so that the home does not wait for its pictures. Place it before everything else: of elements with the same
 * id, references mean the first.
 */
@Component({ selector: 'svg-definitions', template: '', host: { hidden: '' } })
export class SvgDefinitionsComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private retry?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.retry));
    this.load(FIRST_PAUSE);
  }

  private load(pause: number): void {
    import('./sprite').then(
      ({ SPRITE }) => {
        this.host.innerHTML = SPRITE;
      },
      () => {
        this.retry = setTimeout(() => this.load(Math.min(2 * pause, LONGEST_PAUSE)), pause);
      },
    );
  }
}
