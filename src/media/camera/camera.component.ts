import { Component, Input } from '@angular/core';
import type { RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** The one camera player. */
@Component({ selector: 'app-camera', template: '' })
export class CameraComponent extends BaseControlComponent {
  @Input({ required: true }) device!: RoomDevice;
  @Input() play?: boolean;
  @Input() config?: boolean;
  @Input() startPlay?: boolean;
  @Input() muted?: boolean;
  @Input() hideControls?: boolean;
  @Input() hiddenControls?: boolean;
  @Input() dashboard?: boolean;
  @Input() editMode = false;
  @Input() loader = true;
  @Input() previewInterval = 15_000;
  @Input() streamAddress = '';
  @Input() disableCache?: boolean;
  @Input() initialFormat?: string;
  @Input() lightLoading?: boolean;
}
