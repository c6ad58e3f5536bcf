import { Component, ElementRef, inject, ViewChild } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { ChartOptions } from 'chart.js';
import { fromEvent } from 'rxjs';
import { textOf } from '../../assets/texts/look-up';
import { cssVar } from '../../core/helpers/css-vars';
import { periodRange } from '../../core/helpers/period';
import { soundFigures } from '../../core/records/intake';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { FilterComponent } from '../../ui-kit/filter-panel/filter.component';
import { FrameComponent } from '../../ui-kit/frame/frame.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { ChartComponent } from '../chart/chart.component';
import { ThemeWatch } from '../chart/theme-watch';
import { Latest } from '../../core/helpers/latest';
import { axisOptions, barData, ChartTooltip, isLong, lineData } from './axis-charts';
import { StatsDoughnut, type DoughnutPage } from './doughnut';
import { holeText, type Focus, type HoleText } from './doughnut-figures';
import { StatsLegendComponent } from './legend.component';
import {
  compare,
  daysBefore,
  daysOf,
  modeText,
  nextMode,
  valueText,
  type Days,
  type Units,
} from './stats-figures';
import { followView, readFilter, statsInputs, storeFilter } from './stats-filter';
import { StatsHeader } from './stats-header';
import { StatsHelper } from './stats-helper';
import {
  hasSlice,
  viewRules,
  type LegendRow,
  type StatsFilter,
  type StatsMode,
  type StatsPoint,
  type StatsSeries,
  type StatsView,
} from './stats-records';
import { seriesSummary } from './summary';
import type { VoltageQuery } from './voltage/voltage';
import { VoltageStatsComponent } from './voltage/voltage-stats.component';

/** How often the power that the house takes now is asked for. */
const LIVE_PACE = 5000;

/** The statistics: what the house used, how warm it was, and what the sensors said. */
@Component({
  selector: 'app-stats',
  imports: [
    ChartComponent,
    FilterComponent,
    FrameComponent,
    LoaderComponent,
    StatsLegendComponent,
    VoltageStatsComponent,
  ],
  templateUrl: './stats.component.html',
  styleUrl: './stats.component.css',
})
export class StatsComponent extends BaseComponent implements DoughnutPage {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  @ViewChild(ChartComponent) private chartArea?: ChartComponent;

  filterMode = false;
  inputs: InputDescriptor[] = [];
  form!: FormGroup;
  voltageQuery: VoltageQuery | null = null;

  cost: StatsMode = 0;
  currentPoints: LegendRow[] = [];
  readonly helper = new StatsHelper();

  protected legendAnimated = true;
  protected outcome: 'waiting' | 'loaded' | 'failed' = 'waiting';
  protected summary = '';
  protected readonly doughnut = new StatsDoughnut(this);
  protected readonly plugins = [this.doughnut.plugin];

  /** What the charts are of; the form may hold something else while the panel is open. */
  private filter: StatsFilter = {
    view: 'electricity',
    date: periodRange(2, new Date()),
    type: 'types',
    group: 'days',
    device: null,
  };
  /** The last answer, and what its period is compared with. */
  private entries: StatsPoint[] = [];
  private series: (StatsSeries & { disabled?: boolean })[] = [];
  private before: StatsPoint[] = [];

  private initDone = false;
  private closed = false;
  private readonly header = new StatsHeader(this.ui);
  private readonly loads = new Latest();
  private cancelLive = () => {};
  private themes?: ThemeWatch<string[]>;
  private readonly tooltip = new ChartTooltip((label) => this.tooltipLine(label));

