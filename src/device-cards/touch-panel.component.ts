import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** The pad of a remote control. */
@Component({ selector: 'app-touch-panel', template: '' })
export class TouchPanelComponent extends BaseControlComponent {
  @Input() presentation?: string;
  @Output() onUp = new EventEmitter<void>();
  @Output() onRight = new EventEmitter<void>();
  @Output() onDown = new EventEmitter<void>();
  @Output() onLeft = new EventEmitter<void>();
  @Output() onTimeoutClick = new EventEmitter<void>();
}
