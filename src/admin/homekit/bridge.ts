/*
 * Keeps the hub's last answer about the set-up in `bridgeSetup` and moves the set-up on with
 * commands to the hub. Status reads repeat by timer while the state is one that changes from
 * outside; each set-up action or restart raises a counter, so that a read begun before it is
 * dropped. Room work runs on the shared `rooms` object, whose `roomBusy` is joined with two flags
 * here into `busy`. The owner calls `readStatus` to begin and `dispose` at the end.
 */
import type { HubSettings } from '../../core/records/hub';
import { untilAnswered } from '../until-answered';
import type { AppleRooms, HomeKitHub, Text } from './apple-rooms';

export interface HomeKitBridgeSetup {
  /** "can-start", "waiting-for-pairing", "ready-to-publish", "published", "unavailable", or something newer. */
  state: string;
  /** There while a set-up is in progress: what Apple Home calls the bridge. */
  bridgeIdentity?: string;
  /**
   * Counts beside the state: a reply of "published" with this set is not taken as published.
   */
  failed?: boolean;
}

interface BridgeHub extends HomeKitHub {
  restartHomeKit(): Promise<HubSettings>;
}

/**
 * Milliseconds, counted from the handling of one answer to the next question, so slow answers do
 * not pile up.
 */
const NEXT_READ = 2500;
/** Something happens without this page. */
const PASSING = ['waiting-for-pairing', 'unavailable'];
/**
 * "ready-to-publish" is in this list and the next: paired already, but not yet published.
 */
const BEGUN = ['waiting-for-pairing', 'ready-to-publish'];
const PAIRED = ['ready-to-publish', 'published'];

/**
 * Sets the hub's bridge to Apple Home up, and lets people arrange its accessories in rooms. One thing at a time: while
 * anything is `busy`, nothing else begins.
 */
export class Bridge {
  bridgeSetup: HomeKitBridgeSetup | null = null;
  setupBusy = false;
  setupError: Text | null = null;
  restarting = false;

