/*
 * Shows up to two lines above a device's controls: the status it raises and the word that it is
 * offline. Both are worked out from the socket's live device list whenever the template is
 * checked, so nothing is stored here that could grow stale. They don't exclude each other, and
 * with neither the element stays empty.
 */
import { Component, inject, Input } from '@angular/core';
import { deviceStatus, isAlarm, type RoomStatus } from '../../core/home/room-views';
import { SocketService } from '../../core/link/socket.service';
import type { RoomDevice } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { isConnected } from '../device/tile-state';

/** What must be known before anything else on a device's screen: it raises an alarm, or it is not there. */
@Component({
  selector: 'app-device-notice',
  imports: [SvgIconComponent],
  template: `
    @if (raised; as status) {
      <p [class.alarm]="isAlarm(status)" [class.warning]="status === 'door_sensor'">
        <svg-icon [name]="status" />{{ ui.names.raised[status] }}
      </p>
    }
    @if (away) {
      <p class="away"><svg-icon name="exclamation" />{{ ui.names.offline }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      max-width: 600px;
      margin: 0 auto;
    }

    p {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 48px;
      margin-bottom: 12px;
      padding: 8px 16px;
      border: 1.5px solid transparent;
      border-radius: var(--radius-control);
      background: var(--secondary-background);
      font: var(--font-tile);
      --icon-width: 24px;
    }

    .warning {
      color: var(--status-grid-warn);
    }

    .alarm {
      color: var(--button-active-color);
      background: var(--error-color);
    }

    .away {
      border: 1.5px dashed var(--control-border-color);
      background: none;
    }

    .away svg-icon {
      color: var(--error-color);
    }
  `,
  host: { role: 'status' },
})
export class DeviceNoticeComponent {
  protected readonly ui = inject(UiService);
  private readonly socket = inject(SocketService);
  /**
   * A template reaches only members of its class, so the imported function needs a place here.
   */
  protected readonly isAlarm = isAlarm;

  @Input({ required: true }) device!: RoomDevice;

  /**
   * Null draws no line. Otherwise the status serves as the icon's name and as the key of its text,
   * so a new status needs both.
   */
  protected get raised(): RoomStatus | null {
    return deviceStatus(this.device.ident, this.socket.data.device);
  }

  /** Before the home has said a word nothing is missing. */
  protected get away(): boolean {
    // An empty list means that no devices are known yet; without the length check every device
    // could be shown as offline at the start.
    const { device: live } = this.socket.data;
    return live.length > 0 && !isConnected(this.device, live);
  }
}
