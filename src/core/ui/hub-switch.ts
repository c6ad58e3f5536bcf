import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { Room } from '../records/home';
import type { ServerList } from '../servers/server-list';
import type { StorageService } from '../store/storage.service';
import type { FramesService } from './frames.service';
import type { HubListItem } from './ui-menu.service';

/** What a change of hubs resets or rebuilds of the facade. */
export interface HubSwitchHost {
  servers: ServerList;
  authDone: number | null;
  roomParent?: number | null;
  rooms: Room[];
  headerMenu: HubListItem[] | null;
  readonly serverList: HubListItem[] | null;
  setHeaderMenu(items: HubListItem[] | null): void;
  loadRooms(rooms: Room[]): void;
  /** Empties everything that belongs to one hub: dashboards, sessions, custom pages, the unread count. */
  forgetHub(): void;
  changeServerNext(item: HubListItem): void;
}

/** New lists: the old ones may still be held, and are found by their length. */
export const forgetLiveData = ({ data }: Pick<SocketService, 'data'>): void =>
  void Object.assign(data, { device: [], stats: {}, logs: [], room_sensors: null, summary: null });

/** Connects to the default hub, and goes from one saved hub to another. */
export class HubSwitch {
  constructor(
    private readonly ui: HubSwitchHost,
    private readonly socket: SocketService,
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly frames: FramesService,
  ) {}

  /** Connects to the default hub. */
  connect(): void {
    const record = this.ui.servers.default;
    if (!record) {
      this.socket.onException(null, { type: 'error', message: 'Server not found' });
      return;
    }
    forgetLiveData(this.socket);
    this.backend.setServerId(record.id);
    this.backend.rootUrl = `${record.url}/api`;
    this.storage.key = record.key;
    this.storage.email = record.email;
    this.socket.connect(
      record.id,
      record.url,
      record.cloudAutoConnect ?? false,
      this.ui.servers.defaultEnableNotifications,
      record.name,
      record.cloudCryptoEx ?? false,
      record.cloudCryptoKey ?? '',
    );
    this.ui.roomParent = undefined;
  }

  /** Goes to the hub of a hub list item. Items that are no saved hub (dashboards share the menu) change nothing. */
  change(item: HubListItem): void {
    const { servers } = this.ui;
    const wanted = hubOf(item);
    const record = wanted && servers.find(wanted.id, wanted.email, wanted.url);
    if (!record || record === servers.default) return;

    this.ui.authDone = null;
    this.ui.forgetHub();
    this.backend.serverVersion = null;

    for (const saved of servers.items) saved.active = saved === record;
    for (const entry of this.ui.headerMenu ?? []) entry.active = false;
    item.active = true;
    void this.storage.setObject('servers', servers);

    this.ui.rooms = [];
    this.connect();

    this.frames.title = item.title;
    this.frames.table.rooms.rooms.headerItems = [];
    this.frames.updateHeaderItems();
    setTimeout(() => this.ui.setHeaderMenu(this.ui.serverList));

    void this.showCachedRooms(record.id);

    this.frames.setCurrent('rooms', 'rooms', item.title);
    this.ui.changeServerNext(item);
  }

  /** The rooms as this device last saw them, until the hub answers. */
  async showCachedRooms(hubId: string): Promise<void> {
    const rooms = await this.storage.getObject<Room[]>(`${hubId}-rooms`);
    if (rooms && this.backend.getServerId() === hubId && this.ui.rooms.length === 0) this.ui.loadRooms(rooms);
  }
}

function hubOf(item: HubListItem): { id: string; email: string; url: string } | null {
  if (typeof item.params !== 'string') return null;
  try {
    const record: unknown = JSON.parse(item.params);
    return record !== null && typeof record === 'object'
      ? (record as { id: string; email: string; url: string })
      : null;
  } catch {
    return null;
  }
}
