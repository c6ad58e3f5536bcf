import { Component } from '@angular/core';
import { BaseComponent } from '../ui-kit/base/base.component';

/** The pages that the hub describes. */
@Component({ selector: 'app-dashboard', template: '' })
export class DashboardComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
