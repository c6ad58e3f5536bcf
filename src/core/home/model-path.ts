/** One step on the way to a value: a field's name, or the device that the path is read for. */
export interface PathSegment {
  readonly key: string;
  readonly ident?: true;
  /** This device, whoever asks. */
  readonly fixedIdent?: string;
  readonly invalidIdent?: true;
}

/** Where the records of a list stand, by ident. Right only for lists that grow: put in a new list, never refill one. */
export interface IdentIndex<T> {
  length: number;
  first: Map<string, number>;
  last: Map<string, T>;
}

interface Identified {
  ident?: string;
}

const FIXED = ':ident=';
const MAX_PATHS = 4096;
/** Oldest use first. */
const paths = new Map<string, readonly PathSegment[]>();
const indexes = new WeakMap<object, IdentIndex<Identified>>();

function parseSegment(key: string): PathSegment {
  if (!key.includes(':ident')) return { key };
  if (!key.startsWith(FIXED)) return { key, ident: true };
  try {
    return { key, ident: true, fixedIdent: decodeURIComponent(key.slice(FIXED.length)) };
  } catch {
    return { key, ident: true, invalidIdent: true };
  }
}

/** The steps of a path like "device.:ident.status.power". The list is shared: do not change it. */
export function parseModelPath(path: string): readonly PathSegment[] {
  let segments = paths.get(path);
  if (segments) {
    paths.delete(path);
  } else {
    segments = path.split('.').map(parseSegment);
    if (paths.size >= MAX_PATHS) paths.delete(paths.keys().next().value!);
  }
  paths.set(path, segments);
  return segments;
}

export function identIndex<T extends Identified>(list: T[]): IdentIndex<T> {
  let index = indexes.get(list) as IdentIndex<T> | undefined;
  if (!index || index.length > list.length) {
    index = { length: 0, first: new Map(), last: new Map() };
    indexes.set(list, index);
  }
  for (; index.length < list.length; index.length++) {
    const record = list[index.length];
    if (!record) continue;
    const ident = record.ident as string;
    if (!index.first.has(ident)) index.first.set(ident, index.length);
    index.last.set(ident, record);
  }
  return index;
}

export const findDeviceIndex = (list: Identified[], ident: string): number | undefined =>
  identIndex(list).first.get(ident);

/** Reads a value of the live state: the way ends at the first empty value, which is then the result. */
export function resolveModelPath(
  root: object,
  path: string | null | undefined,
  ident?: string,
  conversion?: 'float',
): unknown {
  if (!path) return undefined;
  const devices = (root as { device?: unknown }).device;
  let value: unknown = root;
  for (const segment of parseModelPath(path)) {
    if (!value) break;
    if (segment.invalidIdent) {
      value = undefined;
    } else if (!segment.ident) {
      // Only what the hub has sent: "constructor" is no reading.
      value = Object.hasOwn(value, segment.key) ? (value as Record<string, unknown>)[segment.key] : undefined;
    } else if (Array.isArray(value)) {
      const sought = segment.fixedIdent ?? ident;
      const list: Identified[] = value;
      const found =
        value === devices
          ? identIndex(list).last.get(sought as string)
          : list.find((item) => item?.ident === sought);
      value = found ?? list;
    }
  }
  return conversion === 'float' ? parseFloat(String(value)) : value;
}
