/*
 * Turns the actions in an event's payload into forms, and the filled forms back into the payload
 * of a request. getStructuredActions drops entries without id or title, merges preset and last
 * requested values into the fields and has each form built by the function it is given. Before
 * sending, a caller asks canRequestStructuredAction and missingFields, then takes the result of
 * buildStructuredActionPayload. Nothing here sends a request itself.
 */
import type { FormGroup } from '@angular/forms';
import type { LocalizationDictionary } from '../../../assets/texts';
import { textOf } from '../../../assets/texts/look-up';
import { isEmpty } from '../../../core/helpers/is-empty';
import { soundRecords } from '../../../core/records/intake';
import type { InputDescriptor } from '../../../ui-kit/base/forms';
import type { StructuredEventPayload } from '../event-records';

/** Something that the hub offers to do about an event. */
export interface EventAction {
  id: string | number;
  title: string;
  /** "available", "requested", "processing", "applied", "failed", or a text of the hub's own. */
  status?: string;
  /**
   * Wins over the program's own text for the status.
   */
  status_label?: string;
  /** Sent with the request, as it is. */
  payload?: Record<string, unknown>;
  /** What the last request said. */
  requested_payload?: Record<string, unknown>;
  payload_schema?: { fields?: EventActionField[] };
}

export interface EventActionField {
  name?: string;
  label?: string;
  unit?: string;
  kind?: string;
  required?: boolean;
  default?: unknown;
}

export interface EventActionReply {
  action_id: string | number;
  action?: EventAction;
}

/** An action as the sheet shows it. */
export interface ShownAction extends EventAction {
  fields: (EventActionField & { name: string; value: unknown })[];
  inputs: InputDescriptor[];
  form: FormGroup;
  /** A request is under way, here or at the hub. */
  busy: boolean;
}

const UNDER_WAY: (string | undefined)[] = ['requested', 'processing'];

export function getStructuredActions(
  payload: StructuredEventPayload,
  createForm: (inputs: InputDescriptor[]) => FormGroup,
): ShownAction[] {
  return soundRecords(payload.actions ?? [])
    .filter(({ id, title }) => !isEmpty(id) && !isEmpty(title))
    .map((action) => {
      // The later spread wins: what was last requested takes the place of the preset value of the
      // same name.
      const values = { ...action.payload, ...action.requested_payload };
      // A value of 0, false or an empty string holds; the default steps in for null or undefined.
      const fields = soundRecords(action.payload_schema?.fields ?? [])
        .filter((field): field is EventActionField & { name: string } => Boolean(field.name))
        .map((field) => ({ ...field, value: values[field.name] ?? field.default ?? '' }));
      const inputs = getStructuredActionInputs(fields);
      return { ...action, fields, inputs, form: createForm(inputs), busy: UNDER_WAY.includes(action.status) };
    });
}

function getStructuredActionInputs(fields: ShownAction['fields']): InputDescriptor[] {
  // A yes-or-no field becomes a checkbox and shows no unit; a number field named minutes with the
  // unit min is titled "minutes, min".
  return fields.map(({ name, label, unit, kind, required, value }) => {
    const isFlag = kind === 'boolean';
    return {
      name,
      title: `${label || name}${unit && !isFlag ? `, ${unit}` : ''}`,
      type: isFlag ? 'checkbox' : kind === 'number' ? 'number' : 'text',
      number: kind === 'number',
      required,
      defaultValue: isFlag ? isTrue(value) : value,
    };
  });
}

/**
 * Both are asked, because busy can be set when a request starts, while the status still says
 * available.
 */
export const canRequestStructuredAction = ({ status, busy }: ShownAction): boolean =>
  status === 'available' && !busy;

export function getStructuredActionStatus(
  { status, status_label }: EventAction,
  texts: LocalizationDictionary['events'],
): string {
  if (!status || status === 'available') return '';
  // A label sent along comes first, then the translation, then the bare status.
  return status_label || (textOf(texts, `event_action_status_${status}`) ?? status);
}

/**
 * Strict comparison with four spellings: the text "yes" or the number 2 counts as false.
 */
const isTrue = (value: unknown): boolean => [true, 'true', 1, '1'].includes(value as string);

const valueOf = ({ form }: ShownAction, { name, value }: ShownAction['fields'][number]): unknown => {
  // The form holds what was typed; without a control of that name the prefilled value is used.
  const control = form.controls[name];
  return control ? control.value : value;
};

/** Fields that must be filled in first. */
export const missingFields = (action: ShownAction): string[] =>
  action.fields
    .filter((field) => field.required && field.kind !== 'boolean' && isEmpty(valueOf(action, field)))
    .map(({ name }) => name);

/** An empty number says nothing: it must not reach the hub as 0. */
export function buildStructuredActionPayload(action: ShownAction): Record<string, unknown> {
  // A copy, since keys are set and deleted below; preset keys that have no field are sent on
  // untouched.
  const payload = { ...action.payload };
  for (const field of action.fields) {
    const value = valueOf(action, field);
    // Checkbox values become real booleans. For numbers, '21' becomes 21, an empty one removes the
    // preset too, and text that is no number leaves the preset in place.
    if (field.kind === 'boolean') payload[field.name] = isTrue(value);
    else if (field.kind !== 'number') payload[field.name] = value;
    else if (isEmpty(value)) delete payload[field.name];
    else if (!Number.isNaN(Number(value))) payload[field.name] = Number(value);
  }
  return payload;
}
