import { Component, ElementRef, inject } from '@angular/core';

/**
 * Holds the built-in icons, one symbol each, for every `svg-icon` on the page. They come in a file of their own beside the
 * first screen, so that the home does not wait for its pictures.
 */
@Component({ selector: 'svg-definitions', template: '', host: { hidden: '' } })
export class SvgDefinitionsComponent {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    void import('./sprite').then(({ SPRITE }) => {
      const svg = new DOMParser().parseFromString(SPRITE, 'image/svg+xml').documentElement;
      host.replaceChildren(document.importNode(svg, true));
    });
  }
}
