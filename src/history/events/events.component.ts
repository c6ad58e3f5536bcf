import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The event journal. */
@Component({ selector: 'app-events', template: '' })
export class EventsComponent extends BaseComponent {}
