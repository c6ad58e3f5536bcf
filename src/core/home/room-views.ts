import type { LocalizationDictionary } from '../../assets/texts';
import type { Room, RoomPage, RoomSensorTile } from '../records/home';
import type { LiveDevice, RoomSensors } from '../records/live';
import { isInfo } from './device-folding';
import { identIndex } from './model-path';

/** What the sensor strip of a room may show before the hub has sent its readings. */
const PLACEHOLDER_KINDS = [
  'temperature',
  'humidity',
  'co2',
  'p2',
  'voc',
  'power_load',
  'floor_temperature',
  'heat_temperature',
  'sound_level',
];
const STALE = 10 * 60_000;

function newSensorTile(
  kind: string,
  temp: boolean,
  sensors: RoomSensors | null,
  lcl: LocalizationDictionary,
): RoomSensorTile {
  const known = sensors?.measures?.[kind];
  const titles: Partial<Record<string, string>> = lcl.parameters;
  return {
    ident: kind,
    value: 0,
    displayValue: '',
    loading: true,
    temp,
    title: known ? known.title : titles[kind],
    measure: known?.measure ?? '',
    index: known?.index ?? 0,
  };
}

/** Brings the caller's list of readings of one room up to date. */
export function updateSensorTiles(
  tiles: RoomSensorTile[],
  room: Room | null | undefined,
  roomId: number,
  sensors: RoomSensors | null,
  lcl: LocalizationDictionary,
  now = Date.now(),
): void {
  if (!sensors) {
    if (tiles.length > 0) return;
    const infos = (room?.devices ?? []).flatMap((tile) => (tile.functions ?? []).filter(isInfo));
    const kinds = new Set(infos.flatMap((func) => func.types ?? []));
    for (const kind of PLACEHOLDER_KINDS)
      if (kinds.has(kind)) tiles.push(newSensorTile(kind, true, null, lcl));
    return;
  }

  const values = sensors.items.filter(({ id }) => id === roomId).flatMap((item) => item.values);
  // What nobody measures any more goes.
  const readings = tiles.filter((tile) => !tile.temp && values.some(({ kind }) => kind === tile.ident));
  for (const { kind, value, status, updated_at } of values) {
    let tile = readings.find((known) => known.ident === kind);
    if (!tile) readings.push((tile = newSensorTile(kind, false, sensors, lcl)));
    Object.assign(tile, {
      value,
      status,
      updated_at,
      loading: false,
      displayValue: `${value}${tile.measure ?? ''}`,
      disconnected: !!updated_at && now - updated_at > STALE,
    });
  }
  readings.sort((a, b) => a.index - b.index);
  tiles.splice(
    0,
    tiles.length,
    ...readings.filter((tile) => tile.value !== null && tile.value !== undefined),
  );
}

export const byPosition = (a: { position?: number }, b: { position?: number }): number =>
  (a.position ?? 0) - (b.position ?? 0);

/** The pages of the rooms pager: the top level first, then a page for each floor. */
export function roomPages(
  rooms: readonly Room[],
  roomParent: number | null | undefined,
  single: boolean,
): RoomPage[] {
  const empty = { animation: 'fadeInRight', counter: 0 };
  const pages: RoomPage[] = [
    { ...empty, id: null, rooms: [], visible: roomParent === null, position: -1 },
    ...rooms
      .filter((room) => room.is_parent)
      .map((floor) => ({ ...empty, rooms: [], visible: floor.id === roomParent, ...floor })),
  ];
  for (const page of pages) {
    for (const room of rooms) {
      if (room.is_parent || room.parent_id !== page.id) continue;
      room.delay = `${50 * page.counter++}ms`;
      page.rooms.push(room);
    }
    page.rooms.sort(byPosition);
  }
  pages.sort(byPosition);
  if (!single) return pages;
  const [first, ...others] = pages;
  first.rooms.push(...others.flatMap((page) => page.rooms));
  return [first];
}

const isSamePage = (a: RoomPage, b: RoomPage): boolean =>
  a.id === b.id &&
  a.position === b.position &&
  a.visible === b.visible &&
  a.rooms.length === b.rooms.length &&
  a.rooms.every((room, index) => room === b.rooms[index]);

/** Keeps the pages that are on the screen while they hold the same rooms; a floor may have a new name. */
export function keepPages(kept: RoomPage[], pages: RoomPage[]): RoomPage[] {
  const isSame = kept.length === pages.length && pages.every((page, index) => isSamePage(page, kept[index]));
  if (!isSame) return pages;
  pages.forEach((page, index) => {
    const { rooms, animation } = kept[index];
    Object.assign(kept[index], page, { rooms, animation });
  });
  return kept;
}

export type RoomStatus = 'smoke' | 'leak' | 'door_sensor' | 'motion';

const ALARMS = ['leak', 'magnet', 'motion', 'smoke'] as const;
const STATUS_OF = { leak: 'leak', magnet: 'door_sensor', motion: 'motion', smoke: 'smoke' } as const;
const WORST_FIRST: RoomStatus[] = ['smoke', 'leak', 'door_sensor', 'motion'];

/** What a device's sensor raises at this moment. It reports one thing at a time. */
export function deviceStatus(ident: string, live: LiveDevice[]): RoomStatus | null {
  const status = identIndex(live).last.get(ident)?.status;
  const alarm = status && ALARMS.find((name) => status[name]);
  return alarm ? STATUS_OF[alarm] : null;
}

/** The worst thing that a sensor of the room reports. */
export function roomStatus(room: Room, live: LiveDevice[]): RoomStatus | null {
  const raised = new Set(room.devices.map(({ ident }) => deviceStatus(ident, live)));
  return WORST_FIRST.find((status) => raised.has(status)) ?? null;
}

/** Smoke and leak cannot wait. */
export const isAlarm = (status: RoomStatus | null): boolean => status === 'smoke' || status === 'leak';
