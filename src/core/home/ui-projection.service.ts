/*
 * Carries the hub's live state over to the objects that the screens draw, changing them in place.
 * A full pass visits all tiles and functions; news of one device visit only those that an index
 * lists as its readers. That index is built from the paths in the tree and kept for as long as the
 * same rooms array comes in. Values that the user has just chosen are held back from being
 * overwritten until the hub reports them.
 */
import { Injectable } from '@angular/core';
import { dateText } from '../helpers/dates';
import { copyFields } from '../helpers/copy-fields';
import { co2Color, humidityColor, particlesColor, temperatureColor } from '../helpers/sensor-colors';
import type { DeviceFunction, PendingToggle, Room, RoomDevice } from '../records/home';
import type { LiveData, LiveDevice, RefreshItem, Summary } from '../records/live';
import { ownerIdent } from './command-template';
import { functionPaths, LiveReaderIndex, readingOwner, tilePaths } from './live-readers';
import { parseModelPath } from './model-path';
import { hasChoices } from './tile-power';
import { valuesEqual } from './values-equal';

export interface ProjectionContext {
  /**
   * Must hold the new state before the update is called, since the refresh itself is used only for
   * its ident.
   */
  socketData: LiveData;
  /** Another list whenever the tree has changed. */
  rooms: Room[];
  /**
   * Reads a path from the live state; the ident stands in where the path leaves its device open.
   */
  getModel: (path: string, ident: string) => unknown;
}

/** What a path follows: its owner, one certain device, or anything at all. */
type Dependency = { kind: 'dynamic' } | { kind: 'fixed'; ident: string } | { kind: 'always' };

/**
 * Upper bound for the cached paths, so that the cache can't grow without end.
 */
const MAX_PATHS = 2048;

/**
 * Function types whose value also decides a colour; other types keep the colour they have.
 */
const COLORS = new Map([
  ['external_temperature', temperatureColor],
  ['heat_temperature', temperatureColor],
  ['street_temperature', temperatureColor],
  ['temperature', temperatureColor],
  ['input_temperature', temperatureColor],
  ['output_temperature', temperatureColor],
  ['humidity', humidityColor],
  ['co2', co2Color],
  ['p2', particlesColor],
]);

/**
 * The second segment decides: ":ident" follows the owner, ":ident=a%20b" is fixed to the device "a
 * b", and an index such as "0" may be any device, so it counts as always.
 */
function dependencyOf(path: string): Dependency {
  const [, segment] = parseModelPath(path);
  if (segment?.fixedIdent !== undefined) return { kind: 'fixed', ident: segment.fixedIdent };
  return { kind: segment?.key === ':ident' ? 'dynamic' : 'always' };
}

/** Rounds half up; nothing and zero stay what they are. */
function rounded(value: unknown, digits: unknown): unknown {
  // Zero, null and an empty text return here; without this null would turn into 0. A text that is
  // no number, such as "auto", also comes back unchanged further down.
  if (typeof digits !== 'number' || !value) return value;
  const number = Number(value);
  if (Number.isNaN(number)) return value;
  const factor = 10 ** digits;
  return Math.round(number * factor) / factor;
}

/** Writes the live values onto the tiles, functions and summary entries that the screens draw. */
@Injectable({ providedIn: 'root' })
export class UiProjectionService {
  /**
   * What a path follows depends on its text alone, so entries stay valid when rooms or owners
   * change.
   */
  private readonly modelDependencyCache = new Map<string, Dependency>();
  private readers?: { rooms: Room[]; index: LiveReaderIndex };

  /**
   * Null, or news without an ident, brings everything up to date.
   */
  update(refresh: RefreshItem | null, context: ProjectionContext): void {
    const { socketData, rooms, getModel } = context;
    const refreshed = refresh?.item.ident;
    if (socketData.summary) {
      updateWeather(socketData.summary, refreshed, socketData.device);
      this.updateSummaryDevices(socketData.summary, refreshed, getModel);
    }
    if (refreshed === undefined) {
      for (const tile of rooms.flatMap((room) => room.devices)) {
        this.projectTile(tile, getModel);
        for (const func of tile.functions ?? []) projectFunction(func, ownerIdent(tile, func), getModel);
      }
      return;
    }
    // The index may list a tile without its functions or the other way round, so both are
    // projected separately, each function with the owner it was listed under.
    for (const { tiles, functions } of this.readersOf(rooms).of(refreshed)) {
      for (const tile of tiles) this.projectTile(tile, getModel);
      for (const { func, owner } of functions) projectFunction(func, owner, getModel);
    }
  }

