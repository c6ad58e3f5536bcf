/*
 * Draws one row per entry of a chart's legend, in one of two shapes. A series row is a single
 * toggle button; an amount row has a title that may open its parts, a value and a share line. Rows
 * come from the parent and are not changed here: clicks and hovers leave as events, and the result
 * shows once the parent has updated the rows or the mode.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { share } from './stats-figures';
import type { LegendRow, StatsMode } from './stats-records';

/** What the colours of a chart stand for, with their values; and where series are switched off and on. */
@Component({
  selector: 'app-stats-legend',
  imports: [SvgIconComponent],
  template: `
    @if (typeTitle) {
      <div class="head">
        <span>{{ typeTitle }}</span>
        @if (modeTitle) {
          <button type="button" (click)="onMode.emit()">{{ modeTitle }}</button>
        }
      </div>
    }
    @for (row of rows; track $index) {
      <div
        class="row"
        [class]="ui.getAnimationClasses('fadeInRight')"
        [class.off]="row.disabled"
        [style.animation-delay.s]="$index / 20"
        [style.--color]="row.color"
        (mouseenter)="onHover.emit(row)"
        (mouseleave)="onHover.emit(null)"
      >
        @if (isSeries) {
          <button
            type="button"
            class="title"
            [attr.aria-pressed]="!row.disabled"
            (click)="onToggle.emit(row)"
          >
            <i></i><span>{{ row.title }}</span>
          </button>
        } @else {
          <button
            type="button"
            class="title"
            [disabled]="!canOpen(row)"
            (click)="onSelect.emit(row)"
            (focus)="onHover.emit(row)"
            (blur)="onHover.emit(null)"
          >
            @if (row.icon) {
              <svg-icon [name]="row.icon" />
            } @else {
              <i></i>
            }
            <span>{{ row.title }}</span>
          </button>
          @if (row.current_value !== undefined) {
            <button type="button" class="value" (click)="onMode.emit()">
              {{ row.current_value }}
              @if (mode === 2 && row.percent1) {
                <svg-icon
                  [name]="row.percent1 > 0 ? 'diff-up' : 'diff-down'"
                  [class]="row.percent1 > 0 ? 'more' : 'less'"
                />
              }
            </button>
          }
          @if (share(row.percent); as line) {
            <i class="share" [class.over]="line.over" [style.width.%]="line.width"></i>
          }
        }
      </div>
    }
  `,
  styleUrl: './legend.component.css',
})
export class StatsLegendComponent extends BaseControlComponent {
  @Input() rows: LegendRow[] = [];
  /** Lines, which can be switched off; else amounts, which may have parts. */
  @Input() isSeries = false;
  /**
   * Refuses by default, which disables the title button of amounts. The template calls it while
   * rendering a row, so it must be cheap and change nothing.
   */
  @Input() canOpen: (row: LegendRow) => boolean = () => false;
  /**
   * Only decides about the arrow: in mode 2 a percent1 of 12 gives diff-up, -12 gives diff-down, 0
   * or undefined gives none.
   */
  @Input() mode: StatsMode = 0;
  /** Above the rows, where the bar under the header has no room for them. */
  @Input() typeTitle = '';
  @Input() modeTitle = '';

  @Output() onSelect = new EventEmitter<LegendRow>();
  @Output() onToggle = new EventEmitter<LegendRow>();
  @Output() onMode = new EventEmitter<void>();
  /**
   * Null means that the pointer or the focus has left a row.
   */
  @Output() onHover = new EventEmitter<LegendRow | null>();

  /**
   * A template reaches only members of its class. For 130 percent the function gives a width of 30
   * with over set; for 0 or undefined it gives null and no line is drawn.
   */
  protected readonly share = share;
}
