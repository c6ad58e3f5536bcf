/*
 * Draws the heading of one device, with a coloured dot whose tooltip and spoken label share one
 * text. Nothing is stored here: the template reads the getters again at each check, so the dot
 * follows the live device records without a subscription. Two facts steer it, whether the socket
 * is away and whether the device counts as connected, and the first outranks the second in both
 * text and colour.
 */
import { Component, inject, Input } from '@angular/core';
import type { Room, RoomDevice } from '../../core/records/home';
import { SocketService } from '../../core/link/socket.service';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { isConnected } from './tile-state';

/** An open device in the header: its icon, its room, its name, and whether it is there. */
@Component({
  selector: 'app-device-heading',
  imports: [SvgIconComponent],
  template: `
    <svg-icon [name]="device.icon" />
    <span class="names">
      @if (room ?? ui.activeRoom; as place) {
        <small>{{ ui.getRoomTitle(place) }}</small>
      }
      <span class="title">
        <span>{{ device.title }}</span>
        <i
          role="img"
          [class.offline]="!connected"
          [class.old]="socket.away"
          [title]="label"
          [attr.aria-label]="label"
        ></i>
      </span>
    </span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 0 4px;
      --icon-width: 24px;
    }

    .names {
      display: flex;
      flex-direction: column;
      min-width: 0;
      font: 600 1.0625rem/1.375rem var(--font-family);
      /* Both lines stay within the header, however large the text is. */
      line-height: min(1.375rem, 30px);
    }

    .title {
      display: flex;
      align-items: center;
      gap: 8px;
    }

    small,
    .title > span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    small {
      font: var(--font-caption);
      line-height: min(1rem, 20px);
      color: var(--primary-shaded-color);
    }

    i {
      flex: none;
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: var(--primary-success-color);
    }

    .offline {
      background: var(--error-color);
    }

    .old {
      background: var(--control-border-color);
    }
  `,
})
export class DeviceHeadingComponent {
  protected readonly ui = inject(UiService);
  protected readonly socket = inject(SocketService);

  @Input({ required: true }) device!: RoomDevice;
  /**
   * When this is null or undefined the template takes ui.activeRoom instead; with neither, the
   * small line above the name is left out.
   */
  @Input() room?: Room | null;

  protected get connected(): boolean {
    return isConnected(this.device, this.socket.data.device);
  }

  /**
   * Away is tested first, so a device that still counts as connected in the last known records
   * reads as notConnected. The styles keep the same order: .old stands after .offline with equal
   * weight, so its colour wins when both classes are set.
   */
  protected get label(): string {
    if (this.socket.away) return this.ui.names.notConnected;
    return this.connected ? this.ui.lcl.deviceTile.connected : this.ui.lcl.main.connection_error;
  }
}
