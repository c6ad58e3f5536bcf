import type { DeviceFunction, Room, RoomDevice } from '../records/home';
import { ownerIdent } from './command-template';

/** A model path, and the device that ":ident" in it stands for. */
export type OwnedPath = [path: unknown, owner: string];

/** Says which device a path reads from: null for any of them, undefined for none. */
type SourceOf = (path: unknown, owner: string) => string | null | undefined;

/** The device that the reading at `index` of an "info" function comes from. */
export const readingOwner = (func: DeviceFunction, index: number, owner: string): string =>
  func.sourceDevices?.[index]?.ident ?? owner;

export const tilePaths = (tile: RoomDevice): OwnedPath[] =>
  [
    tile.model,
    tile.model2,
    tile.modelUpdated,
    tile.header_model,
    tile.modelIconState,
    tile.modelHidden,
    tile.modelIcon,
  ].map((path) => [path, tile.ident]);

export function functionPaths(func: DeviceFunction, owner: string): OwnedPath[] {
  const { availableModel, model, modelDiff, modelHidden, modelUpdated, models = [], modelsDiff = [] } = func;
  return [
    ...[availableModel, model, modelDiff, modelHidden, modelUpdated, ...modelsDiff].map((path): OwnedPath => [
      path,
      owner,
    ]),
    ...models.map((path, index): OwnedPath => [path, readingOwner(func, index, owner)]),
  ];
}

/** What a device's news can change. */
export interface LiveReaders {
  tiles: RoomDevice[];
  functions: { func: DeviceFunction; owner: string }[];
}

/** Finds, for each device, the tiles and functions of a tree that show something of it. */
export class LiveReaderIndex {
  private readonly byDevice = new Map<string | null, LiveReaders>();

  constructor(
    rooms: readonly Room[],
    private readonly sourceOf: SourceOf,
  ) {
    for (const tile of rooms.flatMap((room) => room.devices)) {
      for (const readers of this.sources(tilePaths(tile), tile.ident)) readers.tiles.push(tile);
      for (const func of tile.functions ?? []) {
        const owner = ownerIdent(tile, func);
        for (const readers of this.sources(functionPaths(func, owner)))
          readers.functions.push({ func, owner });
      }
    }
  }

  /** Also what reads no certain device: it may have changed with any of them. */
  of(ident: string): LiveReaders[] {
    return [this.byDevice.get(ident), this.byDevice.get(null)].filter((readers) => !!readers);
  }

  private sources(paths: OwnedPath[], self?: string): LiveReaders[] {
    const idents = new Set(paths.map(([path, owner]) => this.sourceOf(path, owner)));
    idents.add(self);
    if (idents.has(null)) return [this.readers(null)];
    idents.delete(undefined);
    return [...idents].map((ident) => this.readers(ident as string));
  }

  private readers(ident: string | null): LiveReaders {
    let readers = this.byDevice.get(ident);
    if (!readers) this.byDevice.set(ident, (readers = { tiles: [], functions: [] }));
    return readers;
  }
}
