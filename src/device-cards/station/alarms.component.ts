/*
 * Shows the alarms it is given and turns what a person does with them into commands for the host.
 * It sends nothing itself: each order leaves as a command name with a JSON text, and the list
 * changes only when the host passes in a new one. The draft belongs to the host but is edited here
 * in place.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { alarmNextTime, isValidAlarm, WEEKDAYS, type NewAlarm, type StationAlarm } from './alarms';

export interface AlarmCommand {
  command: 'alarm_create' | 'alarm_toggle' | 'alarm_delete';
  /** JSON */
  value: string;
}

/** The speaker's alarms, the next one first, and the form for another one. */
@Component({
  selector: 'app-station-alarms',
  imports: [FormsModule, SvgIconComponent],
  templateUrl: './alarms.component.html',
  styleUrls: ['../../ui-kit/field/field.css', './station.css', './alarms.component.css'],
})
export class StationAlarmsComponent extends BaseControlComponent {
  /** In the order of their next times. */
  @Input({ required: true }) alarms!: StationAlarm[];
  @Input({ required: true }) draft!: NewAlarm;
  /** For good, and while the speaker is asked: what is being written stays. */
  @Input() locked = false;
  @Input() disabled = false;
  @Output() order = new EventEmitter<AlarmCommand>();

  protected readonly weekdays = WEEKDAYS;

  /**
   * Relies on the order of the list: the first alarm that still rings is the soonest.
   */
  protected get next(): StationAlarm | undefined {
    return this.alarms.find((alarm) => alarmNextTime(alarm, new Date()));
  }

  protected get validAlarm(): boolean {
    return isValidAlarm(this.draft, new Date());
  }

  protected alarmDescription({ days, date }: StationAlarm): string {
    if (!days?.length) return date ?? '';
    const names = this.ui.lcl.station.days;
    // Names are matched by index, so the texts must run from Monday to Sunday; ['Sunday',
    // 'Monday'] gives Monday's name first.
    return WEEKDAYS.flatMap((day, index) => (days.includes(day) ? names[index] : [])).join(', ');
  }

  protected toggleDay(day: string): void {
    const { days } = this.draft;
    this.draft.days = days.includes(day) ? days.filter((other) => other !== day) : [...days, day];
  }

  protected createAlarm(): void {
    if (this.disabled || !this.validAlarm) return;
    const { time, date, days } = this.draft;
    const value = JSON.stringify({ time, date, days });
    this.order.emit({ command: 'alarm_create', value });
  }

  protected alarmAction(command: 'alarm_toggle' | 'alarm_delete', { id, enabled }: StationAlarm): void {
    if (this.disabled) return;
    // Carries the state wanted, not the present one: an alarm that is on sends false.
    this.order.emit({ command, value: JSON.stringify({ id, enabled: !enabled }) });
  }
}
