import { Directive, ElementRef, inject, Input } from '@angular/core';
import { scrollBehavior } from '../core/helpers/dom';
import { StorageService } from '../core/store/storage.service';

/** A row whose fields unfold below the end of the page: the page moves as far as they need. */
@Directive({ selector: '[appUnfolded]' })
export class UnfoldedDirective {
  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly storage = inject(StorageService);
  private open?: boolean;

  /** One that is open from the start stays where it is: its page still moves in. */
  @Input({ required: true }) set appUnfolded(open: boolean) {
    const unfolds = open && this.open === false;
    this.open = open;
    if (!unfolds) return;
    const behavior = scrollBehavior(this.storage.settings.animation);
    setTimeout(() => this.row.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior }));
  }
}
