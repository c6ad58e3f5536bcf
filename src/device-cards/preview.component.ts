import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** A picture that can be enlarged. */
@Component({ selector: 'app-preview', template: '' })
export class PreviewComponent extends BaseControlComponent {
  @Input() src?: string | null;
  @Input() svg?: string | null;
  @Input() fixed = false;
  @Input() disableZoom = false;
  @Input() disableFullScreen = false;
  @Input() showNextPrev = false;
  @Output() onPrev = new EventEmitter<void>();
  @Output() onNext = new EventEmitter<void>();
}
