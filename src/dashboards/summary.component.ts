import { Component } from '@angular/core';
import { BaseComponent } from '../ui-kit/base/base.component';

/** The weather and the house at a glance. */
@Component({ selector: 'app-summary', template: '' })
export class SummaryComponent extends BaseComponent {}
