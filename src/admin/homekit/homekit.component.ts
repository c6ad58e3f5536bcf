import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The bridge to Apple Home. */
@Component({ selector: 'app-homekit', template: '' })
export class HomekitComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
