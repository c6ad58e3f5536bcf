import { Component, inject, Input, type DoCheck } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Subscription } from 'rxjs';
import { ENVIRONMENT } from '../../core/environment';
import { copyFields } from '../../core/helpers/copy-fields';
import { ClipboardWriter } from '../../core/platform/clipboard-writer';
import { hasSip, type IntercomSettings } from '../../core/settings/intercom';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { HomekitComponent } from '../homekit/homekit.component';
import type { HubData } from '../hub-data';
import { YandexComponent } from '../yandex/yandex.component';
import { clientInputs } from './client-form';
import { groupOf, hubMenu, type HubMenuEntry } from './hub-groups';
import { TypedFieldComponent } from './typed-field.component';

/** The settings of this client; for those who may, also the hub's own, its link to the cloud and its restart. */
@Component({
  selector: 'app-common',
  imports: [
    ButtonComponent,
    FormComponent,
    HomekitComponent,
    LoaderComponent,
    SvgIconComponent,
    TypedFieldComponent,
    YandexComponent,
  ],
  templateUrl: './common.component.html',
  styleUrls: ['../../ui-kit/base/pages.css', '../nav-list.css', './common.component.css'],
})
export class CommonComponent extends BaseComponent implements DoCheck {
  @Input({ required: true }) data!: HubData;

  protected readonly clipboard = inject(ClipboardWriter);

  protected menuItems: HubMenuEntry[] = [];
  protected inputs: InputDescriptor[] = clientInputs(this.storage.settings, this.ui.lcl);
  protected readonly form: FormGroup = this.createForm(this.inputs);
  protected currentInputs: InputDescriptor[] = [];
  protected currentForm?: FormGroup;
  protected externalUrl = this.socket.externalUrl;
  protected maxLinkCommand = '';
  protected maxLinkCodeLoading = false;
  protected maxLinkCodeCopied = false;
  protected hasIntercomCode = false;

  private group = '';
  private groupChanges?: Subscription;
  /** What the hub was told last. */
  private localization = this.storage.settings.localization;
  private shownFor: unknown[] = [];

  override onInit(): void {
    this.listen(this.form.valueChanges, (values) => this.applyClientSettings(values));
    this.listen(this.socket.authSub(), () => {
      // The right may have been taken away since: the hub's own pages go with it.
      if (!this.mayChangeHub) this.goBack();
      void this.lookForIntercom();
    });
    // The theme also changes with the sun, and in other windows.
    this.listen(this.ui.themeSub(), () => this.form.patchValue(this.storage.settings, { emitEvent: false }));
    void this.lookForIntercom();
  }

  /** Menu and titles follow the language and what the hub has answered. */
  ngDoCheck(): void {
    const { lcl } = this.ui;
    const { settings } = this.data;
    if (this.shownFor[0] === lcl && this.shownFor[1] === settings) return;
    if (settings && this.shownFor[1] !== settings) {
      this.externalUrl = this.socket.externalUrl;
      this.followGroup();
    }
    if (this.shownFor[0] !== lcl) this.inputs = clientInputs(this.storage.settings, lcl);
    this.menuItems = hubMenu(settings, lcl.main);
    this.shownFor = [lcl, settings];
  }

  /** From a page of the hub's settings back to this one; false when it is open itself. */
  goBack(): boolean {
    if (!['common_sub', 'homekit', 'yandex'].includes(this.frames.subFrameCurrent ?? '')) return false;
    this.frames.setCurrent('settings', 'common', this.ui.lcl.menu.common, true, () => this.closeGroup());
    return true;
  }

  protected get texts() {
    return this.ui.lcl.settings;
  }

  protected get mayChangeHub(): boolean {
    return this.ui.checkUserRoleFunction('view_custom_settings');
  }

  protected isGiven(name: string): boolean {
    return (this.data.settings?.[name] ?? null) !== null;
  }

  // ——— this client

  private applyClientSettings(values: object): void {
    copyFields(this.storage.settings, values);
    void this.storage.saveSettings();
    this.ui.themeSubject.next(null);
    const { localization } = this.storage.settings;
    void this.ui.setLocalization(localization);
    if (localization === this.localization) return;
    this.localization = localization;
    if (this.mayChangeHub) void this.tellLanguage(localization);
  }

  /** What the hub has named comes anew in the other language. */
  private async tellLanguage(localization: string): Promise<void> {
    if (!(await this.saveToHub({ localization }))) return;
    void this.data.getUsers();
    void this.data.getUserRoles();
    void this.data.getZones();
    void this.data.getSettings();
    this.ui.loadDeviceGroups();
    this.ui.getCustomSettings();
    Object.assign(this.socket.data, { summary: null, room_sensors: null });
    this.socket.getData();
    this.socket.getSummary();
    this.socket.getRoomSensors();
  }

  /** Doors that call by telephone open by its keys. */
  private async lookForIntercom(): Promise<void> {
    if (!this.ui.checkServerVersion('>=1.1.140')) return;
    const settings = await this.socket.getIntercom<IntercomSettings>().catch(() => null);
    this.hasIntercomCode = hasSip(settings);
  }

  protected get doorCode(): string {
    return this.ui.servers.default?.doorCode ?? '';
  }

