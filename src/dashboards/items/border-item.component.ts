/*
 * Draws a heading from a dashboard item, with its icon in front and, when the item names a zone, a
 * status icon for that zone behind. Both texts and icons are getters read by the template, so they
 * are worked out anew at each check of the view and nothing is kept here that could go stale.
 */
import { Component, inject, Input } from '@angular/core';
import type { DashboardItem } from '../../core/records/dashboards';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { DashboardValues } from '../values/dashboard-values';

/** A frame with a title, under the items that it holds together. */
@Component({
  selector: 'app-border-item',
  imports: [SvgIconComponent],
  template: `
    <h2 [class.right]="item.align === 'right'">
      @if (item.leftIcon) {
        <svg-icon [name]="item.leftIcon" />
      }
      <span>{{ title }}</span>
      @if (roomIcon; as alarm) {
        <svg-icon class="alarm" [name]="alarm" />
      }
    </h2>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }

    h2 {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      min-height: 38px;
      padding: 0 var(--space-3);
      font: var(--font-card);
      --icon-width: 24px;
    }

    .right {
      justify-content: flex-end;
    }

    span {
      min-width: 0;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .alarm {
      color: var(--error-color);
    }
  `,
})
export class BorderItemComponent extends BaseControlComponent {
  private readonly values = inject(DashboardValues);

  /**
   * Set by the parent before the first check of the view, but not yet there in a constructor.
   */
  @Input({ required: true }) item!: DashboardItem;

  protected get title(): string {
    return this.values.getTitle(this.item);
  }

  protected get roomIcon(): string | null {
    return this.item.zone ? this.ui.getActiveStatus(this.item.zone) : null;
  }
}
