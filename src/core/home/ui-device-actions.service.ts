import { Injectable } from '@angular/core';
import { first, Subject, Subscription } from 'rxjs';
import { isSafeKey } from '../helpers/copy-fields';
import { SocketService } from '../link/socket.service';
import { ErrorService } from '../log/error.service';
import { SystemBrowser } from '../platform/system-browser';
import type { CommandTemplate, DeviceFunction, RoomDevice } from '../records/home';
import type { LiveDevice } from '../records/live';
import { UiCapabilitiesService } from '../ui/ui-capabilities.service';
import {
  fillButtonTemplate,
  fillTemplate,
  ownerIdent,
  ownerPath,
  type CommandSource,
} from './command-template';
import { findDeviceIndex, parseModelPath, resolveModelPath } from './model-path';
import { isTileOn, powerValue, tileOutcome, toggled } from './tile-power';
import { valuesEqual } from './values-equal';

/** Called once when the hub has answered: with nothing (or false, or an empty text) when all went well. */
export type CommandCallback = (failure: unknown) => void;

/** A command shows that it runs for at least this long, and gives up after that. */
const SHORTEST_WAIT = 500;
const LONGEST_WAIT = 60_000;
/** How long what was chosen is shown while the hub still reports something else, or nothing. */
const HOLD = 5000;

/** A value that stands in the live state before the hub has reported it. */
interface EarlyValue {
  path: string;
  ident: string;
  /** What the hub has said last. */
  reported: unknown;
}

/** Tells of a report whether it shows what a command is to bring about. */
type Outcome = (report: LiveDevice) => boolean;

/** Turns what a person does to a device into commands for the hub. */
@Injectable({ providedIn: 'root' })
export class UiDeviceActionsService {
  /** The number of the last command; it never starts anew, so answers can't be mistaken. */
  postDataId = 0;
  /** Devices whose command was refused, or has reached nobody. */
  readonly failures = new Subject<RoomDevice>();
  /** Devices that are about to get a command. */
  readonly commands = new Subject<RoomDevice>();
  /** What has been marked as failed since the last sign-in. */
  private readonly failed = new Set<RoomDevice | DeviceFunction>();
  private readonly early = new Map<string, EarlyValue>();
  /** What each slider was last set to here. */
  private readonly wishes = new WeakMap<DeviceFunction, unknown>();

  constructor(
    private readonly socket: SocketService,
    private readonly error: ErrorService,
    private readonly capabilities: UiCapabilitiesService,
    private readonly browser: SystemBrowser,
  ) {
    // The home is seen anew: what went wrong before is past, once it could be read.
    socket.authSub().subscribe(() => {
      const past = [...this.failed];
      this.failed.clear();
      setTimeout(() => {
        for (const target of past) if (!this.failed.has(target)) target.error = undefined;
      }, HOLD);
    });
    socket.refreshSub().subscribe((refresh) => {
      for (const [key, { path, ident }] of this.early)
        if (refresh && isNamed(refresh.item, path, ident)) this.early.delete(key);
    });
  }

