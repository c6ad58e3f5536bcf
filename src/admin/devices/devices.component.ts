import { Component } from '@angular/core';
import type { DeviceListGroup } from '../../core/home/device-groups';
import type { DeviceGrouping } from '../../core/home/devices-model';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { DeviceEditComponent } from './device-edit.component';
import { untilAnswered } from '../until-answered';
import { loadDeviceList, SHORT_LIST } from './device-lists';
import { OpenGroups } from './open-groups';
import type { EditedDevice } from './settings';

/** Another page may ask to open a device while the catalogue is still on its way. */
const HAND_OFF_PACE = 100;
const PIECE = 100;

/** All devices of the hub in groups; one of them, or a new one, opens in the wizard. */
@Component({
  selector: 'app-devices',
  imports: [DeviceEditComponent, ListComponent, LoaderComponent],
  templateUrl: './devices.component.html',
  styleUrl: '../../ui-kit/base/pages.css',
  styles: `
    p {
      margin: 0;
      padding: var(--space-6) 0;
      color: var(--primary-shaded-color);
      text-align: center;
    }

    /* It keeps the keyboard's place. */
    .waits {
      opacity: 0.2;
      pointer-events: none;
    }

    app-loader {
      position: sticky;
      top: 0;
      height: 200px;
    }
  `,
})
export class DevicesComponent extends BaseComponent {
  /** Each visit has a wizard of its own: one that still moves out must not show the next device. */
  protected opened?: { device: EditedDevice };
  protected editLoading = false;
  protected readonly open = new OpenGroups();
  /** So many rows of a search are drawn; the end of the page brings more. */
  private foundRows = PIECE;

  private ended = false;
  /** The list is on its way. */
  protected isWaiting = false;

  override onInit(): void {
    // What was looked for the last time is not to be seen in the header any more.
    this.model.searchDevice = this.model.searchDriver = '';
    this.listen(this.ui.findSub(), (text) => this.find(text));
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (this.frames.subFrameCurrent !== 'devices') return;
      this.model.group = ident as DeviceGrouping;
      this.showGroups();
    });
    this.listen(this.ui.deviceSub(), (data) => {
      if ((data as { skipListReload?: boolean } | null)?.skipListReload) this.showGroups();
      else void this.updateDeviceList();
    });
    this.listen(this.socket.deviceHealthSub(), (update) => {
      this.model.updateHealth(update);
      this.showGroups();
    });
    this.watchHealth(true);
    // The hub forgets with the connection who wants to know.
    this.listen(this.socket.authSub(), () => this.watchHealth(true));
    this.listen(this.frames.frameSub(), () => {
      if (this.frames.subFrameCurrent === 'devices') this.close();
    });
    this.listen(this.ui.scrollBottomSub(), () => (this.foundRows += PIECE));
    this.after(0, () => this.ui.scroll());
    void this.updateDeviceList();
    this.handOff();
  }

  override onDestroy(): void {
    this.ended = true;
    this.watchHealth(false);
  }

  /** The header offers it on the list only. */
  override onAdd(): void {
    if (this.frames.subFrameCurrent !== 'devices') return;
    const choices = this.model.deviceAdd;
    if (choices.length === 1) {
      void this.edit(this.model.newDevice(), true);
      return;
    }
    this.opened = { device: this.model.newDevice() };
    this.ui.deviceAdd = choices;
    this.frames.setCurrent('settings', 'deviceAddSelect', this.ui.lcl.devices.select_type);
  }

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    if (!this.opened || this.frames.subFrameCurrent === 'devices') return false;
    this.showList();
    return true;
  }

  /** The hub may come back from an update, or from a backup, while the list is open. */
  private get useCompactList(): boolean {
    return this.ui.checkServerVersion(SHORT_LIST);
  }

  get listSource(): 'listDevices' | 'devices' {
    return this.useCompactList ? 'listDevices' : 'devices';
  }

  protected get model() {
    return this.ui.devices!;
  }

  protected get groups(): DeviceListGroup[] {
    const { model } = this;
    const groups = model[model.group];
    if (!model.searchDevice) return groups;
    let rows = 0;
    const last = groups.findIndex(({ devices }) => (rows += devices.length + 1) >= this.foundRows);
    return last < 0 ? groups : groups.slice(0, last + 1);
  }

  protected get isEmpty(): boolean {
    return !this.ui.loading && !this.groups.some(({ devices }) => devices.length);
  }

  protected get byIcons(): boolean {
    return this.model.group === 'visibleIcons';
  }

  async updateDeviceList(): Promise<void> {
    if (this.useCompactList && !this.model.listDevices.length) {
      // What was shown stays until an answer comes.
      this.isWaiting = true;
      const { model } = this;
      const isWanted = () => !this.ended && model === this.model;
      await untilAnswered(() => loadDeviceList(this.ui), isWanted).catch(() => undefined);
      this.isWaiting = false;
    } else {
      this.model.update(this.listSource);
    }
    this.showGroups();
  }

  /** The short list says little of a device: its record is read when somebody opens it. */
  async edit(device: EditedDevice, isNew = false): Promise<void> {
    if (this.editLoading) return;
    let record = isNew ? device : this.findDevice(device.id);
    if (this.useCompactList && !isNew && device.id) {
      try {
        record = (await this.readDetails(device.id)) ?? record;
      } catch {
        return;
      }
      // Somebody has gone on without waiting.
      if (this.ended || this.frames.subFrameCurrent !== 'devices') return;
    }
    if (!record) return;
    this.opened = { device: record };
    if (record.driver_id) this.frames.setCurrent('settings', 'deviceEdit', record.name ?? '');
    else this.frames.setCurrent('settings', 'driverSelect', this.ui.lcl.devices.select);
  }

  protected showList(): void {
    this.frames.setCurrent('settings', 'devices', this.ui.lcl.menu.devices, true);
  }

  private watchHealth(value: boolean): void {
    this.socket.send('subscribe-device-health', { value });
  }

  private async readDetails(id: number): Promise<EditedDevice | null> {
    this.editLoading = true;
    this.ui.incLoading('getDeviceDetails');
    try {
      return (await this.socket.getDeviceDetails(this.backend.serverVersion, id)) as EditedDevice | null;
    } finally {
      this.editLoading = false;
      this.ui.stopLoading(null, 'getDeviceDetails');
    }
  }

  private findDevice(id: number | undefined): EditedDevice | undefined {
    return this.model.devices.find((device) => device.id === id);
  }

  /** The wizard goes when its last page has moved out. */
  private close(): void {
    const { opened } = this;
    this.after(this.storage.animationTimeout, () => {
      if (this.opened === opened) this.opened = undefined;
    });
  }

  /** Opens the device that another page has asked for, as soon as there is a list of them. */
  private handOff(): void {
    const id = this.ui.filter['device_id'];
    if (id === undefined || id === null) return;
    delete this.ui.filter['device_id'];
    const open = () => {
      const devices = this.model[this.listSource];
      if (this.ui.loading || !devices.length) this.after(HAND_OFF_PACE, open);
      else if (devices.some((device) => device.id === id)) void this.edit({ id: Number(id) });
    };
    open();
  }

  private find(text: string): void {
    const { model } = this;
    const page = this.frames.subFrameCurrent;
    model.searchDevice = model.searchDriver = '';
    this.foundRows = PIECE;
    if (page === 'devices') model.searchDevice = text;
    else if (page === 'driverSelect') model.searchDriver = text;
    else this.error.log('find', page);
    model.update(this.listSource);
    this.showGroups();
  }

  private showGroups(): void {
    this.open.show(this.model[this.model.group], this.model.searchDevice);
  }
}
