import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** The door rings, wherever one is. */
@Component({ selector: 'app-sip-call', template: '' })
export class SipCallComponent extends BaseComponent {}
