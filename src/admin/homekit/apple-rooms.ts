/*
 * Holds the state of the room plan and carries out its requests. `loadHomes` settles which home is
 * meant, `buildPlan` compares the hub's accessories with those found in that home, and `move`
 * carries out the plan and then builds it again. These methods look at `disposed` after waiting,
 * so that a page that was left starts no further step. Failed requests reject to the caller, and
 * `fail` turns such an error into a text key.
 */
import { fillText, type LocalizationDictionary } from '../../assets/texts';
import type { DevicesModel } from '../../core/home/devices-model';
import { localizedRoomName } from '../../core/home/room-name';
import {
  HomeKitRooms,
  type AppleHome,
  type AppleRoom,
  type HomeKitRoomsPlugin,
  type RoomAssignResult,
} from '../../core/platform/homekit-rooms';
import type { SelectOption } from '../../ui-kit/base/forms';
import {
  canCreateRoom,
  countMoves,
  countNewRooms,
  CREATE_ROOM_ID,
  keepChoices,
  matchHomeKitRooms,
  roomMoves,
  type HomeKitRoomMatch,
  type HubAccessory,
} from './room-plan';

/** A text of the page, by its key. */
export type Text = keyof LocalizationDictionary['homekit'];

/**
 * The only call to the hub that is needed here, so a plain object can stand in for it.
 */
export interface HomeKitHub {
  homeKitCommand<T>(action: string, args?: unknown): Promise<T>;
}

/** Published accessories take their time to show up in Apple Home. */
const NEXT_LOOK = 1000;
/**
 * Milliseconds for all looks together, not for each.
 */
const LAST_LOOK = 30_000;

/**
 * Error codes that have a text of their own; any other ends as `rooms_error`.
 */
const ERRORS: Record<string, Text> = {
  permission: 'rooms_permission',
  accessoryTimeout: 'rooms_accessory_timeout',
  stale: 'rooms_stale',
};

/**
 * The steps that bring the bridge's accessories into the rooms of Apple Home. Who may take them, and when, is decided by
 * `Bridge`. Each ends early when the page was left meanwhile.
 */
export class AppleRooms {
  /**
   * Nothing in this class sets it; `fail` logs it when no step is shown.
   */
  roomBusy: 'load' | 'apply' | null = null;
  roomStep: Text | null = null;
  roomError: Text | null = null;
  roomResult: RoomAssignResult | null = null;
  appleHomes: AppleHome[] | null = null;
  appleHomeOptions: SelectOption[] = [];
  /**
   * Empty as long as no home is chosen, and `buildPlan` then does nothing.
   */
  selectedAppleHome = '';
  appleRooms: AppleRoom[] = [];
  roomMatches: HomeKitRoomMatch[] | null = null;
  /** The destinations that each of the hub's rooms can have. */
  roomOptions: Record<number, SelectOption[]> = {};
  /** What the bridge shows and the chosen home does not. */
  unrecognizedAccessories = 0;
  /** The page was left. */
  disposed = false;

  constructor(
    private readonly hub: HomeKitHub,
    private readonly ui: { readonly lcl: LocalizationDictionary; readonly devices: DevicesModel | null },
    private readonly plugin: HomeKitRoomsPlugin = HomeKitRooms,
  ) {}

  get moveCount(): number {
    return countMoves(this.roomMatches ?? []);
  }

  get createCount(): number {
    return countNewRooms(this.roomMatches ?? []);
  }

  /** Every accessory is where it belongs, and none was left to its fate. */
  get arranged(): boolean {
    // Without a plan this is false, and so it is when a room is set to be skipped, because its
    // `roomId` is empty.
    return (
      !this.roomError &&
      !this.roomResult?.failed &&
      this.unrecognizedAccessories <= 0 &&
      this.moveCount === 0 &&
      !!this.roomMatches?.every(({ roomId }) => roomId)
    );
  }

  showRoomStep(key: Text | null): void {
    if (!this.disposed) this.roomStep = key;
  }

  forget(): void {
    // The homes, the chosen home and the options stay; only the plan and its outcome go.
    this.roomError = this.roomResult = this.roomMatches = null;
  }

  fail(error: unknown): void {
    const code = (error as { code?: unknown } | null)?.code;
    console.error('[homekit-rooms] request failed', this.roomStep ?? this.roomBusy, code);
    // A missing code becomes the text "undefined", which has no entry. `hasOwn` keeps inherited
    // names such as "toString" from passing as codes.
    this.roomError = Object.hasOwn(ERRORS, String(code)) ? ERRORS[String(code)] : 'rooms_error';
  }

