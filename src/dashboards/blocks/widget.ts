import { Component, Input } from '@angular/core';
import type { DashboardItem } from '../../core/records/dashboards';
import type { DeviceFunction, FunctionButton, Room, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { connectionError, deviceActive, functionsOf, funcVisible, nextValue } from './device-rules';

/** What the widgets of a device have in common. They keep nothing: what they show stands on the device's functions. */
@Component({ selector: 'app-dashboard-widget', template: '' })
export class DashboardWidget extends BaseControlComponent {
  @Input({ required: true }) item!: DashboardItem;
  @Input({ required: true }) device!: RoomDevice;
  @Input({ required: true }) room!: Room;

  get isOffline(): boolean {
    return connectionError(this.device, this.socket.data.device);
  }

  get isActive(): boolean {
    return deviceActive(this.device, this.item);
  }

  protected functions(...views: string[]): DeviceFunction[] {
    return functionsOf(this.device, ...views);
  }

  /** Those that the item wants to show. */
  protected chosen(...views: string[]): DeviceFunction[] {
    return this.functions(...views).filter((func) => funcVisible(this.item, func));
  }

  /** What a screen reader calls a control that shows no text. */
  protected nameOf(func: DeviceFunction, button?: FunctionButton): string {
    return [this.device.title, [button?.title ?? func.title].flat().join(' ')].filter(Boolean).join(': ');
  }

  protected toggle(func: DeviceFunction, event?: Event): void {
    event?.stopPropagation();
    const next = func.readOnly ? undefined : nextValue(func);
    if (next) this.choose(func, next.value);
  }

  protected choose(func: DeviceFunction, value: unknown): void {
    func.value = value;
    this.ui.clickButtons(this.device, func);
  }
}
