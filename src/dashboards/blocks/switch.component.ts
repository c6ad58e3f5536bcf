/*
 * Draws a plate for each switcher that the item wants to show, and leaves the toggling to the base
 * widget. The lock extends this class and uses its alarm icon and corner in a template of its own.
 */
import { Component } from '@angular/core';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { buttonStatusIcon, buttonStatusIconPosition } from './device-rules';
import { DashboardWidget } from './widget';

/** One plate for each switch of a device; bright while it is on. */
@Component({
  selector: 'app-dashboard-switch',
  imports: [SvgIconComponent],
  template: `
    @for (func of chosen('switcher'); track func) {
      <button
        type="button"
        class="plate"
        [class]="item.background"
        [class.active]="func.value"
        [class.offline]="isOffline"
        [attr.aria-pressed]="!!func.value"
        [attr.aria-disabled]="func.readOnly || null"
        [attr.aria-label]="nameOf(func)"
        (click)="toggle(func, $event)"
      >
        <svg-icon [name]="deviceIcon" />
        @if (alarm; as name) {
          <svg-icon class="alarm" [class]="corner" [name]="name" />
        }
      </button>
    }
  `,
  styleUrls: ['./plates.css', './switch.component.css'],
})
export class DashboardSwitchComponent extends DashboardWidget {
  protected get deviceIcon(): string | undefined {
    // Being offline wins over both icons; otherwise the item's icon goes before the device's.
    return this.isOffline ? 'device-not-connected' : this.item.icon || this.device.icon;
  }

  protected get alarm(): string | null {
    // The room's status is asked for only when the item has statusIcons; otherwise null is passed
    // on.
    return buttonStatusIcon(this.item, this.item.statusIcons ? this.ui.getActiveStatus(this.room) : null);
  }

  protected get corner(): string {
    return buttonStatusIconPosition(this.item);
  }
}
