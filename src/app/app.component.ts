import { Component, inject } from '@angular/core';
import { UiService } from '../core/ui/ui.service';

@Component({ selector: 'app-root', template: '' })
export class AppComponent {
  readonly ui = inject(UiService);
}
