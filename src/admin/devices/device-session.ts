import type { Subscription } from 'rxjs';
import { fillZoneSelectItems, type DriverItem, type ZoneGroup } from '../../core/home/catalog-items';
import type { CatalogueDevice, DriverSetting, SettingItem } from '../../core/records/catalogue';
import type { DeviceCommand } from '../../core/records/hub';
import type { UiService } from '../../core/ui/ui.service';
import { DeviceForm } from './device-form';
import { DeviceInputs, type InputSources } from './device-inputs';
import { loadDeviceList, SHORT_LIST } from './device-lists';
import { DriverConversation, type ConversationHost, type DeviceWizardReply } from './driver-conversation';
import { getSettingTab, settingsOf, type EditedDevice } from './settings';
import { SettingsPreview, type PreviewHost } from './settings-preview';
import { resetDeviceFinalSettingsHeaderItems, updateDeviceFinalSettingsHeaderItems } from './settings-tabs';

/** What the driver's answers, and the way to it, ask of the wizard. */
export interface WizardMoves {
  readonly subStep: number;
  saveBefore(skipValidation: boolean, wizardStep: boolean): Promise<unknown>;
  proceed(step: number | null): void;
  showStep(step: number): void;
  /** The device is not there any more. */
  leaveDeleted(): void;
}

const MERGE = '>=1.1.150';

/** One device with its driver while they are worked on, from the choice of the driver to the end. */
export class DeviceSession implements ConversationHost, InputSources, PreviewHost {
  ended = false;
  readonly form: DeviceForm;
  readonly inputs: DeviceInputs;
  readonly preview = new SettingsPreview(this);
  readonly conversation = new DriverConversation(this);

  private readonly changes: Subscription;
  private merge?: SettingItem[];

  constructor(
    private readonly ui: UiService,
    readonly device: EditedDevice,
    readonly driver: DriverItem,
    private readonly wizard: WizardMoves,
  ) {
    for (const owner of [driver, device]) fillZoneSelectItems(settingsOf(owner), this.zones);
    this.form = new DeviceForm(device, driver, ui.developerMode);
    this.inputs = new DeviceInputs(this.form, this);
    this.updateSettings();
    this.changes = this.form.group.valueChanges.subscribe(() => this.changed());
    this.changes.add(ui.socket.deviceUpdateSub().subscribe((ident) => this.follow(ident)));
    // Its room may have been deleted.
    this.changes.add(ui.socket.settingsUpdateSub().subscribe(() => this.follow(null)));
  }

  /** Whatever is still on its way must not reach the next device. */
  end(): void {
    this.ended = true;
    this.changes.unsubscribe();
    this.preview.resetSettingsPreview();
    resetDeviceFinalSettingsHeaderItems(this.tabs);
    this.model.editGroup = 'settingsMain';
  }

  // ——— what the inputs are made of

  get lcl() {
    return this.ui.lcl;
  }

  get language(): string {
    return this.ui.lc_code;
  }

  get zones(): ZoneGroup[] {
    return this.model.zones;
  }

  /** Asked for once; after a failure the next look asks again. */
  mergeChoices(): SettingItem[] | null {
    const { id } = this.device;
    if (!id || !this.ui.developerMode || !this.ui.checkServerVersion(MERGE)) return null;
    if (!this.merge) {
      const choices: SettingItem[] = (this.merge = []);
      this.ui.socket.getDeviceMerge<{ items?: SettingItem[] }>(id).then(
        (reply) => void choices.push(...(reply?.items ?? [])),
        () => (this.merge = undefined),
      );
    }
    return this.merge;
  }

  /** Makes the final settings anew. */
  updateSettings(): void {
    this.inputs.updateSettings(this.model.editGroup);
    this.updateTabs();
  }

  openTab(ident: string): void {
    this.model.editGroup = ident;
    this.inputs.updateAdvancedInputsEx(ident);
  }

