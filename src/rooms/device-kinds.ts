/*
 * Sorts devices by plain comparisons of their fields, without state. A device that doesn't name
 * itself a player is judged by its functions, with the same test that tells which of them are
 * media functions.
 */
import type { DeviceFunction, RoomDevice } from '../core/records/home';

/* Which layout a device gets, and whether it plays media. */

type DeviceKind = Pick<RoomDevice, 'ident' | 'device_view' | 'player_view' | 'multimedia' | 'functions'>;
type FunctionKind = Pick<DeviceFunction, 'view' | 'type' | 'infoType' | 'extra_capability'>;

/**
 * These views count whatever the function's type is; an image or a slider needs a further sign.
 */
const MEDIA_VIEWS = new Set(['title', 'select', 'touch_panel', 'buttons_panel', 'station_controls']);
const ARTWORK = new Set(['image', 'cover', 'artwork']);

export const deviceViewKind = (device: DeviceKind | null | undefined): 'thermostat' | 'legacy' =>
  device?.device_view === 'thermostat' || device?.ident?.startsWith('virtual_thermostat_ex_')
    ? 'thermostat'
    : 'legacy';

export const isArtworkFunction = ({ view, type }: FunctionKind): boolean =>
  view === 'image' && ARTWORK.has(type);

export const isMediaFunction = (func: FunctionKind): boolean =>
  MEDIA_VIEWS.has(func.view) ||
  isArtworkFunction(func) ||
  (func.view === 'slider' &&
    (func.infoType === 'seconds' ||
      func.extra_capability === 'media_volume' ||
      /^volume(_\d+)?$/.test(func.type ?? '')));

/**
 * `multimedia` alone is not enough: at least one function must be a media one, and a missing list
 * counts as empty.
 */
export const isMediaPlayerDevice = (device: DeviceKind | null | undefined): boolean =>
  Boolean(device) &&
  (device!.player_view === 'media' ||
    device!.player_view === 'apple-tv' ||
    Boolean(device!.ident?.startsWith('apple_tv_')) ||
    (device!.multimedia === true && (device!.functions ?? []).some(isMediaFunction)));
