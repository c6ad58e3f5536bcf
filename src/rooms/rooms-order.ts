import type { Room, RoomDevice } from '../core/records/home';
import type { UiService } from '../core/ui/ui.service';
import type { DragNDrop } from '../ui-kit/drag-n-drop/drag-n-drop';
import { movedDevices, placeDevices, placeRooms } from './rooms.model';

export interface OrderedScreen {
  readonly ui: UiService;
  updateRooms(): void;
}

/** Edit mode: rooms and tiles are put into another order by hand, and the hub keeps it. */
export class RoomsOrder {
  private moveRoom = false;

  constructor(
    private readonly screen: OrderedScreen,
    private readonly dragNDrop: DragNDrop,
  ) {}

  start(): void {
    const { ui } = this.screen;
    ui.editMode = true;
    // One turn later the grid stands as it does in edit mode.
    setTimeout(() => {
      const grid = this.grid();
      if (grid) this.dragNDrop.savePositions(grid);
      ui.frames.toolbarClick('edit-mode');
    });
  }

  finish(): void {
    const { ui } = this.screen;
    ui.clickSave();
    ui.editMode = false;
    const grid = this.grid();
    if (grid) this.dragNDrop.resetPositions(grid);
    ui.frames.toolbarClick('edit-mode-cancel');
  }

  mousedown(event: MouseEvent, item: Room | RoomDevice, isRoom: boolean): void {
    if (!this.screen.ui.canEditMode || !this.screen.ui.editMode) return;
    this.moveRoom = isRoom;
    this.dragNDrop.moveStart(event.currentTarget as HTMLElement, item, event.clientX, event.clientY);
  }

  mousemove(event: MouseEvent): void {
    if (!this.screen.ui.canEditMode) return;
    event.preventDefault();
    if (this.dragNDrop.moveMode) this.dragNDrop.move(event.clientX, event.clientY, this.grid());
  }

  touchstart(event: TouchEvent, item: Room | RoomDevice, isRoom: boolean): void {
    if (!this.screen.ui.canEditMode || !this.screen.ui.editMode) return;
    this.moveRoom = isRoom;
    const { clientX, clientY } = event.changedTouches[0];
    this.dragNDrop.touchstart(event.currentTarget as HTMLElement, item, clientX, clientY);
  }

  touchmove(event: TouchEvent): void {
    if (!this.screen.ui.canEditMode) return;
    const { clientX, clientY } = event.changedTouches[0];
    this.dragNDrop.touchmove(event, clientX, clientY);
  }

  async drop(event: Event): Promise<void> {
    const { ui } = this.screen;
    if (!ui.canEditMode || !this.dragNDrop.moveMode) return;
    event.stopPropagation();
    const order = this.dragNDrop.touchend();
    const isRoom = this.moveRoom;
    this.moveRoom = false;
    if (isRoom) await this.saveRooms(order);
    else await this.saveDevices(order);
  }

  private async saveRooms(order: Record<string, number>): Promise<void> {
    const { ui } = this.screen;
    ui.startLoading();
    try {
      await ui.socket.changeZonePosition({ items: order });
      placeRooms(ui.rooms, order);
      ui.saveRooms();
      this.screen.updateRooms();
      ui.frames.toolbarClick('cancel');
    } catch {
      this.settle();
    } finally {
      ui.stopLoading();
    }
  }

  private async saveDevices(order: Record<string, number>): Promise<void> {
    const { ui } = this.screen;
    const room = ui.activeRoom;
    const positions = room ? movedDevices(room.devices, order) : [];
    if (!room || positions.length === 0) return;
    ui.startLoading();
    try {
      await ui.socket.changePosition({ positions });
      placeDevices(room, positions);
    } catch {
      // The hub keeps its order, so the tiles go back to it.
    } finally {
      this.settle();
      ui.stopLoading();
    }
  }

  private settle(): void {
    const grid = this.grid();
    if (grid) this.dragNDrop.done(grid);
  }

  private grid(): HTMLElement | null {
    const name = this.screen.ui.activeRoom ? '.device-order' : '.swipe-page:not([inert]) .rooms';
    return document.querySelector<HTMLElement>(`app-rooms ${name}`);
  }
}
