import { isEmpty } from '../../core/helpers/is-empty';
import type { DeviceFunction } from '../../core/records/home';

export type ChannelKey =
  'heating' | 'floor' | 'cooling' | 'humidifier' | 'dehumidifier' | 'ventilation' | 'supplyHeating';

export interface ChannelDefinition {
  /** Also the key of its name among the texts. */
  key: ChannelKey;
  icon: string;
  /** Types of the function that sets the wished value: the first one found counts. */
  target: readonly string[];
  /** Type of the switch that lets the automation regulate. */
  power: string;
  /** The status field that is regulated. */
  sensor: string;
  /** The key of the text on its block button. */
  blockLabel: 'blockHeating' | 'blockCooling' | 'blockHumidifying' | 'blockDrying' | 'blockVentilation';
  tone: 'heat' | 'air' | 'other';
}

/** What one controller can look after, in the order of the rows. The numbers in the types are the hub's. */
export const THERMOSTAT_CHANNELS: readonly ChannelDefinition[] = [
  {
    key: 'heating',
    icon: 'heater',
    target: ['target_temperature_10'],
    power: 'power_9',
    sensor: 'temperature',
    blockLabel: 'blockHeating',
    tone: 'heat',
  },
  {
    key: 'floor',
    icon: 'floor_heater',
    target: ['target_temperature_14'],
    power: 'power_13',
    sensor: 'floor_temperature',
    blockLabel: 'blockHeating',
    tone: 'heat',
  },
  {
    key: 'cooling',
    icon: 'cooling',
    target: ['target_temperature_2'],
    power: 'power_1',
    sensor: 'temperature',
    blockLabel: 'blockCooling',
    tone: 'other',
  },
  {
    key: 'humidifier',
    icon: 'humidifier',
    target: ['target_humidity_4'],
    power: 'power_3',
    sensor: 'humidity',
    blockLabel: 'blockHumidifying',
    tone: 'other',
  },
  {
    key: 'dehumidifier',
    icon: 'humidity_sensor',
    target: ['target_humidity_12'],
    power: 'power_11',
    sensor: 'humidity',
    blockLabel: 'blockDrying',
    tone: 'other',
  },
  {
    key: 'ventilation',
    icon: 'fan',
    target: ['target_co2_6', 'target_co2'],
    power: 'power_5',
    sensor: 'co2',
    blockLabel: 'blockVentilation',
    tone: 'air',
  },
  {
    key: 'supplyHeating',
    icon: 'heating',
    target: ['target_temperature_8'],
    power: 'power_7',
    sensor: 'temperature',
    blockLabel: 'blockHeating',
    tone: 'heat',
  },
];

/** A channel that the device has. */
export interface ThermostatChannel extends ChannelDefinition {
  /** Sets the wished value. */
  func: DeviceFunction;
  /** Lets the automation regulate. */
  controlFunc: DeviceFunction | null;
}

export function findChannels(functions: readonly DeviceFunction[]): ThermostatChannel[] {
  return THERMOSTAT_CHANNELS.flatMap((definition) => {
    const func = functions.find(({ type }) => definition.target.includes(type));
    if (func?.view !== 'slider_buttons') return [];
    const controlFunc = functions.find(({ type, view }) => type === definition.power && view === 'switcher');
    return { ...definition, func, controlFunc: controlFunc ?? null };
  });
}

export interface ThermostatSensor {
  key: 'air' | 'floor' | 'humidity' | 'co2';
  /** The status field. */
  type: string;
  icon: string;
  unit: string;
}

export const THERMOSTAT_SENSORS: readonly ThermostatSensor[] = [
  { key: 'air', type: 'temperature', icon: 'temp_sensor', unit: '°C' },
  { key: 'floor', type: 'floor_temperature', icon: 'temp_sensor', unit: '°C' },
  { key: 'humidity', type: 'humidity', icon: 'humidity_sensor', unit: '%' },
  { key: 'co2', type: 'co2', icon: 'co2', unit: 'ppm' },
];

/** The status may hold a field that the device never promised: only declared sensors are shown. */
export const declaresSensor = (
  type: string,
  functions: readonly DeviceFunction[],
  channels: readonly ThermostatChannel[],
): boolean =>
  functions.some((func) => func.type === type || func.types?.includes(type)) ||
  channels.some(({ sensor }) => sensor === type);

/** A number, also one that arrives as text; nothing for everything else. */
export function numberOf(value: unknown): number | null {
  if (isEmpty(value)) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}
