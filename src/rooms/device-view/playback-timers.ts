/*
 * Keeps the seconds sliders of a playing device running while the hub is silent. The screen calls
 * sync with each pass; it starts one interval for each position, after catching up on the time
 * that has gone by, and clears those no longer wanted. Each tick looks the function up afresh and
 * writes through move, which updates the function, the live status and a record shared by all
 * instances. That record lets a later instance go on where an earlier one stopped. The owner has
 * to call stop, or the intervals run on.
 */
import { NgZone } from '@angular/core';
import { jsonStringify } from '../../core/helpers/json';
import { ownerIdent } from '../../core/home/command-template';
import { isInfo } from '../../core/home/device-folding';
import { readingOwner } from '../../core/home/live-readers';
import { identIndex } from '../../core/home/model-path';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { LiveDevice } from '../../core/records/live';
import { isNumber } from '../range/range-rules';

const SECOND = 1000;

const isPosition = (func: DeviceFunction): boolean => func.view === 'slider' && func.infoType === 'seconds';

/** What the device says about whether it plays: the last such reading counts. */
function activeInfo(device: RoomDevice): { value: unknown; model?: string; source?: string }[] {
  return (device.functions ?? []).filter(isInfo).flatMap((func) =>
    (func.types ?? []).flatMap((type, index) =>
      type === 'active'
        ? {
            value: func.values?.[index],
            model: func.models?.[index],
            source: readingOwner(func, index, ownerIdent(device, func)),
          }
        : [],
    ),
  );
}

/**
 * With no "active" reading at all the device counts as not playing.
 */
const isPlaying = (device: RoomDevice): boolean => Boolean(activeInfo(device).at(-1)?.value);

/** Where and when a timer has moved a position last: the hub's time is that of another position. */
const moved = new WeakMap<DeviceFunction, { value: unknown; at: number }>();

/** Moves the position of playing media on between the hub's reports: a second a second, never past the end. */
export class PlaybackTimers {
  /**
   * Keyed by device ident and function type, so an interval survives when the function object is
   * replaced by a new one.
   */
  private readonly intervals = new Map<string, ReturnType<typeof setInterval>>();

  constructor(
    private readonly current: () => RoomDevice | undefined,
    private readonly live: () => LiveDevice[],
  ) {}

  /** Called with every pass of the screen: it only starts what is new and stops what has gone. */
  sync(device: RoomDevice): void {
    const sliders = (device.functions ?? []).filter(isPosition);
    const wanted = new Map(sliders.map((func) => [JSON.stringify([device.ident, func.type]), func]));
    // Removing entries from a Map while walking through it is allowed, so no copy is needed.
    for (const [key, timer] of this.intervals) {
      if (wanted.has(key)) continue;
      clearInterval(timer);
      this.intervals.delete(key);
    }
    for (const [key, func] of wanted) {
      if (this.intervals.has(key)) continue;
      // Catching up belongs to the start alone. Repeated with later passes, it would compete with
      // the ticks for the same seconds.
      this.catchUp(device, func);
      let ticks = 0;
      // The closure holds ident and type, not the function, since the object may have been
      // replaced by the time of the tick.
      const timer = setInterval(() => this.tick(device.ident, func.type, ++ticks), SECOND);
      this.intervals.set(key, timer);
      this.trace('timer-start', func.type);
    }
  }

  /**
   * The shared record is left in place, so the next sync can still work out how long nobody was
   * counting.
   */
  stop(): void {
    for (const timer of this.intervals.values()) clearInterval(timer);
    this.intervals.clear();
  }

