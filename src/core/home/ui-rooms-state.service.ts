import { Injectable } from '@angular/core';
import type { LocalizationDictionary } from '../../assets/texts';
import { hubNow } from '../link/hub-clock';
import { SocketService } from '../link/socket.service';
import type {
  CameraOrderEntry,
  DeviceGroup,
  Room,
  RoomDevice,
  RoomPage,
  RoomSensorTile,
} from '../records/home';
import { soundRooms } from '../records/intake';
import type { RoomSensors } from '../records/live';
import { StorageService } from '../store/storage.service';
import type { SubMenuItem } from '../ui/menu-item';
import { applyStoredCameraOrder, getDefaultCameraOrder } from './camera-order';
import { foldDevices, unfoldDevices } from './device-folding';
import {
  byPosition,
  keepPages,
  roomPages,
  roomStatus,
  updateSensorTiles,
  type RoomStatus,
} from './room-views';
import { mergeRooms, mergeTiles, placesOf, storableRooms } from './rooms-merge';
import { UiDashboardStateService } from './ui-dashboard-state.service';

/** What a load of the rooms uses and changes of the facade. */
export interface RoomsHost {
  cameraExists: boolean;
  multimediaExists: boolean;
  multimedia: SubMenuItem[];
  device_groups?: DeviceGroup[];
  readonly servers: { readonly defaultId: string | undefined };
  readonly roomsSubject: { next(value: { source: string } | null): void };
  startLoading(reset: boolean, autoStop: boolean, delay: number, reason: string): void;
  stopLoading(): void;
  updateHeaderItems(): void;
  updateFooterMenu(): unknown;
}

/** The home is seen before a copy of it is made (ms). */
const SAVE_AFTER = 500;

/** Tiles of no group stand last, under a title that takes its line but says nothing. */
const NO_GROUP = { title: ' ', index: 10_000 };

const hasCamera = (tile: RoomDevice): boolean =>
  (tile.functions ?? []).some(({ view }) => view === 'camera' || view === 'camera-hls');

/**
 * The home's rooms, tiles and functions, as the hub describes them. Screens may hold them: they are merged in place. Only
 * the list of rooms is another one after every load, which tells the projection that the tree has changed.
 */
@Injectable({ providedIn: 'root' })
export class UiRoomsStateService {
  rooms: Room[] = [];
  rooms2: RoomPage[] = [];
  /** The hub whose rooms have come: without any it is really empty. */
  answeredHub?: string;
  /** The hub that was asked for its rooms in vain, until it is asked again. */
  silentHub?: string;

  readonly getDefaultCameraOrder = getDefaultCameraOrder;
  readonly applyStoredCameraOrder = applyStoredCameraOrder;

  constructor(
    private readonly storage: StorageService,
    private readonly socket: SocketService,
    private readonly dashboards: UiDashboardStateService,
  ) {}

  /** Merges a reply: the whole tree, or what it says of one device. True when the tree has a camera. */
  loadRooms(ui: RoomsHost, reply: Room[] | null | undefined, ident: string | null = null): boolean {
    const list = soundRooms(reply);
    const device = list.some((room) => room.full_snapshot) ? null : ident;
    const before = this.dashboards.dashboardSnapshot();
    const hadDashboard = this.dashboards.dashboardExists;
    const buttons = this.dashboardButtons();
    ui.startLoading(true, true, 500, 'loadRooms');

    for (const room of [...this.rooms, ...list]) unfoldDevices(room.devices ?? []);
    const tiles = device === null ? this.mergeAll(ui, list) : this.mergeDevice(ui, list);
    const hasCameras = device === null && tiles.some(hasCamera);
    // Only now: a dashboard may show rooms and cameras from anywhere in the tree.
    for (const tile of tiles) this.prepareDashboard(tile, ui.servers.defaultId);

    for (const room of this.rooms) {
      room.devices.sort(byPosition);
      for (const group of room.groups ?? []) group.devices.sort(byPosition);
      foldDevices(room.devices);
    }
    this.dashboards.reconcileDashboards(list, device, before);
    this.socket.refreshNext();
    ui.updateHeaderItems();
    ui.roomsSubject.next(null);

    let changed = buttons !== this.dashboardButtons();
    if (device === null) {
      changed ||= this.dashboards.dashboardExists !== hadDashboard;
      changed = this.updateMedia(ui, tiles, hasCameras) || changed;
    }
    if (changed) ui.updateFooterMenu();
    ui.stopLoading();
    return hasCameras;
  }

  updateRooms(ui: RoomsHost, ident: string | null = null): void {
    const hub = this.storage.server_id;
    this.silentHub = undefined;
    this.socket.getZoneDevices(ident === null ? undefined : encodeURIComponent(ident)).then(
      (reply) => {
        // The answer of a hub that has been left says nothing about this one.
        if (this.storage.server_id !== hub) return;
        this.answeredHub = hub;
        const rooms = soundRooms(reply);
        this.loadRooms(ui, rooms, ident);
        // It has come, gone or moved: the whole tree says what follows from that.
        if (ident !== null && placesOf(rooms, ident) !== placesOf(this.rooms, ident)) this.updateRooms(ui);
        setTimeout(() => {
          if (this.storage.server_id === hub) this.saveRooms(ui.servers.defaultId);
        }, SAVE_AFTER);
      },
      () => {
        // The tunnel has said why; the tree stays as it was.
        if (this.storage.server_id === hub) this.silentHub = hub;
      },
    );
  }