  protected setDoorCode(code: string): void {
    // Telephones have no other keys.
    const doorCode = code.replace(/[^\d*#]/g, '');
    void this.ui.allowHub({ doorCode });
  }

  // ——— the hub's own settings

  showMenu({ item }: { item: HubMenuEntry }): void {
    this.closeGroup();
    this.data.need('common');
    const page = item.id === 'homekit' || item.id === 'yandex' ? item.id : 'common_sub';
    if (page === 'common_sub') this.openGroup(item.id);
    this.frames.setCurrent('settings', page, item.name);
  }

  private get groupItems(): InputDescriptor[] {
    return groupOf(this.data.settings, this.group)?.items ?? [];
  }

  private openGroup(id: string): void {
    this.group = id;
    this.currentInputs = this.groupItems.map((item) => ({ ...item }));
    this.currentForm = this.createForm(this.currentInputs);
    this.groupChanges = this.listen(this.currentForm.valueChanges, (values) => void this.saveGroup(values));
  }

  /** All of it each time: a hub may read the group as a whole. */
  private async saveGroup(values: Record<string, unknown>): Promise<void> {
    const form = this.currentForm!;
    form.markAsDirty();
    if (!(await this.saveToHub(values))) return;
    for (const item of this.groupItems) item.defaultValue = values[item.name];
    if (form.value === values) form.markAsPristine();
  }

  /** Somebody else has changed something; what the hub has not got from here stays. */
  private followGroup(): void {
    const { currentForm: form, groupItems: items } = this;
    // Its plugin was removed, or the hub updated: nothing that is typed there would be saved.
    if (form && !items.length) this.after(0, () => this.goBack());
    if (!form?.pristine) return;
    const values = items.map(({ name, defaultValue = null }) => [name, defaultValue] as const);
    form.patchValue(Object.fromEntries(values), { emitEvent: false });
  }

  private closeGroup(): void {
    this.groupChanges?.unsubscribe();
    this.currentForm = undefined;
  }

  /** True when the hub has taken it, and is still the one in use. A refusal is a notice already. */
  private async saveToHub(values: object): Promise<boolean> {
    const hub = this.storage.server_id;
    return this.socket.saveSettings(values).then(
      () => hub === this.storage.server_id,
      (error) => {
        if (!error) this.ui.tellUnanswered();
        return false;
      },
    );
  }

  protected async setCloudKey(key: string): Promise<void> {
    const { settings } = this.data;
    if ((await this.saveToHub({ CLOUD_KEY: key })) && settings) settings['CLOUD_KEY'] = key;
  }

  protected async setExternalUrl(url: string): Promise<void> {
    const hub = this.storage.server_id;
    this.externalUrl = url;
    if (await this.saveToHub({ external_url: url })) await this.data.getSettings();
    else if (hub === this.storage.server_id) this.externalUrl = this.socket.externalUrl;
  }

  // ——— cloud

  async cloud(connect: boolean): Promise<void> {
    const { connectedLocal, connectedCloud } = this.socket;
    const cloud = new URL(ENVIRONMENT.main_url, location.href).host;
    if (!connect && !connectedLocal) {
      this.say(this.texts.cloud_connected_error);
    } else if (!connect && connectedCloud && this.backend.rootUrl.includes(cloud)) {
      this.say(this.texts.cloud_connected_error_1);
    } else {
      const { settings } = this.data;
      await this.socket.saveCloud({ connect }).then(
        () => settings && (settings.CLOUD_CONNECTED = connect),
        (error) => error || this.ui.tellUnanswered(),
      );
    }
  }

  protected setSyncKey(key: string): void {
    const { settings } = this.storage;
    // What the former one has sealed can be opened now for the last time.
    if (!settings.cloudSyncDisconnected) {
      this.ui.cloudSync(key).catch(() => this.ui.tellUnanswered());
      return;
    }
    settings.cloudSyncKey = key;
    void this.storage.saveSettings();
  }

  cloudSync(on: boolean): void {
    this.storage.settings.cloudSyncDisconnected = !on;
    void this.storage.saveSettings();
    if (on) this.syncNow();
  }

  /** What fails has been told by then. */
  private syncNow(): void {
    this.ui.cloudSync().catch(() => undefined);
  }

  async getMaxLinkCode(): Promise<void> {
    const hub = this.ui.servers.defaultId;
    this.maxLinkCodeCopied = false;
    this.maxLinkCodeLoading = Boolean(hub);
    const reply = hub ? await this.backend.createMaxLinkCode(hub).catch(() => null) : null;
    this.maxLinkCodeLoading = false;
    this.maxLinkCommand = reply?.link_code ? `/start ${reply.link_code}` : '';
    if (!this.maxLinkCommand) this.say(this.texts.max_link_code_error);
  }

  async copyMaxLinkCommand(): Promise<void> {
    if (!this.maxLinkCommand || !this.clipboard.available) return;
    this.maxLinkCodeCopied = await this.clipboard.write(this.maxLinkCommand).then(
      () => true,
      () => false,
    );
  }

  /** The question dialog with nothing to ask. */
  private say(message: string): void {
    Object.assign(this.ui.uiInteraction, {
      questionText1: message,
      questionText2: '',
      questionButton1Text: '',
      questionButton2Text: this.ui.lcl.main.ok,
      questionVisible: true,
    });
  }

  /** Without an answer the hub may be on its way: it is done when this client is let in again. */
  restart(): void {
    this.data.restarting = true;
    this.socket.restart().catch((refusal) => (this.data.restarting = !refusal));
  }

  reboot(): void {
    this.data.rebooting = true;
    this.socket.reboot().catch((refusal) => (this.data.rebooting = !refusal));
  }
}
