import type { FormGroup } from '@angular/forms';
import type { CustomSetting, CustomSettingField, IconPack } from '../core/records/hub';
import type { InputDescriptor, ManualInputOptions, SelectOption } from '../ui-kit/base/forms';

export interface CustomFields {
  /** Of the editor. */
  inputs: InputDescriptor[];
  filterInputs: InputDescriptor[];
  disabledSourceField: string;
}

/** The icons that a page brings along; none without the name of who has them. */
export function resolveIconPack(setting: CustomSetting | null | undefined): IconPack | undefined {
  const isObject = (value: unknown): value is IconPack => typeof value === 'object' && value !== null;
  const source = [setting?.icon_pack, setting?.plugin?.icon_pack].find(isObject);
  const provider = typeof source?.provider === 'string' ? source.provider.trim().toLowerCase() : '';
  if (!source || !provider) return undefined;
  const version = Number(source.version ?? 1);
  const address = source.base_url ?? source.baseUrl;
  return {
    provider,
    version: Number.isFinite(version) && version > 0 ? version : 1,
    ...(typeof address === 'string' && address.trim() && { base_url: address.trim() }),
  };
}

function descriptor(field: CustomSettingField, iconPack?: IconPack): InputDescriptor {
  return {
    name: field.id,
    title: field.name,
    type: field.type,
    // How a file would reach the hub is not known: a form holds only its name.
    hidden: field.type === 'file',
    // Else it would show today, and save nothing.
    optional: field.type === 'calendar',
    class: field.class,
    items: field.items as SelectOption[] | undefined,
    defaultValue: field.defaultValue,
    required: field.required,
    multi: field.multi,
    visibleField: field.visibleField,
    visibleFieldValue: field.visibleFieldValue,
    requireOneOf: field.requireOneOf,
    manualInput: field.manualInput as ManualInputOptions | undefined,
    iconPack: field.type === 'select' ? iconPack : undefined,
  };
}

/** The inputs of the editor and of the filter, from what the hub says of the page's fields. */
export function describeFields(setting: CustomSetting | null | undefined, iconPack?: IconPack): CustomFields {
  const fields = setting?.fields ?? [];
  const inputs: InputDescriptor[] = [];
  for (const field of fields) {
    inputs.push(descriptor(field, iconPack));
    const typed = field.manualInput?.id;
    // What is typed into a select goes into a control of its own.
    if (typed && !inputs.some(({ name }) => name === typed)) {
      inputs.push({ name: typed, type: 'text', hidden: true, required: false });
    }
  }
  return {
    inputs,
    filterInputs: fields.filter((field) => field.filter).map((field) => descriptor(field, iconPack)),
    disabledSourceField: fields.find((field) => field.disabled_field === true)?.id ?? '',
  };
}

/** 0 is a choice; off and empty are none. */
export const chosenValue = (value: unknown): unknown => (value === 0 ? 0 : value || null);

/** Shows a card; what it lacks begins as its field says. */
export function fillForm(
  { controls }: FormGroup,
  fields: readonly CustomSettingField[],
  inputs: readonly InputDescriptor[],
  card: Record<string, unknown>,
): void {
  for (const { id, manualInput } of fields) {
    const fallback = chosenValue(inputs.find(({ name }) => name === id)?.defaultValue);
    controls[id]?.setValue(id in card ? card[id] : fallback);
    if (manualInput?.id) controls[manualInput.id]?.setValue(card[manualInput.id] ?? null);
  }
}

/** A field that wants something chosen or typed, and has neither. */
export function unanswered(
  inputs: readonly InputDescriptor[],
  { controls }: FormGroup,
): InputDescriptor | undefined {
  return inputs.find(({ name, hidden, hidden2, manualInput, requireOneOf }) => {
    const typed = manualInput?.id && controls[manualInput.id];
    const chosen = controls[name];
    const isAsked = requireOneOf && !hidden && !hidden2;
    return isAsked && typed && chosen && chosenValue(chosen.value) === null && !`${typed.value ?? ''}`.trim();
  });
}