  /** The tile's power toggle. */
  clickIcon(device: RoomDevice, callback: CommandCallback | null = null): void {
    const { key, value } = toggled(device);
    device[key] = value;
    // The tile's own command must go the way that the icon shows.
    if (key === 'valueIconState' && !device.modelIconSwitch)
      device.value = powerValue(device, Boolean(value));

    if (device.datasOn && device.datasOff) {
      let refused: unknown;
      const ended: CommandCallback = (failure) => {
        // One that goes well does not hide that another was refused.
        device.error = refused ??= device.error;
        callback?.(failure);
      };
      for (const { data, path } of isTileOn(device) ? device.datasOn : device.datasOff) {
        this.clickSwitch(device, null, data, path, undefined, undefined, ended);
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
    this.commands.next(device);
    const source = template ?? func?.data ?? device.data;
    const read = (model: string, ident: string) => this.getModel(model, ident);
    const data = source && fillTemplate(source, device, func, valueOverride, read);
    if (!data?.command) throw new Error('Command not defined');
    this.error.log(JSON.stringify(data));

    if (data.command.startsWith('$')) {
      this.runHere(data);
      return;
    }
    // Screens take any mark for one, 0 and false too: a command without a value needs one as well.
    const mark = () => (func ? data.value : device.value) ?? true;
    const target = func ?? device;
    const fail = () => {
      target.error = loadingValue || mark();
      this.failed.add(target);
      this.failures.next(device);
    };
    target.error = undefined;
    if (this.socket.away) {
      // Nobody would take it or answer, so the answer is ours.
      fail();
      callback?.('Not connected');
      return;
    }
    const isNumbered = this.capabilities.checkServerVersion('>=1.1.223');
    if (isNumbered) {
      const loading = func ? (loadingValue ?? mark()) : mark();
      data['id'] = ++this.postDataId;
      const isDone = this.outcome(device, func, valueOverride);
      this.watch(target, this.postDataId, loading, isDone, fail, callback);
    }
    this.socket.postData({ path: path ?? ownerPath(device, func), data }, isNumbered ? undefined : fail);
  }

  changeSwitch(device: RoomDevice, func: DeviceFunction): void {
    if (this.isNew(func)) this.sendWritten(device, func, func.value ? func.valueOn : func.valueOff);
  }

  changeRgb(device: RoomDevice, func: DeviceFunction): void {
    if (this.isNew(func)) this.sendWritten(device, func, func.value);
  }

  clickButtons(device: RoomDevice, func: DeviceFunction): void {
    this.sendWritten(device, func, func.value);
  }

  /** Sends a slider's new value and holds it until the hub reports it. */
  changeSlider(device: RoomDevice, func: DeviceFunction, loadingValue?: unknown): void {
    this.clearSliderOffPower(device, func);
    // Radiators sleep for minutes: until one has done the last wish, the live value is not what it will have.
    const known = [this.liveValue(device, func), this.wishes.get(func) ?? func.value];
    if (known.every((value) => valuesEqual(value, func.value)) && !func.sendUnchanged) return;
    this.wishes.set(func, func.value);
    const version = this.setSliderPending(device, func, func.value);
    this.clickSwitch(device, func, null, null, loadingValue, func.value, (failure) => {
      if (!failure || func.pendingValue === undefined || func.pendingVersion !== version) return;
      this.clearSliderPending(func);
      if (!func.moving) func.value = this.liveValue(device, func);
    });
  }

  /** A press on a pad or panel: sent and forgotten, unless there was no line for it. */
  clickButton(device: RoomDevice, source: CommandSource, argument: unknown, notConnected: string): void {
    const template = source.data ?? device.data;
    const data = template && fillButtonTemplate(template, device, source, argument);
    if (!data?.command) throw new Error('Command not defined');
    this.socket.postData({ path: ownerPath(device, source), data }, () =>
      this.error.onException('error', notConnected),
    );
  }

  /**
   * A command that has an answer. Like the others it is for now: what could not be sent soon is given up and told, and not
   * done when the line is back and nobody thinks of it any more.
   */
  async atOnce<T>(answer: Promise<T>, notConnected: string): Promise<T> {
    const { socket } = this;
    let isLate = false;
    const limit = setTimeout(
      () => {
        isLate = !socket.isSent(answer);
        socket.withdraw(answer);
      },
      socket.away ? 0 : HOLD,
    );
    try {
      return await answer;
    } catch (error) {
      if (!isLate) throw error;
      this.error.onException('error', notConnected);
      throw new Error(notConnected);
    } finally {
      clearTimeout(limit);
    }
  }

  getModel(path: string, ident: string | null = null): unknown {
    return resolveModelPath(this.socket.data, path, ident ?? undefined);
  }

  /** Writes one live value: what the user did shows before the hub reports it. */
  setModel(path: string, value: unknown, ident: string | null = null): void {
    const keys = path.split('.').map((segment) => this.liveKey(segment, ident));
    if (keys.length < 2 || keys.length > 4 || !keys.every((key) => isSafeKey(String(key)))) return;
    const last = keys.pop();
    const record = keys.reduce<unknown>(
      (parent, key) => (parent as Record<string, unknown> | undefined)?.[key!],
      this.socket.data,
    );
    if (record !== null && typeof record === 'object' && last !== undefined) {
      (record as Record<string, unknown>)[last] = value;
    } else if (keys.length === 3) {
      this.socket.onException(null, { type: 'error', message: 'Device not initialized!' });
    }
  }

  getDeviceButtonActive(device: RoomDevice): boolean {
    return isTileOn(device);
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
    const template = { ident: ':ident', command: offPowerCommand, value: false };
    const ended = this.writeEarly(device, func, offPowerModel, false);
    this.clickSwitch(device, func, template, null, false, undefined, ended);
  }

  private iconTemplate(device: RoomDevice): CommandTemplate | null {
    if (!device.modelIconSwitch) return device.data ?? null;
    const isOff = valuesEqual(this.getModel(device.modelIconSwitch, device.ident), device.valueIconOff);
    return (isOff ? device.dataIconOn : device.dataIconOff) ?? null;
  }

  /** Only a path that names its device reads anything here: what depends on the tile always goes out. */
  private isNew(func: DeviceFunction): boolean {
    return !func.model || !valuesEqual(this.getModel(func.model), func.value);
  }

  private sendWritten(device: RoomDevice, func: DeviceFunction, value: unknown): void {
    const ended = func.model ? this.writeEarly(device, func, func.model, value) : null;
    this.clickSwitch(device, func, null, null, undefined, value, ended);
  }

  /** Gives what to call at the command's end: what the hub refuses, or takes without a change, goes back. */
  private writeEarly(
    device: RoomDevice,
    func: DeviceFunction,
    path: string,
    value: unknown,
  ): CommandCallback {
    const ident = ownerIdent(device, func);
    const key = `${ident} ${path}`;
    const { reported } = this.early.get(key) ?? { reported: this.getModel(path, ident) };
    const early: EarlyValue = { path, ident, reported };
    this.early.set(key, early);
    this.setModel(path, value, ident);

    const takeBack = () => {
      if (this.early.get(key) !== early) return;
      this.early.delete(key);
      if (this.getModel(path, ident) !== value) return;
      this.setModel(path, reported, ident);
      this.socket.refreshNext();
    };
    // Old hubs don't answer, so nothing is awaited there.
    const unanswered = setTimeout(() => func.loading === undefined && takeBack(), HOLD);
    return (failure) => {
      clearTimeout(unanswered);
      if (failure) takeBack();
      else setTimeout(takeBack, HOLD);
    };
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

  private outcome(device: RoomDevice, func: DeviceFunction | null, value: unknown): Outcome {
    const { path, isShown } = func
      ? { path: func.model, isShown: (live: unknown) => valuesEqual(live, value) }
      : tileOutcome(device);
    const ident = ownerIdent(device, func);
    return (report) =>
      // What was chosen here stands in the live state already: only what the hub names counts.
      isNamed(report, path, ident) && isShown(this.getModel(path!, ident));
  }

  /** Marks a tile or a function as busy until the hub has answered the command with this number. */
  private watch(
    target: RoomDevice | DeviceFunction,
    id: number,
    loading: unknown,
    isDone: Outcome,
    fail: () => void,
    callback: CommandCallback | null,
  ): void {
    target.loading = loading;
    const start = performance.now();
    const news = new Subscription();
    const end = (failure: unknown): void => {
      news.unsubscribe();
      clearTimeout(timer);
      target.loading = undefined;
      target.error = undefined;
      if (failure) fail();
      callback?.(failure);
    };
    let timer = setTimeout(() => end(true), LONGEST_WAIT);
    const endSoon = (delay: number, failure?: unknown): void => {
      clearTimeout(timer);
      if (delay > 0) timer = setTimeout(() => end(failure), delay);
      else end(failure);
    };
    news.add(
      this.socket.postDataSub().subscribe((reply) => {
        if (reply.id !== id) return;
        news.unsubscribe();
        endSoon(SHORTEST_WAIT - (performance.now() - start), reply.error);
      }),
    );
    // An answer is lost with its line; one that is not comes right behind the news.
    news.add(
      this.socket
        .refreshSub()
        .pipe(first((refresh) => refresh !== null && isDone(refresh.item)))
        .subscribe(() => endSoon(SHORTEST_WAIT)),
    );
  }

  /** An ident segment of a path becomes the device's place in the live list; undefined for an unknown device. */
  private liveKey(segment: string, ident: string | null): string | number | undefined {
    const [{ ident: isIdent, fixedIdent, invalidIdent }] = parseModelPath(segment);
    if (!isIdent) return segment;
    const sought = fixedIdent ?? ident;
    if (invalidIdent || sought === null) return undefined;
    return findDeviceIndex(this.socket.data.device, sought);
  }
}

/** Whether the hub's report says anything of what the path reads. */
const isNamed = (report: LiveDevice, path: string | undefined, ident: string): boolean =>
  resolveModelPath({ device: [report] }, path, ident) !== undefined;
