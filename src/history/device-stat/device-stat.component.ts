/*
 * Draws the figures of one device function as a chart and lets the user move through periods of
 * time. Each change-detection pass compares the inputs with what was last drawn, then creates the
 * chart, updates it or leaves it alone. The methods that change the period set the range and ask
 * the hub through the socket; the answer arrives as new lists in the data input, not as a return
 * value. The theme watch must exist before the first chart is made, because data and options take
 * their colours from its palette.
 */
import { Component, type DoCheck, Input, ViewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { SwitcherComponent } from '../../ui-kit/switcher/switcher.component';
import { ChartComponent } from '../chart/chart.component';
import { ThemeWatch } from '../chart/theme-watch';
import { chartType, deviceChartData, getChartOptions, readPalette, type Palette } from './device-chart';
import {
  average,
  formatBytes,
  isOfBytes,
  numbersOf,
  shortTitle,
  type DeviceStatSeries,
} from './device-figures';
import {
  lastPeriod,
  periodAfter,
  periodBefore,
  periodLabel,
  periodsOf,
  reachesToday,
  type StatRange,
} from './device-periods';

/** The chart of one function of a device, with its average, a period at a time. */
@Component({
  selector: 'app-device-stat',
  imports: [ChartComponent, FormsModule, SvgIconComponent, SwitcherComponent],
  templateUrl: './device-stat.component.html',
  styleUrl: './device-stat.component.css',
  host: {
    '(touchstart)': '$event.stopPropagation()',
    '(touchmove)': '$event.stopPropagation()',
    '(touchend)': '$event.stopPropagation()',
    '(touchcancel)': '$event.stopPropagation()',
  },
})
export class DeviceStatComponent extends BaseControlComponent implements DoCheck {
  @Input({ required: true }) device!: RoomDevice;
  @Input({ required: true }) func!: DeviceFunction;
  /** The live figures, which the hub's answers change in place. */
  @Input() data?: DeviceStatSeries | null;
  @Input() title = '';

  /**
   * Static, so it is resolved before the first change detection: ngDoCheck already draws through
   * it.
   */
  @ViewChild(ChartComponent, { static: true }) private chart!: ChartComponent;

  protected period = 0;
  protected periods: { title: string; value: number }[] = [];
  /** Unset: the hub's current period. */
  private range: StatRange | null = null;
  /** The hub has yet to say what the chosen period was like. */
  protected waiting = false;
  private themes?: ThemeWatch<Palette>;
  /**
   * What the canvas shows at the moment; empty at first, so that the first check finds another
   * function and creates the chart.
   */
  private drawn: DeviceStatSeries & { func?: DeviceFunction; title?: string } = {};

  /** Answers bring other lists of figures: those on the canvas are remembered, to be compared. */
  ngDoCheck(): void {
    const { func, title, drawn } = this;
    const { times, values } = this.series;
    const isNew = func !== drawn.func;
    // Lists are compared by identity: a new list in the same data object is noticed, a number
    // pushed into the old list is not.
    if (!isNew && title === drawn.title && times === drawn.times && values === drawn.values) return;
    this.drawn = { func, title, times, values };
    if (isNew) {
      // The offered periods depend on the function, so they are chosen again before its chart is
      // drawn; a change of title or figures leaves them alone.
      this.choosePeriods();
      this.createChart();
    } else {
      this.updateChart();
    }
  }

  override onInit(): void {
    const { nativeElement } = this.element;
    this.themes = new ThemeWatch(
      nativeElement,
      () => readPalette(nativeElement),
      () => this.followTheme(),
    );
    // Without figures at the start the screen waits for the next message of the stats
    // subscription.
    this.waiting = !this.data;
    this.listen(this.socket.statsSub(), () => (this.waiting = false));
  }

  override onDestroy(): void {
    this.themes?.end();
  }

  // ——— what is said beside the chart

  protected get displayTitle(): string {
    return shortTitle(this.title);
  }

  protected get averageValue(): string {
    const value = average(this.series);
    // Null means that there was no number to average, which must not look like an average of 0.
    return value === null ? '—' : this.chartValue(value);
  }

  protected get hasValues(): boolean {
    return numbersOf(this.series).length > 0;
  }

  protected get measure(): string {
    // Byte values carry their unit in the text, as in 1.5 KB, so no second unit may stand beside
    // them.
    return isOfBytes(this.func) ? '' : (this.func.measure ?? '');
  }

  protected get summary(): string {
    const { average: word, empty } = this.ui.lcl.deviceChart;
    const numbers = numbersOf(this.series);
    // Has to come before the extremes: Math.min of no numbers is Infinity.
    if (!numbers.length) return `${this.displayTitle}: ${empty}`;
    const [least, most] = [Math.min(...numbers), Math.max(...numbers)].map((value) => this.chartValue(value));
    return `${this.displayTitle}. ${word}: ${this.averageValue} ${this.measure}; ${least} – ${most}`;
  }

  protected getPeriod(): string {
    return periodLabel(this.shownRange, this.period);
  }

  // ——— periods

  /** There is nothing after today; an open chart grows old. */
  protected get isLast(): boolean {
    // Compares days, not moments: a range that ends at any hour of today counts as the last.
    return !this.range || reachesToday(this.range.end, new Date());
  }

  protected changePeriod(): void {
    // The old range does not fit the newly chosen period, so the view starts again at the one that
    // ends now.
    this.range = lastPeriod(this.period, new Date());
    this.subscribe();
  }

  protected prev(): void {
    // From the current day the step leads to the whole of yesterday; from the current week, to the
    // seven days before its start.
    this.range = periodBefore(this.shownRange, this.period);
    this.subscribe();
  }

  protected next(): void {
    if (!this.range) return;
    // Null means back at the current period, and subscribe then passes no dates.
    this.range = periodAfter(this.range, this.period, new Date());
    this.subscribe();
  }

  private get shownRange(): StatRange {
    return this.range ?? lastPeriod(this.period, new Date());
  }

  /** The hub goes on sending what it was asked for last, also while the screen is closed. */
  private choosePeriods(): void {
    const { first, offered } = periodsOf(this.func.kind);
    const { day, week, month, year } = this.ui.lcl.main;
    // Indexed by the period's number, so the order must stay day, week, month, year: offered [1,
    // 2, 3] gives week, month and year.
    const titles = [day, week, month, year];
    const { period, start, finish } = this.socket.statsPeriod(this.device, this.func) ?? {};
    this.period = period ?? first;
    this.periods = offered.map((value) => ({ title: titles[value], value }));
    // One date alone makes no range; the current period is taken then.
    this.range = start && finish ? { start: new Date(start), end: new Date(finish) } : null;
  }

  private subscribe(): void {
    const { start, end } = this.range ?? {};
    this.waiting = true;
    this.socket.updateStatsDevices(this.device, this.func, this.period, start, end);
  }

  // ——— the chart

  private get series(): DeviceStatSeries {
    return this.data ?? {};
  }

  private get type(): 'bar' | 'line' {
    return chartType(this.func.kind);
  }

  private get chartData() {
    // The palette goes in as a function, so that colours can be looked up anew after a change of
    // theme while the data object stays.
    return deviceChartData(this.series, this.displayTitle, this.type, () => this.themes!.palette);
  }

  private get chartOptions() {
    const { type, measure } = this;
    const text = (value: unknown) => this.chartValue(value);
    return getChartOptions(this.themes!.palette, { type, measure, text, isBytes: isOfBytes(this.func) });
  }

  private createChart(): void {
    this.chart.reset(this.type, this.chartData, this.chartOptions);
  }

  private updateChart(): void {
    this.chart.update(this.chartData, this.chartOptions);
  }

  private followTheme(): void {
    const { chart } = this.chart;
    // The theme may change before there is a chart to repaint.
    if (!chart) return;
    chart.options = this.chartOptions;
    // Redraws without animation, since the figures have not changed.
    chart.update('none');
  }

  private chartValue(value: unknown): string {
    return isOfBytes(this.func) ? formatBytes(value) : String(value);
  }
}
