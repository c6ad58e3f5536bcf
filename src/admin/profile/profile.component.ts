import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The user's account. */
@Component({ selector: 'app-profile', template: '' })
export class ProfileComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
