/*
 * Edits one condition in place. The getters work out from the condition which kind of field fits
 * it: clock, weekday, choice or free text. The setters write the answer back into the same object
 * and emit onChange, which carries no value, so a listener reads the condition itself. Both option
 * lists pass through one StableSelectItems, because the getters build fresh arrays on every read.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import type { SelectOption } from '../../../ui-kit/base/forms';
import { InputComponent } from '../../../ui-kit/input/input.component';
import { SelectComponent } from '../../../ui-kit/select/select.component';
import { SelectTimeComponent, type TimeChoice } from '../../pickers/select-time.component';
import { SelectWeekdayComponent, type WeekdayChoice } from '../../pickers/select-weekday.component';
import type { ConditionExOption } from '../model/payload';
import type { RuleCondition } from '../model/rule-condition';
import { clockValue, weekdayValue } from '../model/time-value';
import { ON_OFF } from '../on-off';
import {
  getComparisonSelectItems,
  getSelectItems,
  getSelectValue,
  isChoiceCondition,
  StableSelectItems,
} from './condition-choices';

/** The fields of one condition; they write into it. */
@Component({
  selector: 'app-condition-editor',
  imports: [FormsModule, InputComponent, SelectComponent, SelectTimeComponent, SelectWeekdayComponent],
  templateUrl: './condition-editor.component.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-3);
    }
  `,
})
export class ConditionEditorComponent extends BaseControlComponent {
  @Input({ required: true }) condition!: RuleCondition;
  @Output() onChange = new EventEmitter<void>();
  @Output() onValidityChange = new EventEmitter<boolean>();

  protected readonly onOffItems = ON_OFF;
  protected readonly getSelectValue = getSelectValue;
  private readonly lists = new StableSelectItems();

  /** Values that the hub offers for the setting. */
  protected get exItems(): ConditionExOption[] {
    return this.condition.parent.offeredValues(this.condition.settingName);
  }

  protected get isWeekday(): boolean {
    // A weekday condition may hold the comparison 0 or an odd value, so the test is against null
    // and not for truth.
    return this.condition.weekday !== null;
  }

  protected get isClock(): boolean {
    // Weekdays are kept on the same setting as the clock, so isTime alone would show the clock for
    // them too.
    return this.condition.isTime && !this.isWeekday;
  }

  protected get isText(): boolean {
    return !this.condition.isTime && !isChoiceCondition(this.condition);
  }

  protected get comparisons(): SelectOption[] {
    const { condition, lists, ui } = this;
    // The condition serves as the key. As long as ids and titles agree, the array handed out first
    // comes back, so the select does not see new options at each change detection.
    return lists.stableSelectItems(condition, getComparisonSelectItems(condition, ui.lcl));
  }

  /** Days are equal or not there: hubs that know no comparison for them get no field with nothing in it. */
  protected get showsComparison(): boolean {
    // The clock is left out because its picker reports the comparison together with the time. For
    // a weekday the field appears if the hub's list contains the comparison now set: with
    // comparison 0 and no option 0, it stays hidden.
    if (!this.isWeekday) return !this.isClock;
    return this.comparisons.some(({ id }) => id === this.condition.condition);
  }

  protected itemsOf(items: ConditionExOption[]): SelectOption[] {
    // The key is the array itself, so a list is found again when the same array object is passed,
    // not merely an equal one.
    return this.lists.stableSelectItems(items, getSelectItems(items));
  }

  protected setConditionComparison(option: SelectOption | undefined): void {
    // Unlike the value, a comparison cannot be cleared: the old one stays and nothing is emitted.
    if (!option) return;
    this.condition.condition = Number(option.id);
    this.onChange.emit();
  }

  /** A cleared field leaves no value. */
  protected setConditionValue(option: SelectOption | undefined): void {
    this.condition.value = option ? option.id : null;
    this.onChange.emit();
  }

  protected setTimeCondition({ type, hour, minute }: TimeChoice): void {
    this.take(type, clockValue(hour, minute));
  }

  protected setWeekdayCondition({ type, weekday }: WeekdayChoice): void {
    this.take(type, weekdayValue(weekday));
  }

  private take(comparison: number, value: string): void {
    const { condition } = this;
    // A picker may report the choice that is already there. Without this test that would count as
    // a change by the user. Values are texts, so === compares what they say.
    if (condition.condition === comparison && condition.value === value) return;
    condition.condition = comparison;
    condition.value = value;
    this.onChange.emit();
  }
}
