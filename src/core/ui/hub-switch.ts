import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { Room, RoomDevice } from '../records/home';
import type { ServerFields, ServerList, ServerRecord } from '../servers/server-list';
import { changeServers, readServers } from '../servers/stored-servers';
import type { StorageService } from '../store/storage.service';
import type { FramesService } from './frames.service';
import type { HubListItem } from './ui-menu.service';
import type { ViewItem } from './ui-navigation.service';

/** What a change of hubs needs of the facade. */
export interface HubSwitchHost {
  servers: ServerList;
  authDone: number | null;
  roomParent?: number | null;
  activeRoom?: Room | null;
  activeDevice?: RoomDevice | null;
  headerMenu: HubListItem[] | null;
  readonly rooms: Room[];
  readonly serverList: HubListItem[] | null;
  readonly uiNavigation: { view: ViewItem | null };
  setHeaderMenu(items: HubListItem[] | null): void;
  showView(name: string): void;
  loadRooms(rooms: Room[]): void;
  /** Empties everything that belongs to one hub and its user. */
  forgetHub(): void;
  changeServerNext(item: unknown): void;
  /** The hub's own pages as they were last: some work before it is reached. */
  restoreCustomPages(): void;
}

/** New lists: the old ones may still be held, and are found by their length. */
export const forgetLiveData = ({ data }: Pick<SocketService, 'data'>): void =>
  void Object.assign(data, { device: [], stats: {}, logs: [], room_sensors: null, summary: null });

/** What the line to a hub is made with. */
const lineOf = ({ id, email, url, key, cloudAutoConnect, cloudCryptoEx, cloudCryptoKey }: ServerRecord) =>
  JSON.stringify([
    id,
    email,
    url,
    key,
    cloudAutoConnect ?? false,
    cloudCryptoEx ?? false,
    cloudCryptoKey ?? '',
  ]);

/** Connects to the default hub, and goes from one saved hub to another. */
export class HubSwitch {
  /** Whose home is on the screen: the hub, and the user there. */
  private home?: string;
  private line?: string;

  constructor(
    private readonly ui: HubSwitchHost,
    private readonly socket: SocketService,
    private readonly backend: BackendService,
    private readonly storage: StorageService,
    private readonly frames: FramesService,
  ) {}

  /** Connects to the default hub. Whatever else was on the screen goes. */
  connect(): void {
    const { servers } = this.ui;
    const record = servers.default;
    if (!servers.items.length) this.socket.onException(null, { type: 'error', message: 'Server not found' });
    else if (!record) this.leave();
    // Made the default by an editor or a sign-in: there is no menu item to tell of.
    else if (this.open(record)) this.ui.changeServerNext({});
  }

  /** True when it is another home than the last one. */
  private open(record: ServerRecord): boolean {
    const home = `${record.id} ${record.email}`;
    const isAnother = this.home !== undefined && this.home !== home;
    this.home = home;
    this.line = lineOf(record);

    // Before anybody hears of the change: a question to the old hub must not be sealed with the new one's key.
    if (isAnother) this.socket.disconnect();
    this.backend.setServerId(record.id);
    this.backend.rootUrl = `${record.url}/api`;
    this.storage.key = record.key;
    this.storage.email = record.email;
    this.storage.seals = record.seals ?? false;
    this.storage.enableRecord(record.listens ?? false);
    this.takeOldDoorCode(record);
    if (isAnother) this.ui.forgetHub();
    else forgetLiveData(this.socket);
    // Its first answer counts, however soon it comes after the last one.
    this.ui.authDone = null;
    this.socket.connect(
      record.id,
      record.url,
      record.cloudAutoConnect ?? false,
      record.enableNotifications ?? true,
      record.name,
      record.cloudCryptoEx ?? false,
      record.cloudCryptoKey ?? '',
    );
    this.ui.roomParent = undefined;
    this.ui.restoreCustomPages();
    if (isAnother) void this.showCachedRooms(record.id);
    return isAnother;
  }

