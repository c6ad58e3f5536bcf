import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { DEVICE_ICONS } from '../../core/home/device-icons';
import type { UnassignedDevice } from '../../core/records/hub';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import type { InputDescriptor, SelectOption } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';

const UNANSWERED = 300_000;
const WIZARD = ['deviceSettings', 'deviceFinalSettings'];
const ICONS = DEVICE_ICONS.map((name) => ({ id: name, icon: name }));

/** Asks for the name, room and icon of each new device that the hub has found. */
@Component({
  selector: 'app-new-device',
  imports: [CdkTrapFocus, ButtonComponent, FormComponent, LayerDirective, SvgIconComponent],
  templateUrl: './new-device.component.html',
  styleUrl: './new-device.component.css',
})
export class NewDeviceComponent extends BaseControlComponent {
  protected inputs: InputDescriptor[] = [];
  protected form?: FormGroup;
  /** Whose answer is on its way: it may never come, and the next device must not wait for it. */
  protected saving?: UnassignedDevice;

  private offered: UnassignedDevice | null = null;
  private cancelTimeout = () => {};

  override onInit(): void {
    this.listen(this.socket.deviceUpdateSub(), () => {
      if (!this.device) this.update();
    });
    this.update();
    this.listen(this.ui.roomsSub(), () => {
      const zone = this.inputs.find(({ name }) => name === 'zone_id');
      if (zone) zone.items = this.zones();
      // Somebody else may have given it a room meanwhile.
      if (this.device && this.ui.findDeviceById(this.device.id)) this.skip(this.device);
    });
  }

  /**
   * The device that the prompt asks about. With another hub the queue is another one, and the prompt goes. It never opens
   * over a tile that is being moved, nor over the wizard: that asks for the room of its device itself.
   */
  protected get device(): UnassignedDevice | null {
    if (this.ui.editMode || WIZARD.includes(this.ui.frames.subFrameCurrent ?? '')) return null;
    return this.offered && this.socket.unassignedDevices.includes(this.offered) ? this.offered : null;
  }

  protected skip(device: UnassignedDevice): void {
    const { unassignedDevices } = this.socket;
    if (!unassignedDevices.includes(device)) return;
    this.socket.skipUnassignedDevices.push({ id: device.id });
    this.socket.unassignedDevices = unassignedDevices.filter((item) => item !== device);
    this.update();
  }

  protected async save(device: UnassignedDevice): Promise<void> {
    if (this.saving === device) return;
    if (this.form!.invalid) {
      this.ui.checkErrors(this.form!, this.inputs);
      return;
    }
    this.saving = device;
    try {
      await this.socket.saveUnassignedDevice(device.id, this.form!.value);
      this.skip(device);
    } catch (error) {
      // The request has shown its own notice.
      console.error(error);
    } finally {
      if (this.saving === device) this.saving = undefined;
    }
  }

  private update(): void {
    this.hide();
    const [device] = this.socket.unassignedDevices;
    if (!device || !this.ui.checkUserRoleFunction('edit_devices')) return;
    const { name, zone, icon } = this.ui.lcl.devices;
    this.inputs = [
      { name: 'name', title: name, defaultValue: device.name },
      {
        name: 'zone_id',
        type: 'select',
        title: zone,
        required: true,
        items: this.zones(),
        defaultValue: device.zone_id,
      },
      { name: 'icon', type: 'select', class: 'icons', title: icon, items: ICONS, defaultValue: device.icon },
    ];
    this.form = this.createForm(this.inputs);
    this.offered = device;
    this.cancelTimeout = this.after(UNANSWERED, () => this.hide());
  }

  /** The hub will offer the device again. */
  private hide(): void {
    this.cancelTimeout();
    this.offered = null;
  }

  private zones(): SelectOption[] {
    return this.ui.rooms
      .filter((room) => !room.is_parent)
      .map((room) => ({ id: room.id, title: this.ui.getRoomTitle(room) }));
  }
}