  /** Whether a change of the refreshed device can change what the path reads for its owner. */
  modelDependsOn(path: unknown, owner: string, refreshedIdent: string): boolean {
    // Null means that any device may be the source, so the answer is yes. Undefined, for a missing
    // path, equals no ident and gives no.
    const source = this.sourceOf(path, owner);
    return source === null || source === refreshedIdent;
  }

  deviceDependsOn(tile: RoomDevice, refreshedIdent: string): boolean {
    const functions = tile.functions ?? [];
    const paths = functions.flatMap((func) => functionPaths(func, ownerIdent(tile, func)));
    return (
      tile.ident === refreshedIdent ||
      [...tilePaths(tile), ...paths].some(([path, owner]) => this.modelDependsOn(path, owner, refreshedIdent))
    );
  }

  /** A toggle that the user made shows until the hub has answered and reports the same. */
  projectToggleValue(tile: RoomDevice, key: PendingToggle['key'], live: unknown): unknown {
    const pending = tile.pendingToggle;
    // Also leaves here when no toggle is pending, or when the pending one belongs to the tile's
    // other switch value.
    if (pending?.key !== key) return live;
    // An agreeing report during sending doesn't count yet, as the hub has not answered. Afterwards
    // a differing one is taken for the old state and the user's value stays.
    if (pending.sending || !valuesEqual(live, pending.value)) return pending.value;
    tile.pendingToggle = undefined;
    return live;
  }

  valuesEqual(a: unknown, b: unknown): boolean {
    return valuesEqual(a, b);
  }

  /** The device that a path reads from: null when it may be any, undefined without a path. */
  private sourceOf(path: unknown, owner: string): string | null | undefined {
    if (!path) return undefined;
    // Anything outside the device list can't be matched to an ident, so it has to be read again at
    // each refresh.
    if (typeof path !== 'string' || !path.startsWith('device.')) return null;
    const dependency = this.dependency(path);
    return dependency.kind === 'dynamic' ? owner : dependency.kind === 'fixed' ? dependency.ident : null;
  }

  private dependency(path: string): Dependency {
    let dependency = this.modelDependencyCache.get(path);
    if (!dependency) {
      const cache = this.modelDependencyCache;
      // A Map keeps the order of insertion, so the first key is the path that was added longest
      // ago, however often it has been read since.
      if (cache.size >= MAX_PATHS) cache.delete(cache.keys().next().value!);
      cache.set(path, (dependency = dependencyOf(path)));
    }
    return dependency;
  }

  private readersOf(rooms: Room[]): LiveReaderIndex {
    // Compared by identity: a tree changed within the same array would keep its old index, and new
    // paths would miss their news.
    if (this.readers?.rooms !== rooms) {
      const index = new LiveReaderIndex(rooms, (path, owner) => this.sourceOf(path, owner));
      this.readers = { rooms, index };
    }
    return this.readers.index;
  }

  private updateSummaryDevices(
    summary: Summary,
    refreshed: string | undefined,
    getModel: ProjectionContext['getModel'],
  ): void {
    for (const entry of summary.devices ?? []) {
      const ident = entry.ident ?? '';
      if (!entry.model || (refreshed !== undefined && !this.modelDependsOn(entry.model, ident, refreshed)))
        continue;
      // Strict, unlike the tiles: a reported 1 does not match a valueOn of true here.
      entry.value = getModel(entry.model, ident) === entry.valueOn ? 1 : 0;
    }
  }

  private projectTile(tile: RoomDevice, getModel: ProjectionContext['getModel']): void {
    const read = (path: string) => getModel(path, tile.ident);
    const is = (path: string, value: unknown) => valuesEqual(read(path), value);
    if (tile.model) {
      // With a second model both must match: power on but the door "open" where "shut" is wanted
      // gives 0.
      const on = is(tile.model, tile.valueOn) && (!tile.model2 || is(tile.model2, tile.value2On));
      // A tile with several choices needs the reported value itself to show which one is active;
      // the others need only 1 or 0.
      const live = hasChoices(tile) ? read(tile.model) : on ? 1 : 0;
      tile.value = this.projectToggleValue(tile, 'value', live);
    }
    if (tile.modelUpdated) tile.updated_at = read(tile.modelUpdated);
    if (tile.header_model) {
      // Must be compared before header_value is overwritten below, or a change could not be
      // noticed.
      const reported = read(tile.header_model);
      // Tabs that switch the device itself show what it does, whoever has switched it last.
      if (reported !== tile.header_value && tile.header_items?.some(({ command }) => command))
        tile.active_header = undefined;
      tile.header_value = reported;
    }
    if (tile.modelIconState) {
      tile.valueIconState = this.projectToggleValue(tile, 'valueIconState', read(tile.modelIconState));
    }
    if (tile.modelHidden) tile.hidden = read(tile.modelHidden) !== tile.hiddenOn;
    // A state without an icon, or one that nobody has reported yet, has the tile's own.
    if (tile.modelIcon && tile.modelIcons) {
      // Falls back to ownIcon and not to icon, because icon may still hold the picture of the
      // previous state.
      tile.icon = tile.modelIcons[String(read(tile.modelIcon))] ?? tile.ownIcon;
    }
  }
}

