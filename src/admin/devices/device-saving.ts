import { saveOnce } from '../../core/helpers/save-once';
import type { DeviceListReply } from '../../core/records/catalogue';
import type { UnassignedDevice } from '../../core/records/hub';
import type { UiService } from '../../core/ui/ui.service';
import type { DeviceForm, DeviceSaveBody } from './device-form';
import { loadDeviceList, refreshDevices } from './device-lists';

/** Hands a device to the hub: as a new one only once, however often and fast somebody asks for it. */
export class DeviceSaving {
  private last: Promise<unknown> = Promise.resolve();
  /** The new device, as it was saved last. */
  private made?: UnassignedDevice;

  constructor(private readonly ui: UiService) {}

  /** `next` tells the hub that a step of its driver follows. */
  saveDevice(form: DeviceForm, next = false): Promise<void> {
    const save = this.last.then(() => this.store(form, next));
    this.last = save.catch(() => undefined);
    return save;
  }

  async deleteDevice(id: number): Promise<void> {
    const reply = await this.ui.socket.deleteDevice(id);
    this.made = undefined;
    // It is gone, also when the list does not come.
    await refreshDevices(this.ui, reply).catch(() => undefined);
  }

  private async store(form: DeviceForm, next: boolean): Promise<void> {
    const { name: sent } = form.value as DeviceSaveBody & UnassignedDevice;
    const { ui } = this;
    const list = async () => {
      await ui.saving(loadDeviceList(ui));
      return ui.devices!.devices;
    };
    const save = () => this.send(form, next);
    const reply = await saveOnce(form.device, sent, ui.devices!.activeDevices, list, save);
    // Its driver may give it another ident now: then it is known by its name.
    form.device.name = sent;
    const { name, zone_id } = form.value as DeviceSaveBody & UnassignedDevice;
    if (this.made) Object.assign(this.made, { name, zone_id });
    await refreshDevices(this.ui, reply);
  }

  private async send(form: DeviceForm, next: boolean): Promise<DeviceListReply> {
    const { ui } = this;
    const { device } = form;
    if (!device.id) {
      const reply = await ui.saving(ui.socket.addDevice(form.value));
      if (reply?.created?.id) this.take(form, reply.created);
      return reply;
    }
    const found = !device.ident && ui.devices!.devices.find(({ id }) => id === device.id);
    if (found) this.take(form, found);
    const { value } = form;
    return ui.saving(ui.socket.saveDevice(device.id, next ? { ...value, next } : value));
  }

  /** From now on the new device is known, whatever goes wrong after this. */
  private take(form: DeviceForm, { id, ident }: { id: number; ident: string }): void {
    Object.assign(form.device, { id, ident });
    form.control('ident')?.setValue(ident);
    const { name, zone_id, params } = form.value as DeviceSaveBody & UnassignedDevice;
    this.made = { id, name, zone_id, icon: params['icon'] as string | undefined };
    this.keepFromPrompt(id);
  }

  /**
   * The wizard has closed, maybe before the hub's answer. A device that has got no room there would be nowhere to be seen.
   */
  async end(): Promise<void> {
    await this.last;
    if (this.made && !this.made.zone_id) this.ui.socket.askForRoom(this.made);
  }

  /** The hub asks everybody where a new device belongs; here somebody is about to say it. */
  private keepFromPrompt(id: number): void {
    const { socket } = this.ui;
    socket.skipUnassignedDevices.push({ id });
    socket.unassignedDevices = socket.unassignedDevices.filter((device) => device.id !== id);
  }
}
