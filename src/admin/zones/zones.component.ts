import { Component, Input } from '@angular/core';
import type { CatalogueDevice } from '../../core/records/catalogue';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { ZonesModel } from './zones-model';

/** Floors and rooms. */
@Component({ selector: 'app-zones', template: '' })
export class ZonesComponent extends BaseComponent {
  @Input({ required: true }) zones!: ZonesModel;
  @Input() devices: CatalogueDevice[] = [];

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
