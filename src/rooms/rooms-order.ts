import type { LiveAnnouncer } from '@angular/cdk/a11y';
import type { NgZone } from '@angular/core';
import type { Room, RoomDevice } from '../core/records/home';
import type { UiService } from '../core/ui/ui.service';
import type { DragNDrop, DragPosition } from '../ui-kit/drag-n-drop/drag-n-drop';
import { movedDevices, placeDevices, placeRooms } from './rooms.model';

export interface OrderedScreen {
  readonly ui: UiService;
  readonly zone: NgZone;
  readonly announcer: LiveAnnouncer;
  updateRooms(): void;
}

/** Edit mode: rooms and tiles are put into another order by hand, and the hub keeps it. */
export class RoomsOrder {
  private stepping = false;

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

  /** A press on a card or a tile. It begins a drag when it came through the handle, which hears it first. */
  press(event: MouseEvent | TouchEvent, item: Room | RoomDevice, isRoom: boolean): void {
    const { ui, zone } = this.screen;
    if (!ui.canEditMode || !ui.editMode || this.dragNDrop.moveMode) return;
    const element = event.currentTarget as HTMLElement;
    const over = new AbortController();
    const options = { signal: over.signal, passive: false };
    const drop = (end: Event) => {
      end.stopPropagation();
      over.abort();
      zone.run(() => void this.drop(isRoom));
    };
    // Nothing is drawn anew while the pointer moves.
    zone.runOutsideAngular(() => {
      if (event instanceof MouseEvent) {
        // Else the browser selects the texts that the mouse passes.
        event.preventDefault();
        this.dragNDrop.moveStart(element, item, event.clientX, event.clientY);
        // A mouse may be faster than the tile.
        document.addEventListener('mousemove', this.mousemove, options);
        document.addEventListener('mouseup', drop, options);
      } else {
        const [{ clientX, clientY }] = event.changedTouches;
        this.dragNDrop.touchstart(element, item, clientX, clientY);
        element.addEventListener('touchmove', this.touchmove, options);
        element.addEventListener('touchend', drop, options);
        element.addEventListener('touchcancel', drop, options);
      }
    });
  }

  /** The keyboard's way: an arrow drops the card or tile that has the focus on its neighbour. */
  async pressKey(event: KeyboardEvent, item: Room | RoomDevice, isRoom: boolean): Promise<void> {
    const tiles = this.visibleTiles();
    const row = tiles.filter(({ top }) => top === tiles[0].top).length;
    const steps = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -row, ArrowDown: row };
    const step = steps[event.key as keyof typeof steps];
    if (!step || !this.screen.ui.editMode) return;
    event.preventDefault();
    const tile = event.currentTarget as HTMLElement;
    const neighbour = tiles[tiles.findIndex(({ element }) => element === tile) + step]?.element;
    if (!neighbour || this.stepping || this.dragNDrop.moveMode) return;
    this.stepping = true;
    const focused = document.activeElement as HTMLElement;
    const { left, top, width, height } = neighbour.getBoundingClientRect();
    this.dragNDrop.moveStart(tile, item, left, top);
    this.dragNDrop.move(left + width / 2, top + height / 2);
    await this.drop(isRoom, true);
    setTimeout(() => {
      this.stepping = false;
      // What changes its place in the page loses the focus.
      focused.focus();
      const place = this.visibleTiles().findIndex(({ element }) => element === tile);
      void this.screen.announcer.announce(`${place + 1} / ${tiles.length}`);
    });
  }

  private readonly mousemove = ({ clientX, clientY }: MouseEvent): void =>
    this.dragNDrop.move(clientX, clientY, this.grid());

  private readonly touchmove = (event: TouchEvent): void => {
    const [{ clientX, clientY }] = event.changedTouches;
    this.dragNDrop.touchmove(event, clientX, clientY);
  };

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
      if (goOn) this.settle();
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

  private visibleTiles(): DragPosition[] {
    return this.dragNDrop.positions.filter(({ width }) => width > 0);
  }

  private grid(): HTMLElement | null {
    const name = this.screen.ui.activeRoom ? '.device-order' : '.swipe-page:not([inert]) .rooms';
    return document.querySelector<HTMLElement>(`app-rooms ${name}`);
  }
}
