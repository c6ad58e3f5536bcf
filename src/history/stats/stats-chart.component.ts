/*
 * Loads the statistics for one filter and turns them into legend rows, a chart and a summary in
 * words. An answer passes from request through take into entries or series, depending on the kind
 * of chart; the rows are derived from these, then get their percentages and value texts, and the
 * chart is drawn. Mode, selected entry, measures and colour order live in the shared helper, so
 * whatever changes them has to run the matching update steps afterwards. Categories of electricity
 * get a second request for their comparison, and the live view repeats its request.
 */
import { Component, ElementRef, inject, Input, ViewChild } from '@angular/core';
import type { ChartData, ChartOptions } from 'chart.js';
import { fromEvent } from 'rxjs';
import { textOf } from '../../assets/texts/look-up';
import { cssVar } from '../../core/helpers/css-vars';
import { soundFigures } from '../../core/records/intake';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { ChartComponent } from '../chart/chart.component';
import { ThemeWatch } from '../chart/theme-watch';
import { axisOptions, barData, isLong, lineData } from './axis-charts';
import { ChartTooltip } from './chart-tooltip';
import { StatsDoughnut, type DoughnutPage } from './doughnut';
import { holeText, type Focus, type HoleText } from './doughnut-hole';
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
import { StatsHeader } from './stats-header';
import type { StatsHelper } from './stats-helper';
import {
  hasSlice,
  viewRules,
  type LegendRow,
  type StatsFilter,
  type StatsPoint,
  type StatsSeries,
  type StatsView,
} from './stats-records';
import { seriesSummary } from './summary';

/** How often the power that the house takes now is asked for. */
const LIVE_PACE = 5000;

/** What the hub answers to one filter: a chart and its legend, whose entries open into their parts. */
@Component({
  selector: 'app-stats-chart',
  imports: [ChartComponent, LoaderComponent, StatsLegendComponent],
  templateUrl: './stats-chart.component.html',
  styleUrl: './stats-chart.component.css',
})
export class StatsChartComponent extends BaseComponent implements DoughnutPage {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  /** Another one needs another chart. */
  @Input({ required: true }) filter!: StatsFilter;
  @Input({ required: true }) helper!: StatsHelper;

  /**
   * Static, so it is resolved before onInit runs; in the template the chart must therefore stay
   * outside of conditional blocks.
   */
  @ViewChild(ChartComponent, { static: true }) readonly chart!: ChartComponent;

  /**
   * Built anew by updateCurrentPoints; compare and updateCost then write their figures into these
   * same objects.
   */
  currentPoints: LegendRow[] = [];

  protected outcome: 'waiting' | 'loaded' | 'failed' = 'waiting';
  protected summary = '';
  protected readonly doughnut = new StatsDoughnut(this);
  /**
   * Reads the field above, so the two must keep their order.
   */
  protected readonly plugins = [this.doughnut.plugin];

  /** The last answer: amounts, or lines. */
  private entries: StatsPoint[] = [];
  /**
   * The disabled mark is set here by turnItemStats, not by the hub; a new answer replaces the
   * array and the marks with it.
   */
  private series: (StatsSeries & { disabled?: boolean })[] = [];
  /** What the period is compared with. */
  private before: StatsPoint[] = [];

  /**
   * A request under way is not aborted on destroy, so whatever handles an answer checks this
   * before it touches the chart.
   */
  private closed = false;
  private readonly header = new StatsHeader(this.ui);
  private readonly tooltip = new ChartTooltip((label) => this.tooltipLine(label));
  private themes?: ThemeWatch<string[]>;

  override onInit(): void {
    // Only there are deviations known.
    if (this.helper.cost === 2 && this.view !== 'electricity') this.helper.cost = 0;
    // Id 1 is the mode item that StatsHeader puts into the bar; the type item has id 0 and does
    // nothing here.
    this.listen(this.frames.toolbarExSub(), ({ value }) => {
      if ((value as { id?: number } | null)?.id === 1) this.showCost();
    });
    // Only a failed load is tried again; one that is waiting or has loaded is left alone.
    this.listen(this.socket.authSub(), () => {
      if (this.outcome === 'failed') void this.load();
    });
    this.listen(fromEvent(window, 'resize'), () => {
      if (this.kind === 'doughnut') this.doughnut.resizeDoughnutPreview();
    });
    // Rows and chart data hold colours already resolved to strings, so both have to be built again
    // for a new theme.
    this.themes = new ThemeWatch(this.element.nativeElement, readPalette, () => {
      this.updateCurrentPoints();
      this.draw();
    });
    // The header, which shows the loader, has had its turn in this pass.
    this.after(0, () => void this.load());
    if (this.isLive) this.refreshLater();
  }