  /** Goes to the hub of a hub list item. Items that are no saved hub (dashboards share the menu) change nothing. */
  change(item: HubListItem): void {
    const { servers } = this.ui;
    const wanted = hubOf(item);
    const record = wanted && servers.findClosest(wanted);
    if (!record) return;
    this.showRooms(item.title);
    // Header and rooms may both pass the same choice on.
    if (record === servers.default) return;

    servers.use(record);
    for (const entry of this.ui.headerMenu ?? []) entry.active = false;
    item.active = true;
    void changeServers(this.storage, servers);
    this.open(record);
    this.ui.setHeaderMenu(this.ui.serverList);
    this.ui.changeServerNext(item);
  }

  /** Another window has saved hubs or removed some: this one goes on with what they are now. */
  async follow(): Promise<void> {
    const { servers } = this.ui;
    const stored = await readServers(this.storage).catch(() => null);
    if (!stored || servers !== this.ui.servers) return;
    const wasInUse = servers.default;
    const title = wasInUse?.name;
    servers.follow(stored);
    const record = servers.default;
    // Who has signed out here, or has not opened the home yet, comes to it by the start.
    if (!wasInUse || !this.line) return;
    if (record === wasInUse) {
      if (this.frames.title === title) this.frames.title = record.name;
      if (lineOf(record) !== this.line) this.connect();
      return;
    }
    this.leave();
  }

  /** Forgets a saved hub and what is kept of it. */
  async remove(record: ServerRecord): Promise<void> {
    const { servers } = this.ui;
    let wasInUse = false;
    await changeServers(this.storage, servers, () => {
      wasInUse = record === servers.default;
      servers.delete(record);
    });
    // Somebody else of the family may have a login there.
    if (!servers.items.some(({ id }) => id === record.id)) {
      for (const kind of ['-rooms', '_actions', '_scripts', '_custom-settings'])
        void this.storage.delete(`${record.id}${kind}`);
    }
    if (wasInUse) this.leave();
  }

  /** It holds on both lines, and at the next start: a stranger may answer there first. */
  keepSeals(): void {
    if (this.storage.seals && !this.ui.servers.default?.seals) void this.allow({ seals: true });
  }

  /** What somebody allows one hub is kept with its connection: another hub may call itself the same. */
  async allow(allowed: Pick<ServerFields, 'listens' | 'doorCode' | 'seals'>): Promise<void> {
    const { servers } = this.ui;
    const record = servers.default;
    if ('listens' in allowed) this.storage.enableRecord(allowed.listens ?? false);
    if (record) await changeServers(this.storage, servers, () => servers.update(record, allowed));
  }

  /** Older versions kept the codes among the settings, by the hub's id alone: the first one that opens with it has it. */
  private takeOldDoorCode({ id }: ServerRecord): void {
    const { settings } = this.storage;
    const { [id]: doorCode, ...others } = settings.intercomCodes ?? {};
    if (!doorCode) return;
    settings.intercomCodes = others;
    void this.storage.saveSettings();
    void this.allow({ doorCode });
  }

  /**
   * The hub in use is saved no longer. None takes its place by itself, since others may have put theirs among the saved
   * ones by way of the cloud: the first screen lets the person choose.
   */
  private leave(): void {
    this.socket.disconnect();
    void this.storage.set('identifier', null);
    void this.storage.set('server', null);
    void this.storage.delete('automation-active');
    this.ui.forgetHub();
    // The welcome screen goes on by itself.
    if (this.ui.uiNavigation.view?.view !== 'welcome') this.ui.showView('welcome');
  }

  private showRooms(title: string): void {
    // Forced: a page that is still moving must not stay, its room is of the other hub.
    this.frames.setCurrent('rooms', 'rooms', title, true, () => this.leaveRoom(), true);
    this.frames.title = title;
    this.ui.uiNavigation.view = { view: 'rooms' };
  }

  private leaveRoom(): void {
    this.ui.activeRoom = null;
    this.ui.activeDevice = null;
  }

  /** The rooms as this device last saw them, until the hub answers. */
  private async showCachedRooms(hubId: string): Promise<void> {
    const rooms = await this.storage.getObject<Room[]>(`${hubId}-rooms`);
    if (rooms && this.backend.getServerId() === hubId && this.ui.rooms.length === 0) this.ui.loadRooms(rooms);
  }
}

function hubOf(item: HubListItem): ServerFields | null {
  if (typeof item.params !== 'string') return null;
  try {
    const record: unknown = JSON.parse(item.params);
    return record !== null && typeof record === 'object' ? record : null;
  } catch {
    return null;
  }
}
