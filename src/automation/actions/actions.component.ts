import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The rules. */
@Component({ selector: 'app-actions', template: '' })
export class ActionsComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
