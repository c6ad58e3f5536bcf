import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { DashboardDefinition } from '../../core/records/dashboards';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ScreenPulseDirective } from '../../ui-kit/screen-reveal/screen-pulse.directive';
import { buildDashboardPickerItems, type DashboardPickerTile } from './picker-items';

/** All dashboards of the home to choose from. */
@Component({
  selector: 'app-dashboard-picker',
  imports: [ScreenPulseDirective, SvgIconComponent],
  template: `
    @let list = tiles;
    <p>{{ ui.lcl.dashboardPicker.count }} {{ list.length }}</p>
    <div
      class="tiles"
      appScreenPulse="dashboard-list"
      screenPulseItems=":scope > button"
      screenPulseContent=""
      [class.many]="list.length > 8"
      [screenPulseActive]="frames.subFrameCurrent === 'dashboardList'"
      [screenPulseDisabled]="!storage.settings.animation"
    >
      @for (tile of list; track tile.ident) {
        <button
          type="button"
          [class.selected]="tile.ident === selected"
          [attr.aria-current]="tile.ident === selected || null"
          (click)="choose.emit(tile)"
        >
          <svg-icon [name]="tile.icon" />
          <b [title]="tile.title">{{ tile.title }}</b>
          <i aria-hidden="true">›</i>
          @if (tile.description) {
            <span class="description">{{ tile.description }}</span>
          }
          <span class="composition" [title]="tile.composition">{{ tile.composition }}</span>
        </button>
      }
    </div>
  `,
  styleUrl: './dashboard-picker.component.css',
})
export class DashboardPickerComponent extends BaseControlComponent {
  /**
   * May hold repeated dashboards or ones without an ident; the builder drops these, so the count
   * shown can be lower than the length of this list.
   */
  @Input({ required: true }) dashboards!: DashboardDefinition[];
  /** The ident of the one that is shown. */
  @Input() selected?: string;
  /**
   * Also fires for the tile that is already selected.
   */
  @Output() choose = new EventEmitter<DashboardPickerTile>();

  /**
   * Each read makes new objects; tracking by `ident`, which the builder keeps unique, lets the
   * buttons stay in place.
   */
  protected get tiles(): DashboardPickerTile[] {
    return buildDashboardPickerItems(this.dashboards, this.ui.lcl.dashboardPicker);
  }
}
