import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** What they may do. */
@Component({ selector: 'app-roles', template: '' })
export class RolesComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