  override onDestroy(): void {
    this.closed = true;
    this.themes?.end();
  }

  // ——— what is shown

  /** Of a period, its categories are shown as those of a month are. */
  protected get view(): StatsView {
    // Kind, units and rows follow from this, so opening a period turns the bars into a doughnut.
    // Code that needs the view that was asked for reads filter.view instead.
    return this.drilled && this.filter.view === 'electricity_columns' ? 'electricity' : this.filter.view;
  }

  get drilled(): boolean {
    return this.helper.selected !== null;
  }

  get points(): StatsPoint[] {
    return this.helper.selected?.items ?? this.entries;
  }

  /**
   * The call inside reaches the imported function, not this method, as it goes without "this". A
   * null focus asks for the text about all the shown points.
   */
  holeText(focus: Focus | null, shown: readonly StatsPoint[]): HoleText {
    const { units, isLive: isLoad } = this;
    const { lc_code: language, lcl } = this.ui;
    return holeText({ focus, shown, mode: this.helper.cost, units, language, texts: lcl.stats, isLoad });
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
    return modeText(this.helper.cost, this.ui.lcl.stats_electricity);
  }

  /**
   * An arrow function, so that it keeps "this" when it is handed on. Rows carry no items, hence
   * the look-up in the entries by id. Parts cannot be opened further, and a counter's items
   * already have rows of their own.
   */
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

  private async load(): Promise<void> {
    this.ui.incLoading('stats');
    try {
      // Outcome is set only after take, so an error while drawing counts as a failed load too.
      this.take(await this.request(daysOf(this.filter.date)));
      this.outcome = 'loaded';
      // Not awaited: the chart stands without percentages at first, and a lost comparison leaves
      // the outcome as loaded.
      if (this.view === 'electricity') void this.loadComparison();
    } catch (error) {
      this.outcome = 'failed';
      this.error.error(String((error as Error | undefined)?.message ?? error));
    }
    this.ui.stopLoading();
  }

  /** The same for the half year before the period. */
  private async loadComparison(): Promise<void> {
    this.ui.incLoading('stats-comparison');
    try {
      // For a period from 1 July of a common year this asks for 1 January to 30 June, by days
      // whatever group the filter has.
      this.before = await this.request(daysBefore(this.filter.date), 'days');
      if (!this.closed) this.updateFigures();
    } catch {
      // The rows keep no figures; the hub's reason stands in a notice.
    }
    this.ui.stopLoading();
  }

  /** While somebody looks at all of it; an answer that was lost ends nothing. */
  private refreshLater(): void {
    // The next wait begins only once the answer is in or lost, so requests do not pile up: an
    // answer that takes 3 seconds puts the next request 8 seconds after the last. A turn skipped
    // because the page is hidden still plans the next one.
    this.after(LIVE_PACE, async () => {
      if (!document.hidden && !this.drilled) {
        const answer = await this.request(daysOf(this.filter.date)).catch(() => null);
        // Asked a second time, as an entry may have been opened while the request was under way.
        if (answer && !this.drilled) this.take(answer);
      }
      this.refreshLater();
    });
  }

  private async request<T = StatsPoint | StatsSeries>(
    { start, end }: Days,
    group = this.filter.group,
  ): Promise<T[]> {
    const { helper, socket } = this;
    const { view, type, device } = this.filter;
    // Without the measures no figure can be read.
    if (!helper.measure.length) helper.measure = await socket.getRefMeasure();
    // The default covers views whose rules name no version.
    const { version = 3 } = viewRules(view);
    return soundFigures(await socket.getStatsNew<T[]>(view, type, start, end, device, version, group));
  }

  private take(answer: (StatsPoint | StatsSeries)[]): void {
    if (this.closed) return;
    if (this.kind === 'line') this.series = (answer as StatsSeries[]).map(withValues);
    else this.entries = answer as StatsPoint[];
    this.updateCurrentPoints();
    // Repeated answers belong to the live view, which is a doughnut; that is why an existing chart
    // is refreshed by the doughnut alone.
    if (this.chart.chart) this.doughnut.refresh();
    else this.draw();
  }

  // ——— legend and chart

