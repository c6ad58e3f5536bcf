import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { AuthenticateReply, RoleFunctions } from '../records/hub';
import type { DeviceGroup } from '../records/home';
import { soundRecords } from '../records/intake';
import type { FramesService } from './frames.service';

/** What follows an authentication touches this much of the facade. */
export interface SessionHost {
  authDone: number | null;
  functions: RoleFunctions;
  device_groups?: DeviceGroup[];
  checkServerVersion(range: string): boolean;
  updateFooterMenu(): unknown;
  updateRooms(): void;
  rebuildRoomGroups(source: string): void;
  getCustomSettings(): void;
  setEventsUnreadCount(count: unknown): void;
}

/** The second line to a hub, and a renewed token, bring sign-ins that say nothing new. */
const QUIET = 10_000;

/** Loads what the screens need once a hub has let the user in: rights, version, rooms, pages of the hub's own. */
export class SessionFollowUp {
  constructor(
    private readonly ui: SessionHost,
    private readonly socket: SocketService,
    private readonly backend: BackendService,
    private readonly frames: FramesService,
  ) {}

  authenticated(reply: AuthenticateReply): void {
    this.ui.functions = reply.functions ?? {};
    this.frames.table.dashboard.dashboard.edit = this.frames.canEditDashboard;
    if (this.ui.checkServerVersion('>=1.1.201')) this.ui.updateFooterMenu();
    const { authDone } = this.ui;
    // While there was no line the home may have changed.
    const wasAway = authDone === null || Number(this.socket.lastSeen) >= authDone;
    if (wasAway || Math.abs(Date.now() - authDone) >= QUIET) void this.load();
  }

  private async load(): Promise<void> {
    this.ui.authDone = Date.now();
    const isHere = this.watchHub();
    const asked = this.askVersion();
    // Newer hubs say it with the sign-in. Each question that waits for the answer to another keeps a slow line idle.
    if (!this.backend.serverVersion && !(await asked)) {
      if (isHere()) this.ui.updateRooms();
      return;
    }
    void this.countUnreadEvents();
    if (this.ui.checkServerVersion('>=1.1.180')) void this.loadGroups();
    this.ui.updateRooms();
    this.ui.getCustomSettings();
  }

  /** Whether the hub, still the same one, has said it. */
  private async askVersion(): Promise<boolean> {
    const isHere = this.watchHub();
    const reply = await this.socket.getVersion().catch(() => null);
    if (!reply || !isHere()) return false;
    this.backend.serverVersion = reply.version ?? null;
    this.ui.updateFooterMenu();
    return true;
  }

  /** Without an answer the badge keeps its number until the next event. */
  async countUnreadEvents(): Promise<void> {
    if (!this.ui.checkServerVersion('>=1.1.257')) return;
    const isHere = this.watchHub();
    const reply = await this.socket.getEventsUnreadCount().catch(() => null);
    if (isHere() && typeof reply?.unread_count === 'number') this.ui.setEventsUnreadCount(reply.unread_count);
  }

  /** They sort the tiles, whichever come first. Without them the tiles stand in one group. */
  async loadGroups(): Promise<void> {
    const isHere = this.watchHub();
    const groups: unknown = await this.socket.getRefDeviceGroups().catch(() => null);
    if (!groups || !isHere()) return;
    this.ui.device_groups = soundRecords(groups as DeviceGroup[]);
    this.ui.rebuildRoomGroups('refs.loaded.rebuild');
  }

  /** What one hub answers concerns nobody at the next. */
  private watchHub(): () => boolean {
    const hubId = this.backend.getServerId();
    return () => this.backend.getServerId() === hubId;
  }
}
