import type { FormGroup } from '@angular/forms';
import type { LocalizationDictionary } from '../../assets/texts';

/** Texts under the inputs by name; `message` stands under the form, `warning` marks it as a confirmation. */
export type FormErrors = Record<string, string | boolean | undefined> & {
  message?: string;
  warning?: boolean;
};

/** What the checks read of an input's description. */
export interface CheckedInput {
  name: string;
  required?: boolean;
  hidden?: boolean;
  hidden2?: boolean;
}

type ErrorTexts = LocalizationDictionary['errors'] & { notLatin: string };

function add(errors: FormErrors, name: string, text: string): void {
  errors[name] ??= text;
  errors.message ??= text;
}

function errorText(name: string, failures: Record<string, unknown>, texts: ErrorTexts): string | null {
  const withLength = (text: string, failure: unknown) =>
    text.replace(':length:', String((failure as { requiredLength: number }).requiredLength));
  if (failures['required']) return texts.required;
  if (failures['minlength']) return withLength(texts.minlength, failures['minlength']);
  if (failures['maxlength']) return withLength(texts.maxlength, failures['maxlength']);
  if (failures['latin']) return texts.notLatin.replace(':letter:', String(failures['latin']));
  if (failures['pattern']) return name === 'email' ? texts.email : texts.pattern;
  return null;
}

/** The text of the first visible input that fails: one thing at a time is enough to mend. */
export function formErrors(form: FormGroup, inputs: readonly CheckedInput[], texts: ErrorTexts): FormErrors {
  const errors: FormErrors = {};
  for (const [name, control] of Object.entries(form.controls)) {
    const input = inputs.find((item) => item.name === name);
    if (input?.hidden || input?.hidden2 || !control.errors) continue;
    const text = errorText(name, control.errors, texts);
    if (text === null) continue;
    add(errors, name, text);
    break;
  }
  return errors;
}

/** Rooms need a name each. */
export function roomErrors(
  rooms: readonly { inputs: readonly CheckedInput[]; form: FormGroup }[],
  texts: LocalizationDictionary['errors'],
): FormErrors {
  const errors: FormErrors = {};
  for (const { inputs, form } of rooms) {
    if (form.value['name']) continue;
    for (const input of inputs) if (input.required) add(errors, input.name, texts.required);
  }
  return errors;
}
