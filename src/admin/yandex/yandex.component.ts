import { Component, Input } from '@angular/core';
import type { HubSettings } from '../../core/records/hub';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** What Yandex may see. */
@Component({ selector: 'app-yandex', template: '' })
export class YandexComponent extends BaseComponent {
  @Input({ required: true }) settings!: HubSettings;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
