/*
 * Makes the readings and controls of climate devices, and a thermostat that ties them together.
 * Each thermostat channel names three status fields in `CHANNELS`: its switch, its wished value
 * and the sensor it watches. `working` compares them, and both the slow change of the room and the
 * equipment report follow from its answer. The sensor fields are not created by `thermostat`, so a
 * device needs the matching readings from here beside it.
 */
import { model, type Moment, type Status, type Trait } from '../device';
import { text } from '../text';
import { flag } from '../values';
import { choice, range, reading, round, toggle } from './basics';

/**
 * A drift of 0.4 moves the value by at most 0.1 in one step, for a roll between 0 and 1: 0.5 × 0.4
 * / 2. A fifth of the distance to the first value is taken back in the same step, so it cannot
 * wander off.
 */
export const temperature = (value: number) =>
  reading('temperature', value, text('Температура', 'Temperature'), '°C', { round: 1, drift: 0.4 });
export const humidity = (value: number) =>
  reading('humidity', value, text('Влажность', 'Humidity'), '%', { round: 0, drift: 3 });
export const co2 = (value: number) => reading('co2', value, 'CO₂', 'ppm', { round: 0, drift: 40 });
export const dust = (value: number) =>
  reading('p2', value, 'PM 2.5', text('мкг/м³', 'µg/m³'), { round: 0, drift: 2 });
export const floorTemperature = (value: number) =>
  reading('floor_temperature', value, text('Темп. пола', 'Floor temp.'), '°C', { round: 1, drift: 0.4 });

/** The wished temperature, stepped by the buttons on both sides. */
export function target(value: number, min: number, max: number, step = 0.5): Trait {
  // The field is `t_set`, so the command becomes `set_t_set`. `measure` is no option that `range`
  // knows; it passes through to the row unchanged.
  return range('t_set', value, {
    title: text('Уставка', 'Target'),
    view: 'slider_buttons',
    min,
    max,
    step,
    measure: '°C',
  });
}

export function fanSpeed(value: number, max: number): Trait {
  return range('speed', value, {
    title: text('Скорость', 'Speed'),
    min: 0,
    max,
    step: 1,
    capability: 'fan_speed',
  });
}

/** What a thermostat can look after. The numbers in the function types are the hub's. */
const CHANNELS = {
  heating: { power: 'power_9', target: 'target_temperature_10', sensor: 'temperature', range: [5, 30, 0.5] },
  floor: {
    power: 'power_13',
    target: 'target_temperature_14',
    sensor: 'floor_temperature',
    range: [5, 35, 0.5],
  },
  cooling: { power: 'power_1', target: 'target_temperature_2', sensor: 'temperature', range: [16, 30, 0.5] },
  humidifier: { power: 'power_3', target: 'target_humidity_4', sensor: 'humidity', range: [30, 70, 1] },
  dehumidifier: {
    power: 'power_11',
    target: 'target_humidity_12',
    sensor: 'humidity',
    range: [30, 80, 1],
  },
  ventilation: { power: 'power_5', target: 'target_co2_6', sensor: 'co2', range: [400, 1500, 50] },
  supplyHeating: {
    power: 'power_7',
    target: 'target_temperature_8',
    sensor: 'temperature',
    range: [10, 25, 0.5],
  },
} as const;

type ChannelName = keyof typeof CHANNELS;

const NAMES: Record<ChannelName, string> = {
  heating: text('Отопление', 'Heating'),
  floor: text('Тёплый пол', 'Underfloor heating'),
  cooling: text('Охлаждение', 'Cooling'),
  humidifier: text('Увлажнение', 'Humidification'),
  dehumidifier: text('Осушение', 'Dehumidification'),
  ventilation: text('Вентиляция', 'Ventilation'),
  supplyHeating: text('Подогрев притока', 'Supply air heating'),
};

/** Channels that work against too much of something. */
const LOWERING = new Set<ChannelName>(['cooling', 'dehumidifier', 'ventilation']);

export interface Channel {
  /** The wished value. */
  target: number;
  /** Automation is on. */
  on?: boolean;
  /** Switching on is forbidden. */
  blocked?: boolean;
  /**
   * Left out, it counts as 'power', and the report then carries no position for the devices.
   */
  kind?: 'valve' | 'damper' | 'power';
  equipment: Equipment[];
}

interface Equipment {
  ident: string;
  title: { ru: string; en: string };
  /** Breaks down and loses its line for a minute each, again and again. */
  shaky?: boolean;
}

const MINUTE = 60_000;

