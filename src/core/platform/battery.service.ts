import { Injectable, NgZone } from '@angular/core';
import { SocketService } from '../link/socket.service';
import { ErrorService } from '../log/error.service';
import { DeviceBattery } from './device-battery';

interface BatteryInfo {
  /** 0 to 100. */
  batteryLevel: number;
  /** Null where the device does not tell. */
  isCharging: boolean | null;
  source: 'device' | 'browser';
}

/** A part of one, or percents already. */
const percents = (level: number): number =>
  Math.min(100, Math.max(0, Math.round(level <= 1 ? level * 100 : level)));

/**
 * Tells the hub how this device's battery is doing, so that the home can react to it (a wall tablet that needs its
 * charger). The hub names the device that takes the reports, or none.
 */
@Injectable({ providedIn: 'root' })
export class BatteryService {
  readonly updateIntervalMs = 10 * 60 * 1000;
  private updateInterval?: ReturnType<typeof setInterval>;
  private lastSentKey = '';
  private lastLogKey = '';
  private readonly complainedAt = new Map<string, number>();

  constructor(
    private readonly errors: ErrorService,
    private readonly socket: SocketService,
    private readonly device: DeviceBattery,
    private readonly zone: NgZone,
  ) {}

  /** Writes the battery to the log, when it has changed since the last time. */
  async logCurrentBattery(reason: string): Promise<void> {
    const info = await this.getBatteryInfo(reason);
    const key = info ? `${info.source}:${info.batteryLevel}:${info.isCharging}` : 'unavailable';
    if (key === this.lastLogKey) return;
    this.lastLogKey = key;
    this.log(reason, info ?? { available: false });
  }

  startVirtualBatteryUpdates(): void {
    if (this.updateInterval !== undefined) return;
    // No screen shows any of it: nothing has to be drawn again once a second.
    const update = (reason: string) => () =>
      this.zone.runOutsideAngular(() => void this.updateVirtualBattery(reason));
    this.socket.authSub().subscribe(update('auth'));
    this.socket.refreshExSub().subscribe(update('device-refresh'));
    update('start')();
    this.updateInterval = setInterval(update('interval'), this.updateIntervalMs);
  }

  async updateVirtualBattery(reason: string): Promise<void> {
    if (!this.socket.virtualBatteryDevice) return this.complain(reason, 'virtual_battery.not_bound');
    const info = await this.getBatteryInfo(reason);
    if (!info) return this.complain(reason, 'battery.not_available');
    // Another hub may have taken over while the battery was read, or none may listen: the next sign-in asks again.
    const target = this.socket.virtualBatteryDevice;
    if (!target || !this.socket.connected) return;
    const { batteryLevel, isCharging, source } = info;
    const key = [target.ident, batteryLevel, isCharging].join(':');
    if (key === this.lastSentKey) return;
    this.lastSentKey = key;
    const value = { battery_level: batteryLevel, is_charging: isCharging };
    this.socket.postData({
      path: target.path || 'device',
      data: { ident: target.ident, command: 'range', value },
    });
    this.log(reason, 'virtual_battery.update', {
      ident: target.ident,
      value: batteryLevel,
      isCharging,
      batterySource: source,
    });
  }

  /** The phone's own word, else the browser's, else nothing. */
  async getBatteryInfo(reason = ''): Promise<BatteryInfo | null> {
    const read = async (source: BatteryInfo['source'], ask: () => Promise<BatteryWords | undefined>) => {
      try {
        const words = await ask();
        if (!words || typeof words.level !== 'number' || Number.isNaN(words.level)) return null;
        const isCharging = typeof words.charging === 'boolean' ? words.charging : null;
        return { batteryLevel: percents(words.level), isCharging, source };
      } catch (error) {
        this.complain(reason, String((error as Error)?.message));
        return null;
      }
    };
    const browser = navigator as { getBattery?(): Promise<BatteryWords> };
    return (
      (await read('device', async () => {
        const info = await this.device.read();
        return info && { level: info.batteryLevel, charging: info.isCharging };
      })) ?? read('browser', async () => browser.getBattery?.())
    );
  }

  /** The hub's news bring each attempt, once a second: the log would hold nothing else. */
  private complain(reason: string, text: string): void {
    if (Date.now() - (this.complainedAt.get(text) ?? -Infinity) < this.updateIntervalMs) return;
    this.complainedAt.set(text, Date.now());
    this.log(reason, text);
  }

  private log(...values: unknown[]): void {
    this.errors.log('[battery-debug]', ...values);
  }
}

interface BatteryWords {
  level?: unknown;
  charging?: unknown;
}