  override onInit(): void {
    this.inputs = statsInputs(this.ui.lcl);
    this.form = this.createForm(this.inputs);
    this.listen(this.form.valueChanges, () => followView(this.form, this.inputs, this.ui));
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'filter') this.openFilter();
    });
    this.listen(this.frames.toolbarExSub(), ({ value }) => {
      if ((value as { id?: number } | null)?.id === 1) this.showCost();
    });
    this.listen(this.ui.visibilityChangeSub(), () => {
      // Nobody looks: nothing is asked for.
      if (document.hidden) this.cancelLive();
      else if (this.isLive && !this.filterMode && !this.drilled) void this.load(false);
    });
    this.listen(fromEvent(window, 'resize'), () => {
      if (this.kind === 'doughnut') this.doughnut.resizeDoughnutPreview();
    });
    this.themes = new ThemeWatch(this.element.nativeElement, readPalette, () => this.followTheme());
    this.after(0, () => {
      this.header.setButtons(this.drilled, this.filterMode);
      this.ui.scroll();
    });
    void this.start();
  }

  override onDestroy(): void {
    this.closed = true;
    this.loads.drop();
    this.themes?.end();
    this.header.end();
  }

  /** Every request is taken: at the top of the page, the menus lead on. */
  goBack(): boolean {
    if (this.filterMode) this.leaveFilter();
    else if (this.drilled) this.expand(null);
    return true;
  }

  // ——— what is shown

  /** Of a period, its categories are shown as those of a month are. */
  get view(): StatsView {
    return this.drilled && this.filter.view === 'electricity_columns' ? 'electricity' : this.filter.view;
  }

  get drilled(): boolean {
    return this.helper.selected !== null;
  }

  get points(): StatsPoint[] {
    return this.helper.selected?.items ?? this.entries;
  }

  get chart(): ChartComponent | undefined {
    return this.chartArea;
  }

  holeText(focus: Focus | null, shown: readonly StatsPoint[]): HoleText {
    const { cost: mode, units } = this;
    const { lc_code: language, lcl } = this.ui;
    return holeText({ focus, shown, mode, units, language, texts: lcl.stats, isLoad: this.isLive });
  }

  protected get kind() {
    return viewRules(this.view).chart;
  }

  protected get typeTitle(): string {
    if (this.kind === 'line') return '';
    // What runs now, and the parts of a period, are always by category.
    const type = this.isLive || this.view !== this.filter.view ? 'types' : this.filter.type;
    return textOf(this.ui.lcl.stats_electricity, type) ?? '';
  }

  protected get modeTitle(): string {
    return modeText(this.cost, this.ui.lcl.stats_electricity);
  }

  protected readonly canOpen = (row: LegendRow): boolean =>
    !this.drilled &&
    hasSlice(row) &&
    this.view !== 'counter' &&
    Boolean(this.entries.find(({ id }) => id === row.id)?.items?.length);

  private get isLive(): boolean {
    return this.filter.view === 'electricity_load';
  }

  private get units(): Units {
    const measure = this.helper.measureOf(viewRules(this.view).measure)?.title;
    return { measure, cost: this.helper.measureOf('cost')?.title };
  }

  // ——— asking the hub

  private async start(): Promise<void> {
    this.filter = { ...this.filter, ...(await readFilter(this.storage)) };
    if (this.closed) return;
    this.form.patchValue(this.filter);
    // Devices that are no more have left the form: nobody could see why a chart is empty.
    this.filter = { ...this.form.value };
    this.listen(this.socket.authSub(), () => {
      this.error.log('BaseComponent.authSub', this.initDone);
      void (this.initDone && this.outcome === 'failed' ? this.load() : this.prepare());
    });
    this.ui.loading = 0;
    if (this.socket.connected) await this.prepare();
  }

  /** Without the measures no figure can be read. */
  private async prepare(): Promise<void> {
    if (this.initDone) return;
    this.initDone = true;
    this.ui.incLoading('stats-measures');
    try {
      this.helper.measure = await this.socket.getRefMeasure();
      void this.load();
    } catch {
      this.initDone = false;
      this.outcome = 'failed';
    }
    this.ui.stopLoading();
  }

  private async load(showLoading = true): Promise<void> {
    // The title is another page's by now.
    if (this.closed) return;
    const isLatest = this.loads.next();
    const { view, date, device, group } = this.filter;
    const days = daysOf(date);
    this.cancelLive();
    this.header.setTitle(this.filter);
    if (viewRules(view).chart === 'voltage') {
      const live = view === 'voltage_live';
      this.voltageQuery = { live, startDate: days.start, endDate: days.end, devices: device, group };
      this.header.setValues(null);
      return;
    }
    if (showLoading) this.ui.incLoading('stats');
    try {
      const answer = await this.request<StatsPoint | StatsSeries>(days, group);
      // The live amounts of before are no news for somebody who looks at their parts.
      if (isLatest() && !(this.isLive && this.drilled)) this.take(answer, showLoading);
      if (isLatest() && view === 'electricity') void this.loadComparison(isLatest);
      if (isLatest()) this.outcome = 'loaded';
    } catch (error) {
      if (isLatest()) {
        this.outcome = 'failed';
        this.error.error(String((error as Error | undefined)?.message ?? error));
      }
    }
    if (isLatest()) this.pollLater();
    if (showLoading) this.ui.stopLoading();
  }

  /** The same for the half year before the period. */
  private async loadComparison(isLatest: () => boolean): Promise<void> {
    this.ui.incLoading('stats-comparison');
    try {
      const before = await this.request<StatsPoint>(daysBefore(this.filter.date), 'days');
      if (isLatest()) {
        this.before = before;
        this.updateFigures();
      }
    } catch {
      // The rows keep no figures; the hub's reason stands in a notice.
    }
    this.ui.stopLoading();
  }

  private async request<T>({ start, end }: Days, group: string): Promise<T[]> {
    const { view, type, device } = this.filter;
    const { version = 3 } = viewRules(view);
    return soundFigures(await this.socket.getStatsNew<T[]>(view, type, start, end, device, version, group));
  }

  private take(answer: (StatsPoint | StatsSeries)[], isNew: boolean): void {
    if (this.kind === 'line') this.series = (answer as StatsSeries[]).map(withValues);
    else this.entries = answer as StatsPoint[];
    const isUpdate = !isNew && this.currentPoints.length > 0 && Boolean(this.chart?.chart);
    this.updateCurrentPoints(isUpdate);
    if (isUpdate) this.doughnut.refresh();
    else this.draw();
  }

  /** While somebody looks; an answer that was lost ends nothing. */
  private pollLater(): void {
    if (!this.isLive || this.filterMode || this.drilled || document.hidden) return;
    this.cancelLive = this.after(LIVE_PACE, () => void this.load(false));
  }

  // ——— legend and chart

  private updateCurrentPoints(keepRows = false): void {
    const { helper, kind } = this;
    const rows =
      kind === 'line' ? helper.seriesRows(this.series) : helper.updateCurrentPoints(this.entries, this.view);
    const isSame = keepRows && rows.length === this.currentPoints.length;
    if (isSame && rows.every(({ id }, index) => id === this.currentPoints[index].id)) {
      rows.forEach(({ value, cost }, index) => Object.assign(this.currentPoints[index], { value, cost }));
    } else {
      this.currentPoints = rows;
    }
    if (kind === 'doughnut') this.doughnut.color(this.currentPoints);
    this.updateFigures();
  }

  private updateFigures(): void {
    const { selected } = this.helper;
    if (this.filter.view === 'electricity') {
      const before = selected ? this.before.find(({ id }) => id === selected.id)?.items : this.before;
      compare(this.currentPoints, this.points, before ?? [], this.filter.date);
    }
    this.updateCost();
  }

  private draw(): void {
    const { chart, kind, view, helper } = this;
    if (!chart || kind === 'voltage') return;
    const colorAt = (index: number) => helper.colorAt(index);
    if (kind === 'doughnut') {
      this.doughnut.draw();
    } else if (kind === 'bar') {
      const data = barData(this.entries, view, this.ui.lcl.stats[view], colorAt);
      chart.reset('bar', data, this.axisOptions);
    } else {
      chart.reset('line', this.lineData(), this.axisOptions);
    }
    this.updateSummary();
  }

  private lineData() {
    const shown = this.series.map((each, index) => ({ ...each, color: this.helper.colorAt(index) }));
    return lineData(shown.filter(({ disabled }) => !disabled));
  }

  private get axisOptions(): ChartOptions {
    return axisOptions(this.tooltip.show, this.series.some(isLong));
  }

  private updateSummary(): void {
    const { kind, view } = this;
    const amounts = this.points.filter(hasSlice);
    const { title, figure, unit } = this.holeText(null, amounts);
    const series = kind === 'line' ? this.series : [{ title: '', values: amounts.map(({ value }) => value) }];
    this.summary =
      kind === 'doughnut'
        ? `${title}: ${figure} ${unit}`
        : seriesSummary(this.ui.lcl.stats[view], series, this.units.measure ?? '', this.ui.lc_code);
  }

  private followTheme(): void {
    this.helper.readColors();
    this.updateCurrentPoints();
    this.draw();
  }

  /** The words of a bar: those of its row. */
  private tooltipLine(label: string): string | null {
    if (this.view !== 'electricity_columns') return null;
    const row = this.currentPoints.find(({ title }) => title === label);
    const unit = [this.units.measure, this.units.cost, ''][this.cost] ?? '';
    return row ? `${row.title}: ${row.current_value?.split(' ')[0]} ${unit}` : '';
  }

  // ——— what people do

  /** Into the parts of an entry, or without one back to all of them. */
  protected expand(row: LegendRow | null): void {
    if (row && !this.canOpen(row)) return;
    this.cancelLive();
    this.helper.selected = (row && this.entries.find(({ id }) => id === row.id)) ?? null;
    this.cost = 0;
    this.legendAnimated = true;
    this.updateCurrentPoints();
    this.draw();
    this.header.setButtons(this.drilled, this.filterMode);
    this.pollLater();
  }

  /** From what was used to what it cost, how it differs from the average, and back. */
  protected showCost(): void {
    if (this.kind === 'line' || this.kind === 'voltage') return;
    this.cost = nextMode(this.cost, this.view === 'electricity' && this.before.length > 0 && !this.drilled);
    this.updateCost();
  }

  protected turnItemStats(row: LegendRow): void {
    const series = this.series.find(({ ident }) => ident === row.id);
    if (!series) return;
    series.disabled = !series.disabled;
    this.legendAnimated = false;
    this.updateCurrentPoints();
    this.chart?.update(this.lineData(), this.axisOptions);
  }

  private updateCost(): void {
    const isAmount = this.kind === 'doughnut' || this.kind === 'bar';
    if (isAmount)
      for (const row of this.currentPoints) row.current_value = valueText(row, this.cost, this.units);
    const texts = { type: this.typeTitle, mode: this.modeTitle };
    this.header.setValues(isAmount && !this.filterMode ? texts : null);
    if (this.kind !== 'doughnut') return;
    this.updateSummary();
    this.chart?.chart?.draw();
  }

  // ——— filter

  private openFilter(): void {
    this.cancelLive();
    this.filterMode = true;
    this.header.setValues(null);
    this.header.setButtons(this.drilled, this.filterMode);
  }

  protected applyFilter(): void {
    this.filter = { ...this.filter, ...this.form.value };
    void storeFilter(this.storage, this.filter);
    Object.assign(this, { entries: [], series: [], before: [], currentPoints: [] });
    this.helper.selected = null;
    // Only there are deviations known.
    if (this.cost === 2 && this.filter.view !== 'electricity') this.cost = 0;
    this.outcome = 'waiting';
    this.legendAnimated = true;
    this.voltageQuery = null;
    this.closeFilter();
    this.after(0, () => void this.load());
  }

  /** Nothing was applied: what was shown before is there again. */
  private leaveFilter(): void {
    this.form.patchValue(this.filter);
    this.closeFilter();
    this.after(0, () => {
      this.draw();
      this.updateCost();
      if (this.isLive) void this.load(false);
    });
  }

  private closeFilter(): void {
    this.filterMode = false;
    this.header.setButtons(this.drilled, this.filterMode);
  }
}

/** A device that has said nothing in this time may come without any. */
const withValues = (series: StatsSeries): StatsSeries => ({
  ...series,
  times: series.times ?? [],
  values: series.values ?? [],
});

const readPalette = (): string[] =>
  ['--chart-series', '--chart-doughnut-series', '--chart-series-border', '--primary-color'].map((name) =>
    cssVar(name),
  );