  /** Of the last read or action: an older answer counts for nothing. */
  private setupStatusRead = 0;
  private nextRead?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly hub: BridgeHub,
    readonly rooms: AppleRooms,
    readonly nativeRooms: boolean,
    private readonly page: { readonly settings: HubSettings; readonly setupAvailable: boolean },
  ) {}

  get inProgress(): boolean {
    // The identity decides, not the state: a bridge that is "published" without one has no set-up
    // in progress.
    return !!this.bridgeSetup?.bridgeIdentity;
  }

  get busy(): boolean {
    return this.setupBusy || this.restarting || !!this.rooms.roomBusy;
  }

  /**
   * The flag lives on `rooms`, where both classes can see it. Work that is waiting for an answer
   * looks at it afterwards and stops; the timer has to be cleared by itself.
   */
  dispose(): void {
    this.rooms.disposed = true;
    clearTimeout(this.nextRead);
  }

  async readStatus(): Promise<void> {
    clearTimeout(this.nextRead);
    if (this.rooms.disposed || this.setupBusy || this.restarting || !this.page.setupAvailable) return;
    const read = ++this.setupStatusRead;
    // `restarting` is not asked here, because a restart raises the counter and so makes this read
    // unwanted anyway.
    const isWanted = () => !this.rooms.disposed && !this.setupBusy && read === this.setupStatusRead;
    const reply = await untilAnswered(() => this.command('setup-status'), isWanted).catch(() => null);
    if (!isWanted()) return;
    if (reply) this.bridgeSetup = reply;
    else if (!this.inProgress) return;
    // There is a state here even without a reply, since `inProgress` was true. So a failed read
    // during "waiting-for-pairing" is tried again after 2500 ms, while one without a set-up ends
    // the reading.
    if (PASSING.includes(this.bridgeSetup!.state)) {
      this.nextRead = setTimeout(() => void this.readStatus(), NEXT_READ);
    }
  }

  // ——— the guided set-up

  async begin(): Promise<void> {
    if (this.busy || !this.page.setupAvailable) return;
    await this.setUp(async () => {
      const setup = await this.command('setup-begin').catch(() => null);
      if (setup) {
        this.bridgeSetup = setup;
        this.rooms.roomMatches = null;
      }
      // The reply is kept even when it is a failure. A state outside BEGUN, such as "can-start",
      // also means that nothing has begun.
      if (!setup || setup.failed || !BEGUN.includes(setup.state)) this.setupError = 'setup_begin_failed';
    });
  }

  /** Goes on from wherever the set-up stands, so that people can simply press again after a failure. */
  async publishAndArrange(): Promise<void> {
    if (this.busy || !this.page.setupAvailable || !this.inProgress) return;
    this.rooms.forget();
    await this.setUp(async () => {
      try {
        await this.continueSetup();
      } catch (error) {
        if (this.nativeRooms) this.rooms.fail(error);
        else this.setupError = 'setup_publish_failed';
      }
    });
  }

  private async continueSetup(): Promise<void> {
    const { rooms } = this;
    // Asked anew, as pairing may have happened since the last read. "ready-to-publish" goes
    // through all the steps below; "published" skips publishing and goes on with the rooms.
    // `state` keeps this answer, also after `publish` has replaced `bridgeSetup`.
    const { state, bridgeIdentity } = (this.bridgeSetup = await this.command('setup-status'));
    // The page may close during any wait, so this is asked again after each one, before anything
    // more is published or moved.
    if (rooms.disposed) return;
    if (!bridgeIdentity || !PAIRED.includes(state)) {
      this.setupError = 'setup_not_paired';
      return;
    }
    const publishes = state === 'ready-to-publish';
    if (!this.nativeRooms) {
      if (publishes) await this.publish();
      return;
    }
    await rooms.loadHomes();
    if (rooms.disposed) return;
    if (!rooms.selectedAppleHome) {
      this.setupError = rooms.appleHomes?.length ? 'rooms_select_to_continue' : 'rooms_no_homes';
      return;
    }
    // The home and the bridge in it are looked for before publishing. If one is missing, the
    // set-up stays where it was and the next press starts from there.
    const isFound = await rooms.hasBridge(bridgeIdentity);
    if (rooms.disposed) return;
    if (!isFound) {
      this.setupError = 'setup_bridge_not_found';
      return;
    }
    if (publishes && !(await this.publish())) return;
    if (rooms.disposed) return;
    await rooms.buildPlan(true);
    if (rooms.disposed) return;
    if (rooms.moveCount) await rooms.move();
    await this.finishWhenArranged();
  }

  /**
   * An answer that is not a success sets the error and gives false. A command that fails
   * altogether throws instead, and `publishAndArrange` reports it.
   */
  private async publish(): Promise<boolean> {
    this.rooms.showRoomStep('setup_publishing');
    const setup = (this.bridgeSetup = await this.command('setup-publish'));
    const isPublished = setup.state === 'published' && !setup.failed;
    if (!isPublished) this.setupError = 'setup_publish_failed';
    return isPublished;
  }

  /**
   * Reached from the guided set-up and from `applyRooms`, so a set-up whose rooms were left open
   * is also finished by a later move. Does nothing until the bridge is published and the rooms are
   * arranged.
   */
  private async finishWhenArranged(): Promise<void> {
    if (this.rooms.disposed || !this.page.setupAvailable) return;
    if (this.bridgeSetup?.state !== 'published' || !this.rooms.arranged) return;
    this.bridgeSetup = await this.command('setup-finish');
    if (this.bridgeSetup.failed) this.setupError = 'setup_finish_failed';
  }

  private async setUp(work: () => Promise<void>): Promise<void> {
    // A status read that is still on its way would otherwise overwrite what the work finds out.
    this.setupStatusRead++;
    this.setupBusy = true;
    this.setupError = null;
    try {
      await work();
    } finally {
      // Has to come before `readStatus`, which returns at once while this is set.
      this.setupBusy = false;
      this.rooms.showRoomStep(null);
      void this.readStatus();
    }
  }

  // ——— rooms, whenever people like

  get mayCheckRooms(): boolean {
    // Before the first status there is no state, and rooms may be checked. Between beginning and
    // publishing they may not.
    return !this.busy && !BEGUN.includes(this.bridgeSetup?.state ?? '');
  }

  async checkRooms(): Promise<void> {
    if (!this.mayCheckRooms) return;
    this.rooms.forget();
    await this.arrange('load', async () => {
      await this.rooms.loadHomes();
      if (!this.rooms.disposed) await this.rooms.buildPlan();
    });
  }

  async chooseHome(id: string): Promise<void> {
    if (this.busy) return;
    this.rooms.selectedAppleHome = id;
    this.rooms.forget();
    // The next press of the set-up's button goes on with it.
    if (this.inProgress) this.setupError = null;
    else await this.arrange('load', () => this.rooms.buildPlan());
  }

  async applyRooms(): Promise<void> {
    if (this.busy || !this.rooms.moveCount) return;
    this.rooms.roomError = this.rooms.roomResult = null;
    await this.arrange('apply', async () => {
      await this.rooms.move();
      await this.finishWhenArranged();
    });
  }

  /**
   * Errors end in `rooms.fail`, so callers need not catch them. Setting `roomBusy` makes the whole
   * bridge busy, but status reads still go on meanwhile.
   */
  private async arrange(kind: 'load' | 'apply', work: () => Promise<void>): Promise<void> {
    this.rooms.roomBusy = kind;
    try {
      await work();
    } catch (error) {
      this.rooms.fail(error);
    } finally {
      this.rooms.roomBusy = null;
      this.rooms.showRoomStep(null);
    }
  }

  // ——— the service

  /** True when it runs again; nothing when it cannot be restarted now. */
  async restart(): Promise<boolean | undefined> {
    if (this.busy) return undefined;
    this.restarting = true;
    clearTimeout(this.nextRead);
    this.setupStatusRead++;
    try {
      const { settings } = this.page;
      const reply = settings['HOMEKIT_COMMAND_AVAILABLE']
        ? await this.hub.homeKitCommand<HubSettings>('restart')
        : await this.hub.restartHomeKit();
      // Written into the page's own record, so `setupAvailable` follows at once. Anything but
      // true, also a missing field, turns the set-up off.
      Object.assign(this.page.settings, {
        HOMEKIT_URI: reply['HOMEKIT_URI'],
        HOMEKIT_SETUP_AVAILABLE: reply['HOMEKIT_SETUP_AVAILABLE'] === true,
      });
      this.bridgeSetup = this.setupError = null;
      return true;
    } catch {
      return false;
    } finally {
      this.restarting = false;
      // Comes after `restarting` is cleared, as the read is refused before that. It also depends
      // on the new settings: without an available set-up nothing is asked.
      void this.readStatus();
    }
  }

  private command(action: string): Promise<HomeKitBridgeSetup> {
    return this.hub.homeKitCommand<HomeKitBridgeSetup>(action);
  }
}
