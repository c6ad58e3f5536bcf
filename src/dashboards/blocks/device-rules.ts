import { identIndex } from '../../core/home/model-path';
import { valuesEqual } from '../../core/home/values-equal';
import type { DashboardItem } from '../../core/records/dashboards';
import type { DeviceFunction, FunctionButton, Room, RoomDevice } from '../../core/records/home';
import type { LiveDevice } from '../../core/records/live';

/** A device as an item draws it, with the room where it was found. */
export interface DeviceBlock {
  device: RoomDevice;
  room: Room;
  /** The position of its ident in the item's list. */
  index: number;
}

/** Items of these types name devices for a purpose of their own. */
export const WITHOUT_BLOCKS = new Set(['plugin_web', 'status_grid', 'thermostat']);

const SWITCH: FunctionButton[] = [{ value: 0 }, { value: 1 }];
const CORNERS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'];

const inList = (list: string | null, entry: string): boolean => (list ?? '').split(',').includes(entry);

type Places = Omit<DeviceBlock, 'index'>[];

const indexes = new WeakMap<Room[], Map<string, Places>>();

/** Where the tiles of each device stand. The tree is another list whenever it has changed. */
function placesIn(rooms: Room[]): Map<string, Places> {
  let index = indexes.get(rooms);
  if (index) return index;
  index = new Map();
  for (const room of rooms) {
    for (const device of room.devices) {
      const places = index.get(device.ident);
      if (places) places.push({ device, room });
      else index.set(device.ident, [{ device, room }]);
    }
  }
  indexes.set(rooms, index);
  return index;
}

/** The devices that an item draws at the moment: of several the chosen one, but all cameras at once. */
export function deviceBlocks(
  { ident, type, selected2, scrollX }: DashboardItem,
  rooms: Room[],
): DeviceBlock[] {
  if (WITHOUT_BLOCKS.has(type)) return [];
  const places = placesIn(rooms);
  return ident.flatMap((wanted, index) =>
    index === selected2 || type === 'camera' || scrollX
      ? (places.get(wanted) ?? []).map((place) => ({ ...place, index }))
      : [],
  );
}

const STREAMS = ['stream', 'stream1', 'stream2', 'stream3'] as const;

/** Addresses belong to the places in the hub's own list: here cameras may stand in another order, or be missing. */
export function streamAddress(item: DashboardItem, { ident }: RoomDevice): string {
  const field = STREAMS[item.ownIdent.indexOf(ident)];
  return (field && item[field]) || '';
}

export const funcVisible = ({ capabilities }: DashboardItem, { type }: DeviceFunction): boolean =>
  !capabilities || inList(capabilities, type);

export const functionsOf = ({ functions }: RoomDevice, ...views: string[]): DeviceFunction[] =>
  (functions ?? []).filter(({ view }) => views.includes(view));

export const switcherExists = (device: RoomDevice, item: DashboardItem): boolean =>
  functionsOf(device, 'switcher').some((func) => funcVisible(item, func));

/** Whether the block is lit: its first switch that says something decides. */
export function deviceActive(device: RoomDevice, item: DashboardItem): boolean {
  for (const func of device.functions ?? []) {
    if (func.view === 'buttons' && item.type === 'curtains' && item.single) return true;
    if (func.view === 'switcher' && funcVisible(item, func) && func.value !== null)
      return Boolean(func.value);
  }
  return false;
}

export function connectionError({ ident }: RoomDevice, live: LiveDevice[]): boolean {
  const entry = identIndex(live).last.get(ident);
  return Boolean(entry && (!entry.status?.['connected'] || entry['stream_error']));
}

/** The alarm of the room, when the item shows that one. */
export const buttonStatusIcon = ({ statusIcons }: DashboardItem, alarm: string | null): string | null =>
  alarm && inList(statusIcons, alarm) ? alarm : null;

export const buttonStatusIconPosition = ({ statusIconsPos }: DashboardItem): string =>
  CORNERS.includes(statusIconsPos) ? statusIconsPos : 'bottom-right';

/** What a tap makes of a switch; nothing where no button means another value. */
export const nextValue = ({ buttons, value }: DeviceFunction): FunctionButton | undefined =>
  (buttons?.length ? buttons : SWITCH).find((button) => !valuesEqual(button.value, value));

const whole = (value: unknown): number => parseInt(String(value), 10);

/** For positions: "1" and 1 are the same. */
export const buttonActive = (button: FunctionButton, func: DeviceFunction): boolean =>
  whole(button.value) === whole(func.value);

/** A single button shows where the curtain is. */
export const curtainsButtonVisible = (
  { single }: DashboardItem,
  button: FunctionButton,
  func: DeviceFunction,
): boolean => !single || (whole(button.value) > 0 && buttonActive(button, func));

export const curtainsValue = ({ single }: DashboardItem, { value }: FunctionButton): unknown =>
  single ? (whole(value) === 2 ? 1 : 2) : value;

const CLIMATE: Record<string, string> = {
  conditioner: 'target_temperature_2',
  humidifier: 'target_humidity_4',
  ventilation: 'target_co2',
  ventilation_heating: 'target_temperature_8',
  heating: 'target_temperature_10',
  dehumidifier: 'target_humidity_12',
  floor: 'target_temperature_14',
};

export function climateFuncVisible(
  { control, capabilities }: DashboardItem,
  { type }: DeviceFunction,
): boolean {
  return type === (control && Object.hasOwn(CLIMATE, control) ? CLIMATE[control] : capabilities);
}

/** Of a media device: the switches that are shown, and the power always. */
export const mediaSwitches = (device: RoomDevice): DeviceFunction[] =>
  functionsOf(device, 'switcher').filter(({ hidden, type }) => !hidden || type === 'power');
