import {
  FormArray,
  FormControl,
  FormGroup,
  Validators,
  type AbstractControl,
  type ValidatorFn,
} from '@angular/forms';
import { strangeLetter } from '../../core/helpers/latin';
import type { IconPack } from '../../core/records/hub';

/** One choice of a select. */
export interface SelectOption {
  id?: unknown;
  value?: unknown;
  title?: string;
  icon?: string;
  /** Hidden by its visibility rule; the form writes it. */
  hidden2?: boolean;
  visibleField?: string;
  visibleFieldValue?: unknown;
  [field: string]: unknown;
}

/** One choice, or several, without those that were offered and are not any more. */
export function stillOffered(
  value: unknown,
  before: readonly SelectOption[],
  now: readonly SelectOption[],
): unknown {
  const isIn = (options: readonly SelectOption[], chosen: unknown) =>
    options.some(({ id, value }) => (id === undefined ? value : id) === chosen);
  const isGone = (chosen: unknown) => isIn(before, chosen) && !isIn(now, chosen);
  if (Array.isArray(value)) return value.some(isGone) ? value.filter((chosen) => !isGone(chosen)) : value;
  return isGone(value) ? null : value;
}

type Choices = SelectOption[] | Record<string, SelectOption>;

export const optionsOf = (choices: Choices | undefined): SelectOption[] =>
  Array.isArray(choices) ? choices : Object.values(choices ?? {});

/** What others have deleted is taken out of the form, too: it holds what the field says, or will say once it is on show. */
export function keepOffered(control: AbstractControl | undefined, before?: Choices, now?: Choices): void {
  const options = optionsOf(now);
  // A list that comes anew may be empty for a moment.
  const value = options.length ? stillOffered(control?.value, optionsOf(before), options) : control?.value;
  if (value !== control?.value) control?.setValue(value, { emitEvent: false });
}

/** Free text beside the choices of a select. */
export interface ManualInputOptions {
  /** The control of the same form that takes the text. */
  id?: string;
  placeholder?: string;
  createTitle?: string;
  [field: string]: unknown;
}

/** One input of a form. Screens may put fields of their own on it. */
export interface InputDescriptor {
  name: string;
  /** "title", "checkbox", "label", "html", "text_button", "select", "calendar", "button", or a text input's type. */
  type?: string;
  title?: string;
  text?: string;
  description?: string;
  required?: boolean;
  /** A calendar that may stay empty, and be emptied again. */
  optional?: boolean;
  minLength?: number;
  maxLength?: number;
  email?: boolean;
  number?: boolean;
  /** No letters of other alphabets: some of them look the same. */
  latin?: boolean;
  defaultValue?: unknown;
  /** The checkbox belongs to a group of this name: the form holds one list for all of them. */
  group?: string;
  items?: SelectOption[] | Record<string, SelectOption>;
  multi?: boolean;
  iconPack?: IconPack;
  manualInput?: ManualInputOptions;
  class?: string;
  rows?: number;
  placeholder?: string;
  autocomplete?: string;
  readonly?: boolean;
  button_title?: string;
  icon?: string;
  hidden?: boolean;
  /** Hidden by the visibility rule; the form writes it. */
  hidden2?: boolean;
  visibleField?: string;
  visibleFieldValue?: unknown;
  visibleFieldEmptyValue?: boolean;
  [field: string]: unknown;
}

/**
 * An input for a key: a look, or a photo, must not be enough to take it along, and browsers must not fill in the password of
 * the account.
 */
export const SECRET = { type: 'password', autocomplete: 'new-password' };

const LOCAL_PART = String.raw`([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*|".+")`;
const DOMAIN = String.raw`(\[\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3}\]|([a-zA-Z\-0-9]+\.)+[a-zA-Z]{2,})`;

export const EMAIL_PATTERN = new RegExp(`^${LOCAL_PART}@${DOMAIN}$`);
const DIGITS_PATTERN = /^[0-9]*$/;

/** Fails with the first character that is not Latin. */
const latinOnly: ValidatorFn = ({ value }) => {
  const letter = strangeLetter(String(value ?? ''));
  return letter ? { latin: letter } : null;
};

/** A screen starts a control with any default that is given; a kit control only with one that says something. */
export type DefaultRule = 'defined' | 'truthy';

export function buildInput(input: InputDescriptor, rule: DefaultRule): FormControl {
  const validators: ValidatorFn[] = [];
  if (input.minLength) validators.push(Validators.minLength(input.minLength));
  if (input.maxLength) validators.push(Validators.maxLength(input.maxLength));
  if (input.email) validators.push(Validators.pattern(EMAIL_PATTERN));
  if (input.latin) validators.push(latinOnly);
  if (input.number) validators.push(Validators.pattern(DIGITS_PATTERN));
  if (input.required) validators.push(Validators.required);
  const given = rule === 'defined' ? input.defaultValue !== undefined : Boolean(input.defaultValue);
  return new FormControl(given ? input.defaultValue : '', validators);
}

export function buildForm(inputs: readonly InputDescriptor[], rule: DefaultRule): FormGroup {
  const controls: Record<string, AbstractControl> = {};
  for (const input of inputs) {
    controls[input.name] = input.group ? new FormArray<AbstractControl>([]) : buildInput(input, rule);
  }
  return new FormGroup(controls);
}
