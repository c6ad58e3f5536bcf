/*
 * Passes reported exceptions into a notice list and renders what the list lets be seen: one
 * banner, or the whole panel while the header flag in the UI service is set. A ticker lets the
 * notices age once a second. Arrivals, closings and changes by the ticker end in updateMark, which
 * copies the waiting state of the list back to the service.
 */
import { Component, inject, NgZone } from '@angular/core';
import { dateText } from '../../core/helpers/dates';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { NewDeviceComponent } from './new-device.component';
import { NoticeList, type Notice } from './notice-list';

/** Shows what went wrong, or what a person should know, and asks for a place for new devices. */
@Component({
  selector: 'app-error-info',
  imports: [LayerDirective, NewDeviceComponent, SvgIconComponent],
  template: `
    @if (open) {
      <ng-container (appLayer)="ui.headerNotificationsVisible = false" />
    }
    <div class="notices" role="status" aria-live="polite">
      @for (notice of notices.visible(open); track notice) {
        <div class="notice">
          <button
            type="button"
            [class]="notice.type"
            [attr.aria-label]="ui.names.close"
            (click)="close(notice)"
          >
            <svg-icon [name]="open ? 'delete' : 'close'" />
          </button>
          <div class="words">
            <time>{{ clock(notice.time) }}</time> <span>{{ notice.text }}</span>
          </div>
        </div>
      } @empty {
        @if (open) {
          <p class="notice">{{ socket.connected ? ui.names.noNotifications : ui.names.notConnected }}</p>
        }
      }
    </div>
    @defer (when newDevices) {
      <app-new-device />
    }
  `,
  styleUrl: './error-info.component.css',
})
export class ErrorInfoComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);
  protected readonly notices = new NoticeList();
  /** The time has come to ask about new devices. */
  protected newDevices = false;
  private ticker?: ReturnType<typeof setInterval>;

  protected get open(): boolean {
    return this.ui.headerNotificationsVisible;
  }

  override onInit(): void {
    this.listen(this.errors.exceptionSub(), (notice) => {
      this.notices.add(notice);
      this.updateMark();
    });
    // Not when they are queued: a page in edit mode is left in peace.
    this.listen(this.socket.deviceUpdateSub(), () => {
      // Once true it stays true, so the prompt is not dropped when the queue empties; from then on
      // it listens for device updates itself.
      this.newDevices ||= this.socket.unassignedDevices.length > 0;
    });
    this.zone.runOutsideAngular(() => {
      // Inside the zone each tick would set off change detection for the whole application. Only a
      // tick that changed a notice goes back in, so that the view and the mark follow.
      this.ticker = setInterval(() => {
        if (this.notices.tick(this.open)) this.zone.run(() => this.updateMark());
      }, 1000);
    });
  }

  override onDestroy(): void {
    clearInterval(this.ticker);
  }

  protected close(notice: Notice): void {
    this.notices.close(notice, this.open);
    // With the panel open a closed notice is deleted, so the rest is counted after closing; the
    // panel shuts together with its last notice.
    if (this.open && this.notices.visible(true).length === 0) this.ui.headerNotificationsVisible = false;
    this.updateMark();
  }

  /**
   * Shows the last change of state: a notice that came at 10:00:58 and was hidden at 10:01:01
   * reads 10:01.
   */
  protected clock(time: number): string {
    return dateText(new Date(time), 'HH:mm');
  }

  private updateMark(): void {
    // Notices hidden by time still count as waiting, so the mark outlasts the banner.
    this.ui.headerNotifications = this.notices.waiting;
  }
}
