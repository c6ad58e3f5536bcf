/*
 * Checks values of unknown shape at run time and rebuilds most of them from known fields, so that
 * extra ones do not travel on. Parsers and checks throw on a bad value. The normalizers call them
 * piece by piece and replace or leave out a piece that throws. Zone lists throw only when they are
 * no array, and otherwise lose the entries without a usable id or name.
 */
import { localizedRoomName } from '../core/home/room-name';
import type { RoomParams } from '../core/records/home';
import { isRecord } from '../core/records/intake';

/** What a plugin's document sends and what the store gives back: each comes out as a clean copy, or not at all. */

/** The floor and the room that a plan shows. */
export interface FloorSelection {
  floorId: string | null;
  zoneId: number | null;
}

/** Where the eye of a plan's camera stands, and what it looks at. */
export interface CameraView {
  version: 1;
  azimuth: number;
  elevation: number;
  distance: number;
  target: number[];
}

export type CameraViews = Record<string, CameraView>;

export interface PluginViewState {
  version: 1;
  fullscreen: boolean;
  cameraLocked: boolean;
  selection: FloorSelection | null;
}

export interface PluginFloor {
  id: number;
  name: string;
}

export interface PluginRoom extends PluginFloor {
  /** The name as it is stored, and in both languages. */
  names: string[];
  parentId: number | null;
  position: number | null;
}

export const MAX_CAMERA_VIEWS = 64;
export const PLUGIN_UI_CONFIG_MAX_BYTES = 512 * 1024;

/**
 * The floor part of VIEW_KEY repeats this pattern; change both together, or a floor could be
 * selected whose view cannot be stored.
 */
const FLOOR_ID = /^[A-Za-z0-9._-]{1,64}$/;
const VIEW_KEY = /^(floor:[A-Za-z0-9._-]{1,64}|demo:(home|studio))$/;

/**
 * Accepts whole numbers from 1 up to the largest safe integer. Digits written as text fail here,
 * so zone ids go through toId first.
 */
export const isId = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) > 0;

/**
 * Both ends are included. NaN fails every comparison and so is refused without a test of its own.
 */
const within = (value: unknown, least: number, most: number): value is number =>
  typeof value === 'number' && value >= least && value <= most;

export function parseFloorSelection(value: unknown): FloorSelection {
  const { floorId, zoneId } = isRecord(value) ? value : {};
  const isFloor = floorId === null || (typeof floorId === 'string' && FLOOR_ID.test(floorId));
  // Null is a valid choice, but a missing field is undefined and is refused.
  if (!isFloor || !(zoneId === null || isId(zoneId))) throw new Error('Некорректный выбранный этаж');
  return { floorId, zoneId };
}

export function parseCameraView(value: unknown): CameraView {
  const { version, azimuth, elevation, distance, target } = isRecord(value) ? value : {};
  // The target is spread before every runs, because every skips the holes of a sparse array;
  // spreading turns them into undefined, which within refuses.
  const isView =
    version === 1 &&
    within(azimuth, -360, 360) &&
    within(elevation, 1, 85) &&
    within(distance, 0.01, 10_000) &&
    Array.isArray(target) &&
    target.length === 3 &&
    [...target].every((place) => within(place, -2000, 2000));
  if (!isView) throw new Error('Некорректное положение камеры');
  return { version: 1, azimuth, elevation, distance, target: [...target] };
}

/**
 * The pattern also keeps names such as __proto__ from being used as a key of the views object.
 */
export function checkCameraViewKey(value: unknown): string {
  if (typeof value !== 'string' || !VIEW_KEY.test(value)) throw new Error('Некорректный ключ вида камеры');
  return value;
}

export function normalizeCameraViews(stored: unknown): CameraViews {
  const views: CameraViews = {};
  // Cut before checking, so damaged entries use up places too.
  for (const [key, view] of Object.entries(isRecord(stored) ? stored : {}).slice(0, MAX_CAMERA_VIEWS)) {
    try {
      views[checkCameraViewKey(key)] = parseCameraView(view);
    } catch {
      // A damaged one is lost; the others are not.
    }
  }
  return views;
}

