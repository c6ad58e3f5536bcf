import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { DriverItem } from '../../core/home/catalog-items';
import type { DeviceAddChoice } from '../../core/home/devices-model';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import type { FileSelection } from '../../ui-kit/input/input.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { SafeHtmlPipe } from '../../ui-kit/safe-html/safe-html.pipe';
import { leaveDeleted } from '../deleted-by-others';
import { DeviceSaving } from './device-saving';
import { DeviceSearch, foundName, startLinking, type FoundDevice, type WifiNetwork } from './device-search';
import { DeviceSession } from './device-session';
import type { StepCommand } from './driver-conversation';
import { OpenGroups } from './open-groups';
import { sectionOf } from '../sections';
import { addressInput, checkInputs, isEmpty, type EditedDevice } from './settings';
import { StepMarksComponent } from './step-marks.component';
import { afterAnswer, countSteps, endOfStep, pageAfter, TITLES, type WizardPage } from './wizard-steps';

const WIFI_PACE = 15_000;
const DRIVERS_PACE = 100;
const DOUBLE_TAP = 300;
const OWN_WORK = ['saveDevice', 'deviceCommand'];
/** These show what the driver wants to say; nothing of the form belongs to them. */
const WITHOUT_INPUTS: WizardPage[] = ['devicePreConfig', 'connectionType', 'wifiSelect'];

/** Adds a device, page by page as its driver wants it, or changes one. */
@Component({
  selector: 'app-device-edit',
  imports: [
    ButtonComponent,
    DeleteButtonComponent,
    FormComponent,
    ListComponent,
    LoaderComponent,
    NgTemplateOutlet,
    SafeHtmlPipe,
    StepMarksComponent,
    SvgIconComponent,
  ],
  templateUrl: './device-edit.component.html',
  styleUrls: ['../../ui-kit/base/pages.css', './device-edit.component.css'],
})
export class DeviceEditComponent extends BaseComponent {
  @Input({ required: true }) device!: EditedDevice;
  /** Within the wizard that sets up a home: only what every device has is asked for. */
  @Input() findDevice = false;
  @Output() onSaveClick = new EventEmitter<void>();

  stepCount = 0;
  stepCurrent = 0;
  subStep = 0;
  selectedConnectType = 1;
  selectedWifi?: WifiNetwork;
  protected session?: DeviceSession;
  /** The hub has not got all that is in the form. */
  private isChanged = false;
  /** The hub does not name the driver of this device. */
  protected unknown = false;
  protected readonly search = new DeviceSearch();
  protected readonly types = new OpenGroups();
  protected readonly foundName = foundName;
  protected readonly checkInputs = checkInputs;
  protected readonly addressInputs = [addressInput(this.ui.lcl)];

  /** The command of the step that was left last, while it is on its way. */
  protected wizardStepPending?: Promise<void>;
  /** The user has asked to save: another tap means the same. */
  protected previewSaving = false;
  private readonly saving = new DeviceSaving(this.ui);
  private steppedAt = -Infinity;
  private deleting = false;
  private ended = false;

