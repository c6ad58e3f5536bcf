import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Floors and rooms. */
@Component({ selector: 'app-zones', template: '' })
export class ZonesComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
