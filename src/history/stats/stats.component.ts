import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The statistics. */
@Component({ selector: 'app-stats', template: '' })
export class StatsComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
