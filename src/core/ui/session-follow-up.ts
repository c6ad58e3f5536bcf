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

/** A hub that reconnects often is asked for everything at most this often. */
const QUIET = 10_000;

/** Loads what the screens need once a hub has let the user in: rights, version, rooms, pages of the hub's own. */
export class SessionFollowUp {
  /** The line that was let in last. */
  private line?: string;
  private later?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly ui: SessionHost,
    private readonly socket: SocketService,
    private readonly backend: BackendService,
    private readonly frames: FramesService,
  ) {
    socket.disconnectSub().subscribe(() => clearTimeout(this.later));
  }

  authenticated(reply: AuthenticateReply | null): void {
    if (reply) {
      this.ui.functions = reply.functions ?? {};
      this.frames.table.dashboard.dashboard.edit = this.frames.canEditDashboard;
      if (this.ui.checkServerVersion('>=1.1.201')) this.ui.updateFooterMenu();
    }
    // The clock may have been set back since.
    const wait = QUIET - Math.abs(Date.now() - (this.ui.authDone ?? Infinity));
    const line = this.socket.socket?.id;
    if (wait > 0 && line === this.line) return;
    this.line = line;
    clearTimeout(this.later);
    // While there was no line the home may have changed: it is asked all the same.
    if (wait > 0) this.later = setTimeout(() => void this.load(), wait);
    else void this.load();
  }

  private async load(): Promise<void> {
    this.ui.authDone = Date.now();
    const hubId = this.backend.getServerId();
    const stillHere = () => this.backend.getServerId() === hubId;
    const asked = this.askVersion(stillHere);
    // Newer hubs say it with the sign-in. Each question that waits for the answer to another keeps a slow line idle.
    if (!this.backend.serverVersion && !(await asked)) {
      if (stillHere()) this.ui.updateRooms();
      return;
    }
    void this.countUnreadEvents();
    if (this.ui.checkServerVersion('>=1.1.180')) void this.loadGroups(stillHere);
    this.ui.updateRooms();
    this.ui.getCustomSettings();
  }

  /** Whether the hub, still the same one, has said it. */
  private async askVersion(stillHere: () => boolean): Promise<boolean> {
    try {
      const reply = await this.socket.getVersion();
      if (!stillHere()) return false;
      this.backend.serverVersion = reply?.version ?? null;
      this.ui.updateFooterMenu();
      return true;
    } catch {
      return false;
    }
  }

  async countUnreadEvents(): Promise<void> {
    if (!this.ui.checkServerVersion('>=1.1.257')) return;
    const hubId = this.backend.getServerId();
    try {
      const reply = await this.socket.getEventsUnreadCount();
      if (this.backend.getServerId() === hubId && typeof reply?.unread_count === 'number') {
        this.ui.setEventsUnreadCount(reply.unread_count);
      }
    } catch {
      // The badge keeps its number until the next event.
    }
  }

  /** They sort the tiles, whichever come first. */
  private async loadGroups(stillHere: () => boolean): Promise<void> {
    try {
      const groups: unknown = await this.socket.getRefDeviceGroups();
      if (!stillHere()) return;
      this.ui.device_groups = soundRecords(groups as DeviceGroup[]);
      this.ui.rebuildRoomGroups('refs.loaded.rebuild');
    } catch {
      // The tiles then stand in one group.
    }
  }
}
