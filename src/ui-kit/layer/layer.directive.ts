import { Directive, EventEmitter, inject, type OnDestroy, Output } from '@angular/core';
import { Layers } from '../../core/ui/layers';

/**
 * Stands at an element that lies over the page for as long as it exists: `(appLayer)="close()"`. Back and Escape ask the
 * newest one to close, wherever the focus is.
 */
@Directive({ selector: '[appLayer]', host: { '(document:keydown.escape)': 'escape($event)' } })
export class LayerDirective implements OnDestroy {
  @Output() readonly appLayer = new EventEmitter<void>();

  private readonly layers = inject(Layers);
  private readonly remove = this.layers.add(() => this.appLayer.emit());

  ngOnDestroy(): void {
    this.remove();
  }

  /** Every layer hears the key: the first one answers for all. */
  protected escape(event: Event): void {
    if (event.defaultPrevented) return;
    event.preventDefault();
    this.layers.closeTop();
  }
}