export function normalizeCameraViewState(stored: unknown): PluginViewState {
  const state: PluginViewState = { version: 1, fullscreen: false, cameraLocked: false, selection: null };
  // A state of another version is not read in part; it gives the defaults.
  if (!isRecord(stored) || stored['version'] !== 1) return state;
  state.fullscreen = stored['fullscreen'] === true;
  state.cameraLocked = stored['cameraLocked'] === true;
  try {
    state.selection = parseFloorSelection(stored['selection']);
  } catch {
    // None is chosen.
  }
  return state;
}

/**
 * Known only to be a record, so each field still needs its own check.
 */
type Zone = Record<string, unknown>;

/** Hubs write ids as numbers or as texts of digits. */
const toId = (value: unknown): number =>
  typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : typeof value === 'number' ? value : NaN;

const toName = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/**
 * Picks the wanted zones, converts them, then drops those without a valid id or a name.
 */
function readZones<T extends PluginFloor>(
  list: unknown,
  failure: string,
  isWanted: (zone: Zone) => boolean,
  read: (zone: Zone) => T,
): T[] {
  if (!Array.isArray(list)) throw new Error(failure);
  // The first zone with an id wins. The name is tested before the id is noted, so a nameless zone
  // does not block a later one with the same id. The add call returns the set, which is truthy and
  // keeps the entry.
  const known = new Set<number>();
  return list
    .filter((zone): zone is Zone => isRecord(zone) && isWanted(zone))
    .map(read)
    .filter(({ id, name }) => isId(id) && name !== '' && !known.has(id) && known.add(id));
}

export const zonesToPluginFloors = (list: unknown): PluginFloor[] =>
  readZones(
    list,
    'Не удалось прочитать зоны Веск',
    ({ is_parent }) => is_parent === true || is_parent === 1,
    ({ id, name }) => ({ id: toId(id), name: toName(name) }),
  );

export const zonesToPluginRooms = (list: unknown): PluginRoom[] =>
  readZones(
    list,
    'Не удалось прочитать комнаты Веск',
    ({ is_parent }) => [undefined, null, false, 0, ''].includes(is_parent as null),
    (zone) => {
      const name = toName(zone['name']);
      const params = zone['params'] as RoomParams | null;
      const names = [name, localizedRoomName(name, 'ru', params), localizedRoomName(name, 'en', params)];
      const parentId = toId(zone['parent_id']);
      return {
        id: toId(zone['id']),
        name,
        names: [...new Set(names.map(toName).filter(Boolean))],
        parentId: isId(parentId) ? parentId : null,
        position: toNumber(zone['position']),
      };
    },
  );

/** A number, also one written as text; null for everything else. */
export function toNumber(value: unknown): number | null {
  // Blank text is ruled out first because Number('') is 0, which would pass for a real position.
  // The text '3' gives 3, and '3px' gives null.
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumeric && Number.isFinite(Number(value)) ? Number(value) : null;
}

export function checkPluginConfiguration(text: unknown): string {
  // The length is compared first to spare encoding a huge text. It refuses nothing that would fit,
  // since UTF-8 needs at least one byte for each unit of length.
  const fits =
    typeof text === 'string' &&
    text.length <= PLUGIN_UI_CONFIG_MAX_BYTES &&
    new TextEncoder().encode(text).length <= PLUGIN_UI_CONFIG_MAX_BYTES;
  if (!fits) throw new Error('Слишком большой файл конфигурации');
  // Text that is not JSON leaves with the SyntaxError of JSON.parse. The parsed value serves only
  // this check; the caller gets the text unchanged.
  if (!isRecord(JSON.parse(text))) throw new Error('Конфигурация должна быть JSON-объектом');
  return text;
}
