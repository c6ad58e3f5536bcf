import type { AbstractControl, FormGroup } from '@angular/forms';

/** What the walk needs to know of an input: hidden ones do not count. */
export interface FormInput {
  name: string;
  hidden?: boolean;
  hidden2?: boolean;
}

/** A group of named controls; a list of controls counts as one control. */
const isGroup = (control: AbstractControl): control is FormGroup =>
  'controls' in control && !Array.isArray(control.controls);

/** Marks what the user can see as touched, so that errors show, and reports whether each control is valid. */
export function markFormTouched(
  form: FormGroup,
  onValidity?: (valid: boolean) => void,
  inputs?: FormInput[],
): void {
  const visit = (control: AbstractControl) => {
    control.markAsTouched();
    // Not `valid`: that is false for a disabled control, which nobody could correct.
    onValidity?.(!control.invalid);
  };
  form.markAsTouched();
  for (const [name, control] of Object.entries(form.controls)) {
    const input = inputs?.find((item) => item.name === name);
    if (input?.hidden || input?.hidden2) continue;
    if (isGroup(control)) Object.values(control.controls).forEach(visit);
    else visit(control);
  }
}

export function isFormValid(form: FormGroup, inputs?: FormInput[]): boolean {
  let valid = true;
  markFormTouched(form, (one) => (valid &&= one), inputs);
  return valid;
}
