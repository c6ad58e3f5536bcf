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
      width: 100%;
      max-width: 600px;
      margin: 0 var(--card-margin, auto);
    }
  `,
})
export class YandexComponent {
  /** As every page of the hub's settings gets them. */
  @Input({ required: true }) settings!: HubSettings;
}
