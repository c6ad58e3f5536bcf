import { Component, Input } from '@angular/core';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** The chart of one function of a device. */
@Component({ selector: 'app-device-stat', template: '' })
export class DeviceStatComponent extends BaseControlComponent {
  @Input({ required: true }) device!: RoomDevice;
  @Input({ required: true }) func!: DeviceFunction;
  @Input() data?: unknown;
  @Input() title = '';
}
