import type { LiveAnnouncer } from '@angular/cdk/a11y';
import type { NgZone } from '@angular/core';
import type { Room, RoomDevice } from '../core/records/home';
import type { UiService } from '../core/ui/ui.service';
import type { DragNDrop } from '../ui-kit/drag-n-drop/drag-n-drop';
import { TileDrag } from '../ui-kit/drag-n-drop/tile-drag';
import { movedDevices, placeDevices, placeRooms } from './rooms.model';

export interface OrderedScreen {
  readonly ui: UiService;
  readonly zone: NgZone;
  readonly announcer: LiveAnnouncer;
  updateRooms(): void;
}

/** Edit mode: rooms and tiles are put into another order by hand, and the hub keeps it. */
export class RoomsOrder {
  private readonly tiles: TileDrag<Room | RoomDevice>;

  constructor(
    private readonly screen: OrderedScreen,
    private readonly dragNDrop: DragNDrop<Room | RoomDevice>,
  ) {
    const { zone, announcer } = screen;
    this.tiles = new TileDrag({ zone, announcer, grid: () => this.grid() }, dragNDrop);
  }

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

  /** A press on a card or a tile. It begins a drag when it came through the handle, which hears it first. */
  press(event: MouseEvent | TouchEvent, item: Room | RoomDevice, isRoom: boolean): void {
    const { canEditMode, editMode } = this.screen.ui;
    if (canEditMode && editMode) this.tiles.press(event, item, () => void this.drop(isRoom));
  }

  async pressKey(event: KeyboardEvent, item: Room | RoomDevice, isRoom: boolean): Promise<void> {
    if (this.screen.ui.editMode) await this.tiles.pressKey(event, item, () => this.drop(isRoom, true));
  }

  private async drop(isRoom: boolean, goOn = false): Promise<void> {
    // The handle hears only of what ends on it.
    setTimeout(() => (this.screen.ui.canEditMode = false));
    const order = this.dragNDrop.touchend();
    if (isRoom) await this.saveRooms(order, goOn);
    else await this.saveDevices(order);
  }

  private async saveRooms(order: Record<string, number>, goOn: boolean): Promise<void> {
    const { ui } = this.screen;
    ui.startLoading();
    try {
      await ui.socket.changeZonePosition({ items: order });
      placeRooms(ui.rooms, order);
      ui.saveRooms();
      this.screen.updateRooms();
      // Whoever drags the next card already is not done.
      if (goOn || this.dragNDrop.moveMode) this.settle();
      else ui.frames.toolbarClick('cancel');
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
    if (!room || positions.length === 0) {
      // Others may have changed the tiles while one was in the hand.
      this.settle();
      return;
    }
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
    const name = this.screen.ui.activeRoom ? '.device-order' : '.rooms';
    return document.querySelector<HTMLElement>(`app-rooms ${name}`);
  }
}
