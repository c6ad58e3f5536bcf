import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** What the client and the hub have written. */
@Component({ selector: 'app-logs', template: '' })
export class LogsComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
