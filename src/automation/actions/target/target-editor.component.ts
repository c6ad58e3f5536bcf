/*
 * Shows the parameter of a rule's action and writes each change straight into the rule, then emits
 * onChange without a payload. The getters ask the target-parameter functions anew at every read,
 * so another action in the same rule brings its own title, value and variables. Typed text and
 * inserted variables go through those functions, which turn names of settings into the hub's
 * tokens where the action allows them; a chosen option skips them.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule, type FormGroup } from '@angular/forms';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import type { SelectOption } from '../../../ui-kit/base/forms';
import { CheckboxComponent } from '../../../ui-kit/checkbox/checkbox.component';
import { InputComponent } from '../../../ui-kit/input/input.component';
import { SelectComponent } from '../../../ui-kit/select/select.component';
import { getSelectItems, getSelectValue, StableSelectItems } from '../condition/condition-choices';
import type { AutomationRule } from '../model/automation-rule';
import type { ConditionExOption, ParameterDescriptor } from '../model/payload';
import type { RuleTemplateVariable } from '../model/template-variables';
import { ON_OFF } from '../on-off';
import {
  actionParameterValue,
  getActionParameterConfig,
  insertActionTemplateVariable,
  isActionTemplateMode,
  setActionParameterValue,
} from './target-parameter';

/** The fields of what a rule does; they write into it. */
@Component({
  selector: 'app-target-editor',
  imports: [CheckboxComponent, FormsModule, InputComponent, SelectComponent],
  templateUrl: './target-editor.component.html',
  styleUrls: ['../../text-button.css', './target-editor.component.css'],
})
export class TargetEditorComponent extends BaseControlComponent {
  @Input({ required: true }) action!: AutomationRule;
  /** The rule's form: it holds whether a message is critical. */
  @Input({ required: true }) form!: FormGroup;

  @Output() onChange = new EventEmitter<void>();
  @Output() onChoose = new EventEmitter<void>();

  protected readonly onOffItems = ON_OFF;
  protected readonly getSelectValue = getSelectValue;
  private readonly lists = new StableSelectItems();

  protected get config(): ParameterDescriptor | null {
    return getActionParameterConfig(this.action);
  }

  protected get title(): string {
    // An empty title falls back to the general word for a value too, as does a missing config.
    return this.config?.title || this.ui.lcl.main.value;
  }

  protected get text(): unknown {
    return actionParameterValue(this.action);
  }

  protected get variables(): RuleTemplateVariable[] {
    // Empty unless the text may hold settings, so none can be offered for an on/off or list
    // parameter.
    return isActionTemplateMode(this.action) ? this.action.templateVariables : [];
  }

  protected itemsOf(items: ConditionExOption[]): SelectOption[] {
    return this.lists.stableSelectItems(items, getSelectItems(items));
  }

  /** A cleared field leaves no value. */
  protected setActionParameter(option: SelectOption | undefined): void {
    // The id is stored as it is: the cast converts nothing at run time, so a numeric id stays a
    // number.
    this.action.device_parameter = option ? (option.id as string) : null;
    this.onChange.emit();
  }

  protected setText(text: string): void {
    setActionParameterValue(this.action, text);
    this.onChange.emit();
  }

  protected insert({ label }: RuleTemplateVariable): void {
    // Appends to the end of the text, with a space between where one is needed.
    insertActionTemplateVariable(this.action, label);
    this.onChange.emit();
  }
}