  /** Says what is wrong. A fault on another tab must not be a riddle: where there are tabs, it opens. */
  isValid(hasTabs: boolean): boolean {
    const { failing, commonInputs } = this.inputs;
    const [first] = failing;
    if (!first) return true;
    if (hasTabs) this.openTab(commonInputs.includes(first) ? 'settingsMain' : getSettingTab(first));
    const { group } = this.form;
    const names = Object.keys(group.controls);
    this.ui.checkErrors(
      group,
      names.map((name) => ({ name, hidden: !failing.some((input) => input.name === name) })),
    );
    return false;
  }

  // ——— the preview

  ask(params: Record<string, unknown>): Promise<{ settings_ex?: DriverSetting[] }> {
    return this.ui.socket.previewDeviceSettings(this.driver.id, this.device.id, params);
  }

  applied(settings: DriverSetting[]): void {
    fillZoneSelectItems(settings, this.zones);
    this.updateSettings();
  }

  schedulePreview(): void {
    if (this.driver.supports_settings_preview) this.preview.scheduleSettingsPreview();
  }

  // ——— the conversation with the driver

  get subStep(): number {
    return this.wizard.subStep;
  }

  send(command: DeviceCommand): Promise<DeviceWizardReply | null> {
    return this.ui.socket.deviceCommand(command);
  }

  saveBefore(skipValidation: boolean, wizardStep: boolean): Promise<unknown> {
    return this.wizard.saveBefore(skipValidation, wizardStep);
  }

  proceed(step: number | null): void {
    this.wizard.proceed(step);
  }

  showStep(step: number): void {
    this.wizard.showStep(step);
  }

  busy(on: boolean): void {
    if (on) this.ui.startLoading(false, false, 0, 'deviceCommand');
    else this.ui.stopLoading(null, 'deviceCommand');
  }

  log(...values: unknown[]): void {
    this.ui.error.log(...values);
  }

  /** The driver has changed the device itself, or somebody else has. Without an answer the form keeps what it has. */
  async reload(byDriver = true): Promise<void> {
    let device: CatalogueDevice | undefined;
    try {
      device = await this.readDevice();
    } catch {
      // The hub's refusal is a notice by itself.
      return;
    }
    if (this.ended) return;
    if (!device) return this.wizard.leaveDeleted();
    fillZoneSelectItems(settingsOf(device as EditedDevice), this.zones);
    this.form.takeDevice(device as EditedDevice, byDriver);
    const { frames } = this.ui;
    if (device.name && frames.subFrameCurrent === 'deviceFinalSettings') frames.title = device.name;
    this.updateSettings();
    this.changed();
  }

  /** Another person has changed it, or the hub: the next save must not undo that. Without an ident it may be any device. */
  private follow(ident: string | null | undefined): void {
    if (this.device.id && (!ident || ident === this.device.ident)) void this.reload(false);
  }

  /** As the hub has it now; nothing when it is not there any more. */
  private async readDevice(): Promise<CatalogueDevice | undefined> {
    const { ui, device, model } = this;
    const isIt = ({ id }: EditedDevice) => id === device.id;
    if (ui.checkServerVersion(SHORT_LIST)) {
      await loadDeviceList(ui);
      return model.devices.some(isIt)
        ? ui.socket.getDeviceDetails(ui.backend.serverVersion, device.id!)
        : undefined;
    }
    const { devices } = await ui.socket.getDevices();
    model.devices = devices;
    model.update();
    return devices.find(isIt);
  }

  // ——— private

  private get model() {
    return this.ui.devices!;
  }

  private get tabs() {
    return this.ui.frames.table.settings.deviceFinalSettings.headerItems!;
  }

  private changed(): void {
    this.inputs.check();
    this.updateTabs();
    if (this.ui.frames.subFrameCurrent === 'deviceFinalSettings') this.schedulePreview();
  }

  private updateTabs(): void {
    const { editGroup } = this.model;
    updateDeviceFinalSettingsHeaderItems(this.tabs, this.inputs, this.model, () => this.language);
    if (this.model.editGroup !== editGroup) this.inputs.updateAdvancedInputsEx(this.model.editGroup);
  }
}
