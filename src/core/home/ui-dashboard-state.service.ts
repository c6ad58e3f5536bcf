import { Injectable } from '@angular/core';
import { jsonStringify } from '../helpers/json';
import type { DashboardDefinition, DashboardSnapshotEntry, SkudDeviceEntry } from '../records/dashboards';
import type { CameraOrderEntry, Room, RoomDevice } from '../records/home';
import { StorageService } from '../store/storage.service';
import { applyStoredCameraOrder, getDefaultCameraOrder } from './camera-order';
import {
  buildDefinition,
  dashboardIdent,
  dashboardSources,
  mergeDefinition,
  type DashboardSource,
} from './dashboard-definition';
import { updateSkud, type SkudUpdateContext } from './skud';

type FindZone = (id: number) => Room | null;
type FindDevice = (ident: string) => RoomDevice | null;

const MAX_TRACES = 128;

const ownerOf = (definition: DashboardDefinition): string => definition.deviceIdent || definition.ident;

const distinct = (values: unknown[]): string[] => [...new Set(values.filter(Boolean) as string[])];

const typesAndPlugins = (items: { type?: unknown; pluginIdent?: unknown }[]) => ({
  itemTypes: distinct(items.map((item) => item.type)),
  pluginIdents: distinct(items.map((item) => item.pluginIdent)),
});

/** The dashboards that the hub's devices declare. The list and its records stay the same while devices keep them. */
@Injectable({ providedIn: 'root' })
export class UiDashboardStateService {
  readonly dashboard: DashboardDefinition[] = [];
  /** Some dashboard wants to be the first screen. */
  dashboardExists = false;
  /** The window's size has its own place for every item of the dashboard on show: none can be moved. */
  arranged = false;
  skudDevices: SkudDeviceEntry[] = [];
  private readonly dashboardTraceSignatures = new Map<string, string>();
  /** As last read: the rooms come anew often, and no camera is to change places meanwhile. */
  private cameraOrder?: CameraOrderEntry[];

  constructor(private readonly storage: StorageService) {}

  reset(): void {
    this.dashboard.length = 0;
    this.dashboardExists = false;
    this.skudDevices = [];
    this.cameraOrder = undefined;
    this.dashboardTraceSignatures.clear();
  }

  /**
   * Prepares the dashboards that the tile declares. True when one wants to be the first screen. What is no longer declared
   * goes with `reconcileDashboards`: here another tile of the same device may still have it.
   */
  prepareDashboard(
    tile: RoomDevice,
    findZone: FindZone,
    findDevice: FindDevice,
    hubId: string | undefined,
  ): boolean {
    return dashboardSources(tile)
      .map((source) => this.prepareDashboardDefinition(tile, source, findZone, findDevice, hubId))
      .includes(true);
  }

  prepareDashboardDefinition(
    tile: RoomDevice,
    source: DashboardSource,
    findZone: FindZone,
    findDevice: FindDevice,
    hubId: string | undefined,
  ): boolean {
    const made = buildDefinition(tile, source, findZone);
    placeCameras(made, this.cameraOrder, findDevice);
    const kept = this.dashboard.find(({ ident }) => ident === made.ident);
    if (kept) mergeDefinition(kept, made);
    else this.dashboard.push(made);
    if (made.autoSelect) this.dashboardExists = true;
    if (made.items.some(({ ident }) => ident.length > 1)) {
      void this.orderCameras(kept ?? made, findDevice, hubId);
    }
    return made.autoSelect;
  }

  /** Removes what a reply no longer declares, and traces every change of the list. */
  reconcileDashboards(rooms: unknown, ident: string | null, before: DashboardSnapshotEntry[]): void {
    if (!Array.isArray(rooms)) return;
    const incoming = (rooms as Room[])
      .flatMap((room) => room.devices ?? [])
      .filter((tile) => !tile.group_parent_device && (ident === null || tile.ident === ident))
      .flatMap((tile) => dashboardSources(tile).map((source) => incomingEntry(tile, source)));

    const declared = new Set(incoming.map((entry) => entry.ident));
    const seen = new Set<string>();
    const stay = this.dashboard.filter((definition) => {
      const inScope = ident === null || ownerOf(definition) === ident;
      if ((inScope && !declared.has(definition.ident)) || seen.has(definition.ident)) return false;
      seen.add(definition.ident);
      return true;
    });
    this.dashboard.splice(0, this.dashboard.length, ...stay);
    this.dashboardExists = this.dashboard.some(({ autoSelect }) => autoSelect);
    this.trace(ident, incoming, before);
  }

