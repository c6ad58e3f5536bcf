/*
 * Keeps the hour and minute as typed text and emits numbers only when both parts are valid. Each
 * edit goes through emitTime, which first reports the validity and then, for a valid time, updates
 * currentHour and currentMinute and emits the choice. The inputs are read into the texts once, in
 * onInit.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import type { SelectOption } from '../../ui-kit/base/forms';
import { SelectComponent } from '../../ui-kit/select/select.component';

export interface TimeChoice {
  /** How it compares. */
  type: number;
  hour: number;
  minute: number;
}

type Part = 'hour' | 'minute';

const LARGEST: Record<Part, number> = { hour: 23, minute: 59 };

/**
 * Null and undefined count as 0, so both give '00'; 7 gives '07'.
 */
const twoDigits = (value: string | number | null | undefined): string => String(value ?? 0).padStart(2, '0');

/** At, before or after a time of day. What is typed and no time is kept and reported, but never handed on. */
@Component({
  selector: 'app-select-time',
  imports: [SelectComponent],
  templateUrl: './select-time.component.html',
  styleUrls: ['../../ui-kit/field/field.css', './select-time.component.css'],
})
export class SelectTimeComponent extends BaseControlComponent {
  /**
   * The clock is read when the component is created, and matters only where the caller binds
   * nothing: a bound null shows as 00.
   */
  @Input() currentHour: number | null | undefined = new Date().getHours();
  @Input() currentMinute: number | null | undefined = new Date().getMinutes();
  @Input() currentType = 0;
  @Input() emitInitialValue = true;

  @Output() onChange = new EventEmitter<TimeChoice>();
  @Output() onValidityChange = new EventEmitter<boolean>();

  protected readonly types: SelectOption[] = [
    { id: 0, title: this.ui.lcl.actions.condition_time_equals },
    { id: 1, title: this.ui.lcl.actions.time_before },
    { id: 2, title: this.ui.lcl.actions.time_after },
  ];
  protected readonly parts: readonly Part[] = ['hour', 'minute'];
  protected readonly texts: Record<Part, string> = { hour: '', minute: '' };

  override onInit(): void {
    this.texts.hour = twoDigits(this.currentHour);
    this.texts.minute = twoDigits(this.currentMinute);
    if (!this.types.some(({ id }) => id === this.currentType)) this.currentType = 0;
    if (this.emitInitialValue) this.emitTime();
    else this.onValidityChange.emit(this.valid);
  }

  get valid(): boolean {
    return this.parts.every((part) => this.isValid(part));
  }

  /**
   * The pattern comes first because Number alone would take '' as 0 and '+5' as 5.
   */
  validPart(text: string, maximum: number): boolean {
    return /^[0-9]{1,2}$/.test(text) && Number(text) <= maximum;
  }

  protected isValid(part: Part): boolean {
    return this.validPart(this.texts[part], LARGEST[part]);
  }

  setTimePart(part: Part, text: string): void {
    this.texts[part] = text;
    this.emitTime();
  }

  /** When the field is left. */
  formatPart(part: Part): void {
    // Padding waits until the field is left: done while typing, it would turn the 1 of 12 into 01.
    // Nothing is emitted, as the number stays the same.
    if (this.isValid(part)) this.texts[part] = twoDigits(this.texts[part]);
  }

  selectType(option: SelectOption | undefined): void {
    if (!option) return;
    this.currentType = Number(option.id);
    this.emitTime();
  }

  emitTime(): void {
    const { valid, texts, currentType: type } = this;
    this.onValidityChange.emit(valid);
    // After 7:00, a minute of 60 emits false and stops here, so currentHour and currentMinute stay
    // at 7 and 0.
    if (!valid) return;
    const [hour, minute] = [Number(texts.hour), Number(texts.minute)];
    this.currentHour = hour;
    this.currentMinute = minute;
    this.onChange.emit({ type, hour, minute });
  }
}
