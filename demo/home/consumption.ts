import type { DemoDevice } from './device';

/** What the devices of the house use, day by day: by season, by weekday, and a little by chance. */

const DAY = 86_400_000;

/** A number from 0 to 1 that is always the same for the same moment. */
export function steady(seed: number): number {
  const mixed = Math.sin(seed * 12.9898) * 43758.5453;
  return mixed - Math.floor(mixed);
}

/** 1 in the middle of January, 0 in the middle of July. */
export function winter(at: number): number {
  const date = new Date(at);
  const day = (at - new Date(date.getFullYear(), 0, 15).getTime()) / DAY;
  return (1 + Math.cos((day / 365) * 2 * Math.PI)) / 2;
}

interface Habit {
  /** Kilowatt-hours on a day in July, and in January. */
  summer: number;
  winter: number;
  /** How much more on a free day. */
  weekend?: number;
}

const habit = (summer: number, inWinter: number, weekend = 1): Habit => ({
  summer,
  winter: inWinter,
  weekend,
});

/** By ident, else by icon. */
const HABITS: Record<string, Habit> = {
  living_ac: habit(6.5, 1.2),
  living_floor: habit(0, 7.5),
  living_humidifier: habit(0.1, 0.6),
  bedroom_humidifier: habit(0.1, 0.5),
  bath_fan: habit(0.2, 0.3),
  boiler: habit(6.2, 8.8, 1.2),
  garage_charger: habit(5.5, 7.5, 0.4),
  apple_tv_living: habit(0.4, 0.7, 1.8),
  study_projector: habit(0.2, 0.5, 2.5),
  living_player: habit(0.1, 0.1, 1.5),
  kitchen_kettle: habit(0.5, 0.7, 1.3),
  kitchen_fridge: habit(1.3, 0.9),
  kitchen_hood: habit(0.2, 0.2, 1.5),
  bath_washer: habit(0.8, 0.9, 2),
  study_socket: habit(1.1, 1.2, 0.4),
  chandelier: habit(0.15, 0.5, 1.2),
};
const LAMP = habit(0.05, 0.2, 1.1);

export const isConsumer = (item: DemoDevice): boolean =>
  item.ident !== 'main_meter' && ('power_load' in item.status || item.ident in HABITS);

/** Kilowatt-hours of the day that holds the moment. */
export function usedOn(item: DemoDevice, at: number): number {
  const { summer, winter: cold, weekend = 1 } = HABITS[item.ident] ?? HABITS[item.icon] ?? LAMP;
  const season = summer + (cold - summer) * winter(at);
  const isFree = new Date(at).getDay() % 6 === 0;
  return season * (isFree ? weekend : 1) * (0.7 + 0.6 * steady(item.id + Math.floor(at / DAY)));
}

/** What a battery held at a moment, in percent: it ages, and is changed when it is empty. */
export function batteryAt(item: DemoDevice, at: number): number {
  const perDay = 0.12 + 0.2 * steady(item.id);
  const level = Number(item.status['battery']) + ((Date.now() - at) / DAY) * perDay;
  return 5 + ((((level - 5) % 95) + 95) % 95);
}