/** A controller that keeps several things in a room right, each with a device of its own to do it. */
export function thermostat(
  profile: string,
  channels: Partial<Record<ChannelName, Channel>>,
  /** Minutes between two reports of the equipment: after three of them clients take a report for old. */
  reports = 1,
): Trait[] {
  // The order of the keys is the order of the rows on the device screen and of the channels in the
  // report.
  const names = Object.keys(channels) as ChannelName[];
  return [
    choice('mode', profile, text('Профиль', 'Profile'), [
      { value: 'comfort', title: text('Комфорт', 'Comfort') },
      { value: 'eco', title: text('Экономия', 'Eco') },
      { value: 'away', title: text('Никого нет', 'Away') },
    ]),
    ...names.flatMap((name) => channel(name, channels[name]!)),
    {
      tile: { device_view: 'thermostat', hide_switch: true },
      settle: (status) => ({ climate_equipment: equipment(channels, names, status, reports) }),
    },
  ];
}

function channel(name: ChannelName, settings: Channel): Trait[] {
  const { power, target: type, range: bounds } = CHANNELS[name];
  const [min, max, step] = bounds;
  // The unit is read off the function type: 'target_co2_6' gives 'ppm', and what is neither
  // temperature nor CO₂ is a humidity in percent.
  const measure = type.includes('temperature') ? '°C' : type.includes('co2') ? 'ppm' : '%';
  // For heating this is 'block_power_9'. `working` builds the same name, so both must change
  // together.
  const block = `block_${power}`;
  return [
    toggle(power, settings.on ?? true, NAMES[name]),
    range(type, settings.target, {
      title: NAMES[name],
      view: 'slider_buttons',
      min,
      max,
      step,
      measure,
      offPowerModel: model(block),
      offPowerCommand: `set_${block}`,
      offTitle: text('Запрет', 'Block'),
    }),
    {
      status: { [block]: settings.blocked ?? false },
      commands: { [`set_${block}`]: { check: flag, run: (value) => ({ [block]: value }) } },
      drift: (status, moment) => approach(name, status, moment),
    },
  ];
}

function working(name: ChannelName, status: Status): boolean {
  const { power, target: type, sensor } = CHANNELS[name];
  // A block wins over the switch: the channel may be on and still do nothing.
  if (!status[power] || status[`block_${power}`]) return false;
  // Cooling set to 22 in a room of 25 misses -3 and runs; heating with the same numbers rests. At
  // exactly the wished value neither runs. A missing sensor field gives NaN, and then both
  // comparisons are false.
  const missing = Number(status[type]) - Number(status[sensor]);
  return LOWERING.has(name) ? missing < 0 : missing > 0;
}

/** Running equipment brings the room a little nearer to what is wished. */
function approach(name: ChannelName, status: Status, { random }: Moment): Status {
  if (!working(name, status) || random() > 0.1) return {};
  const { target: type, sensor } = CHANNELS[name];
  // A twentieth of the gap is added: from 21 towards 23 the room goes to 21.1. For lowering
  // channels the gap is negative, so the same sum brings the value down.
  const missing = Number(status[type]) - Number(status[sensor]);
  return { [sensor]: round(Number(status[sensor]) + missing / 20) };
}

function equipment(
  channels: Partial<Record<ChannelName, Channel>>,
  names: ChannelName[],
  status: Status,
  reports: number,
) {
  // One clock reading serves the time of the report and the state of shaky devices.
  const now = Date.now();
  return {
    version: 1,
    source: 'hub',
    // By the minute, so that the report goes out once a minute and not at every look.
    updatedAt: Math.floor(now / (reports * MINUTE)) * reports * MINUTE,
    channels: Object.fromEntries(
      names.map((name) => {
        const { kind = 'power', equipment: devices } = channels[name]!;
        const works = working(name, status);
        // A valve or damper stands at 60 while its channel works and at 0 while it rests.
        const position = kind === 'power' ? undefined : works ? 60 : 0;
        // Shaky devices run through a cycle of four minutes: two with null, which falls through to
        // the plain 'on' or 'off', then one of 'error' and one of 'unavailable'.
        const state = ({ shaky }: Equipment) =>
          (shaky && [null, null, 'error', 'unavailable'][Math.floor(now / MINUTE) % 4]) ||
          (works ? 'on' : 'off');
        // Picks the fields one by one, so that `shaky` stays out of the report.
        const tell = (device: Equipment) => {
          const { ident, title } = device;
          return { ident, title, state: state(device), position };
        };
        return [name, { kind, devices: devices.map(tell) }];
      }),
    ),
  };
}