  dashboardSnapshot(): DashboardSnapshotEntry[] {
    return this.dashboard.map((definition) => ({
      ident: definition.ident,
      deviceIdent: ownerOf(definition),
      deviceId: definition.id,
      title: definition.title,
      icon: definition.icon,
      ...typesAndPlugins(definition.items),
    }));
  }

  /** The room whose climate the dashboard shows. */
  findClimateRoomId(state: { selectedDashboard?: DashboardDefinition | null; rooms: Room[] }): number | null {
    const item = state.selectedDashboard?.items.find(({ type }) => type === 'climate');
    if (!item) return null;
    const room = state.rooms.findLast(({ devices }) =>
      devices.some(({ ident }) => item.ident.includes(ident)),
    );
    return room?.id ?? null;
  }

  /** Shows the recognised plates on the cameras of the access control. */
  updateSkud(context: SkudUpdateContext): void {
    updateSkud(this, context);
  }

  /** The user's own order of the cameras, for the items that show several. */
  private async orderCameras(
    definition: DashboardDefinition,
    findDevice: FindDevice,
    hubId: string | undefined,
  ): Promise<void> {
    const stored = await this.storage.getObject<CameraOrderEntry[]>(`${hubId}-cams`).catch(() => undefined);
    if (!this.dashboard.includes(definition)) return;
    this.cameraOrder = stored;
    placeCameras(definition, stored, findDevice);
  }

  private trace(
    ident: string | null,
    incoming: Omit<DashboardSnapshotEntry, 'icon'>[],
    before: DashboardSnapshotEntry[],
  ): void {
    const scope = ident ?? '*';
    const mode = ident === null ? 'full' : 'partial';
    const after = this.dashboardSnapshot();
    const signature = jsonStringify({ mode, filterIdent: ident, incoming, before, after });
    if (this.dashboardTraceSignatures.get(scope) === signature) return;
    if (this.dashboardTraceSignatures.size >= MAX_TRACES) this.dashboardTraceSignatures.clear();
    this.dashboardTraceSignatures.set(scope, signature);

    const summary = {
      mode,
      filterIdent: ident,
      incomingCount: incoming.length,
      beforeCount: before.length,
      afterCount: after.length,
      removed: before.filter((entry) => !after.some((left) => left.ident === entry.ident)),
    };
    console.info('[dashboard-trace] sync', jsonStringify(summary));
    for (const entry of incoming) console.info('[dashboard-trace] incoming', jsonStringify(entry));
    for (const entry of after) console.info('[dashboard-trace] client', jsonStringify(entry));
  }
}

/**
 * Cameras stand in the user's own order. Those that have gone, or that this person may not see, take no place: nobody would
 * look for the others behind an empty one. What can be switched never takes another one's place.
 */
function placeCameras(
  { items }: DashboardDefinition,
  stored: CameraOrderEntry[] | undefined,
  findDevice: FindDevice,
): void {
  for (const item of items) {
    if (item.ownIdent.length < 2) continue;
    if (stored?.length) {
      const ordered = getDefaultCameraOrder(item.ownIdent, () => true, findDevice);
      item.ident = applyStoredCameraOrder(ordered, stored, findDevice);
    }
    const known = item.type === 'camera' ? item.ident.filter(findDevice) : [];
    if (!known.length) continue;
    item.ident = known;
    if (!known[item.selected]) item.selected = item.selected2 = 0;
  }
}

const incomingEntry = (tile: RoomDevice, source: DashboardSource): Omit<DashboardSnapshotEntry, 'icon'> => ({
  ident: dashboardIdent(tile, source),
  deviceIdent: tile.ident,
  deviceId: tile.device_id,
  title: source.title || tile.title,
  ...typesAndPlugins(source.items),
});
