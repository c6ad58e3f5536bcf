import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { UpDownComponent } from '../../ui-kit/up-down/up-down.component';
import { UnfoldedDirective } from '../unfolded.directive';
import type { ScriptStep } from './scripts-model';

const isParts = (parameter: unknown): boolean => typeof parameter === 'object' && parameter !== null;

/** The steps of a scene, a row each; the open one shows its value and its delay. Whoever shows the list opens them. */
@Component({
  selector: 'app-step-list',
  imports: [ButtonComponent, FormComponent, SvgIconComponent, UnfoldedDirective, UpDownComponent],
  templateUrl: './step-list.component.html',
  styleUrls: ['../rows.css', './step-list.component.css'],
})
export class StepListComponent extends BaseControlComponent {
  @Input() steps: readonly ScriptStep[] = [];
  /** Rows are chosen, not opened. */
  @Input() changeMode = false;

  @Output() onToggle = new EventEmitter<ScriptStep>();
  @Output() onDelete = new EventEmitter<ScriptStep>();
  @Output() onChange = new EventEmitter<void>();

  protected readonly inputs: InputDescriptor[] = [
    { name: 'value', type: 'text', title: this.ui.lcl.main.value },
    { name: 'delay', type: 'text', title: this.ui.lcl.main.delay },
  ];
  protected readonly form = this.createForm(this.inputs);

  private open?: ScriptStep | null;

  /** Its fields are filled when it opens, never while somebody types. */
  @Input()
  set expanded(step: ScriptStep | null | undefined) {
    if (step === this.open) return;
    this.open = step;
    const { parameter, delay } = step ?? {};
    const range = step?.device_function.range;
    Object.assign(this.inputs[0], {
      type: range ? 'number' : 'text',
      description: range?.join(' – '),
    });
    // A value of several parts cannot be typed: it is shown, and stays as it is.
    this.inputs[0].readonly = isParts(parameter);
    const value = isParts(parameter) ? step!.displayParameter : (parameter ?? '');
    this.form.setValue({ value, delay: delay ?? '' }, { emitEvent: false });
  }

  get expanded(): ScriptStep | null | undefined {
    return this.open;
  }

  protected toggle(step: ScriptStep): void {
    // They were another step's.
    this.ui.errors = {};
    this.onToggle.emit(step);
  }

  override onInit(): void {
    this.listen(this.form.valueChanges, ({ value, delay }) => {
      if (!this.open) return;
      if (!isParts(this.open.parameter)) this.open.parameter = value;
      this.open.delay = delay;
      this.onChange.emit();
    });
  }
}
