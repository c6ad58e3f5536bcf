import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** A thermostat with up to seven channels. */
@Component({ selector: 'app-thermostat-card', template: '' })
export class ThermostatCardComponent extends BaseControlComponent {
  @Input() ident = '';
  @Input() title = '';
  @Input() roomTitle = '';
  @Input() presentation: 'card' | 'device' = 'card';
  @Input() hiddenChannels?: unknown;
  @Output() backRequested = new EventEmitter<MouseEvent>();
}
