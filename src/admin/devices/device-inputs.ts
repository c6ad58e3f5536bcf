import type { LocalizationDictionary } from '../../assets/texts';
import type { ZoneGroup } from '../../core/home/catalog-items';
import type { DriverSetting, SettingItem } from '../../core/records/catalogue';
import { keepOffered, type InputDescriptor } from '../../ui-kit/base/forms';
import type { DeviceForm } from './device-form';
import {
  addInput,
  checkInputs,
  getSettingTab,
  iconInput,
  isHiddenBy,
  stepInputs,
  type SettingsTab,
} from './settings';

/** What the inputs are made of besides the form. */
export interface InputSources {
  readonly lcl: LocalizationDictionary;
  readonly language: string;
  readonly zones: readonly ZoneGroup[];
  /** The devices that this one can be merged with; only for developers. */
  mergeChoices(): SettingItem[] | null;
}

/** These are asked for later, or not at all, while a device without steps is set up. */
const LATER =
  `device_group_id access_role_ids access_user_ids external_driver_ssh_host external_driver_ssh_port
  external_driver_ssh_path external_driver homekit disabled mac_address hide_icon icon`.split(/\s+/);

const FIXED_TABS =
  `settingsAdvanced settingsDevice settingsAssociations settingsPush settingsCapabilities`.split(' ');

/** The rooms that a device can stand in. */
export const roomChoices = (zones: readonly ZoneGroup[]) =>
  zones
    .filter((zone) => !zone.is_parent && !zone.is_discovered)
    .map(({ id, name, hub_name }) => ({ id, title: name, hub_name }));

/** The inputs of every page of the wizard, made anew when the driver, the step or the device's settings change. */
export class DeviceInputs {
  /** Of the open page. */
  inputs: InputDescriptor[] = [];
  /** Of the final settings: the main tab, all others, and the one of these that is open. */
  commonInputs: InputDescriptor[] = [];
  advancedInputs: InputDescriptor[] = [];
  advancedInputsEx: InputDescriptor[] = [];
  inputGroups: string[] = FIXED_TABS;

  constructor(
    private readonly form: DeviceForm,
    private readonly sources: InputSources,
  ) {}

  /** Makes the inputs of the final settings. */
  updateSettings(tab: string): void {
    this.commonInputs = this.keepKnown(this.commonInputs, this.getCommonInputs());
    this.advancedInputs = this.keepKnown(this.advancedInputs, this.getAdvancedInputs());
    this.inputGroups = [...new Set([...FIXED_TABS, ...this.getSettingsExTabs().map(({ ident }) => ident)])];
    this.check();
    this.updateAdvancedInputsEx(tab);
  }

  updateAdvancedInputsEx(tab: string): void {
    this.advancedInputsEx = this.filterAdvancedInputs(tab);
  }

  filterAdvancedInputs(tab: string): InputDescriptor[] {
    return this.advancedInputs.filter((input) => getSettingTab(input) === tab);
  }

  /** Shows and hides by what the form holds now. */
  check(): void {
    for (const inputs of [this.inputs, this.commonInputs, this.advancedInputs]) {
      checkInputs(inputs, this.form.group);
    }
  }

  /** The inputs on show that keep the device from being saved. */
  get failing(): InputDescriptor[] {
    const reachable = this.advancedInputs.filter((input) => this.inputGroups.includes(getSettingTab(input)));
    return [...this.commonInputs, ...reachable].filter(
      ({ name, hidden, hidden2 }) => !hidden && !hidden2 && this.form.control(name)?.invalid,
    );
  }

  /** The first field of the open page that must be filled and is not. */
  get missing(): InputDescriptor | undefined {
    return this.inputs.find(
      ({ name, required, hidden2 }) => required && !hidden2 && this.form.control(name)?.hasError('required'),
    );
  }

  getCommonInputs(): InputDescriptor[] {
    const { devices } = this.sources.lcl;
    const inputs: InputDescriptor[] = [
      { name: 'name', type: 'text', title: devices.name, required: true },
      { name: 'zone_id', type: 'select', title: devices.zone, items: roomChoices(this.sources.zones) },
      iconInput('icon', devices.icon),
    ];
    for (const setting of this.form.driverSettings) {
      if (setting.common && setting.key !== 'icon') addInput(inputs, setting);
    }
    return inputs;
  }

