/*
 * Frames one device of an item and decides which title, connection warning and camera dots go with
 * it. The host classes come from the item's type and flags, so the stylesheet can tell the
 * variants apart. The header flag chooses between a heading and a title over the widget, never
 * both. For cameras several blocks exist at once, which is why some answers depend on index and
 * selected2.
 */
import { Component, inject, Input } from '@angular/core';
import { isRecord, textOf, DashboardValues } from '../values/dashboard-values';
import { DashboardCameraComponent } from './camera.component';
import { DashboardClimateControlComponent } from './climate-control.component';
import { DashboardCurtainsComponent } from './curtains.component';
import { DashboardDimmerComponent } from './dimmer.component';
import { DashboardLockComponent } from './lock.component';
import { DashboardMediaComponent } from './media.component';
import { DashboardModeComponent } from './mode.component';
import { DashboardSwitchComponent } from './switch.component';
import { DashboardWidget } from './widget';

/** These speak for themselves. */
const UNTITLED = new Set(['climate', 'camera', 'border']);

/** One device of an item: its title, the widget of the item's type, and what is wrong with the device. */
@Component({
  selector: 'app-device-block',
  imports: [
    DashboardCameraComponent,
    DashboardClimateControlComponent,
    DashboardCurtainsComponent,
    DashboardDimmerComponent,
    DashboardLockComponent,
    DashboardMediaComponent,
    DashboardModeComponent,
    DashboardSwitchComponent,
  ],
  templateUrl: './device-block.component.html',
  styleUrl: './device-block.component.css',
  host: {
    '[class]': 'item.type',
    '[class.bare]': '!item.header',
    '[class.expandable]': 'item.expandable',
    '[class.titled]': 'hasTitleOver',
    '[class.offline]': 'isOffline',
  },
})
export class DeviceBlockComponent extends DashboardWidget {
  private readonly values = inject(DashboardValues);

  @Input({ required: true }) index!: number;

  protected get title(): string {
    const title = this.item['title'];
    // A record is looked up through the dashboard values, and its text is used even when empty:
    // the device's title steps in only for a plain title.
    if (isRecord(title)) return textOf(this.values.dashboardValue(title, this.item));
    return textOf(title) || this.device.title;
  }

  /**
   * Both this and hasTitleOver are false for the untitled types, whatever header and showtitle
   * say.
   */
  protected get hasHeading(): boolean {
    return !UNTITLED.has(this.item.type) && this.item.header;
  }

  /** Without a heading the title lies over the widget. */
  protected get hasTitleOver(): boolean {
    const { type, header, showtitle } = this.item;
    return !UNTITLED.has(type) && !header && showtitle;
  }

  /** Of several cameras only one is in sight. */
  protected get isLost(): boolean {
    const { type, scrollX, selected2 } = this.item;
    // With selected2 at 1, an offline camera at index 0 stays unreported until it is chosen or
    // scrollX puts all of them in view. Other types report at once.
    return this.isOffline && (type !== 'camera' || scrollX || this.index === selected2);
  }

  /**
   * Unlike title, this does not fall back to the device's name when the item has no title; the
   * camera component draws nothing for an empty one.
   */
  protected get cameraTitle(): string {
    return this.item['title'] ? this.title : '';
  }

  protected get dots(): string[] {
    const { ident, scrollX } = this.item;
    // All camera blocks are drawn together, so only index 0 returns the list; otherwise the dots
    // would repeat in each block. A single ident needs none.
    return this.index === 0 && ident.length > 1 && !scrollX ? ident : [];
  }
}
