import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** Connects the voice assistant while it is wanted. Draws nothing. */
@Component({ selector: 'app-assistant', template: '' })
export class AssistantComponent extends BaseComponent {}
