/*
 * Finds a dashboard among the devices, checks that the caller means the item that stands there
 * now, and writes four new grid lines into it. All checks come before the write, so a refused move
 * leaves the item as it was. The item is changed in place, in the data of the device that is
 * returned.
 */
import { HubError } from '../../contract';
import type { DemoDevice } from '../device';
import type { Item } from './plan';

interface Board {
  key?: string;
  items: Item[];
}

const LINES = ['colStart', 'colEnd', 'rowStart', 'rowEnd'] as const;

/** Stores where somebody has put an item of a dashboard; gives the device that declares it. */
export function moveItem(devices: DemoDevice[], board: unknown, value: unknown): DemoDevice {
  // "hub::dashboard:family" gives "hub" and "family". Without the separator key is undefined,
  // which finds a dashboard that has no key.
  const [ident, key] = String(board).split('::dashboard:');
  const owner = devices.find((item) => item.ident === ident);
  const boards = owner?.tiles.flatMap(({ dashboard, dashboards = [] }) => [
    dashboard,
    ...dashboards,
  ]) as Board[];
  // A device may lack its main dashboard, so the list can hold undefined.
  const found = boards?.find((item) => item && item.key === key);
  if (!owner || !found) throw new HubError(`There is no dashboard "${String(board)}"`, 'UNKNOWN_DASHBOARD');

  const { index, type, ident: idents, ...place } = value as Record<string, unknown>;
  const item = found.items[Number(index)];
  // A single ident becomes a list of one, as the caller must send it; the order of several counts
  // too.
  const named = item?.['ident'] === undefined ? undefined : [item['ident']].flat();
  if (item?.type !== type || JSON.stringify(named) !== JSON.stringify(idents)) {
    throw new HubError(`Item ${String(index)} of "${String(board)}" is another one`, 'WRONG_ITEM');
  }
  const lines = LINES.map((line) => place[line]);
  const [colStart, colEnd, rowStart, rowEnd] = lines.map(Number);
  // Exactly these four properties, as true integers: the text "3" is refused, although Number()
  // would take it.
  const isPlace = Object.keys(place).length === LINES.length && lines.every((line) => Number.isInteger(line));
  if (!isPlace || colStart < 1 || colEnd <= colStart || rowStart < 1 || rowEnd <= rowStart) {
    throw new HubError(`No place in a grid: ${JSON.stringify(place)}`, 'WRONG_VALUE');
  }
  Object.assign(item, { colStart, colEnd, rowStart, rowEnd });
  return owner;
}
