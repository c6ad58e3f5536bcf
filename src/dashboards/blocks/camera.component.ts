/*
 * Shows one camera of a dashboard item, with an optional title in a corner and a number plate
 * drawn letter by letter. The getters work out from the item, the device and the index what the
 * template binds. Visibility follows selected2, while autoplay compares the index with selected.
 */
import { Component, Input } from '@angular/core';
import { CameraComponent } from '../../media/camera/camera.component';
import { streamAddress } from './device-rules';
import { DashboardWidget } from './widget';

const CORNERS = ['topleft', 'topright', 'bottomleft', 'bottomright'];

/** One camera of an item: the others wait beside or behind it. */
@Component({
  selector: 'app-dashboard-camera',
  imports: [CameraComponent],
  template: `
    <div [class]="ui.getAnimationClasses(item.animation, 'picture')" [class.hidden]="isHidden">
      <app-camera
        [device]="device"
        [streamAddress]="streamAddress"
        [previewInterval]="item.previewInterval || 15000"
        [play]="true"
        [muted]="true"
        [startPlay]="(item.autoplay || item.autoplay2) && item.selected === index"
        [hideControls]="true"
        [hiddenControls]="true"
        [loader]="false"
        [dashboard]="true"
      />
      @if (title && item.titlepos) {
        <span class="title" [class]="corner">{{ title }}</span>
      }
      @if (plate; as letters) {
        <span class="plate" [style.color]="item.licensePlateColor" [attr.aria-label]="item.licensePlate">
          @for (letter of letters; track $index) {
            <span [class.small]="[0, 4, 5].includes($index)">{{ letter }}</span>
          }
        </span>
      }
    </div>
  `,
  styleUrl: './camera.component.css',
})
export class DashboardCameraComponent extends DashboardWidget {
  /** Its position in the item's list. */
  @Input({ required: true }) index!: number;
  @Input() title = '';

  /**
   * Hiding is only a CSS class, so the camera component stays in the page while another one is
   * chosen. With scrollX none is hidden.
   */
  protected get isHidden(): boolean {
    return this.index !== this.item.selected2 && !this.item.scrollX;
  }

  protected get streamAddress(): string {
    return streamAddress(this.item, this.device);
  }

  /**
   * An unknown titlepos gives no corner class, yet the template still shows the title for any
   * truthy one.
   */
  protected get corner(): string {
    return CORNERS.find((corner) => corner === this.item.titlepos) ?? '';
  }

  /**
   * A plate A123BC becomes six letters, of which the template makes 0, 4 and 5 small. An empty
   * plate gives null and draws no span.
   */
  protected get plate(): string[] | null {
    const { licensePlate } = this.item;
    return licensePlate ? [...String(licensePlate)] : null;
  }
}
