import { Directive, ElementRef, inject, Input } from '@angular/core';
import { scrollBehavior } from '../core/helpers/dom';
import { StorageService } from '../core/store/storage.service';

/** By then a page has moved in. */
const AT_REST = 600;

/** A row whose fields unfold below the end of the page: the page moves as far as they need. */
@Directive({ selector: '[appUnfolded]' })
export class UnfoldedDirective {
  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly storage = inject(StorageService);
  private open?: boolean;

  /** The page of one that is open from the start still moves in. */
  @Input({ required: true }) set appUnfolded(open: boolean) {
    const wait = this.open === undefined ? AT_REST : 0;
    const unfolds = open && !this.open;
    this.open = open;
    if (!unfolds) return;
    const behavior = scrollBehavior(this.storage.settings.animation);
    setTimeout(() => this.row.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior }), wait);
  }
}