  /** Positions that jump are hard to catch: the hub's log gets what this device's timers see. */
  trace(event: string, type?: string, before?: unknown, ticks?: number): void {
    const device = this.current();
    const sliders = (device?.functions ?? []).filter(isPosition);
    // Without a type, a device with no position slider stays out of the log unless its ident
    // starts with "apple_tv_".
    if (!device || (!device.ident?.startsWith('apple_tv_') && sliders.length === 0 && !type)) return;
    const slider = sliders.find((func) => func.type === type);
    // A slider may come from another device, and its live status is then found under that device's
    // ident.
    const ident = slider?.device?.ident ?? device.ident;
    const status = identIndex(this.live()).last.get(ident)?.status;
    console.log(
      '[playback-timer-debug]',
      jsonStringify({
        event,
        ident: device.ident,
        source_ident: ident,
        type,
        ticks,
        timestamp: Date.now(),
        timers: this.intervals.size,
        sliders: sliders.map((func) => func.type),
        slider_found: Boolean(slider),
        active: isPlaying(device),
        active_info: activeInfo(device).map(({ value, model, source }) => ({
          value,
          value_type: value === undefined || value === null ? 'absent' : typeof value,
          model,
          source,
        })),
        socket_device_found: Boolean(status),
        socket_has_active: Boolean(status && 'active' in status),
        socket_active: status?.['active'],
        socket_position: type && status?.[type],
        value_before: before,
        value: slider?.value,
        max: slider?.valueMax,
        updated_at: slider?.updated_at,
        fixed_value: slider?.fixedValue,
        pending_value: slider?.pendingValue,
        moving: slider?.moving,
        in_zone: NgZone.isInAngularZone(),
      }),
    );
  }

  /**
   * Gives up silently when the device on show has changed, the slider is gone or its value is no
   * number; the interval itself is left for sync to clear.
   */
  private tick(ident: string, type: string, ticks: number): void {
    const device = this.current();
    const func = device?.functions?.find((item) => isPosition(item) && item.type === type);
    // Under the user's hand the value is a wish, not where the media stands.
    if (!device || device.ident !== ident || !func || func.moving || !isNumber(func.value)) return;
    const before = func.value;
    const runs = isPlaying(device) && Number(before) < (func.valueMax ?? Infinity);
    // While paused the same value is written again on purpose: it renews the time in the record,
    // so that the pause is not counted as playing later. At 99 of 100 the next tick gives 100, and
    // the ones after it repeat 100.
    this.move(ident, func, runs ? Number(before) + 1 : before);
    // Logs ticks 1, 2 and 3, then 15, 30 and so on, to keep the log short.
    if (ticks <= 3 || ticks % 15 === 0) this.trace('tick', type, before, ticks);
  }

  private catchUp(device: RoomDevice, func: DeviceFunction): void {
    const { value } = func;
    const last = moved.get(func);
    // The record counts only while the value is still the one the timer wrote. A different value
    // came from elsewhere, so its own updated_at applies.
    const updated = last?.value === value ? last?.at : func.updated_at;
    if (!isPlaying(device) || !Number.isFinite(value) || !Number.isFinite(updated)) return;
    // Part seconds are dropped, and a time ahead of this clock counts as zero, so the position
    // can't run backwards. A value of 10 from 20.5 seconds ago becomes 30, or the maximum if that
    // is lower.
    const elapsed = Math.max(0, Math.floor((Date.now() - Number(updated)) / SECOND));
    this.move(device.ident, func, Math.min(func.valueMax ?? Infinity, Number(value) + elapsed));
  }

  private move(ident: string, func: DeviceFunction, value: unknown): void {
    func.value = value;
    // Value and time are stored together, because catchUp trusts the time only if the value still
    // matches.
    moved.set(func, { value, at: Date.now() });
    // The next projection reads it there.
    const status = identIndex(this.live()).last.get(func.device?.ident ?? ident)?.status;
    if (status) status[func.type] = value;
  }
}

/** 125:07 */
export function positionText(value: unknown): string {
  // What is no number, or is negative, becomes 00:00, and fractions are cut: 65.9 gives 01:05.
  // Minutes are not folded into hours.
  const seconds = Math.max(0, Math.floor(Number(value) || 0));
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
}
