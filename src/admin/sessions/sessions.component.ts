import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Where they are signed in. */
@Component({ selector: 'app-sessions', template: '' })
export class SessionsComponent extends BaseComponent {
  /** Whose sessions; -1 for those of all users. */
  @Input() user_id = -1;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
