import { Component, Input } from '@angular/core';
import type { RoomDevice } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** A television or a media station: what plays, and everything that can be done with it. */
@Component({ selector: 'app-apple-tv-player', template: '' })
export class AppleTvPlayerComponent extends BaseControlComponent {
  @Input({ required: true }) device!: RoomDevice;
  @Input() activeHeader?: string | null;
}
