/*
 * Lets days be switched on and off and emits the whole list after each click, not just the day
 * that changed. The list starts as a copy of weekday, so the caller's array is not altered, and
 * onInit emits it too unless emitInitialValue is false.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

export interface WeekdayChoice {
  /** How it compares: handed through. */
  type: number;
  weekday: number[];
}

/** Days of the week, Monday first. */
@Component({
  selector: 'app-select-weekday',
  template: `
    <div class="label" aria-hidden="true">{{ ui.lcl.weekday.days }}</div>
    <div class="days" role="group" [attr.aria-label]="ui.lcl.weekday.days">
      @for (day of items; track day.id) {
        <button
          type="button"
          [attr.aria-label]="day.title"
          [attr.aria-pressed]="days.includes(day.id)"
          (click)="toggle(day)"
        >
          {{ day.shortTitle }}
        </button>
      }
    </div>
  `,
  styleUrl: './select-weekday.component.css',
})
export class SelectWeekdayComponent extends BaseControlComponent {
  @Input() currentType = 0;
  /** 1 is Monday, 7 Sunday. */
  @Input() weekday: number[] | null | undefined = [];
  @Input() emitInitialValue = true;

  @Output() onChange = new EventEmitter<WeekdayChoice>();

  protected days: number[] = [];
  protected readonly items = [1, 2, 3, 4, 5, 6, 7].map((id) => {
    const names: Record<string, string> = this.ui.lcl.weekday;
    return { id, title: names[`every_${id}`], shortTitle: names[`short_${id}`] };
  });

  override onInit(): void {
    this.days = [...(this.weekday ?? [])];
    if (this.emitInitialValue) this.emitDays();
  }

  toggle({ id }: { id: number }): void {
    // A removed day leaves the order as it was; an added one sorts the list by number, so adding 1
    // to [7] gives [1, 7]. Both ways make a new array.
    this.days = this.days.includes(id)
      ? this.days.filter((day) => day !== id)
      : [...this.days, id].sort((a, b) => a - b);
    this.emitDays();
  }

  emitDays(): void {
    // A copy, so that a receiver cannot change the days shown here.
    this.onChange.emit({ type: this.currentType, weekday: [...this.days] });
  }
}
