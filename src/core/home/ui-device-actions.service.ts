import { Injectable } from '@angular/core';
import { isSafeKey } from '../helpers/copy-fields';
import { SocketService } from '../link/socket.service';
import { ErrorService } from '../log/error.service';
import { SystemBrowser } from '../platform/system-browser';
import type { CommandTemplate, DeviceFunction, RoomDevice } from '../records/home';
import { UiCapabilitiesService } from '../ui/ui-capabilities.service';
import { fillButtonTemplate, fillTemplate, ownerIdent, ownerPath } from './command-template';
import { findDeviceIndex, resolveModelPath } from './model-path';
import { valuesEqual } from './values-equal';

/** Called once when the hub has answered: with nothing (or false, or an empty text) when all went well. */
export type CommandCallback = (failure: unknown) => void;

/** A command shows that it runs for at least this long, and gives up after that. */
const SHORTEST_WAIT = 500;
const LONGEST_WAIT = 60_000;
/** How long a slider keeps the value that it sent while the hub still reports another one. */
const HOLD = 5000;

/** Turns what a person does to a device into commands for the hub. */
@Injectable({ providedIn: 'root' })
export class UiDeviceActionsService {
  /** The number of the last command; it never starts anew, so answers can't be mistaken. */
  postDataId = 0;

  constructor(
    private readonly socket: SocketService,
    private readonly error: ErrorService,
    private readonly capabilities: UiCapabilitiesService,
    private readonly browser: SystemBrowser,
  ) {}

  /** The tile's power toggle. */
  clickIcon(device: RoomDevice, callback: CommandCallback | null = null): void {
    const key = device.valueIconState !== undefined ? 'valueIconState' : 'value';
    device[key] = Number(device[key]) === 1 ? 0 : 1;

    if (device.datasOn && device.datasOff) {
      for (const { data, path } of device.value ? device.datasOn : device.datasOff) {
        this.clickSwitch(device, null, data, path, undefined, undefined, callback);
      }
      return;
    }
    this.clickSwitch(device, null, this.iconTemplate(device), null, undefined, undefined, callback);
  }

  /** Fills and sends one command: the one given, else the function's, else the tile's. */
  clickSwitch(
    device: RoomDevice,
    func: DeviceFunction | null = null,
    template: CommandTemplate | null = null,
    path: string | null = null,
    loadingValue?: unknown,
    valueOverride?: unknown,
    callback: CommandCallback | null = null,
  ): void {
    const source = template ?? func?.data ?? device.data;
    if (!source?.command) throw new Error('Command not defined');
    const data = fillTemplate(source, device, func, valueOverride, (model, ident) =>
      this.getModel(model, ident),
    );
    this.error.log(JSON.stringify(data));

    if (data.command.startsWith('$')) {
      this.runHere(data);
      return;
    }
    if (this.capabilities.checkServerVersion('>=1.1.223')) {
      const mark = func ? (loadingValue ?? data.value) : device.value;
      data['id'] = ++this.postDataId;
      this.watch(func ?? device, this.postDataId, mark, loadingValue || mark, callback);
    }
    this.socket.postData({ path: path ?? ownerPath(device, func), data });
  }

  changeSwitch(device: RoomDevice, func: DeviceFunction): void {
    this.sendChanged(device, func, func.value ? func.valueOn : func.valueOff);
  }

  changeRgb(device: RoomDevice, func: DeviceFunction): void {
    this.sendChanged(device, func, func.value);
  }

  clickButtons(device: RoomDevice, func: DeviceFunction): void {
    if (func.model) this.setModel(func.model, func.value, ownerIdent(device, func));
    this.clickSwitch(device, func);
  }

  /** Sends a slider's new value and holds it until the hub reports it. */
  changeSlider(device: RoomDevice, func: DeviceFunction, loadingValue?: unknown): void {
    this.clearSliderOffPower(device, func);
    const live = this.liveValue(device, func);
    if (func.sendUnchanged || !valuesEqual(live, func.value)) {
      const version = this.setSliderPending(device, func, func.value);
      this.clickSwitch(device, func, null, null, loadingValue, func.value, (failure) => {
        if (!failure || func.pendingValue === undefined || func.pendingVersion !== version) return;
        this.clearSliderPending(func);
        if (!func.moving) func.value = this.liveValue(device, func);
      });
    } else if (func.pendingValue !== undefined) {
      this.clearSliderPending(func);
      func.value = live;
    }
  }

  /** A press on a pad or panel: sent and forgotten. */
  clickButton(device: RoomDevice, func: DeviceFunction, argument: unknown): void {
    const template = func.data ?? device.data;
    if (!template) throw new Error('Command not defined');
    this.socket.postData({
      path: ownerPath(device, func),
      data: fillButtonTemplate(template, device, func, argument),
    });
  }

