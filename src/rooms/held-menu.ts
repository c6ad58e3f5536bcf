import type { DeviceFunction } from '../core/records/home';
import type { ContextMenuItem } from '../core/ui/ui-interaction.service';
import { isPresent, unitOf } from './range/range-rules';

export const POWER = -2;
const IDS: Partial<Record<string, number>> = { power: POWER, speed: -3, t_set: -4 };

/**
 * The second menu of a held shortcut has one control, for the function that was chosen in the first. It shows what the
 * function does now, and writes what is chosen onto it.
 */
export function controlFor(func: DeviceFunction, { data }: ContextMenuItem): ContextMenuItem {
  const { type, title, valueMin, valueMax, valueStep } = func;
  const isPower = type === 'power';
  const shown = (value: unknown) => (isPower && isPresent(value) ? isOn(func, value) : value);
  return {
    id: IDS[type] ?? -4,
    title: [title].flat().join(' '),
    type: isPower ? 'switcher' : 'slider',
    params: { valueMin, valueMax, valueStep, unit: unitOf(func), legend: func['legend'] },
    data,
    get value() {
      return shown(func.value);
    },
    set value(value) {
      func.value = isPower ? (pair(func)?.[value ? 1 : 0].value ?? value) : value;
    },
    get loading() {
      return shown(func.loading);
    },
    get error() {
      return shown(func.error);
    },
  };
}

/** The hub's own words for off and on. */
const pair = ({ buttons }: DeviceFunction) => (buttons?.length === 2 ? buttons : null);

function isOn(func: DeviceFunction, value: unknown): boolean {
  const buttons = pair(func);
  return buttons ? buttons[1].value === value : Boolean(value);
}
