import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The scenes. */
@Component({ selector: 'app-scripts', template: '' })
export class ScriptsComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
