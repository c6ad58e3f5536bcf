import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The devices in the hub's network. */
@Component({ selector: 'app-network', template: '' })
export class NetworkComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
