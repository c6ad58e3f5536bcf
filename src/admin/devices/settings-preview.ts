import type { FormControl } from '@angular/forms';
import type { DriverSetting } from '../../core/records/catalogue';
import { settingKeys, type DeviceForm } from './device-form';
import { isEmpty, settingsOf } from './settings';

export interface PreviewHost {
  readonly form: DeviceForm;
  ask(params: Record<string, unknown>): Promise<{ settings_ex?: DriverSetting[] }>;
  /** The form holds other settings now. */
  applied(settings: DriverSetting[]): void;
}

const PAUSE = 250;
const WITHOUT_VALUE = ['title', 'label'];

/**
 * Settings that the hub works out from the user's choices, before anything is saved. One request is on its way at most,
 * and only the answer to the latest choices counts.
 */
export class SettingsPreview {
  settingsPreviewPending = false;
  /** The last request has failed. */
  failed = false;
  /** Grows with every change that the hub should hear of. */
  previewRevision = 0;

  private previewSignature?: string;
  private previewTimer?: ReturnType<typeof setTimeout>;
  private previewRequest?: Promise<boolean>;
  private previewInFlight?: Promise<boolean>;
  /** Fields that are not asked for at the moment keep what the user has typed. */
  private readonly previewControls = new Map<string, { control: FormControl; refresh: boolean }>();

  constructor(private readonly host: PreviewHost) {}

  /** After a pause, when something has changed that other settings depend on. */
  scheduleSettingsPreview(): void {
    const signature = JSON.stringify(this.collectPreviewParams());
    if (signature === this.previewSignature) return;
    this.previewSignature = signature;
    this.previewRevision++;
    this.previewRequest = undefined;
    this.failed = false;
    this.settingsPreviewPending = true;
    clearTimeout(this.previewTimer);
    this.previewTimer = setTimeout(() => void this.requestSettingsPreview(), PAUSE);
  }

  /** At once; tells whether the form shows what belongs to its choices. */
  requestSettingsPreview(): Promise<boolean> {
    clearTimeout(this.previewTimer);
    if (this.previewRequest) return this.previewRequest;
    this.settingsPreviewPending = true;
    this.previewRequest = this.previewInFlight = this.request(this.previewRevision, this.previewInFlight);
    return this.previewRequest;
  }

  private async request(revision: number, earlier?: Promise<boolean>): Promise<boolean> {
    const isLatest = () => revision === this.previewRevision;
    await earlier;
    if (!isLatest()) return false;
    try {
      const { settings_ex } = await this.host.ask(this.collectPreviewParams());
      if (!isLatest()) return false;
      if (!Array.isArray(settings_ex)) throw new Error('No settings in the answer');
      this.applySettingsPreview(settings_ex);
      this.failed = false;
      return true;
    } catch {
      if (!isLatest()) return false;
      this.previewRequest = undefined;
      this.failed = true;
      return false;
    } finally {
      if (isLatest()) this.settingsPreviewPending = false;
    }
  }

  applySettingsPreview(settings: DriverSetting[]): void {
    const { form } = this.host;
    const previous = form.previewSettings ?? form.savedPreviewSettings;
    const staying = settingKeys([...settings, ...settingsOf(form.driver)]);
    for (const { key, params } of previous) {
      const control = form.control(key);
      if (!key || !control || staying.has(key)) continue;
      this.previewControls.set(key, { control, refresh: Boolean(params?.refresh_settings) });
      form.group.removeControl(key, { emitEvent: false });
    }
    for (const setting of settings) {
      const { key, type } = setting;
      if (!key || WITHOUT_VALUE.includes(type ?? '')) continue;
      let control = form.control(key);
      if (!control) {
        control = this.previewControls.get(key)?.control ?? form.makeControl(setting);
        form.group.addControl(key, control, { emitEvent: false });
      }
      this.previewControls.delete(key);
      if (type !== 'select') continue;
      const before = previous.find((item) => item.key === key);
      const value = keptChoice(control.value, setting, before);
      if (JSON.stringify(value) !== JSON.stringify(control.value))
        control.setValue(value, { emitEvent: false });
    }
    form.previewSettings = settings;
    this.host.applied(settings);
    // What has just come is no reason to ask again.
    this.previewSignature = JSON.stringify(this.collectPreviewParams());
  }

  /** The choices that other settings depend on. */
  collectPreviewParams(): Record<string, unknown> {
    const { form } = this.host;
    const params: Record<string, unknown> = {};
    for (const [key, { control, refresh }] of this.previewControls) if (refresh) params[key] = control.value;
    for (const { key, params: rules } of form.settings) {
      if (key && rules?.refresh_settings) params[key] = form.control(key)?.value;
    }
    return params;
  }

  /** Answers that are still on their way count no longer. */
  resetSettingsPreview(): void {
    clearTimeout(this.previewTimer);
    this.previewRevision++;
    this.previewSignature = this.previewRequest = undefined;
    this.previewControls.clear();
    this.failed = this.settingsPreviewPending = false;
  }
}

/** Which devices a select offers. */
export const deviceSelectorFilter = (setting: DriverSetting): string => {
  const { driver_types, driver_support, driver_class_names, icon_support } = setting;
  return JSON.stringify([driver_types, driver_support, driver_class_names, icon_support]);
};

/** What is left of a choice when the select offers other devices, or takes one in place of several. */
export function keptChoice(value: unknown, setting: DriverSetting, before?: DriverSetting): unknown {
  if (value === null || value === undefined) return value;
  let chosen = Array.isArray(value) ? (value as unknown[]) : isEmpty(value) ? [] : [value];
  if (before && deviceSelectorFilter(before) !== deviceSelectorFilter(setting)) {
    chosen = chosen.filter((id) => setting.items?.some((item) => item.id === id));
  }
  if (setting.multi) return chosen;
  return chosen[0] ?? (value === '' ? '' : null);
}
