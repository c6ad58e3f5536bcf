/*
 * Works out from a device record what its tile shows and which controls it offers. quickRanges
 * picks the functions that qualify as ranges, tileState turns them into controls and readings, and
 * the small predicates tell whether the device can be switched, is busy or is connected. Results
 * are computed from the arguments and not kept here, so a caller asks again after the record or
 * the live list has changed.
 */
import type { LocalizationDictionary } from '../../assets/texts';
import { identIndex } from '../../core/home/model-path';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { LiveDevice } from '../../core/records/live';
import { formattedValue, hasBounds, isPresent, kindFor, type RangeKind } from '../range/range-rules';
import { deviceCharacteristics, type TileCharacteristic } from './readings';

export type QuickKind = Exclude<RangeKind, 'generic'>;

/** What a tile shows at this moment. */
export interface TileState {
  connected: boolean;
  active: boolean;
  connectionLabel: string;
  /** The ranges within reach, in the order of the controls. */
  ranges: { kind: QuickKind; func: DeviceFunction }[];
  commandError: string;
  hasQuickControls: boolean;
  characteristics: TileCharacteristic[];
}

const CONTROLS: QuickKind[] = ['brightness', 'volume', 'speed', 'temperature'];
/**
 * The order counts on a room card, which keeps only the first three readings: brightness and
 * temperature go before speed and volume.
 */
const READINGS: QuickKind[] = ['brightness', 'temperature', 'speed', 'volume'];
const TITLES = {
  brightness: 'brightness',
  temperature: 'colorTemperature',
  speed: 'speed',
  volume: 'volume',
} as const;

export function quickRanges(device: RoomDevice, kind: QuickKind): DeviceFunction[] {
  // The view "ct" is accepted for temperature only. The kind itself comes from kindFor, which does
  // not look at the view.
  const views = kind === 'temperature' ? ['slider', 'slider_buttons', 'ct'] : ['slider', 'slider_buttons'];
  return (device.functions ?? []).filter(
    (func) =>
      kindFor(func) === kind &&
      views.includes(func.view) &&
      !func.hidden &&
      Boolean(func.model) &&
      Boolean(func.data?.command) &&
      hasBounds(func),
  );
}

const hasCommand = (device: RoomDevice): boolean => !device.hide_switch && Boolean(device.data?.command);

/**
 * No buttons means a plain toggle, two mean off and on. An empty list gives neither a toggle nor a
 * multi-switch.
 */
export const canToggle = (device: RoomDevice): boolean =>
  hasCommand(device) && (!device.buttons || device.buttons.length === 2);

export const hasMultiSwitch = (device: RoomDevice): boolean =>
  hasCommand(device) && Boolean(device.buttons?.length) && device.buttons!.length !== 2;

/** The device can't be switched when the function that does the same can't. */
export function isReadOnly({ data, functions }: RoomDevice): boolean {
  // Without a command the answer is false; otherwise a read-only function that has no command
  // either would match as undefined.
  const command = data?.command;
  return (
    Boolean(command) && (functions ?? []).some((func) => func.readOnly && func.data?.command === command)
  );
}

/** A command is under way, or a toggle that the hub has not reported yet. */
export const isBusy = (device: RoomDevice): boolean =>
  isPresent(device.loading) || Boolean(device.pendingToggle);

/** The home has told something about it since the client came. */
export const isReported = (device: RoomDevice, live: LiveDevice[]): boolean =>
  identIndex(live).last.has(device.ident);

/**
 * A device without a report, or with a status that lacks the field, counts as not connected.
 */
export const isConnected = (device: RoomDevice, live: LiveDevice[]): boolean =>
  identIndex(live).last.get(device.ident)?.status?.['connected'] === true;

export function tileState(
  device: RoomDevice,
  connected: boolean,
  isOn: boolean,
  roomCard: boolean,
  lcl: LocalizationDictionary,
): TileState {
  const byKind = (kind: QuickKind) => quickRanges(device, kind).map((func) => ({ kind, func }));
  const ranges = CONTROLS.flatMap(byKind);
  // An error on a function counts only if that function is among the ranges shown.
  const failed = isPresent(device.error) || ranges.some(({ func }) => isPresent(func.error));
  const readings = deviceCharacteristics(device, lcl);
  const rangeReadings = READINGS.flatMap(byKind).map(({ kind, func }) => ({
    key: `range:${func.type}`,
    value: formattedValue(func, kind),
    title: [func.title].flat().join(' ') || lcl.deviceTile[TITLES[kind]],
  }));
  // On a room card the ranges come before the other readings and the list is cut to three;
  // elsewhere the ranges are left out of it.
  return {
    connected,
    active: connected && isOn,
    connectionLabel: connected ? lcl.deviceTile.connected : lcl.main.connection_error,
    ranges,
    commandError: failed ? lcl.deviceTile.commandError : '',
    hasQuickControls: ranges.length > 0 || hasMultiSwitch(device),
    characteristics: roomCard ? [...rangeReadings, ...readings].slice(0, 3) : readings,
  };
}
