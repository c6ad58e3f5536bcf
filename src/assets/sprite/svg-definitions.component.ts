import { Component, ElementRef, inject } from '@angular/core';
import { loadFile } from '../load-file';

/**
 * Holds the built-in icons, one symbol each, for every `svg-icon` on the page. They come in a file of their own beside the
 * first screen, so that the home does not wait for its pictures. Place it before everything else: of elements with the same
 * id, references mean the first.
 */
@Component({ selector: 'svg-definitions', template: '', host: { hidden: '' } })
export class SvgDefinitionsComponent {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    void loadFile(() => import('./sprite')).then(({ SPRITE }) => (host.innerHTML = SPRITE));
  }
}
