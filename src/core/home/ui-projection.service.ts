import { Injectable } from '@angular/core';
import { dateText } from '../helpers/dates';
import { copyFields } from '../helpers/copy-fields';
import { co2Color, humidityColor, particlesColor, temperatureColor } from '../helpers/sensor-colors';
import type { DeviceFunction, PendingToggle, Room, RoomDevice } from '../records/home';
import type { LiveData, LiveDevice, RefreshItem, Summary } from '../records/live';
import { valuesEqual } from './values-equal';

export interface ProjectionContext {
  socketData: LiveData;
  rooms: Room[];
  getModel: (path: string, ident: string) => unknown;
}

/** What a path follows: its owner, one certain device, or anything at all. */
type Dependency = { kind: 'owner' } | { kind: 'fixed'; ident: string } | { kind: 'always' };

const MAX_PATHS = 2048;

const COLORS: Record<string, (value: unknown) => string | undefined> = {
  external_temperature: temperatureColor,
  heat_temperature: temperatureColor,
  street_temperature: temperatureColor,
  temperature: temperatureColor,
  input_temperature: temperatureColor,
  output_temperature: temperatureColor,
  humidity: humidityColor,
  co2: co2Color,
  p2: particlesColor,
};

function dependencyOf(path: string): Dependency {
  const segment = path.split('.', 2)[1] ?? '';
  if (segment === ':ident') return { kind: 'owner' };
  if (!segment.startsWith(':ident=')) return { kind: 'always' };
  try {
    return { kind: 'fixed', ident: decodeURIComponent(segment.slice(7)) };
  } catch {
    return { kind: 'always' };
  }
}

/** Rounds half up; nothing and zero stay what they are. */
function rounded(value: unknown, digits: unknown): unknown {
  if (typeof digits !== 'number' || !value) return value;
  const number = Number(value);
  if (Number.isNaN(number)) return value;
  const factor = 10 ** digits;
  return Math.round(number * factor) / factor;
}

/** Writes the live values onto the tiles, functions and summary entries that the screens draw. */
@Injectable({ providedIn: 'root' })
export class UiProjectionService {
  private readonly modelDependencyCache = new Map<string, Dependency>();

  update(refresh: RefreshItem | null, context: ProjectionContext): void {
    const refreshed = refresh?.item.ident;
    const { summary, device } = context.socketData;
    if (summary) {
      updateWeather(summary, refresh?.item, device);
      this.updateSummaryDevices(summary, refreshed, context);
    }
    for (const room of context.rooms) {
      for (const tile of room.devices) {
        if (refreshed === undefined || this.deviceDependsOn(tile, refreshed)) this.projectTile(tile, context);
      }
    }
  }

  /** Whether a change of the refreshed device can change what the path reads for its owner. */
  modelDependsOn(path: unknown, ownerIdent: string, refreshedIdent: string): boolean {
    if (!path) return false;
    if (typeof path !== 'string' || !path.startsWith('device.')) return true;
    const dependency = this.dependency(path);
    if (dependency.kind === 'owner') return ownerIdent === refreshedIdent;
    return dependency.kind === 'always' || dependency.ident === refreshedIdent;
  }

  deviceDependsOn(tile: RoomDevice, refreshedIdent: string): boolean {
    if (tile.ident === refreshedIdent) return true;
    const depends = (path: unknown, owner: string) => this.modelDependsOn(path, owner, refreshedIdent);
    return (
      depends(tile.model, tile.ident) ||
      depends(tile.model2, tile.ident) ||
      depends(tile.modelUpdated, tile.ident) ||
      depends(tile.header_model, tile.ident) ||
      depends(tile.modelIconState, tile.ident) ||
      depends(tile.modelHidden, tile.ident) ||
      depends(tile.modelIcon, tile.ident) ||
      (tile.functions ?? []).some((func) => {
        const owner = func.device?.ident ?? tile.ident;
        return (
          depends(func.availableModel, owner) ||
          depends(func.model, owner) ||
          depends(func.modelDiff, owner) ||
          depends(func.modelHidden, owner) ||
          depends(func.modelUpdated, owner) ||
          (func.models ?? []).some((path, index) =>
            depends(path, func.sourceDevices?.[index]?.ident ?? owner),
          ) ||
          (func.modelsDiff ?? []).some((path) => depends(path, owner))
        );
      })
    );
  }

  /** A toggle that the user made shows until the hub has answered and reports the same. */
  projectToggleValue(tile: RoomDevice, key: PendingToggle['key'], live: unknown): unknown {
    const pending = tile.pendingToggle;
    if (pending?.key !== key) return live;
    if (pending.sending || !valuesEqual(live, pending.value)) return pending.value;
    tile.pendingToggle = undefined;
    return live;
  }

