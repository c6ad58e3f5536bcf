/*
 * Asks Capacitor's Device plugin for the battery; outside the phone shell it answers undefined,
 * and BatteryService then turns to the browser.
 */
import { Injectable } from '@angular/core';
import { Platform } from './platform';

/** The phone's own word on its battery; nothing elsewhere. */
@Injectable({ providedIn: 'root' })
export class DeviceBattery {
  constructor(private readonly platform: Platform) {}

  async read(): Promise<{ batteryLevel?: number; isCharging?: boolean } | undefined> {
    if (!this.platform.native) return undefined;
    const { Device } = await import('@capacitor/device');
    return Device.getBatteryInfo();
  }
}
