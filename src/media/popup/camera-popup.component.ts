import { Component } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** One camera on top of whatever is open. */
@Component({ selector: 'app-camera-popup', template: '' })
export class CameraPopupComponent extends BaseControlComponent {}
