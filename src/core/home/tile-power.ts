import type { PendingToggle, RoomDevice } from '../records/home';
import { valuesEqual } from './values-equal';

/** Off, low and high: the value of such a tile is that of a choice. All others are on (1) or off (0). */
export const hasChoices = ({ buttons }: RoomDevice): boolean => (buttons?.length ?? 0) > 2;

const offChoice = ({ valueOff, buttons }: RoomDevice): unknown => valueOff ?? buttons![0].value;

/** What the tile's value is when it is switched on or off by one tap. */
export function powerValue(tile: RoomDevice, on: boolean): unknown {
  if (!hasChoices(tile)) return on ? 1 : 0;
  const off = offChoice(tile);
  return on ? (tile.valueOn ?? tile.buttons!.find(({ value }) => value !== off)?.value) : off;
}

/** Whether the tile is lit; `value` is what it shows, where that is held for a while. */
export function isTileOn(tile: RoomDevice, value = tile.value): boolean {
  if (tile.valueIconState !== undefined) return Boolean(tile.valueIconState);
  return Boolean(value) && !(hasChoices(tile) && valuesEqual(value, offChoice(tile)));
}

/** What a tap on its icon makes of the tile. */
export function toggled(tile: RoomDevice): Pick<PendingToggle, 'key' | 'value'> {
  const on = !isTileOn(tile);
  return tile.valueIconState === undefined
    ? { key: 'value', value: powerValue(tile, on) }
    : { key: 'valueIconState', value: on ? 1 : 0 };
}

/** Where the hub reports the tile's power, and whether that is what the tile shows now. */
export function tileOutcome(tile: RoomDevice): {
  path: string | undefined;
  isShown: (live: unknown) => boolean;
} {
  const { valueIconState: state, value } = tile;
  if (state !== undefined)
    return { path: tile.modelIconState, isShown: (live) => Boolean(live) === Boolean(state) };
  const isShown = (live: unknown) =>
    hasChoices(tile) ? valuesEqual(live, value) : valuesEqual(live, tile.valueOn) === Boolean(value);
  return { path: tile.model, isShown };
}
