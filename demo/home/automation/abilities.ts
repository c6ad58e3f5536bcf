import type { DeviceFunction } from '../../../src/core/records/home';
import type { DemoDevice } from '../device';
import type { House } from '../house';
import { text } from '../text';

/** Something that a device can be told to do. */
export interface Ability {
  id: number;
  device: DemoDevice;
  func: DeviceFunction;
}

/** Something that a condition can test. */
export interface Setting {
  id: number;
  name: string;
  device?: DemoDevice;
  field?: string;
  title: unknown;
}

export const TIME = 'TIME';
const WEATHER = 'gismeteo.v1';
/** Nobody makes a rule of when something was last heard. */
const NO_CONDITIONS = new Set(['datetime', 'title']);

export const settingName = (ident: string, field: string) => `${ident}___status___${field}`;

/** What rules and scenes are made of: all that the devices of the house can do and tell. */
export class Abilities {
  /** Devices come and go, but what they can tell stays. */
  private known: { devices: number; settings: Setting[] } = { devices: -1, settings: [] };

  constructor(private readonly house: House) {}

  /** Nobody types a colour. */
  get actions(): Ability[] {
    return this.house.devices.flatMap((device) =>
      device.tiles
        .flatMap((tile) => tile.functions ?? [])
        .map((func, index) => ({ id: device.id * 100 + index, device, func }))
        .filter(({ func }) => func.view !== 'rgb' && typeof func.title === 'string')
        .filter(({ func }) => String(func.data?.value).startsWith(':')),
    );
  }

  find(ident: string, type: string): Ability {
    const found = this.actions.find(({ device, func }) => device.ident === ident && func.type === type);
    if (!found) throw new Error(`${ident} has no function "${type}"`);
    return found;
  }

  get settings(): Setting[] {
    const devices = this.house.devices.length;
    if (this.known.devices !== devices) this.known = { devices, settings: this.collect() };
    return this.known.settings;
  }

  private collect(): Setting[] {
    const weather = this.house.devices.find(({ driver }) => driver === WEATHER);
    const sun = (id: number, field: string, title: string): Setting => ({
      id,
      name: settingName(weather!.ident, field),
      device: weather,
      field,
      title,
    });
    return [
      { id: 1, name: TIME, title: text('Время', 'Time') },
      sun(2, 'sunrise', text('Рассвет', 'Sunrise')),
      sun(3, 'sunset', text('Закат', 'Sunset')),
      ...this.house.devices.flatMap(told),
    ];
  }
}

/** What a device measures, and how its switches stand. */
function told(device: DemoDevice): Setting[] {
  const readings = (device.tiles[0]?.functions ?? []).flatMap((func): [string, unknown][] => {
    if (func.view !== 'info') return func.model ? [[func.model, describe(func)]] : [];
    return (func.models ?? []).flatMap((path, index): [string, unknown][] => {
      const measure = func.measures?.[index] ?? '';
      const title = func.titles?.[index];
      if (NO_CONDITIONS.has(measure)) return [];
      return [[path, measure === 'boolean' ? { title, type: 'onoff' } : title]];
    });
  });
  const fields = new Map<string, unknown>();
  for (const [path, title] of readings) {
    const field = path.split('.').at(-1)!;
    if (field in device.status && !fields.has(field)) fields.set(field, title);
  }
  return [...fields].map(([field, title], index) => ({
    id: device.id * 100 + 50 + index,
    name: settingName(device.ident, field),
    device,
    field,
    title,
  }));
}

/** How people are asked for a value of it. */
export function describe({ title, buttons }: DeviceFunction) {
  if (!buttons) return { title, type: 'text' };
  if (isSwitch(buttons)) return { title, type: 'onoff' };
  return { title, type: 'list', items: buttons.map(({ value, title: name }) => ({ value, title: name })) };
}

const isSwitch = (buttons: NonNullable<DeviceFunction['buttons']>): boolean =>
  buttons.length === 2 && buttons.every(({ value }) => typeof value === 'boolean');
