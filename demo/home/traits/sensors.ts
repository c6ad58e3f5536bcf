/*
 * Builds the traits of sensors, devices that only report. The alarm kinds share one helper that
 * pairs a boolean reading with the time of its last event, and motion lays a changing status on
 * top of that. Where a trait has a drift function, it gets the present status and returns just the
 * fields that change, or an empty object when nothing does.
 */
import type { Trait } from '../device';
import { text } from '../text';
import { reading, round, tile } from './basics';

/** A sensor has nothing to switch. */
const sensor = tile({ hide_switch: true });

export const battery = (percent: number) => reading('battery', percent, text('Батарея', 'Battery'), '%');

export const noise = (decibels: number) =>
  reading('sound_level', decibels, text('Уровень звука', 'Sound level'), text('дБ', 'dB'), {
    round: 0,
    drift: 6,
  });

/**
 * The alarm starts as false, with its last event 93,000 seconds back, which is 25 hours and 50
 * minutes before the call. Status times are in whole seconds, hence the division by 1000.
 */
function alarm(field: string, title: string, last: string, lastTitle: string): Trait[] {
  return [
    sensor,
    reading(field, false, title, 'boolean'),
    {
      status: { [last]: Math.round(Date.now() / 1000) - 93_000 },
      readings: [{ type: last, title: lastTitle, measure: 'datetime' }],
    },
  ];
}

export const leak = () =>
  alarm('leak', text('Протечка', 'Leak'), 'lastLeak', text('Последняя протечка', 'Last leak'));
export const smoke = () =>
  alarm('smoke', text('Дым', 'Smoke'), 'lastSmoke', text('Последняя тревога', 'Last alarm'));
export const door = () =>
  alarm('magnet', text('Открыто', 'Open'), 'lastOpen', text('Последнее открытие', 'Last opened'));

/** Sees somebody now and then, and nobody again after a while. */
export function motion(): Trait[] {
  return [
    ...alarm('motion', text('Движение', 'Motion'), 'lastMotion', text('Последнее движение', 'Last motion')),
    {
      status: { motion: true, lastMotion: Math.round(Date.now() / 1000) },
      drift: (status, { now, random }) => {
        // Motion ends with a chance of 1 in 10 a step and begins with 1 in 100, so it lasts about
        // 10 steps and pauses for about 100. The time moves on only when motion begins.
        if (status['motion']) return random() < 0.1 ? { motion: false } : {};
        return random() < 0.01 ? { motion: true, lastMotion: Math.round(now / 1000) } : {};
      },
    },
  ];
}

/** A counter that runs on with what is used; `pace` is what an hour adds. */
export function counter(type: string, value: number, title: string, measure: string, pace: number): Trait {
  return {
    ...reading(type, value, title, measure, { round: 2 }),
    // About one step in ten adds something. As 2 * random() averages 1, such a step adds pace /
    // 360 and the average step pace / 3600, which makes `pace` an hour when steps are a second
    // apart.
    drift: (status, { random }) =>
      random() < 0.1 ? { [type]: round(Number(status[type]) + (pace / 360) * 2 * random(), 3) } : {},
  };
}
