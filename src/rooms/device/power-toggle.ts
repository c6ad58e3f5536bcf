import { toggled } from '../../core/home/tile-power';
import type { PendingToggle, RoomDevice } from '../../core/records/home';

export interface PowerToggleUi {
  clickIcon(device: RoomDevice, callback: (failure: unknown) => void): void;
  update(): void;
}

const HOLD = 5000;

/**
 * A tap on the power button shows at once and gives way to what the hub reports. The toggle lives on the device, which
 * other views share: each end of it counts only while the device still holds this very toggle.
 */
export class PowerToggle {
  private toggle: PendingToggle | null = null;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly ui: PowerToggleUi) {}

  press(device: RoomDevice): void {
    this.clear(device);
    device.clickTime = performance.now();
    const toggle: PendingToggle = { ...toggled(device), sending: true };
    device.pendingToggle = this.toggle = toggle;
    // The device's icons hold what was chosen last, wherever that was.
    if (toggle.key === 'value') device.fixedValue = toggle.value;
    this.timer = setTimeout(() => {
      if (device.pendingToggle !== toggle) return;
      this.clear(device);
      this.ui.update();
    }, HOLD);
    this.ui.clickIcon(device, (failure) => {
      const isHeld = device.pendingToggle === toggle;
      if (isHeld && failure) this.clear(device);
      else if (isHeld) toggle.sending = false;
      // Also when the tile has gone: other views still show what was tapped, and a refusal changes nothing else.
      this.ui.update();
    });
  }

  clear(device: RoomDevice): void {
    clearTimeout(this.timer);
    if (this.toggle && device.pendingToggle === this.toggle) device.pendingToggle = undefined;
    this.toggle = null;
  }
}
