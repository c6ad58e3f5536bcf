import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Who may use the hub. */
@Component({ selector: 'app-users', template: '' })
export class UsersComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
