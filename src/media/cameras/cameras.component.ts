import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** All cameras at a glance. */
@Component({ selector: 'app-cameras', template: '' })
export class CamerasComponent extends BaseComponent {}
