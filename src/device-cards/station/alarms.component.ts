import { Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { dateText } from '../../core/helpers/dates';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { alarmNextTime, isValidAlarm, WEEKDAYS, type StationAlarm } from './alarms';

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
  @Input() disabled = false;
  @Output() order = new EventEmitter<AlarmCommand>();

  protected readonly weekdays = WEEKDAYS;
  protected alarmTime = '07:00';
  protected alarmDate = dateText(new Date(), 'yyyy-MM-dd');
  protected alarmDays: string[] = [];

  protected get next(): StationAlarm | undefined {
    return this.alarms.find((alarm) => alarmNextTime(alarm, new Date()));
  }

  protected get validAlarm(): boolean {
    return isValidAlarm({ time: this.alarmTime, date: this.alarmDate, days: this.alarmDays }, new Date());
  }

  protected alarmDescription({ days, date }: StationAlarm): string {
    if (!days?.length) return date ?? '';
    const names = this.ui.lcl.station.days;
    return WEEKDAYS.flatMap((day, index) => (days.includes(day) ? names[index] : [])).join(', ');
  }

  protected toggleDay(day: string): void {
    if (this.disabled) return;
    const { alarmDays } = this;
    this.alarmDays = alarmDays.includes(day)
      ? alarmDays.filter((other) => other !== day)
      : [...alarmDays, day];
  }

  protected createAlarm(): void {
    if (!this.validAlarm) return;
    const value = JSON.stringify({ time: this.alarmTime, date: this.alarmDate, days: this.alarmDays });
    this.order.emit({ command: 'alarm_create', value });
  }

  protected alarmAction(command: 'alarm_toggle' | 'alarm_delete', { id, enabled }: StationAlarm): void {
    this.order.emit({ command, value: JSON.stringify({ id, enabled: !enabled }) });
  }
}
