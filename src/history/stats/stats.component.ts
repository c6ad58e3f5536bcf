import { Component, ViewChild } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { FilterComponent } from '../../ui-kit/filter-panel/filter.component';
import { FrameComponent } from '../../ui-kit/frame/frame.component';
import { StatsChartComponent } from './stats-chart.component';
import { daysOf } from './stats-figures';
import { followView, readFilter, statsInputs, storeFilter } from './stats-filter';
import { StatsHeader } from './stats-header';
import { StatsHelper } from './stats-helper';
import { viewRules, type StatsFilter } from './stats-records';
import type { VoltageQuery } from './voltage/voltage';
import { VoltageStatsComponent } from './voltage/voltage-stats.component';

/** The statistics: either the filter, or what it asks for. Opening the filter ends the chart, and leaving it begins a new one. */
@Component({
  selector: 'app-stats',
  imports: [FilterComponent, FrameComponent, StatsChartComponent, VoltageStatsComponent],
  templateUrl: './stats.component.html',
  styleUrl: './stats.component.css',
})
export class StatsComponent extends BaseComponent {
  @ViewChild(StatsChartComponent) private chart?: StatsChartComponent;

  filterMode = false;
  inputs: InputDescriptor[] = [];
  form!: FormGroup;
  voltageQuery: VoltageQuery | null = null;
  readonly helper = new StatsHelper();

  /** What the charts are of; the form may hold something else while the panel is open. */
  protected filter: StatsFilter | null = null;

  private closed = false;
  private readonly header = new StatsHeader(this.ui);

  override onInit(): void {
    this.inputs = statsInputs(this.ui.lcl);
    this.form = this.createForm(this.inputs);
    this.listen(this.form.valueChanges, () => followView(this.form, this.inputs, this.ui));
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'filter') this.openFilter();
    });
    this.after(0, () => {
      this.header.setButtons({ back: false, filter: true });
      this.ui.scroll();
    });
    void this.start();
  }

  override onDestroy(): void {
    this.closed = true;
    this.header.end();
  }

  /** Every request is taken: at the top of the page, the menus lead on. */
  goBack(): boolean {
    if (this.filterMode) this.leaveFilter();
    else if (this.helper.selected) this.chart?.expand(null);
    return true;
  }

  private async start(): Promise<void> {
    this.form.patchValue(await readFilter(this.storage));
    // The title is another page's by now.
    if (this.closed) return;
    this.ui.loading = 0;
    this.show();
  }

  /** Devices that are no more have left the form: nobody could see why a chart is empty. */
  private show(): void {
    const filter: StatsFilter = { ...this.form.value };
    const { view, date, device: devices, group } = filter;
    const { start: startDate, end: endDate } = daysOf(date);
    const isVoltage = viewRules(view).chart === 'voltage';
    this.filter = filter;
    this.voltageQuery = isVoltage
      ? { live: view === 'voltage_live', startDate, endDate, devices, group }
      : null;
    this.header.setTitle(filter);
  }

  private openFilter(): void {
    this.filterMode = true;
    this.header.setValues(null);
    this.header.setButtons({ back: true, filter: true });
  }

  protected applyFilter(): void {
    this.show();
    void storeFilter(this.storage, this.filter!);
    this.closeFilter();
  }

  private leaveFilter(): void {
    this.form.patchValue(this.filter!);
    this.closeFilter();
  }

  private closeFilter(): void {
    this.filterMode = false;
    this.header.setButtons({ back: false, filter: true });
  }
}
