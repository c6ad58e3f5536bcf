import { Component } from '@angular/core';
@Component({ selector: 'app-new-device', template: `` })
export class NewDeviceComponent {}