  getAdvancedInputs(): InputDescriptor[] {
    const inputs: InputDescriptor[] = [];
    for (const setting of this.form.driverSettings) {
      if (setting.key === 'icon' || setting.common || setting.hidden_common) continue;
      addInput(inputs, { ...setting, hidden2: this.isHiddenAtFirst(setting) });
    }
    const choices = this.sources.mergeChoices();
    if (choices) {
      const { merge, merge_device } = this.sources.lcl.main;
      inputs.push({ name: 'merge', type: 'title', title: merge });
      inputs.push({ name: 'merge_device_id', type: 'select', title: merge_device, items: choices });
    }
    for (const setting of this.form.deviceSettings) {
      const driverInput = setting.hidden && inputs.find(({ name }) => name === setting.key);
      // For good: the rule that it may have must not bring it back.
      if (driverInput) Object.assign(driverInput, { hidden: true, hidden2: true });
      else addInput(inputs, setting);
    }
    return inputs;
  }

  /** What a page of the wizard asks for. */
  getInputs(page: string, subStep: number): InputDescriptor[] {
    const { driver, driverSettings: settings } = this.form;
    const inputs: InputDescriptor[] = [];
    if (page === 'deviceFinalSettings') {
      // An answer that nobody can give there must not be asked for.
      this.form.setAnswer(undefined);
    } else if (page === 'deviceParent') {
      addInput(
        inputs,
        settings.find(({ key }) => key === 'parent_id'),
      );
    } else if (driver.steps.length) {
      const step = driver.steps[subStep];
      this.form.setAnswer(step);
      inputs.push(...stepInputs(settings, step, this.sources.language));
    } else {
      for (const setting of settings) if (this.isAskedFirst(setting, page)) addInput(inputs, setting);
    }
    checkInputs(inputs, this.form.group);
    this.inputs = inputs;
    return inputs;
  }

  /** A room for each device that was found behind this one. */
  askForRooms(found: readonly { id: unknown; name?: string }[]) {
    const items = roomChoices(this.sources.zones);
    const heading = { name: '', title: this.sources.lcl.devices.zone, type: 'title' };
    const rooms = found.map(({ id, name }) => ({ name: String(id), title: name, type: 'select', items }));
    this.inputs = rooms.length ? [heading, ...rooms] : [];
    return items;
  }

  /** The tabs that the device or its driver adds. */
  getSettingsExTabs(): SettingsTab[] {
    const { device, driver } = this.form;
    const lists = [device.settings_ex_tabs, device.params?.['settings_ex_tabs'], driver.settings_ex_tabs];
    const tabs = lists.find((list) => Array.isArray(list)) as SettingsTab[] | undefined;
    return (tabs ?? []).filter((tab) => tab?.ident);
  }

  /** An input that was there already stays the same object: somebody may be typing into it, or have its list open. */
  private keepKnown(
    before: readonly InputDescriptor[],
    fresh: readonly InputDescriptor[],
  ): InputDescriptor[] {
    const taken = new Set<InputDescriptor>();
    return fresh.map((input) => {
      const same = before.find(
        (known) => known.name === input.name && known.type === input.type && !taken.has(known),
      );
      if (!same) return input;
      taken.add(same);
      if (input.type === 'select') keepOffered(this.form.control(input.name), same.items, input.items);
      return Object.assign(same, { hidden: false }, input);
    });
  }

  private isHiddenAtFirst(setting: DriverSetting): boolean {
    if (!setting.visibleField) return false;
    const { params } = this.form.device;
    return isHiddenBy(setting, params ? params[setting.visibleField] : setting.defaultValue);
  }

  private isAskedFirst({ key = '' }: DriverSetting, page: string): boolean {
    const { driver, device } = this.form;
    if (LATER.includes(key) || key.startsWith('push')) return false;
    if (key === 'summary') return page !== 'deviceSettings';
    if (key === 'address') return Boolean(device.id) || !driver.find_devices_support;
    return key !== 'parent_id' || !driver.select_parent_support;
  }
}
