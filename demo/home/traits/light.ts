import type { Status, Trait } from '../device';
import { text } from '../text';
import { range, reading, round } from './basics';

export function brightness(value: number, max = 100): Trait {
  return range('brightness', value, {
    title: text('Яркость', 'Brightness'),
    min: 0,
    max,
    capability: 'light_brightness',
  });
}

/** The power that a lamp takes: nothing while it is off. */
export function load(watts: number): Trait {
  const level = (status: Status) => Number(status['brightness'] ?? 100) / 100;
  return reading('power_load', 0, text('Тек. нагрузка', 'Load'), text('Вт', 'W'), {
    settle: (status) => (status['power'] ? round(watts * level(status), 0) : 0),
  });
}
