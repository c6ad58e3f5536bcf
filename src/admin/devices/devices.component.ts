import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** All devices of the hub. */
@Component({ selector: 'app-devices', template: '' })
export class DevicesComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