  private updateCurrentPoints(): void {
    const { helper, kind } = this;
    this.currentPoints =
      kind === 'line' ? helper.seriesRows(this.series) : helper.updateCurrentPoints(this.entries, this.view);
    // Comes before the figures, because updateFigures ends by repainting an existing doughnut.
    if (kind === 'doughnut') this.doughnut.color(this.currentPoints);
    this.updateFigures();
  }

  private updateFigures(): void {
    // Parts are compared with the parts of the same entry in the time before, matched by id;
    // without a match the rows get no percentages. Example: 360 in 180 days is 2 a day. In a
    // period of 30 days, 48 used in 20 days gives a percent of 4800 / 60 = 80 and a percent1 of
    // 20, as 4800 / 40 is 120.
    const { selected } = this.helper;
    if (this.filter.view === 'electricity') {
      const before = selected ? this.before.find(({ id }) => id === selected.id)?.items : this.before;
      compare(this.currentPoints, this.points, before ?? [], this.filter.date);
    }
    this.updateCost();
  }

  private updateCost(): void {
    // Changes only texts, so switching the mode needs no new rows. The texts must be set before
    // the doughnut is painted again. On the first pass there is no chart yet, and take draws it
    // afterwards.
    const { helper, kind } = this;
    if (kind === 'line') return;
    for (const row of this.currentPoints) row.current_value = valueText(row, helper.cost, this.units);
    this.header.setValues({ type: this.typeTitle, mode: this.modeTitle });
    if (kind !== 'doughnut') return;
    this.updateSummary();
    this.chart.chart?.draw();
  }

  private draw(): void {
    const { chart, kind, view, helper } = this;
    const colorAt = (index: number) => helper.colorAt(index);
    if (kind === 'doughnut') {
      this.doughnut.draw();
    } else if (kind === 'bar') {
      // All entries will do here: an opened period is shown as a doughnut, and canOpen keeps
      // counters closed.
      const data = barData(this.entries, view, this.ui.lcl.stats[view], colorAt);
      chart.reset('bar', data, this.axisOptions);
    } else {
      chart.reset('line', this.lineData, this.axisOptions);
    }
    this.updateSummary();
  }

  private get lineData(): ChartData {
    // Colours are given before the filter, by the place in the full list, as seriesRows does. With
    // the second of three lines off, the others keep colours 0 and 2 and still match their rows.
    const shown = this.series.map((each, index) => ({ ...each, color: this.helper.colorAt(index) }));
    return lineData(shown.filter(({ disabled }) => !disabled));
  }

  private get axisOptions(): ChartOptions {
    // Lines that are switched off count as well, so the flag stays the same while people toggle
    // them.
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

  /** The words of a bar: those of its row. */
  private tooltipLine(label: string): string | null {
    if (this.view !== 'electricity_columns') return null;
    const row = this.currentPoints.find(({ title }) => title === label);
    // The unit is picked by mode, and the figure is the part of current_value before the first
    // space: "12 kWh" in a row titled March becomes "March: 12 kWh".
    const unit = [this.units.measure, this.units.cost, ''][this.helper.cost] ?? '';
    return row ? `${row.title}: ${row.current_value?.split(' ')[0]} ${unit}` : '';
  }

  // ——— what people do

  /** Into the parts of an entry, or without one back to all of them. */
  expand(row: LegendRow | null): void {
    if (row && !this.canOpen(row)) return;
    // Keeps the entry itself and not the row, since only the entry has the items that points and
    // the helper read.
    this.helper.selected = (row && this.entries.find(({ id }) => id === row.id)) ?? null;
    this.helper.cost = 0;
    this.updateCurrentPoints();
    // A full draw, because the kind of chart may have changed between bar and doughnut.
    this.draw();
    this.header.setButtons({ back: this.drilled, filter: !this.drilled });
  }

  /** From what was used to what it cost, how it differs from the average, and back. */
  protected showCost(): void {
    // Mode 2 is offered only once the comparison has arrived; until then, and within parts, a tap
    // switches between 0 and 1.
    const hasComparison = this.view === 'electricity' && this.before.length > 0 && !this.drilled;
    this.helper.cost = nextMode(this.helper.cost, hasComparison);
    this.updateCost();
  }

  protected turnItemStats(row: LegendRow): void {
    const series = this.series.find(({ ident }) => ident === row.id);
    if (!series) return;
    // The mark belongs on the series, because the rows are rebuilt from it on the next line; set
    // on the row alone it would be lost.
    series.disabled = !series.disabled;
    this.updateCurrentPoints();
    this.chart.update(this.lineData, this.axisOptions);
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
