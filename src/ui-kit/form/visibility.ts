/*
 * Decides which inputs and options are hidden by comparing control values with the rules on the
 * descriptors. The result is written into the descriptors themselves, so it holds until the rule
 * runs again.
 */
import type { FormGroup } from '@angular/forms';
import type { InputDescriptor, SelectOption } from '../base/forms';

/** Writes `hidden2` of every input and option that depends on the value of another input. */
export type VisibilityRule = (inputs: readonly InputDescriptor[], form: FormGroup) => void;

/**
 * The order counts: a wish for emptiness beats a wanted value, and with neither any truthy value
 * shows the input.
 */
function isHidden(input: InputDescriptor, value: unknown): boolean {
  if (input.visibleFieldEmptyValue) return Boolean(value);
  if (input.visibleFieldValue !== undefined && input.visibleFieldValue !== null) {
    return value !== input.visibleFieldValue;
  }
  return !value;
}

export const updateVisibility: VisibilityRule = (inputs, form) => {
  for (const input of inputs) {
    if (input.visibleField) input.hidden2 = isHidden(input, form.controls[input.visibleField]?.value ?? null);
  }
  updateOptions(inputs, form);
};

export const updateOptions: VisibilityRule = (inputs, form) => {
  for (const input of inputs) {
    if (input.type !== 'select') continue;
    for (const option of Object.values<SelectOption>(input.items ?? {})) {
      const control = form.controls[option.visibleField ?? ''];
      // When `mode` holds "manual", an option that wants "auto" is hidden.
      if (control && option.visibleFieldValue) option.hidden2 = control.value !== option.visibleFieldValue;
    }
  }
};
