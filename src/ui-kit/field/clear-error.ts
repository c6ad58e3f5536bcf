import type { FormGroup } from '@angular/forms';
import type { FormErrors } from '../../core/ui/form-errors';

/**
 * Any change of the form may mend it, so the field's error and the form's message go with it. This lasts as long as the
 * form: a field that is hidden meanwhile must not come back with an old error.
 */
export function clearErrorOnChange(
  form: FormGroup,
  name: string | undefined,
  ui: { errors: FormErrors },
): void {
  form.valueChanges.subscribe(() => {
    if (name) delete ui.errors[name];
    delete ui.errors.message;
  });
}
