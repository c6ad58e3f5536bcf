import { Component, Input } from '@angular/core';
import type { CustomSetting } from '../core/records/hub';
import { BaseComponent } from '../ui-kit/base/base.component';

/** The lists that the hub's owner has defined. */
@Component({ selector: 'app-custom', template: '' })
export class CustomComponent extends BaseComponent {
  @Input() settings?: CustomSetting | null;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
