import { Directive, inject } from '@angular/core';
import { UiService } from '../core/ui/ui.service';

/** Where tiles and rooms are taken in edit mode. The rooms screen starts a drag only while a handle is held. */
@Directive({
  selector: '[appDragHandle]',
  host: {
    '(mousedown)': 'hold()',
    '(touchstart)': 'hold()',
    '(mouseup)': 'release()',
    '(touchend)': 'release()',
  },
})
export class DragHandleDirective {
  private readonly ui = inject(UiService);

  protected hold(): void {
    this.ui.canEditMode = true;
  }

  /** The screen's own handlers run after this one. */
  protected release(): void {
    setTimeout(() => (this.ui.canEditMode = false));
  }
}
