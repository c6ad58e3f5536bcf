/*
 * Decides which of a device's functions get a row and which control each row draws. The device
 * view first narrows the functions with displayedFunctions, then tests each with hasRow, then
 * takes its control from rowKind; hasRow itself asks rowKind, because a plain text row needs
 * something to say. Security switchers are recognised here too, and SwitcherButtons builds their
 * titled buttons. Apart from that cache nothing is stored, so the results follow the device as it
 * is at the time of the call.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { isInfo } from '../../core/home/device-folding';
import type { DeviceFunction, FunctionButton, RoomDevice } from '../../core/records/home';
import { isMediaFunction } from '../device-kinds';
import { deviceKind } from '../range/range-rules';

/** The control that a row draws; "text" has none. */
export type RowKind = 'device_range' | 'text' | (typeof ROWS)[number];

/**
 * RowKind is derived from these literals, so a name added here also widens the type that the
 * template has to handle.
 */
const ROWS = [
  'buttons',
  'select',
  'slider_buttons',
  'slider',
  'rgb',
  'ct',
  'switcher',
  'button',
  'touch_panel',
  'buttons_panel',
  'image',
  'camera',
  'title',
  'graph',
] as const;

/** The one place where a function's view chooses its row. */
export function rowKind(func: DeviceFunction): RowKind {
  // Range devices are settled before the view is read, so a range whose view is "slider" still
  // gets "device_range".
  if (deviceKind(func)) return 'device_range';
  if (func.view === 'camera-hls') return 'camera';
  return ROWS.find((view) => view === func.view) ?? 'text';
}

export interface TopCards {
  media: boolean;
  thermostat: boolean;
}

/** What the cards at the top operate has no row of its own. */
export function displayedFunctions(device: RoomDevice, cards: TopCards): DeviceFunction[] {
  // With both cards present the media rule wins: media functions go and the others stay, not just
  // the graphs.
  const functions = device.functions ?? [];
  if (cards.media) return functions.filter((func) => !isMediaFunction(func));
  return cards.thermostat ? functions.filter(({ view }) => view === 'graph') : functions;
}

export function hasRow(
  func: DeviceFunction,
  activeHeader: string | null,
  expanded: boolean | undefined,
): boolean {
  // Without this list a row belongs to all tabs. With one, a missing active tab is looked up as an
  // empty string.
  const headers = func['active_headers'] as string[] | undefined;
  return (
    !isInfo(func) &&
    !func.hidden &&
    (!headers || headers.includes(activeHeader ?? '')) &&
    (func.view !== 'graph' || Boolean(expanded)) &&
    (rowKind(func) !== 'text' || Boolean(func.title || func.subtitle || func['info_model']))
  );
}

/**
 * The underscore keeps whole words apart: "power" matches "power" and "power_2", but not
 * "powerful".
 */
const isOfType = (type: string | undefined, names: string[]): boolean =>
  names.some((name) => type === name || type?.startsWith(`${name}_`));

export function isSecuritySwitcher(device: RoomDevice, { type, extra_capability }: DeviceFunction): boolean {
  const bySwitchType = Number(device.switch_type) === 1 && isOfType(type, ['power', 'mode', 'arming']);
  return bySwitchType || extra_capability === 'security_armed' || isOfType(type, ['arming']);
}

const DEFAULT_BUTTONS: FunctionButton[] = [{ value: 0 }, { value: 1 }];

/** The switcher gets the same list with every pass, so that it does not draw itself anew. */
export class SwitcherButtons {
  private readonly cache = new WeakMap<DeviceFunction, { key: string; buttons: FunctionButton[] }>();

  of(func: DeviceFunction, security: boolean, lcl: LocalizationDictionary): FunctionButton[] {
    const buttons = func.buttons ?? DEFAULT_BUTTONS;
    if (!security) return buttons;
    const { armed, disarmed } = lcl.deviceControls;
    // Buttons and both texts form the key, so a changed button or another language makes a new
    // list.
    const key = JSON.stringify([buttons, armed, disarmed]);
    const known = this.cache.get(func);
    if (known?.key === key) return known.buttons;
    // Two buttons are read as off and on, in that order. With another count each button keeps its
    // own title.
    const titles = buttons.length === 2 ? [disarmed, armed] : [];
    const made = buttons.map((button, index) => ({ ...button, title: titles[index] ?? button.title }));
    this.cache.set(func, { key, buttons: made });
    return made;
  }
}
