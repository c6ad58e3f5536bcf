import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** What Yandex may see. */
@Component({ selector: 'app-yandex', template: '' })
export class YandexComponent extends BaseComponent {
  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
