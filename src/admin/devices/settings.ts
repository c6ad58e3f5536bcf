import type { FormGroup } from '@angular/forms';
import type { LocalizationDictionary } from '../../assets/texts';
import { hubText, type HubText } from '../../core/helpers/hub-text';
import type { DriverStepItem } from '../../core/home/catalog-items';
import { DEVICE_ICONS } from '../../core/home/device-icons';
import type { DriverSetting } from '../../core/records/catalogue';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { updateOptions, type VisibilityRule } from '../../ui-kit/form/visibility';

/** A tab that a driver, or a device, adds to the settings. */
export interface SettingsTab {
  ident: string;
  name?: HubText;
  title?: HubText;
}

/** What the wizard edits: a record of the hub, or of a new device what is known so far. */
export interface EditedDevice {
  id?: number;
  ident?: string;
  name?: string;
  zone_id?: number | null;
  driver_id?: number;
  params?: Record<string, unknown>;
  settings?: unknown[];
  settings_ex_tabs?: SettingsTab[];
}

const ICON_CHOICES = DEVICE_ICONS.map((icon) => ({ id: icon, icon }));

export const iconInput = (name: string, title: string): InputDescriptor => ({
  name,
  title,
  type: 'select',
  items: ICON_CHOICES,
  class: 'icons',
});

/** For a device that does not answer the search. */
export const addressInput = ({ devices }: LocalizationDictionary): InputDescriptor => ({
  name: 'address',
  type: 'text',
  title: devices.discovery_address,
  description: devices.discovery_address_hint,
});

/** These only say something: they need no key, for there is nothing to save. */
const SAYINGS = ['title', 'label', 'html'];

/** Adds the input of a setting, unless nobody is to see it. */
export function addInput(
  inputs: InputDescriptor[],
  setting: (DriverSetting & { hidden2?: boolean }) | undefined,
): void {
  if (!setting || setting.hidden || (!setting.key && !SAYINGS.includes(setting.type ?? ''))) return;
  inputs.push({
    name: setting.key ?? '',
    title: setting.name,
    type: setting.type,
    items: setting.icon_items ? ICON_CHOICES : (setting.items ?? []),
    icon: setting.icon,
    text: setting.text,
    params: setting.params,
    button_title: setting.button_title,
    command: setting.command,
    class: setting.class ?? (setting.icon_items ? 'icons' : undefined),
    required: setting.required,
    multi: setting.multi,
    rows: setting.rows,
    autocomplete: setting.autocomplete,
    description: setting.description,
    hidden2: setting.hidden2 ?? false,
    visibleField: setting.visibleField,
    visibleFieldValue: setting.visibleFieldValue,
    visibleFieldEmptyValue: setting.visibleFieldEmptyValue,
    groupTab: setting.group,
    settingsTab: setting.settingsTab ?? setting.params?.settingsTab,
    readonly: setting.read_only,
    reloadDevice: setting.reload_device,
  });
}

/** The tab of the settings that an input stands in. */
export function getSettingTab(input: InputDescriptor): string {
  const tab = input['settingsTab'] || input['groupTab'];
  return typeof tab === 'string' ? tab : 'settingsAdvanced';
}

export const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);

type Rule = Pick<DriverSetting, 'visibleField' | 'visibleFieldValue' | 'visibleFieldEmptyValue'>;

/** Whether a rule hides its setting while the field that it names holds this. */
export function isHiddenBy({ visibleFieldValue, visibleFieldEmptyValue }: Rule, value: unknown): boolean {
  const nothing = !value || isEmpty(value);
  if (visibleFieldEmptyValue) return !nothing;
  // Selects and text fields give texts for the numbers that drivers name.
  if (!isEmpty(visibleFieldValue)) return String(value ?? '') !== String(visibleFieldValue);
  return nothing;
}

/** A rule that names a field which is not there leaves its input as it is. */
export const checkInputs: VisibilityRule = (inputs, form) => {
  for (const input of inputs) {
    const control = controlOf(form, input.visibleField);
    if (control) input.hidden2 = isHiddenBy(input, control.value);
  }
  updateOptions(inputs, form);
};

export function controlOf(form: FormGroup, name: string | null | undefined) {
  return name && Object.hasOwn(form.controls, name) ? form.controls[name] : undefined;
}

export const settingsOf = (owner: { settings?: unknown[] } | null | undefined): DriverSetting[] =>
  Array.isArray(owner?.settings) ? (owner.settings as DriverSetting[]) : [];

/** What a step asks for: its answer, settings of the driver, and explanations. */
export function stepInputs(settings: DriverSetting[], step: DriverStepItem | undefined, language: string) {
  const inputs: InputDescriptor[] = [];
  for (const field of step?.params ?? []) {
    const setting = field.key ? settings.find(({ key }) => key === field.key) : undefined;
    if (field.key && field.key === step!.command_value) {
      const title = hubText(field.name as HubText, language);
      inputs.push({ name: field.key, type: 'text', title, required: true, autocomplete: field.autocomplete });
    } else if (setting) {
      addInput(inputs, setting);
    } else {
      inputs.push({ name: field.key ?? '', type: 'html', text: formatTitle(field, language) });
    }
  }
  return inputs;
}

type StepField = NonNullable<DriverStepItem['params']>[number];

/** The text of an explanation, as markup; the form cleans what the driver has written. */
export function formatTitle({ text, url }: StepField, language: string): string {
  const shown = hubText(text as HubText, language);
  if (!url || !shown.includes(':url')) return shown;
  const link = Object.assign(document.createElement('a'), {
    textContent: 'url',
    href: url,
    target: '_blank',
  });
  link.className = 'settings-link';
  return shown.replace(':url', () => link.outerHTML);
}