  override onInit(): void {
    this.error.log('DeviceEditComponent.onInit');
    const { id, driver_id } = this.device;
    if (id || driver_id !== undefined) {
      this.error.log('onInit', driver_id);
      // This page is still being drawn.
      this.after(0, () => this.selectOwnDriver());
    }
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (this.isOpen('deviceFinalSettings')) this.session?.openTab(String(ident));
    });
    this.listen(this.socket.findDeviceSub(), (device) => this.search.takeDevice(device as FoundDevice));
    this.listen(this.socket.findWifiSub(), (network) => {
      const { ssid, driver_id: driver } = network as { ssid: string; driver_id: number };
      if (this.selected && driver === this.selected.id) this.search.takeWifi({ ssid });
    });
    // The changes go on with the wizard from page to page.
    this.listen(this.frames.frameSub(), () => this.markChanges());
    this.listen(this.ui.findSub(), () => this.types.show(this.model.visibleTypes3, this.model.searchDriver));
  }

  override onSave(): void {
    if (this.isOpen('deviceFinalSettings')) void this.save();
  }

  override onDestroy(): void {
    this.error.log('DeviceEditComponent.onDestroy');
    this.ended = true;
    this.session?.end();
    void this.saving.end();
    this.ui.errors = {};
  }

  /** The host knows the way. */
  goBack(): boolean {
    return false;
  }

  // ——— what the pages show

  get selected(): DriverItem | undefined {
    return this.session?.driver;
  }

  protected get model() {
    return this.ui.devices!;
  }

  /** Other lists come and go in the background: the form stays under the finger. Without drivers there is none. */
  protected get loading(): boolean {
    return !this.model.drivers.length || (this.ui.loading > 0 && OWN_WORK.includes(this.ui.loadingReason));
  }

  protected get choices(): DeviceAddChoice[] {
    return (this.ui.deviceAdd as DeviceAddChoice[] | undefined) ?? [];
  }

  protected get connectTypes() {
    const { device_in_my_network, device_not_in_my_network } = this.ui.lcl.devices;
    return [
      { id: 1, name: device_in_my_network },
      { id: 2, name: device_not_in_my_network },
    ];
  }

  protected get stepError(): string {
    const { wizardError, failed } = this.session!.conversation;
    const { answerNotSent, stepNotFinished } = this.ui.names;
    return wizardError || (failed ? { answer: answerNotSent, step: stepNotFinished }[failed] : '');
  }

  // ——— what is added

  /** Through a device that finds others by itself, behind one that has others, or from the list of drivers. */
  protected selectDeviceAdd({ id, sub_device }: DeviceAddChoice): void {
    if (sub_device) {
      this.selectDriver(this.model.drivers.find(({ class_name }) => class_name === id));
      return;
    }
    const command = this.model.devices.find(({ ident }) => ident === id)?.link_devices_command;
    if (!command) {
      this.frames.setCurrent('settings', 'driverSelect', this.ui.lcl.devices.select);
      return;
    }
    startLinking(this.ui, id, command);
    this.frames.setCurrent('settings', 'devices', this.ui.lcl.menu.devices, true);
  }

  /** Whoever opens a device may be faster than the list of drivers. */
  private selectOwnDriver(): void {
    const { drivers } = this.model;
    if (this.isLeft) return;
    if (drivers.length) this.selectDriver(drivers.find(({ id }) => id === this.device.driver_id));
    else this.after(DRIVERS_PACE, () => this.selectOwnDriver());
  }

  selectDriver(driver: DriverItem | undefined): void {
    this.error.log('selectDriver', driver?.id ?? 0);
    this.session?.end();
    this.session = undefined;
    this.unknown = !driver;
    if (!driver) return;
    this.session = new DeviceSession(this.ui, this.device, driver, this);
    this.listen(this.session.form.group.valueChanges, () => this.markChanges(true));
    this.stepCount += countSteps(driver);
    if (this.device.id) this.setFinalSettings();
    else this.goNext();
  }

  // ——— from page to page

  /** The next step stands where the last one did: a double tap must not leave it too. */
  goNext(): void {
    if (!this.wizardStepPending && performance.now() - this.steppedAt > DOUBLE_TAP) this.advanceWizard();
  }

  advanceWizard(): void {
    const page = this.frames.subFrameCurrent;
    this.error.log('goNext', page);
    const { session: { form, driver } = {} } = this;
    if (!form || !driver) return;
    if (page === 'deviceSettings') return this.leaveStep();
    if (page === 'findDevice' && !this.hasAddress()) return;
    if (page === 'driverSelect') this.stepCurrent--;
    if (page === 'wifiSelect' && this.selectedWifi) {
      this.socket.send('wifi-connect', { ssid: this.selectedWifi.id, driver_id: driver.id });
    }
    const outside = this.selectedConnectType === 2;
    this.open(pageAfter({ page, driver, isNew: !this.device.id, embedded: this.findDevice, outside }));
  }

  /** Each page counts; the drivers' steps count for themselves. */
  setCurrent(view: string, page: WizardPage, title = this.ui.lcl.devices[TITLES[page]]): void {
    this.stepCurrent++;
    this.frames.setCurrent(view, page, title);
  }

  private open(page: WizardPage): void {
    if (page === 'deviceFinalSettings') return this.setFinalSettings();
    if (page === 'wifiSelect') this.scanWifi();
    if (page === 'findDevice') this.discover();
    this.setCurrent('settings', page);
    if (WITHOUT_INPUTS.includes(page)) return;
    const inputs = this.session!.inputs.getInputs(page, this.subStep);
    // Nothing to ask for: the step passes by itself.
    if (page === 'deviceSettings' && !inputs.length) this.advanceWizard();
  }

  setFinalSettings(): void {
    this.setCurrent('settings', 'deviceFinalSettings', this.device.name || undefined);
    this.session!.inputs.getInputs('deviceFinalSettings', this.subStep);
    this.session!.updateSettings();
    this.session!.schedulePreview();
  }

  /** Goes through the driver's steps once more. */
  protected showWizard(): void {
    this.showStep(0);
    this.setCurrent('settings', 'deviceSettings');
    this.stepCurrent = 0;
  }

  showStep(step: number): void {
    this.subStep = step;
    this.session!.inputs.getInputs('deviceSettings', step);
  }

  // ——— the driver's steps

  private leaveStep(): void {
    const { driver, inputs, form } = this.session!;
    const missing = inputs.missing;
    if (missing) {
      const { required } = this.ui.lcl.errors;
      this.ui.errors = { [missing.name]: required, message: required };
      return;
    }
    const end = endOfStep(driver, this.subStep);
    if (end.sends) {
      const { command, key, param, command_value, save_before_command } = driver.steps[this.subStep];
      const value = command_value ? { value: form.control(command_value)?.value as unknown } : {};
      void this.sendStep({ command: command!, key, param, ...value }, save_before_command !== false);
    }
    this.steppedAt = performance.now();
    if (end.then === 'next') this.nextStep();
    if (end.then === 'final') this.setFinalSettings();
  }

  private async sendStep(command: StepCommand, saveFirst: boolean): Promise<void> {
    const options = { skipValidation: true, saveFirst, wizardStep: true };
    const pending = this.session!.conversation.deviceCommand(command, options);
    this.wizardStepPending = pending;
    await pending;
    // Its answer may have sent the next one.
    if (this.wizardStepPending === pending) this.wizardStepPending = undefined;
  }

  private nextStep(): void {
    this.stepCurrent++;
    this.showStep(this.subStep + 1);
  }

  /** A step that has waited for this answer is over: its command must not go out again. */
  proceed(step: number | null): void {
    if (this.isLeft) return;
    if (step === null || step !== this.subStep || !this.isOpen('deviceSettings')) this.advanceWizard();
    else if (afterAnswer(this.selected!, step) === 'next') this.nextStep();
    else this.setFinalSettings();
  }

  protected clickField({ name, command, reloadDevice }: InputDescriptor, saveFirst: boolean): void {
    if (!command) return;
    const options = { reload: Boolean(reloadDevice), saveFirst };
    void this.session!.conversation.deviceCommand({ command: String(command), key: name }, options);
  }

  /** Their rooms are asked for on the main tab. */
  protected getSubDevices(): void {
    this.session!.openTab('settingsMain');
    void this.session!.conversation.deviceCommand({ command: 'get-sub-devices' }, { saveFirst: false });
  }

  protected onFileSelected(file: FileSelection): void {
    const { contents, size, name, type, lastModified } = file;
    const value = { contents, size, name, type, lastModified };
    // A new device goes by what the form will save.
    const ident = String(this.session!.form.control('ident')?.value ?? '');
    this.socket.deviceCommand({ ident, command: 'file-upload', value }).catch(() => undefined);
  }

  // ——— the network

  protected selectConnectType({ id }: { id: number }): void {
    this.selectedConnectType = id;
    this.goNext();
  }

  protected selectWifi(network: WifiNetwork): void {
    this.selectedWifi = network;
    this.goNext();
  }

  /** Devices come into the air and go: the hub looks again for as long as the list is open. */
  scanWifi(): void {
    this.socket.scanWifi().catch(() => undefined);
    this.after(WIFI_PACE, () => {
      if (this.frames.subFrame === 'wifiSelect') this.scanWifi();
    });
  }

  private discover(): void {
    const { driver, form } = this.session!;
    this.search.subDevices = [];
    const parent = (form.control('parent_id')?.value as number | null) ?? '';
    this.socket.findDevice(driver.class_name, parent).catch(() => undefined);
  }

  protected selectDevice(found: FoundDevice): void {
    this.session!.form.fill(found);
  }

  protected isChosen({ address }: FoundDevice): boolean {
    return Boolean(address) && this.session!.form.control('address')?.value === address;
  }

  protected enter(): void {
    if (this.isOpen('findDevice')) this.goNext();
  }

  private hasAddress(): boolean {
    const address = this.session!.form.control('address');
    this.ui.errors = address && isEmpty(address.value) ? { address: true } : {};
    return !this.ui.errors['address'];
  }

  // ——— save and delete

  /** Of a device whose settings depend on each other only what the hub has agreed to is saved. */
  async save(): Promise<void> {
    const { preview, driver } = this.session ?? {};
    if (!preview || !driver || this.previewSaving || preview.settingsPreviewPending) return;
    this.previewSaving = true;
    try {
      const revision = preview.previewRevision;
      const isCurrent = !driver.supports_settings_preview || (await preview.requestSettingsPreview());
      // Whoever has left meanwhile has left it unsaved.
      if (this.isLeft) return;
      if (!isCurrent || revision !== preview.previewRevision || !this.isValid()) return;
      this.ui.startLoading(false, false, 0, 'saveDevice');
      try {
        await this.saving.saveDevice(this.session!.form);
      } finally {
        this.ui.stopLoading(null, 'saveDevice');
      }
      if (!this.isLeft) this.onSaveClick.emit();
    } catch {
      // The hub's refusal is a notice by itself.
    } finally {
      this.previewSaving = false;
    }
  }

  async saveBefore(skipValidation: boolean, wizardStep: boolean): Promise<void> {
    if (!skipValidation && !this.isValid()) throw new Error('The form has faults');
    await this.saving.saveDevice(this.session!.form, wizardStep);
    this.markChanges(false);
  }

  private markChanges(isChanged = this.isChanged): void {
    this.isChanged = isChanged;
    if (!this.isLeft) this.ui.needToSave(isChanged);
  }

  private isValid(): boolean {
    return this.session!.isValid(this.isOpen('deviceFinalSettings') && !this.findDevice);
  }

  protected async delete(): Promise<void> {
    const { id } = this.device;
    if (!id) return;
    try {
      this.deleting = true;
      await this.saving.deleteDevice(id);
      if (!this.isLeft) this.ui.backSubject.next(null);
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
  }

  leaveDeleted(): void {
    if (!this.isLeft) leaveDeleted(this.ui, !this.deleting);
  }

  /** The list, or another section or view, is open, and this page still on its way out: nothing late may bring it back. */
  private get isLeft(): boolean {
    const { frameCurrent, subFrameCurrent } = this.frames;
    const isOpen = subFrameCurrent !== 'devices' && sectionOf(subFrameCurrent) === 'devices';
    return this.ended || frameCurrent !== 'settings' || !isOpen;
  }

  private isOpen(page: string): boolean {
    return this.frames.frameCurrent === 'settings' && this.frames.subFrameCurrent === page;
  }
}
