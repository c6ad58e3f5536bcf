/*
 * Looks up a menu item's device in the room tree and clicks it in the rooms component. While
 * either is missing it tries again on a timer, and gives up silently in the end.
 */
import type { Room, RoomDevice } from '../../core/records/home';
import type { MenuItem } from '../../core/ui/menu-item';
import type { UiService } from '../../core/ui/ui.service';

/**
 * Attempts 0 to 10 make eleven lookups with ten pauses of 50 ms, about half a second.
 */
const ATTEMPTS = 10;
const PAUSE = 50;

type Found = { room: Room; device: RoomDevice };

/** Opens a device that was chosen in a menu, as soon as the rooms screen is there. */
export class DeviceFinder {
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly ui: UiService,
    private readonly rooms: () => { clickDevice(device: RoomDevice, fromMenu: boolean): void } | undefined,
  ) {}

  open(item: MenuItem, attempt = 0): void {
    // A newer choice replaces one that is still waiting.
    clearTimeout(this.timer);
    const found = this.find(item);
    const rooms = this.rooms();
    if (!found || !rooms) {
      if (attempt < ATTEMPTS) this.timer = setTimeout(() => this.open(item, attempt + 1), PAUSE);
      return;
    }
    if (this.ui.activeRoom !== found.room) {
      this.ui.activeRoom = found.room;
      this.ui.activeDevice = null;
      this.ui.setHeaderMenu(null);
    }
    rooms.clickDevice(found.device, true);
  }

  stop(): void {
    clearTimeout(this.timer);
  }

  /** In the last room of the tree that has it. */
  private find({ identifier, device_id }: MenuItem): Found | undefined {
    // With an identifier, device_id is not compared at all.
    const matches = (device: RoomDevice) =>
      identifier ? device.identifier === identifier : device.device_id === device_id;
    const room = this.ui.rooms.findLast(({ devices }) => devices.some(matches));
    // The assertion holds because the room was picked by the same test.
    return room && { room, device: room.devices.find(matches)! };
  }
}
