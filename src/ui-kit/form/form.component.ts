import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { PeriodRange } from '../../core/helpers/period';
import type { FormErrors } from '../../core/ui/form-errors';
import { BaseControlComponent } from '../base/base-control.component';
import type { InputDescriptor } from '../base/forms';
import { ButtonComponent } from '../button/button.component';
import { CalendarComponent } from '../calendar/calendar.component';
import { CheckboxComponent } from '../checkbox/checkbox.component';
import { InputComponent, type FileSelection } from '../input/input.component';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';
import { SelectComponent } from '../select/select.component';
import { updateVisibility, type VisibilityRule } from './visibility';

const FAILED_FIELD = '.input-error :is(input, textarea, .opener[tabindex="0"])';
/** These types have a row of their own; every other one is the type of a text field. */
const KINDS = ['title', 'checkbox', 'label', 'html', 'text_button', 'select', 'calendar', 'button'];

let forms = 0;

/** Draws a list of inputs against the form that was built from it, a row each. */
@Component({
  selector: 'app-form',
  imports: [
    ButtonComponent,
    CalendarComponent,
    CheckboxComponent,
    InputComponent,
    SafeHtmlPipe,
    SelectComponent,
  ],
  templateUrl: './form.component.html',
  styleUrl: './form.component.css',
})
export class FormComponent extends BaseControlComponent {
  @Input() inputs?: InputDescriptor[];
  @Input() form?: FormGroup;
  @Input() showErrors = true;
  @Input() showDescription = false;
  @Input() modern = false;
  /** A screen may decide by a rule of its own what is shown. */
  @Input() visibility: VisibilityRule = updateVisibility;

  @Output() onClickTextButton = new EventEmitter<InputDescriptor>();
  @Output() onClickButton = new EventEmitter<InputDescriptor>();
  @Output() onEnter = new EventEmitter<void>();
  @Output() onFileSelected = new EventEmitter<FileSelection>();

  protected readonly id = `form-${++forms}-error-`;
  /** The errors that have been looked at. */
  private seenErrors?: FormErrors;

  /** How many inputs are on show. */
  get length(): number {
    return this.shown.length;
  }

  private get shown(): InputDescriptor[] {
    return this.inputs?.filter((input) => !input.hidden && !input.hidden2) ?? [];
  }

  /** Of several forms on a page with a field of this name, one that is filled is not meant by "required". */
  protected errorOf(name: string): string | boolean | undefined {
    const error = this.ui.errors[name];
    const isFilled = String(this.form?.controls[name]?.value ?? '').trim() !== '';
    return isFilled && error === this.ui.lcl.errors.required ? undefined : error;
  }

  /** What is wrong with a field; a field that is only marked takes the form's message. */
  protected errorText(name: string): string | undefined {
    const error = this.errorOf(name);
    const text = error === true ? this.ui.errors.message : error;
    return this.showErrors && typeof text === 'string' && text ? text : undefined;
  }

  /** Here, or in another form of the page that has a field of this name. */
  protected get saidAtField(): boolean {
    return this.shown.some(({ name }) => this.ui.errors[name]);
  }

  override onInit(): void {
    this.updateInputs();
  }

  /** The first field with an error takes the focus: it may be far above the button. */
  override onAfterViewChecked(): void {
    const { errors } = this.ui;
    if (errors === this.seenErrors) return;
    this.seenErrors = errors;
    this.after(0, () => {
      // Of several forms the first one has been faster.
      if (document.activeElement?.closest('.input-error')) return;
      this.element.nativeElement.querySelector<HTMLElement>(FAILED_FIELD)?.focus();
    });
  }

  /** Errors that came in the same turn belong to the form that takes its place. */
  override onDestroy(): void {
    if (this.ui.errors === this.seenErrors) this.ui.errors = {};
  }

  /**
   * Shows and hides inputs and options by what the form holds now. Typing alone does not: rows must not come and go under
   * the finger.
   */
  updateInputs(): void {
    if (this.form) this.visibility(this.inputs ?? [], this.form);
  }

  protected kindOf(input: InputDescriptor): string {
    return KINDS.find((kind) => kind === input.type) ?? 'input';
  }

  protected select(): void {
    this.updateInputs();
  }

  protected setCalendar(range: PeriodRange, name: string): void {
    this.form?.controls[name].setValue(range);
  }

  /** The kind of period that the control holds. */
  protected getPeriod(name: string): number {
    return this.periodOf(name)?.period ?? 0;
  }

  protected getDate(name: string): Date {
    return new Date(this.periodOf(name)?.date ?? Date.now());
  }

  /** The last day of the range that the control holds. */
  protected getUntil(name: string): Date | undefined {
    const finish = this.periodOf(name)?.finish;
    return finish && new Date(finish);
  }

  protected clickTextButton(input: InputDescriptor): void {
    this.onClickTextButton.emit(input);
  }

  protected clickButton(input: InputDescriptor): void {
    this.onClickButton.emit(input);
  }

  protected enter(): void {
    this.onEnter.emit();
  }

  protected fileSelected(file: FileSelection): void {
    this.onFileSelected.emit(file);
  }

  protected periodOf(name: string): PeriodRange | undefined {
    return this.form?.controls[name]?.value || undefined;
  }
}
