import type { CommandTemplate, DeviceFunction, RoomDevice } from '../records/home';
import { isSafeKey } from '../helpers/copy-fields';
import { hasChoices } from './tile-power';

/** The device that a function speaks for: a folded device's functions stand on another device's tile. */
export const ownerIdent = (device: RoomDevice, func?: Owned | null): string =>
  func?.device?.ident ?? device.ident;

export const ownerPath = (device: RoomDevice, func?: Owned | null): string | undefined =>
  func?.device ? func.device.path : device.path;

type Owned = Pick<DeviceFunction, 'device'>;
type Fields = Record<string, unknown>;
type ReadModel = (path: string, ident: string) => unknown;

const isPlaceholder = (value: unknown): value is string => typeof value === 'string' && value.startsWith(':');

/** Fills the placeholders of a command in a copy: the template itself serves again. */
export function fillTemplate(
  template: CommandTemplate,
  device: RoomDevice,
  func: DeviceFunction | null,
  valueOverride: unknown,
  read: ReadModel,
): CommandTemplate {
  const owner = ownerIdent(device, func);

  /** ":brightness" stands for what the device's function of that type shows, or is about to show. */
  const ofType = (placeholder: string): unknown => {
    const type = placeholder.slice(1);
    const found = device.functions?.findLast(
      (item) => item.type === type && ownerIdent(device, item) === owner,
    );
    if (!found) return placeholder;
    if (valueOverride !== undefined && func?.type === type) return valueOverride;
    return found.model ? read(found.model, owner) : undefined;
  };

  const fillNested = (value: unknown): unknown => (isPlaceholder(value) ? ofType(value) : value);

  return mapFields(template, (value) => {
    if (value === ':value' && hasChoices(device)) return device.value;
    if (value === ':value') return device.value ? device.valueOn : device.valueOff;
    if (value === ':ident') return owner;
    if (Array.isArray(value)) return value.map(fillNested);
    return value !== null && typeof value === 'object' ? mapFields(value, fillNested) : fillNested(value);
  }) as CommandTemplate;
}

/** What a press is sent from: a function, or a record with a template of its own. */
export type CommandSource = Pick<DeviceFunction, 'data' | 'device'> & Record<string, unknown>;

/** Fills the command of a button press: a placeholder names a field of the argument, or a list of the source. */
export function fillButtonTemplate(
  template: CommandTemplate,
  device: RoomDevice,
  source: CommandSource,
  argument: unknown,
): CommandTemplate {
  const pressed = argument !== null && typeof argument === 'object' ? (argument as Fields) : null;
  return mapFields(template, (value) => {
    if (!isPlaceholder(value)) return value;
    const field = value.slice(1);
    const list = source[field];
    const given = pressed ? pressed[field] : Array.isArray(list) ? (list[Number(argument)] ?? null) : null;
    return field === 'ident' ? (given ?? ownerIdent(device, source)) : given;
  }) as CommandTemplate;
}

function mapFields(record: object, change: (value: unknown) => unknown): Fields {
  const entries = Object.entries(record).filter(([key]) => isSafeKey(key));
  return Object.fromEntries(entries.map(([key, value]) => [key, change(value)]));
}
