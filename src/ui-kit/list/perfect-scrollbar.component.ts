import { Component, Input, ViewEncapsulation } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';

/**
 * Content that may be very long. The page around it is what scrolls, always: one area in another would catch the finger.
 * While this is active, the page shows its scroll bar, which it else hides.
 */
@Component({
  selector: 'app-perfect-scrollbar',
  template: '<ng-content />',
  styles: `
    .hide-scrollbar:has(app-perfect-scrollbar.active),
    app-content > .area:has(app-perfect-scrollbar.active) {
      scrollbar-width: thin;
    }
  `,
  encapsulation: ViewEncapsulation.None,
  host: { '[class.active]': 'active' },
})
export class PerfectScrollbarComponent extends BaseControlComponent {
  @Input() active = false;

  // Accepted from callers; the content has the size that it needs.
  @Input() height = '100%';
  @Input() width = '';
  @Input() position = '';
}
