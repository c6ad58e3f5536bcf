import { Component, CUSTOM_ELEMENTS_SCHEMA, inject, Input } from '@angular/core';
import { hubNow } from '../../core/link/hub-clock';
import type { DashboardItem } from '../../core/records/dashboards';
import type { SummaryEventDetail, SummaryModel } from '../../plugin-elements/summary/summary-model';
import { installSummaryRuntime } from '../../plugin-elements/summary/summary-runtime';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { DashboardValues } from '../values/dashboard-values';
import {
  dashboardCellClickable,
  dashboardStateClass,
  StatusCells,
  type StatusGridCell,
  type StatusGridItem,
} from './status-cells';

/** Readings that the hub describes: a strip of cells, a table, or both; or the cells as one summary card. */
@Component({
  selector: 'app-status-grid',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './status-grid.component.html',
  styleUrl: './status-grid.component.css',
})
export class StatusGridComponent extends BaseControlComponent {
  private readonly values = inject(DashboardValues);

  @Input({ required: true }) set item(item: DashboardItem) {
    this.grid = item as StatusGridItem;
  }
  /** The page's clock and height. */
  @Input() now = 0;
  @Input() areaHeight = 0;

  protected grid!: StatusGridItem;
  protected readonly stateClass = dashboardStateClass;
  protected readonly isClickable = dashboardCellClickable;

  private shown: { key: string; model: SummaryModel } | null = null;

  override onCreate(): void {
    installSummaryRuntime();
  }

  protected get cells(): StatusCells {
    return new StatusCells(this.values, this.grid, hubNow(this.socket.data, this.now));
  }

  protected get title(): string {
    return this.grid['title'] ? this.values.getTitle(this.grid) : '';
  }

  protected get isCompact(): boolean {
    return this.areaHeight < (this.grid.compactBelowHeight ?? 0);
  }

  /** The same object until something in it changes: the element draws itself anew for each. */
  protected get dashboardSummaryModel(): SummaryModel {
    const model = this.cells.dashboardSummaryModel();
    const key = JSON.stringify(model);
    if (this.shown?.key !== key) this.shown = { key, model };
    return this.shown.model;
  }

  protected onDashboardSummaryEvent(event: Event): void {
    const { name, payload } = (event as CustomEvent<SummaryEventDetail>).detail;
    const cell = name === 'dashboard-cell' ? this.grid.cells?.[(payload as { index: number }).index] : null;
    if (cell) this.clickDashboardCell(cell);
  }

  protected clickDashboardCell(cell: StatusGridCell, event?: Event): void {
    event?.stopPropagation();
    const command = this.cells.command(cell);
    // The link itself tells of a failure, and the live value of success.
    if (command) this.ui.deviceCommand(command).catch(() => undefined);
  }
}
