import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { HubData } from '../hub-data';

/** The settings of this client, and those of the hub. */
@Component({ selector: 'app-common', template: '' })
export class CommonComponent extends BaseComponent {
  @Input({ required: true }) data!: HubData;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
