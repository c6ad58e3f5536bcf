import { Component, Input } from '@angular/core';
import type { HubSettings } from '../../core/records/hub';
import { ExposureComponent } from '../exposure/exposure.component';

/** What Yandex may see. */
@Component({
  selector: 'app-yandex',
  imports: [ExposureComponent],
  template: `<app-exposure assistant="yandex" />`,
  styles: `
    app-exposure {
      max-width: 600px;
    }
  `,
})
export class YandexComponent {
  /** As every page of the hub's settings gets them. */
  @Input({ required: true }) settings!: HubSettings;
}
