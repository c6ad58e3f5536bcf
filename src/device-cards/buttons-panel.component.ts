import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** Groups of buttons that the hub describes. */
@Component({ selector: 'app-buttons-panel', template: '' })
export class ButtonsPanelComponent extends BaseControlComponent {
  @Input() ident = '';
}
