import { Component } from '@angular/core';
import { BaseComponent } from '../ui-kit/base/base.component';

/** The media page: the home's players, one of them open. */
@Component({ selector: 'app-multimedia', template: '' })
export class MultimediaComponent extends BaseComponent {}