  getModel(path: string, ident: string | null = null): unknown {
    return resolveModelPath(this.socket.data, path, ident ?? undefined);
  }

  setModel(path: string, value: unknown, ident: string | null = null): void {
    const keys = path.split('.').map((segment) => this.liveKey(segment, ident));
    if (keys.length < 2 || keys.length > 4 || !keys.every(isSafeKey)) return;
    const last = keys.pop()!;
    const record = keys.reduce<unknown>(
      (parent, key) => (parent as Record<string, unknown> | undefined)?.[key],
      this.socket.data,
    );
    if (record !== null && typeof record === 'object') {
      (record as Record<string, unknown>)[last] = value;
    } else if (keys.length === 3) {
      this.socket.onException(null, { type: 'error', message: 'Device not initialized!' });
    }
  }

  getDeviceButtonActive(device: RoomDevice): boolean {
    return Boolean(device.valueIconState !== undefined ? device.valueIconState : device.value);
  }

  valuesEqual(a: unknown, b: unknown): boolean {
    return valuesEqual(a, b);
  }

  setSliderPending(device: RoomDevice, func: DeviceFunction, value: unknown): number {
    clearTimeout(func.pendingTimeout);
    const version = (func.pendingVersion ?? 0) + 1;
    func.pendingVersion = version;
    func.pendingValue = value;
    func.pendingTimeout = setTimeout(() => {
      if (func.pendingVersion !== version) return;
      func.pendingValue = undefined;
      func.pendingTimeout = undefined;
      if (!func.moving) func.value = this.liveValue(device, func);
    }, HOLD);
    return version;
  }

  clearSliderPending(func: DeviceFunction): void {
    clearTimeout(func.pendingTimeout);
    func.pendingVersion = (func.pendingVersion ?? 0) + 1;
    func.pendingValue = undefined;
    func.pendingTimeout = undefined;
  }

  /** Moving a slider switches its "off" flag off first. */
  clearSliderOffPower(device: RoomDevice, func: DeviceFunction): void {
    const { offPowerModel, offPowerCommand } = func;
    const ident = ownerIdent(device, func);
    if (!offPowerModel || !offPowerCommand || !this.getModel(offPowerModel, ident)) return;
    this.setModel(offPowerModel, false, ident);
    this.clickSwitch(device, func, { ident: ':ident', command: offPowerCommand, value: false }, null, false);
  }

  private iconTemplate(device: RoomDevice): CommandTemplate | null {
    if (!device.modelIconSwitch) return device.data ?? null;
    const isOff = this.getModel(device.modelIconSwitch, device.ident) === device.valueIconOff;
    return (isOff ? device.dataIconOn : device.dataIconOff) ?? null;
  }

  private sendChanged(device: RoomDevice, func: DeviceFunction, value: unknown): void {
    if (func.model) {
      if (this.getModel(func.model) === func.value) return;
      this.setModel(func.model, value, ownerIdent(device, func));
    }
    this.clickSwitch(device, func);
  }

  private liveValue(device: RoomDevice, func: DeviceFunction): unknown {
    return func.model ? this.getModel(func.model, ownerIdent(device, func)) : undefined;
  }

  /** Commands that begin with "$" are for the client itself. */
  private runHere(data: CommandTemplate): void {
    if (data.command === '$open_url') {
      this.browser
        .open(String(data.value))
        .catch((error: unknown) => this.error.onException('error', (error as Error).message));
    } else {
      this.error.onException('error', `Unknown command: ${data.command}`);
    }
  }

  /** Marks a tile or a function as busy until the hub has answered the command with this number. */
  private watch(
    target: RoomDevice | DeviceFunction,
    id: number,
    loading: unknown,
    failed: unknown,
    callback: CommandCallback | null,
  ): void {
    target.loading = loading;
    target.error = undefined;
    const start = Date.now();
    const end = (failure: unknown): void => {
      subscription.unsubscribe();
      clearTimeout(timer);
      target.loading = undefined;
      target.error = failure ? failed : undefined;
      callback?.(failure);
    };
    let timer = setTimeout(() => end(true), LONGEST_WAIT);
    const subscription = this.socket.postDataSub().subscribe((reply) => {
      if (reply.id !== id) return;
      subscription.unsubscribe();
      clearTimeout(timer);
      const rest = SHORTEST_WAIT - (Date.now() - start);
      if (rest > 0) timer = setTimeout(() => end(reply.error), rest);
      else end(reply.error);
    });
  }

  /** An ident segment of a path becomes the device's place in the live list. */
  private liveKey(segment: string, ident: string | null): string {
    if (!segment.includes(':ident')) return segment;
    const fixed = segment.startsWith(':ident=') ? decode(segment.slice(7)) : ident;
    return fixed === null ? segment : String(findDeviceIndex(this.socket.data.device, fixed) ?? '');
  }
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
}
