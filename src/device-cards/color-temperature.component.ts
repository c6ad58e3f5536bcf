import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** The scale of white light, from warm to cool. Its form value is in Kelvin. */
@Component({ selector: 'app-color-temperature', template: '' })
export class ColorTemperatureComponent extends BaseControlComponent {
  @Input() min?: number;
  @Input() max?: number;
}
