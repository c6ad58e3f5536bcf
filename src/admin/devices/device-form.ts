import { FormControl, FormRecord } from '@angular/forms';
import type { DriverItem, DriverStepItem } from '../../core/home/catalog-items';
import type { DriverSetting } from '../../core/records/catalogue';
import { copyFields } from '../../core/helpers/copy-fields';
import { buildInput } from '../../ui-kit/base/forms';
import { controlOf, isEmpty, settingsOf, type EditedDevice } from './settings';

/** The form as the hub takes it: settings under `params`, everything else beside them. */
export interface DeviceSaveBody {
  /** In the hub's list; a save names it in its address. */
  id?: number;
  params: Record<string, unknown>;
  [field: string]: unknown;
}

export const settingKeys = (settings: readonly DriverSetting[]): Set<string | undefined> =>
  new Set(settings.map(({ key }) => key));

/**
 * The one form of a device, from the choice of its driver to the end: what it holds, and what of it is saved. Settings
 * that the hub works out from the choices come and go while it is open.
 */
export class DeviceForm {
  readonly group: FormRecord<FormControl>;
  /** What the hub has worked out last; nothing before its first answer. */
  previewSettings?: DriverSetting[];
  /** What the driver has said of its settings: it holds for this device, and the catalogue for all of them. */
  private readonly said = new Map<string | undefined, Partial<DriverSetting>>();

  constructor(
    readonly device: EditedDevice,
    readonly driver: DriverItem,
    developerMode = false,
  ) {
    const isNew = !device.id;
    const fixed = {
      driver_id: buildInput({ name: 'driver_id', required: true, defaultValue: driver.id }, 'defined'),
      ident: new FormControl(isNew ? `${driver.class_name}_${Date.now()}` : device.ident),
      zone_id: new FormControl(device.zone_id ?? null),
      name: buildInput(
        { name: 'name', required: true, defaultValue: isNew ? driver.name : device.name },
        'defined',
      ),
      ...(developerMode && { merge_device_id: new FormControl(null) }),
    };
    this.group = new FormRecord<FormControl>(fixed);
    for (const setting of this.settings) this.addSetting(setting);
  }

  get driverSettings(): DriverSetting[] {
    return settingsOf(this.driver).map((setting) => ({ ...setting, ...this.said.get(setting.key) }));
  }

  /** Of the last preview, as it was saved with the device. */
  get savedPreviewSettings(): DriverSetting[] {
    const saved = this.device.params?.['settings_ex'];
    return Array.isArray(saved) ? (saved as DriverSetting[]).filter(({ source }) => !source) : [];
  }

  /** The device's own settings; what the hub works out now takes the place of what it did before. */
  get deviceSettings(): DriverSetting[] {
    const own = settingsOf(this.device);
    if (!this.previewSettings) return own;
    const replaced = settingKeys([...this.savedPreviewSettings, ...this.previewSettings]);
    return [...own.filter(({ key }) => !replaced.has(key)), ...this.previewSettings];
  }

  get settings(): DriverSetting[] {
    return [...this.driverSettings, ...this.deviceSettings];
  }

  /** What is saved of it. */
  get value(): DeviceSaveBody {
    const keys = settingKeys(this.settings);
    const answers = new Set(this.driver.steps.map((step) => step.command_value));
    const [params, body]: Record<string, unknown>[] = [{}, {}];
    for (const [name, { value }] of Object.entries(this.group.controls)) {
      if (!answers.has(name)) (keys.has(name) ? params : body)[name] = value;
    }
    return { ...body, params };
  }

  control(name: string | null | undefined): FormControl | undefined {
    return controlOf(this.group, name) as FormControl | undefined;
  }

  /** What the device has under this key, else what the setting begins with. */
  firstValue({ key, defaultValue }: DriverSetting): unknown {
    const { params } = this.device;
    if (key && params && Object.hasOwn(params, key) && params[key] !== undefined) return params[key];
    if (key === 'icon' && isEmpty(defaultValue)) return this.driver.icon;
    return defaultValue ?? null;
  }

  takeSaying(key: string, fields: Partial<DriverSetting>): void {
    this.said.set(key, { ...this.said.get(key), ...fields });
  }

  makeControl(setting: DriverSetting): FormControl {
    const { key, required, number, type, read_only } = setting;
    const control = buildInput({ name: key!, required, number }, 'defined');
    control.reset(this.firstValue(setting));
    // Other fields can be read-only by themselves.
    if (read_only && type === 'checkbox') control.disable();
    return control;
  }

  addSetting(setting: DriverSetting): void {
    if (setting.key && !this.control(setting.key)) {
      this.group.addControl(setting.key, this.makeControl(setting), { emitEvent: false });
    }
  }

  /** The fields as the hub has them. */
  private get saved(): [string, unknown][] {
    const { name, zone_id = null } = this.device;
    const settings = this.settings.flatMap((setting): [string, unknown][] =>
      setting.key ? [[setting.key, this.firstValue(setting)]] : [],
    );
    return [['name', name], ['zone_id', zone_id], ...settings];
  }

  /** The hub has other values by now. What was changed here stays, unless the driver has just worked the settings out. */
  takeDevice(device: EditedDevice, fromDriver: boolean): void {
    const text = (value: unknown) => JSON.stringify(isEmpty(value) ? null : value);
    const isChanged = ([name, value]: [string, unknown]) => text(this.control(name)?.value) !== text(value);
    const changed = new Set(this.saved.filter(isChanged).map(([name]) => name));
    // Some fields go by names that a device of the catalogue works out itself.
    copyFields(this.device, device);
    for (const setting of this.settings) this.addSetting(setting);
    if (fromDriver) for (const { key } of this.settings) changed.delete(key!);
    for (const [name, value] of this.saved) {
      if (!changed.has(name)) this.control(name)?.setValue(value, { emitEvent: false });
    }
  }

  /** Only the step that is open has a field for its answer; an empty one, also when the last step's has the same name. */
  setAnswer(step: DriverStepItem | undefined): void {
    for (const other of this.driver.steps) {
      const { command_value } = other;
      if (other !== step && command_value && this.control(command_value)) {
        this.group.removeControl(command_value, { emitEvent: false });
      }
    }
    const name = step?.command_value;
    if (!name || this.control(name) || !step.params?.some(({ key }) => key === name)) return;
    this.group.addControl(name, buildInput({ name, required: true }, 'defined'), { emitEvent: false });
  }

  /** Writes what a found device says about itself. */
  fill(fields: object): void {
    for (const [name, value] of Object.entries(fields)) {
      if (!isEmpty(value)) this.control(name)?.setValue(value);
    }
  }
}
