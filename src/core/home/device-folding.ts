import type { DeviceFunction, DeviceLink, RoomDevice } from '../records/home';

/*
 * A device that names a parent device of its room is folded into that one: its functions stand on the parent's tile,
 * and each remembers which device it speaks for.
 */

export const isInfo = (func: DeviceFunction): boolean => func.view === 'info' || func.type === 'info';

const linkTo = ({ device_id, ident, title, path }: RoomDevice): DeviceLink => ({
  device_id,
  ident,
  title,
  path,
});

function isSame(a: DeviceFunction, b: DeviceFunction): boolean {
  if (a.ident || b.ident) return a.ident === b.ident;
  return a.type === b.type && a.view === b.view && a.model === b.model && a.data?.command === b.data?.command;
}

/** Titles that occur more than once are told apart by their device. */
function updateDisplayTitles(target: DeviceFunction): void {
  const titles = target.titles ?? [];
  target.displayTitles = titles.map((title, index) => {
    const source = target.sourceDevices?.[index]?.title;
    const isUnique = titles.indexOf(title) === titles.lastIndexOf(title);
    return isUnique || !source ? title : `${source}: ${title}`;
  });
}

/** Adds the readings of one function to those of another. */
function mergeInfo(target: DeviceFunction, source: DeviceFunction): void {
  if (target === source) return;
  const models = (target.models ??= []);
  const titles = (target.titles ??= []);
  const types = (target.types ??= []);
  const values = (target.values ??= []);
  const measures = (target.measures ??= []);
  const sources = (target.sourceDevices ??= []);
  const link = source.device ?? null;

  (source.types ?? []).forEach((type, index) => {
    const model = source.models?.[index];
    const isKnown = types.some(
      (known, at) => known === type && models[at] === model && sources[at]?.ident === link?.ident,
    );
    if (isKnown) return;
    // The lists run side by side, also where one of them was shorter.
    const at = types.length;
    types[at] = type;
    models[at] = model as string;
    titles[at] = source.titles?.[index] as string;
    values[at] = source.values?.[index];
    measures[at] = source.measures?.[index] as string;
    sources[at] = link;
  });
  updateDisplayTitles(target);
}

function foldFunction(parent: RoomDevice, child: RoomDevice, func: DeviceFunction): void {
  func.device = linkTo(child);
  const functions = (parent.functions ??= []);

  const held = functions.findIndex((item) => item.device?.ident === child.ident && isSame(item, func));
  if (held >= 0) {
    if (isInfo(func)) mergeInfo(functions[held], func);
    else functions[held] = func;
    return;
  }

  const own = (item: DeviceFunction) => !item.device;
  if (isInfo(func)) {
    const info = functions.find((item) => own(item) && isInfo(item));
    if (info) {
      info.sourceDevices ??= (info.types ?? []).map(() => linkTo(parent));
      mergeInfo(info, func);
    } else {
      functions.push(func);
    }
    return;
  }
  const like = functions.findIndex((item) => own(item) && isSame(item, func));
  if (like >= 0) functions.splice(like + 1, 0, func);
  else functions.push(func);
}

/** The tile that a folded device is seen on: its parent, which may itself be folded into another one. */
function hostOf(child: RoomDevice, tiles: readonly RoomDevice[]): RoomDevice | null {
  const passed = new Set([child]);
  let host = child;
  while (host.group_parent_device) {
    const parent = tiles.find((tile) => tile.ident === host.group_parent_device);
    if (!parent) break;
    if (passed.has(parent)) return null;
    passed.add((host = parent));
  }
  return host === child ? null : host;
}

export function foldDevices(tiles: readonly RoomDevice[]): void {
  for (const child of [...tiles].reverse()) {
    const host = hostOf(child, tiles);
    if (host) for (const func of child.functions ?? []) foldFunction(host, child, func);
  }
}

const READINGS = ['types', 'models', 'titles', 'values', 'measures', 'sourceDevices'] as const;

/** Takes back what was folded: the tiles are then as the hub described them, ready to be merged. */
export function unfoldDevices(tiles: readonly RoomDevice[]): void {
  for (const tile of tiles) {
    const isLent = (link?: DeviceLink | null) => !!link && link.ident !== tile.ident;
    if (tile.functions?.some((func) => isLent(func.device))) {
      tile.functions = tile.functions.filter((func) => !isLent(func.device));
    }
    for (const func of tile.functions ?? []) {
      const sources = func.sourceDevices;
      if (!sources) continue;
      func.displayTitles = undefined;
      if (!sources.some(isLent)) continue;
      for (const list of READINGS) {
        (func[list] as unknown[] | undefined) = func[list]?.filter((_, index) => !isLent(sources[index]));
      }
    }
  }
  // Only now: the same function stands on both tiles.
  for (const func of tiles.flatMap((tile) => tile.functions ?? [])) if (func.device) func.device = undefined;
}