  async loadHomes(): Promise<void> {
    this.showRoomStep('rooms_loading_homes');
    const { homes } = await this.plugin.listHomes();
    if (this.disposed) return;
    this.appleHomes = homes;
    this.appleHomeOptions = [
      { id: '', title: this.ui.lcl.homekit.rooms_choose_home },
      ...homes.map(({ id, name }) => ({ id, title: name })),
    ];
    // An earlier choice stays if that home still exists. Otherwise a single home is taken, and
    // with none or several the choice is emptied.
    if (homes.some(({ id }) => id === this.selectedAppleHome)) return;
    this.selectedAppleHome = homes.length === 1 ? homes[0].id : '';
  }

  async hasBridge(identity: string): Promise<boolean> {
    return (await this.plugin.hasBridge({ homeId: this.selectedAppleHome, identity })).found;
  }

  /** `waiting` gives Apple Home the time to find accessories that were published just now. */
  async buildPlan(waiting = false): Promise<void> {
    // Read once, so that every look asks about the same home even if another is chosen meanwhile.
    const homeId = this.selectedAppleHome;
    if (!homeId) return;
    this.showRoomStep('rooms_loading_vesk');
    const bridge = await this.loadBridge();
    if (this.disposed) return;

    this.showRoomStep('rooms_loading_accessories');
    const look = () => this.plugin.preview({ homeId, identities: bridge.map(({ id }) => id) });
    const end = Date.now() + LAST_LOOK;
    let found = await look();
    // Ends when everything was found or when one more second would pass the limit. What is still
    // missing then does not stop the plan; it is counted as unrecognized. Without `waiting` the
    // first look decides.
    while (waiting && found.accessories.length < bridge.length && Date.now() + NEXT_LOOK <= end) {
      await new Promise((resolve) => setTimeout(resolve, NEXT_LOOK));
      if (this.disposed) return;
      found = await look();
    }
    if (this.disposed) return;

    const { rooms, accessories } = found;
    this.appleRooms = rooms;
    // Each room brings its shown name and its Russian and English forms, so that the matching can
    // compare all of them with the rooms of Apple Home. A room without `hub_name` uses its name
    // instead.
    const zones = (this.ui.devices?.zones ?? []).map(({ id, name, hub_name = name, params }) => ({
      id,
      name: hub_name,
      names: [name, ...['ru', 'en'].map((code) => localizedRoomName(hub_name, code, params))],
    }));
    this.roomMatches = matchHomeKitRooms(bridge, zones, rooms, accessories);
    // Each room needs its own list, because the option to create a room carries the room's name.
    this.roomOptions = Object.fromEntries(
      this.roomMatches.map(({ zoneId, name }) => [zoneId, this.destinations(name)]),
    );
    // With 2 accessories on the bridge and 1 found, 1 is unrecognized.
    this.unrecognizedAccessories = bridge.length - accessories.length;
  }

  async move(): Promise<void> {
    this.showRoomStep('setup_arranging');
    // Asked anew, because devices may have changed rooms on the hub since the plan was built.
    const bridge = await this.loadBridge();
    const before = this.roomMatches;
    if (this.disposed || !before) return;
    const moves = roomMoves(before, bridge);
    // The plan no longer fits the hub, so nothing is moved at all.
    if (!moves) {
      this.roomError = 'rooms_stale';
      return;
    }
    this.roomResult = await this.plugin.assign({ homeId: this.selectedAppleHome, moves });
    if (this.disposed) return;
    await this.buildPlan();
    // `buildPlan` has replaced the matches, so the choices made before are carried over from the
    // old ones.
    if (this.roomMatches && !this.disposed) keepChoices(this.roomMatches, before, this.appleRooms);
  }

  private async loadBridge(): Promise<HubAccessory[]> {
    return (await this.hub.homeKitCommand<{ accessories: HubAccessory[] }>('rooms')).accessories;
  }

  private destinations(zone: string): SelectOption[] {
    const { rooms_create, rooms_skip } = this.ui.lcl.homekit;
    const create = { id: CREATE_ROOM_ID, icon: 'add', title: fillText(rooms_create, '{name}', zone) };
    // Creating comes first if it is possible, then the existing rooms, and skipping with its empty
    // id comes last.
    return [
      ...(canCreateRoom(zone, this.appleRooms) ? [create] : []),
      ...this.appleRooms.map(({ id, name }) => ({ id, title: name })),
      { id: '', title: rooms_skip },
    ];
  }
}
