import type { FormGroup } from '@angular/forms';
import type { InputDescriptor, SelectOption } from '../base/forms';

function isHidden(input: InputDescriptor, value: unknown): boolean {
  if (input.visibleFieldEmptyValue) return Boolean(value);
  if (input.visibleFieldValue !== undefined && input.visibleFieldValue !== null) {
    return value !== input.visibleFieldValue;
  }
  return !value;
}

/** Writes `hidden2` of every input and option that depends on the value of another input. */
export function updateVisibility(inputs: readonly InputDescriptor[], form: FormGroup): void {
  for (const input of inputs) {
    if (input.visibleField) input.hidden2 = isHidden(input, form.controls[input.visibleField]?.value ?? null);
    if (input.type !== 'select') continue;
    for (const option of Object.values<SelectOption>(input.items ?? {})) {
      const control = form.controls[option.visibleField ?? ''];
      if (control && option.visibleFieldValue) option.hidden2 = control.value !== option.visibleFieldValue;
    }
  }
}
