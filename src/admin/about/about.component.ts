import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** What this program is made of. */
@Component({ selector: 'app-about', template: '' })
export class AboutComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
