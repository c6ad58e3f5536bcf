/*
 * Draws one calendar for each kind of period from 0 to 4, the last without the modern look. All
 * start from the same date and write to the same line, so it shows the latest choice, whichever
 * calendar it came from.
 */
import { Component } from '@angular/core';
import type { PeriodRange } from '../../core/helpers/period';
import { CalendarComponent } from '../calendar/calendar.component';

@Component({
  selector: 'app-calendar-section',
  imports: [CalendarComponent],
  template: `
    @for (kind of [0, 1, 2, 3, 4]; track kind) {
      <app-calendar [period]="kind" [date]="date" [modern]="kind < 4" (onClick)="pick($event)" />
    }
    <p>{{ picked }}</p>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(280px, 100%), 1fr));
      gap: 16px;
      padding: 16px;
      border-radius: 17px;
      background: var(--secondary-background);
    }
  `,
})
export class CalendarSectionComponent {
  /**
   * Months count from 0, so this is noon on 16 September.
   */
  protected readonly date = new Date(2026, 8, 16, 12);
  protected picked = '';

  protected pick({ start, finish }: PeriodRange): void {
    // In the next turn: the calendar of a year tells its choice while the page is being drawn.
    setTimeout(() => (this.picked = `${start.toLocaleString()} — ${finish.toLocaleString()}`));
  }
}
