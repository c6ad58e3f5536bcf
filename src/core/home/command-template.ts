import type { CommandTemplate, DeviceFunction, RoomDevice } from '../records/home';
import { isSafeKey } from '../helpers/copy-fields';

/** The device that a function speaks for: a folded device's functions stand on another device's tile. */
export const ownerIdent = (device: RoomDevice, func?: DeviceFunction | null): string =>
  func?.device?.ident ?? device.ident;

export const ownerPath = (device: RoomDevice, func?: DeviceFunction | null): string | undefined =>
  func?.device ? func.device.path : device.path;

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
  const ofType = (placeholder: string): unknown => {
    const type = placeholder.slice(1);
    const found = device.functions?.findLast(
      (item) => item.type === type && item.device?.ident === func?.device?.ident,
    );
    if (!found) return placeholder;
    if (valueOverride !== undefined && func?.type === type) return valueOverride;
    return found.model ? read(found.model, ownerIdent(device, found)) : undefined;
  };

  const fillNested = (record: object): object =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => [key, isPlaceholder(value) ? ofType(value) : value]),
    );

  const fill = (value: unknown): unknown => {
    if (value === ':value') return device.value ? device.valueOn : device.valueOff;
    if (value === ':ident') return ownerIdent(device, func);
    if (isPlaceholder(value)) return ofType(value);
    return value !== null && typeof value === 'object' && !Array.isArray(value) ? fillNested(value) : value;
  };

  const entries = Object.entries(template).filter(([key]) => isSafeKey(key));
  return Object.fromEntries(entries.map(([key, value]) => [key, fill(value)])) as CommandTemplate;
}

/** Fills the command of a button press: a placeholder names a field of the argument, or of the function. */
export function fillButtonTemplate(
  template: CommandTemplate,
  device: RoomDevice,
  func: DeviceFunction,
  argument: unknown,
): CommandTemplate {
  const fill = (value: unknown): unknown => {
    if (!isPlaceholder(value)) return value;
    const field = value.slice(1);
    if (argument !== null && typeof argument === 'object')
      return (argument as Record<string, unknown>)[field];
    const list = func[field];
    if (Array.isArray(list)) return (list[Number(argument)] as unknown) ?? null;
    return field === 'ident' ? ownerIdent(device, func) : null;
  };
  const entries = Object.entries(template).filter(([key]) => isSafeKey(key));
  return Object.fromEntries(entries.map(([key, value]) => [key, fill(value)])) as CommandTemplate;
}