  valuesEqual(a: unknown, b: unknown): boolean {
    return valuesEqual(a, b);
  }

  private dependency(path: string): Dependency {
    let dependency = this.modelDependencyCache.get(path);
    if (!dependency) {
      const cache = this.modelDependencyCache;
      if (cache.size >= MAX_PATHS) cache.delete(cache.keys().next().value!);
      cache.set(path, (dependency = dependencyOf(path)));
    }
    return dependency;
  }

  private updateSummaryDevices(
    summary: Summary,
    refreshed: string | undefined,
    context: ProjectionContext,
  ): void {
    for (const entry of summary.devices ?? []) {
      const ident = entry.ident ?? '';
      if (!entry.model || (refreshed !== undefined && !this.modelDependsOn(entry.model, ident, refreshed)))
        continue;
      entry.value = context.getModel(entry.model, ident) === entry.valueOn ? 1 : 0;
    }
  }

  private projectTile(tile: RoomDevice, { getModel }: ProjectionContext): void {
    const read = (path: string) => getModel(path, tile.ident);
    if (tile.model) {
      const on = read(tile.model) === tile.valueOn && (!tile.model2 || read(tile.model2) === tile.value2On);
      tile.value = this.projectToggleValue(tile, 'value', on ? 1 : 0);
    }
    if (tile.modelUpdated) tile.updated_at = read(tile.modelUpdated);
    if (tile.header_model) tile.header_value = read(tile.header_model);
    if (tile.modelIconState) {
      tile.valueIconState = this.projectToggleValue(tile, 'valueIconState', read(tile.modelIconState));
    }
    if (tile.modelHidden) tile.hidden = read(tile.modelHidden) !== tile.hiddenOn;
    if (tile.modelIcon && tile.modelIcons) tile.icon = tile.modelIcons[String(read(tile.modelIcon))];
    for (const func of tile.functions ?? [])
      projectFunction(func, func.device?.ident ?? tile.ident, getModel);
  }
}

function projectFunction(func: DeviceFunction, owner: string, getModel: ProjectionContext['getModel']): void {
  if (func.availableModel) {
    func.readOnly = func.readOnlyBase === true || getModel(func.availableModel, owner) !== true;
  }
  if (func.model) projectValue(func, getModel(func.model, owner));
  if (func.modelDiff) func.diff = getModel(func.modelDiff, owner);
  if (func.modelHidden) func.hidden = getModel(func.modelHidden, owner) !== func.hiddenOn;
  if (func.models) {
    const values = (func.values ??= []);
    func.models.forEach((path, index) => {
      const value = path ? getModel(path, func.sourceDevices?.[index]?.ident ?? owner) : undefined;
      values[index] = rounded(value, func.rounds?.[index]);
    });
  }
  if (func.modelsDiff) {
    const values = (func.valuesDiff ??= []);
    func.modelsDiff.forEach((path, index) => (values[index] = path ? getModel(path, owner) : undefined));
  }
  if (func.modelUpdated) func.updated_at = getModel(func.modelUpdated, owner);
  const color = COLORS[func.type];
  if (color) func.color = color(func.value);
}

/** What the user is doing wins over what he has sent, and that over what the hub reports. */
function projectValue(func: DeviceFunction, live: unknown): void {
  const value = rounded(func.valueOn === undefined ? live : live === func.valueOn, func.round);
  if (func.pendingValue !== undefined && valuesEqual(value, func.pendingValue)) {
    clearTimeout(func.pendingTimeout);
    func.pendingValue = undefined;
    func.pendingTimeout = undefined;
  }
  if (!func.moving) func.value = func.fixedValue ?? func.pendingValue ?? value;
  if (func.view === 'slider' && func.infoType === 'seconds') func.updated_at = Date.now();
}

function updateWeather(summary: Summary, refreshed: LiveDevice | undefined, devices: LiveDevice[]): void {
  for (const entry of summary.weather ?? []) {
    const source = refreshed ?? devices.find(({ ident }) => ident === entry.ident);
    if (!source?.status || source.ident !== entry.ident) continue;
    copyFields(entry, structuredClone(source.status));
    for (const day of (entry['forecast'] as { date?: unknown }[] | undefined) ?? []) {
      if (typeof day.date === 'number') day.date = dateText(new Date(day.date * 1000), 'HH:mm');
    }
    entry.visible = true;
  }
}
