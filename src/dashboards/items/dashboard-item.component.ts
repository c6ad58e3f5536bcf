/*
 * Takes one item with its dashboard and page readings, and derives from them what the item's view
 * needs. The host element gets the item's type as its class, and an item that scrolls sideways
 * also becomes a focusable, labelled group. Blocks and titles are getters, so they follow changes
 * in the rooms and values at the next check instead of being stored.
 */
import { Component, inject, Input } from '@angular/core';
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';
import type { RoomSensorTile } from '../../core/records/home';
import { ThermostatCardComponent } from '../../device-cards/thermostat-card.component';
import { PluginWebComponent } from '../../plugin-pages/plugin-web.component';
import { RoomIconsComponent } from '../../rooms/room/room-icons.component';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { DeviceBlockComponent } from '../blocks/device-block.component';
import { deviceBlocks, type DeviceBlock } from '../blocks/device-rules';
import { StatusGridComponent } from '../status-grid/status-grid.component';
import { DashboardValues, textOf } from '../values/dashboard-values';
import { BorderItemComponent } from './border-item.component';
import { LogoItemComponent } from './logo-item.component';
import { WeatherItemComponent } from './weather-item.component';

/** What an item shows, by its type. */
@Component({
  selector: 'app-dashboard-item',
  imports: [
    BorderItemComponent,
    DeviceBlockComponent,
    LogoItemComponent,
    PluginWebComponent,
    RoomIconsComponent,
    StatusGridComponent,
    ThermostatCardComponent,
    WeatherItemComponent,
  ],
  templateUrl: './dashboard-item.component.html',
  styleUrl: './dashboard-item.component.css',
  host: {
    '[class]': 'item.type',
    '[class.scroll-x]': 'item.scrollX',
    // The arrow keys pull the row along.
    '[attr.tabindex]': 'item.scrollX ? 0 : null',
    '[attr.role]': "item.scrollX ? 'group' : null",
    '[attr.aria-label]': 'item.scrollX && title ? title : null',
  },
})
export class DashboardItemComponent extends BaseControlComponent {
  private readonly values = inject(DashboardValues);

  @Input({ required: true }) item!: DashboardItem;
  /**
   * Required along with the item; the inputs below have defaults and may be left out.
   */
  @Input({ required: true }) dashboard!: DashboardDefinition;
  /** The page's clock and height, and the readings of its climate room. */
  @Input() now = 0;
  @Input() areaHeight = 0;
  @Input() visibleIcons: RoomSensorTile[] = [];

  /**
   * Computed from the current rooms at each read, so this should stay cheap and free of side
   * effects.
   */
  protected get blocks(): DeviceBlock[] {
    return deviceBlocks(this.item, this.ui.rooms);
  }

  /**
   * The host's label reads this only when scrollX is set; an empty result becomes null there,
   * which removes the attribute rather than leaving an empty label.
   */
  protected get title(): string {
    return textOf(this.values.dashboardValue(this.item['title'], this.item));
  }

  /**
   * Resolved by its own lookup with the item as context, separately from the title.
   */
  protected get roomTitle(): string {
    return this.values.dashboardRoomTitle(this.item['roomTitle'], this.item);
  }
}
