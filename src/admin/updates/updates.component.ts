import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Updates and plugins. */
@Component({ selector: 'app-updates', template: '' })
export class UpdatesComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
