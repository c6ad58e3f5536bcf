/*
 * Makes voltage series out of the present status of the devices. The query sets the time span and
 * may narrow the devices; the span sets the distance between points, and a device yields one
 * series from its voltage, else one from its battery, else none.
 */
import { batteryAt } from './consumption';
import type { DemoDevice } from './device';

const DAY = 86_400_000;
const WINDOW = 600_000;
const POINTS = 200;
/** Live readings come so often. */
const PACE = 5000;

const two = (value: number): number => Number(value.toFixed(2));

/** The voltage channels of the house, of the last minutes or of some days. */
export function voltages(devices: readonly DemoDevice[], query: URLSearchParams) {
  const now = Date.now();
  // Without a zone the text is read as local time, so a day begins at local midnight. A missing
  // date gives NaN, which leaves the series without points.
  const day = (name: string): number => new Date(`${query.get(name)}T00:00`).getTime();
  const isLive = query.get('live') === 'true';
  // The end date itself is included, but the span never reaches past the present.
  const end = isLive ? now : Math.min(now, day('end_date') + DAY);
  const start = isLive ? end - WINDOW : day('start_date');
  const wanted = (query.get('devices') ?? '').split(',').filter(Boolean);
  // Ten live minutes would give 600,000 / 200 = 3000 ms, which is raised to 5000, so about 120
  // points come out.
  const step = Math.max(PACE, Math.round((end - start) / POINTS));

  const read = (item: DemoDevice, volts: (at: number) => number, purpose: string) => {
    const points = [];
    // Points lie on whole multiples of the step, so later calls with the same step meet the same
    // moments again.
    for (let x = Math.ceil(start / step) * step; x <= end; x += step) points.push({ x, y: two(volts(x)) });
    return { id: item.id, title: item.name, purpose, points, last: points.at(-1) ?? null };
  };
  const series = devices
    .filter(({ ident }) => !wanted.length || wanted.includes(ident))
    .flatMap((item) => {
      const { voltage, battery } = item.status;
      if (typeof voltage === 'number') {
        // Swings one percent around the voltage, a full turn taking about 6.3 minutes; the id
        // shifts the phase so that devices do not move in unison.
        const wave = (at: number) => voltage * (1 + 0.01 * Math.sin(at / 60_000 + item.id));
        return [read(item, wave, voltage > 100 ? 'voltage_mains' : 'voltage_low')];
      }
      if (typeof battery !== 'number') return [];
      // A battery at 50 gives 2.4 + 0.3 = 2.7 volts.
      return [read(item, (at) => 2.4 + 0.006 * batteryAt(item, at), 'voltage_battery')];
    });
  return { start, end, series };
}
