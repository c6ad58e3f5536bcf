import type { UnassignedDevice } from '../../core/records/hub';
import type { UiService } from '../../core/ui/ui.service';
import type { DeviceForm, DeviceSaveBody } from './device-form';
import { refreshDevices } from './device-lists';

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
    const { device, data } = form;
    const { socket } = this.ui;
    const { name, zone_id, params } = data as DeviceSaveBody & UnassignedDevice;
    if (device.id) {
      const reply = await socket.saveDevice(device.id, next ? { ...data, next } : data);
      if (this.made) Object.assign(this.made, { name, zone_id });
      await refreshDevices(this.ui, reply);
      return;
    }
    const reply = await socket.addDevice(data);
    const { id, ident } = reply?.created ?? {};
    if (id) {
      // From now on it is known, whatever goes wrong after this.
      Object.assign(device, { id, ident });
      form.control('ident')?.setValue(ident);
      this.made = { id, name, zone_id, icon: params['icon'] as string | undefined };
      this.keepFromPrompt(id);
    }
    await refreshDevices(this.ui, reply);
  }

  /** The wizard has closed, maybe before the hub's answer. A device that has got no room there would be nowhere to be seen. */
  async end(): Promise<void> {
    await this.last;
    const { socket } = this.ui;
    const { made } = this;
    if (!made || made.zone_id) return;
    socket.skipUnassignedDevices = socket.skipUnassignedDevices.filter(({ id }) => id !== made.id);
    socket.unassignedDevices.push(made);
  }

  /** The hub asks everybody where a new device belongs; here somebody is about to say it. */
  private keepFromPrompt(id: number): void {
    const { socket } = this.ui;
    socket.skipUnassignedDevices.push({ id });
    socket.unassignedDevices = socket.unassignedDevices.filter((device) => device.id !== id);
  }
}
