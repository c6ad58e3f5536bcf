import type { StatsSubscription } from '../../src/core/records/live';
import { steady, winter } from './consumption';
import type { DemoDevice } from './device';
import type { House } from './house';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** What a day adds, by the field that counts it; for energy more in winter. */
const PER_DAY: Record<string, number> = { energy: 24, water_usage: 0.42 };

/** How far a level strays in the course of a day. */
const SWING: Record<string, number> = {
  temperature: 0.8,
  humidity: 4,
  co2: 120,
  power_load: 30,
  voltage: 3,
  bytes_free: 2e9,
};

const two = (value: number): string => String(value).padStart(2, '0');

export interface Series {
  times: string[];
  values: number[];
}

/** The history of a field between two moments, in steps of hours, days or months. */
export function history(device: DemoDevice, field: string, start: number, finish: number): Series {
  const span = finish - start;
  const step = span <= 2 * DAY ? HOUR : span <= 62 * DAY ? DAY : 30.5 * DAY;
  const series: Series = { times: [], values: [] };
  for (let at = start; at < finish; at += step) {
    const date = new Date(at);
    const [day, month] = [two(date.getDate()), two(date.getMonth() + 1)];
    series.times.push(
      step === HOUR
        ? `${two(date.getHours())}:00`
        : step === DAY
          ? `${day}.${month}`
          : `${month}.${date.getFullYear()}`,
    );
    series.values.push(value(device, field, at, step));
  }
  return series;
}

function value(device: DemoDevice, field: string, at: number, step: number): number {
  const chance = steady(device.id + Math.floor(at / Math.min(step, DAY)));
  // The share of the time in which the device answered.
  if (field === 'connected') return Math.round(96 + 4 * chance);
  if (field in PER_DAY) {
    const season = field === 'energy' ? 0.8 + 0.8 * winter(at) : 1;
    return Number((PER_DAY[field] * season * (step / DAY) * (0.6 + 0.8 * chance)).toFixed(2));
  }
  const wave = Math.cos(((new Date(at).getHours() - 16) / 12) * Math.PI);
  const swing = SWING[field] ?? 1;
  const level =
    Number(device.status[field] ?? 0) + swing * (step === HOUR ? wave : 0) + swing * (chance - 0.5);
  return Number(Math.max(0, level).toFixed(1));
}

/** The answer to "get-stats": what the client follows, each for the period that it shows. */
export function subscribed(house: House, subscription: StatsSubscription): unknown {
  const data: Record<string, Record<string, { current: Series }>> = {};
  for (const { periods } of subscription) {
    for (const { id, period, start, finish } of periods) {
      const owner = house.devices.find((item) =>
        item.tiles.some((tile) => tile.functions?.some((func) => func.device_function_id === id)),
      );
      if (!owner || id === undefined) continue;
      const field = owner.tiles
        .flatMap((tile) => tile.functions ?? [])
        .find((func) => func.device_function_id === id)!;
      const end = finish ? new Date(finish).getTime() : Date.now();
      const days = [1, 7, 30, 365][period ?? 0] ?? 1;
      const begin = start ? new Date(start).getTime() : end - days * DAY;
      data[owner.id] ??= {};
      data[owner.id][id] = { current: history(owner, String(field.ident), begin, end) };
    }
  }
  return { data };
}