function projectFunction(func: DeviceFunction, owner: string, getModel: ProjectionContext['getModel']): void {
  if (func.availableModel) {
    // Only a reported true makes it usable; undefined from a silent hub, or 1, leaves it
    // read-only. A function that is read-only by itself stays so whatever is reported.
    func.readOnly = func.readOnlyBase === true || getModel(func.availableModel, owner) !== true;
  }
  if (func.model) projectValue(func, getModel(func.model, owner));
  if (func.modelDiff) func.diff = getModel(func.modelDiff, owner);
  if (func.modelHidden) func.hidden = getModel(func.modelHidden, owner) !== func.hiddenOn;
  if (func.models) {
    // The array is reused and filled by index, so a reading without a path keeps its place as
    // undefined and the rounds still line up.
    const values = (func.values ??= []);
    func.models.forEach((path, index) => {
      const value = path ? getModel(path, readingOwner(func, index, owner)) : undefined;
      values[index] = rounded(value, func.rounds?.[index]);
    });
  }
  if (func.modelsDiff) {
    const values = (func.valuesDiff ??= []);
    func.modelsDiff.forEach((path, index) => (values[index] = path ? getModel(path, owner) : undefined));
  }
  if (func.modelUpdated) func.updated_at = getModel(func.modelUpdated, owner);
  // Has to come after the value is projected, since the colour is taken from what is shown,
  // pending or rounded, and not from the raw report.
  const color = COLORS.get(func.type);
  if (color) func.color = color(func.value);
}

/** What the user is doing wins over what he has sent, and that over what the hub reports. */
function projectValue(func: DeviceFunction, live: unknown): void {
  // With a valueOn the function becomes a yes or no; otherwise it shows the rounded reading.
  const value = func.valueOn == null ? rounded(live, func.round) : valuesEqual(live, func.valueOn);
  // The hub has caught up with what was sent. The timer goes as well, or it would later end a wait
  // that is already over. This happens even while the slider is moving.
  if (func.pendingValue !== undefined && valuesEqual(value, func.pendingValue)) {
    clearTimeout(func.pendingTimeout);
    func.pendingValue = undefined;
    func.pendingTimeout = undefined;
  }
  // While it moves, the value belongs to the user's hand. Otherwise a fixed value comes first,
  // then the pending one: live 49 with 50 pending shows 50, and a fixed 0 shows 0.
  if (!func.moving) func.value = func.fixedValue ?? func.pendingValue ?? value;
  // Marks when the seconds were taken. A modelUpdated, read later in the same pass, replaces this.
  if (func.view === 'slider' && func.infoType === 'seconds') func.updated_at = Date.now();
}

function updateWeather(summary: Summary, refreshed: string | undefined, devices: LiveDevice[]): void {
  for (const entry of summary.weather ?? []) {
    if (refreshed !== undefined && refreshed !== entry.ident) continue;
    // What has just come may be only a piece of it.
    const source = devices.find(({ ident }) => ident === entry.ident);
    // An unknown device, or one without a status, leaves the entry as it was, its visibility
    // included.
    if (!source?.status) continue;
    // Cloned because the dates below are rewritten in place. Without the copy the live state would
    // get texts such as "18:05" in place of the hub's numbers.
    copyFields(entry, structuredClone(source.status));
    const forecast = (Array.isArray(entry['forecast']) ? entry['forecast'] : []) as { date?: unknown }[];
    for (const day of forecast) {
      // Only numbers, taken as seconds, are turned into a time; a text such as "Fri" is shown as
      // it came.
      if (typeof day?.date === 'number') day.date = dateText(new Date(day.date * 1000), 'HH:mm');
    }
    entry.visible = true;
  }
}
