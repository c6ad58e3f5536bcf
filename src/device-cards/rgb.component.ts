import { Component, Input } from '@angular/core';
import type { RgbValue } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** Picks the colour of a lamp. */
@Component({ selector: 'app-rgb', template: '' })
export class RgbComponent extends BaseControlComponent {
  @Input() color?: RgbValue;
  @Input() readOnly = false;
}
