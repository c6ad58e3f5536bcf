import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Where they are signed in. */
@Component({ selector: 'app-sessions', template: '' })
export class SessionsComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
