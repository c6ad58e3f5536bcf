import { Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { dateText } from '../../core/helpers/dates';
import { periodRange, type PeriodRange } from '../../core/helpers/period';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { LayerDirective } from '../layer/layer.directive';
import {
  addDays,
  addMonths,
  dayMonth,
  dayNumber,
  monthDays,
  monthEnd,
  monthName,
  monthsOfYear,
  WEEK_COUNT,
  weekdayNames,
  weeksUpTo,
  type CalendarCell,
} from './calendar-grid';

const DAY = 0;
const WEEK = 1;
const MONTH = 2;
const YEAR = 3;
const RANGE = 4;

/** A period as a field. Its sheet offers days, weeks, months, years and the time from one day to another. */
@Component({
  selector: 'app-calendar',
  imports: [LayerDirective, SvgIconComponent],
  templateUrl: './calendar.component.html',
  styleUrls: ['../field/field.css', './calendar.component.css'],
  host: {
    '[class.settings-presentation]': 'modern',
    '(window:resize)': 'onResize()',
  },
})
export class CalendarComponent extends BaseControlComponent {
  @Input() title?: string;
  /** Where the choice starts; later changes are not followed. */
  @Input() date?: Date | null;
  /** The last day, where a range is chosen already. */
  @Input() until?: Date | null;
  @Input() period = DAY;
  @Input() modern = false;
  /** Of a period that may be left out: whether it is. */
  @Input() empty: boolean | null = null;

  @Output() onClear = new EventEmitter<void>();

  /** The chosen date; the first day of a range. */
  date_current?: Date | null;
  date_current_2?: Date | null;
  /** The month on show while a range is chosen. */
  now = new Date();
  start?: Date;
  finish?: Date;
  days: CalendarCell[][] = [];
  visible = false;

  @ViewChild('opener') private opener?: ElementRef<HTMLElement>;
  private sheet?: HTMLDialogElement;
  /** What was told last, with its grid. */
  private chosen?: Partial<CalendarComponent>;

  /** The sheet stands above everything, whatever moves or cuts off the form around it. */
  @ViewChild('sheet') protected set sheetElement(element: ElementRef<HTMLDialogElement> | undefined) {
    this.sheet = element?.nativeElement;
    this.sheet?.showModal();
  }

  protected get weekdays(): string[] {
    return weekdayNames(this.ui.lc_code);
  }

  get periods(): { id: number; title: string }[] {
    const { day, week, month, year, range } = this.ui.lcl.stats;
    return [day, week, month, year, range].map((title, id) => ({ id, title }));
  }

  /** What the field says. */
  get current(): string {
    if (this.empty) return '';
    const { start, finish } = this.currentEx;
    return `${dateText(start, 'dd.MM.yy')} - ${dateText(finish, 'dd.MM.yy')}`;
  }

  get currentEx(): PeriodRange {
    return periodRange(this.period, this.date_current, this.date_current_2, this.now);
  }

  override onInit(): void {
    this.date_current = this.date;
    if (this.period === RANGE && this.date && this.until) this.showRange(this.date, this.until);
    else this.setPeriod(0);
    this.keep();
  }

  protected show(): void {
    if (this.empty) {
      // What was chosen before it was emptied is forgotten, and so is its grid.
      this.date_current = null;
      this.setPeriod(0, false);
    }
    this.visible = true;
  }

  protected close(): void {
    this.sheet?.close();
    this.visible = false;
    // Who only looked at other months has chosen none of them.
    Object.assign(this, this.chosen);
  }

  protected clear(event: Event): void {
    event.stopPropagation();
    this.onClear.emit();
    // The cross goes with the date.
    this.opener?.nativeElement.focus({ preventScroll: true });
  }

  protected openKey(event: KeyboardEvent): void {
    if (!this.modern || event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    this.show();
  }

  protected setKind(kind: { id: number }): void {
    this.period = kind.id;
    this.setPeriod(0, false);
  }

  /** Shows the grid that is `step` pages on. The year has no grid: it is chosen by being shown. */
  protected setPeriod(step: number, pickYear = true): void {
    this.days = [];
    if (this.period === RANGE) {
      this.date_current = null;
      this.date_current_2 = null;
      this.now = addMonths(this.now, step);
      this.days = this.initMonthDays(this.now);
      return;
    }
    const date = this.date_current ?? new Date();
    if (this.period === DAY) {
      this.date_current_2 = null;
      this.date_current = addMonths(date, step);
      this.days = this.initMonthDays(this.date_current);
    } else if (this.period === WEEK) {
      this.showWeeks(date, step);
    } else {
      this.date_current = addMonths(date, step * 12);
      const year = periodRange(YEAR, this.date_current);
      [this.start, this.finish] = [year.start, year.finish];
      if (this.period === MONTH) this.days = [monthsOfYear(this.date_current, this.ui.lc_code)];
      else if (step === 0 && pickYear) this.select();
    }
  }

  protected getPeriod(step: number): string {
    const date = this.date_current ?? new Date();
    switch (this.period) {
      case WEEK:
        return step || !this.start || !this.finish
          ? ''
          : `${dayMonth(this.start)} - ${dayMonth(this.finish)}`;
      case MONTH:
      case YEAR:
        return String(addMonths(date, step * 12).getFullYear());
      default: {
        const month = addMonths(this.period === RANGE ? this.now : date, step);
        return `${monthName(month, this.ui.lc_code)} ${month.getFullYear()}`;
      }
    }
  }

  protected select(cell?: CalendarCell): void {
    if (cell) {
      if (!cell.id) return;
      if (this.period === RANGE) this.pickDay(this.dayOf(this.now, cell));
      else this.date_current = this.dayOf(this.date_current ?? new Date(), cell);
    }
    this.keep();
    this.onClick.emit(this.currentEx);
    if (this.period !== RANGE) this.close();
  }

  /** Arrows lead from day to day and from week to week. */
  protected moveFocus(event: KeyboardEvent): void {
    const row = event.currentTarget as HTMLElement;
    const columns = getComputedStyle(row).gridTemplateColumns.split(' ').length;
    const steps: Partial<Record<string, number>> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -columns,
      ArrowDown: columns,
    };
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    const cells = [...row.parentElement!.querySelectorAll<HTMLElement>('.cell')];
    cells[cells.indexOf(event.target as HTMLElement) + step]?.focus();
  }

  protected isActive({ id }: CalendarCell): boolean {
    if (!id || !this.date_current) return false;
    if (typeof id === 'number') {
      const isSecond = this.period === RANGE && id === this.date_current_2?.getDate();
      return id === this.date_current.getDate() || isSecond;
    }
    const last = this.period === WEEK ? addDays(id, 6) : monthEnd(id);
    const chosen = dayNumber(this.date_current);
    return dayNumber(id) <= chosen && chosen <= dayNumber(last);
  }

  protected inRange({ id }: CalendarCell, first?: Date | null, second?: Date | null): boolean {
    if (!first || !second || typeof id !== 'number') return false;
    return id > first.getDate() && id < second.getDate();
  }

  protected initMonthDays(date: Date): CalendarCell[][] {
    return monthDays(date);
  }

  protected onResize(): void {
    // A turned phone or an opened keyboard takes no days of a range away, and chooses no year where none is.
    if (this.period !== RANGE) this.setPeriod(0, !this.empty);
  }

  private keep(): void {
    const { period, date_current, date_current_2, now, start, finish, days } = this;
    this.chosen = { period, date_current, date_current_2, now, start, finish, days };
  }

  private showRange(first: Date, last: Date): void {
    this.now = first;
    this.date_current_2 = last;
    this.days = this.initMonthDays(first);
  }

  /** Pages by whole spans, so that back and forth leads to the same weeks. */
  private showWeeks(date: Date, step: number): void {
    if (step < 0 && this.start) this.date_current = this.start;
    else if (step > 0 && this.finish) this.date_current = addDays(this.finish, WEEK_COUNT * 7);
    else this.date_current = addMonths(date, step);
    const weeks = weeksUpTo(this.date_current);
    this.start = weeks[0].id as Date;
    this.finish = addDays(this.start, WEEK_COUNT * 7 - 1);
    this.days = [weeks];
  }

  /** A day's number within the month of `date`; weeks and months have a date of their own. */
  private dayOf(date: Date, { id }: CalendarCell): Date {
    return typeof id === 'number' ? addDays(date, id - date.getDate()) : id;
  }

  private pickDay(day: Date): void {
    const { date_current: first, date_current_2: second } = this;
    if (!first || second) [this.date_current, this.date_current_2] = [day, null];
    else [this.date_current, this.date_current_2] = day < first ? [day, first] : [first, day];
  }
}