  saveRooms(hubId: string | undefined): void {
    if (hubId) void this.storage.setObject(`${hubId}-rooms`, storableRooms(this.rooms));
  }

  saveCams(hubId: string | undefined, order: CameraOrderEntry[]): void {
    if (hubId) void this.storage.setObject(`${hubId}-cams`, order);
  }

  findDevice(ident: string | null | undefined): RoomDevice | null {
    return this.findLastTile((tile) => tile.ident === ident);
  }

  findDeviceById(id: number | null | undefined): RoomDevice | null {
    return this.findLastTile((tile) => tile.device_id === id);
  }

  findZone(id: number | null | undefined): Room | null {
    return this.rooms.find((room) => room.id === id) ?? null;
  }

  addDeviceToGroup(ui: Pick<RoomsHost, 'device_groups'>, room: Room, device: RoomDevice): void {
    if (device.group_parent_device) return;
    const place = (ui.device_groups ?? []).findIndex(({ id }) => id === device.device_group_id);
    const { title, index } = place < 0 ? NO_GROUP : { title: ui.device_groups![place].title, index: place };
    const groups = (room.groups ??= []);
    let group = groups.find((item) => item.title === title);
    if (!group) {
      groups.push((group = { title, index, devices: [] }));
      groups.sort((a, b) => a.index - b.index);
    }
    group.devices.push(device);
    device.group = title;
  }

  finishRoomGroups(room: Room): void {
    if (room.groups?.length === 1) room.groups[0].title = '';
  }

  rebuildRoomGroups(ui: RoomsHost, source = 'rebuildRoomGroups'): void {
    for (const room of this.rooms) this.groupTiles(ui, room);
    ui.updateHeaderItems();
    ui.roomsSubject.next({ source });
  }

  updateIcons(
    state: { lcl: LocalizationDictionary; roomSensors: RoomSensors | null },
    tiles: RoomSensorTile[],
    roomId: number,
  ): void {
    updateSensorTiles(
      tiles,
      this.findZone(roomId),
      roomId,
      state.roomSensors,
      state.lcl,
      hubNow(this.socket.data),
    );
  }

  dashboardUpdateRooms(state: { roomParent?: number | null; toolbarHidden: boolean }): void {
    this.rooms2 = keepPages(this.rooms2, roomPages(this.rooms, state.roomParent, state.toolbarHidden));
  }

  getActiveStatus(room: Room): RoomStatus | null {
    return roomStatus(room, this.socket.data.device);
  }

  /** Merges the whole tree; returns the tiles that stand for themselves. */
  private mergeAll(ui: RoomsHost, reply: Room[]): RoomDevice[] {
    this.dashboards.dashboardExists = false;
    const left = new Set(this.rooms.flatMap(({ devices }) => devices.map(({ ident }) => ident)));
    this.rooms = mergeRooms(this.rooms, reply);
    for (const room of this.rooms) {
      this.groupTiles(ui, room);
      for (const { ident } of room.devices) left.delete(ident);
    }
    this.socket.forgetDevices(left);
    return this.rooms.flatMap((room) => room.devices.filter((tile) => !tile.group_parent_device));
  }

  /** Merges the tiles of one device. A tile that the tree lacks comes with the next whole tree. */
  private mergeDevice(ui: RoomsHost, reply: Room[]): RoomDevice[] {
    this.rooms = [...this.rooms];
    return reply.flatMap(({ id, devices }) => {
      const room = this.findZone(id);
      const tiles = mergeTiles(room?.devices ?? [], devices ?? []);
      // It may belong to another group now, or stand on another tile.
      if (room) this.groupTiles(ui, room);
      return tiles;
    });
  }

  private prepareDashboard(tile: RoomDevice, hubId: string | undefined): void {
    this.dashboards.prepareDashboard(
      tile,
      (id) => this.findZone(id),
      (ident) => this.findDevice(ident),
      hubId,
    );
  }

  private groupTiles(ui: Pick<RoomsHost, 'device_groups'>, room: Room): void {
    room.groups = [];
    for (const device of room.devices) this.addDeviceToGroup(ui, room, device);
    this.finishRoomGroups(room);
  }

  /** What the footer shows of the dashboards. */
  private dashboardButtons(): string {
    const { dashboard } = this.dashboards;
    return JSON.stringify(dashboard.map(({ ident, title, icon, footer }) => [ident, title, icon, footer]));
  }

  /** The menus offer cameras, and each media device. True when they must be made anew. */
  private updateMedia(ui: RoomsHost, tiles: RoomDevice[], cameraExists: boolean): boolean {
    const multimedia = tiles
      .filter((tile) => tile.multimedia)
      .map((device) => ({ ident: device.ident, title: device.title, view: 'multimedia', device }));
    const isSame = (item: SubMenuItem, index: number) =>
      item.device === ui.multimedia[index].device && item.title === ui.multimedia[index].title;
    if (
      cameraExists === ui.cameraExists &&
      multimedia.length === ui.multimedia.length &&
      multimedia.every(isSame)
    ) {
      return false;
    }
    Object.assign(ui, { cameraExists, multimediaExists: multimedia.length > 0, multimedia });
    return true;
  }

  private findLastTile(matches: (tile: RoomDevice) => boolean): RoomDevice | null {
    for (let index = this.rooms.length - 1; index >= 0; index--) {
      const tile = this.rooms[index].devices?.findLast(matches);
      if (tile) return tile;
    }
    return null;
  }
}
