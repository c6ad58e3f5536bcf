import type { LiveAnnouncer } from '@angular/cdk/a11y';
import type { NgZone } from '@angular/core';
import type { DragNDrop, DragPosition } from './drag-n-drop';

/** What a screen with tiles in an order lends. */
export interface TileGrid {
  readonly zone: NgZone;
  readonly announcer: LiveAnnouncer;
  /** The element whose children are the tiles. */
  grid(): HTMLElement | null;
}

/** Takes tiles to another place with a mouse, a finger or the arrow keys. What the new order means is the screen's. */
export class TileDrag<Item> {
  private stepping = false;

  constructor(
    private readonly screen: TileGrid,
    private readonly dragNDrop: DragNDrop<Item>,
  ) {}

  /** A press on a tile. `drop` is called when it has been let go. */
  press(event: MouseEvent | TouchEvent, item: Item, drop: () => void): void {
    if (this.dragNDrop.moveMode) return;
    const element = event.currentTarget as HTMLElement;
    const over = new AbortController();
    const options = { signal: over.signal, passive: false };
    const letGo = (end: Event) => {
      end.stopPropagation();
      over.abort();
      this.screen.zone.run(drop);
    };
    // Nothing is drawn anew while the pointer moves.
    this.screen.zone.runOutsideAngular(() => {
      if (event instanceof MouseEvent) {
        // Else the browser selects the texts that the mouse passes.
        event.preventDefault();
        this.dragNDrop.moveStart(element, item, event.clientX, event.clientY);
        if (!this.dragNDrop.moveMode) return;
        // A mouse may be faster than the tile.
        document.addEventListener('mousemove', this.mousemove, options);
        document.addEventListener('mouseup', letGo, options);
      } else {
        const [{ clientX, clientY }] = event.changedTouches;
        this.dragNDrop.touchstart(element, item, clientX, clientY);
        if (!this.dragNDrop.moveMode) return;
        element.addEventListener('touchmove', this.touchmove, options);
        element.addEventListener('touchend', letGo, options);
        element.addEventListener('touchcancel', letGo, options);
      }
    });
  }

  /** The keyboard's way: an arrow drops the tile that has the focus on its neighbour. */
  async pressKey(event: KeyboardEvent, item: Item, drop: () => void | Promise<void>): Promise<void> {
    const tiles = this.visibleTiles();
    const row = tiles.filter(({ top }) => top === tiles[0].top).length;
    const steps = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -row, ArrowDown: row };
    const step = steps[event.key as keyof typeof steps];
    if (!step) return;
    event.preventDefault();
    const tile = event.currentTarget as HTMLElement;
    const neighbour = tiles[tiles.findIndex(({ element }) => element === tile) + step]?.element;
    if (!neighbour || this.stepping || this.dragNDrop.moveMode) return;
    this.stepping = true;
    const focused = document.activeElement as HTMLElement;
    const { left, top, width, height } = neighbour.getBoundingClientRect();
    this.dragNDrop.moveStart(tile, item, left, top);
    this.dragNDrop.move(left + width / 2, top + height / 2);
    await drop();
    setTimeout(() => {
      this.stepping = false;
      // What changes its place in the page loses the focus.
      focused.focus();
      const place = this.visibleTiles().findIndex(({ element }) => element === tile);
      void this.screen.announcer.announce(`${place + 1} / ${tiles.length}`);
    });
  }

  private readonly mousemove = ({ clientX, clientY }: MouseEvent): void =>
    this.dragNDrop.move(clientX, clientY, this.screen.grid());

  private readonly touchmove = (event: TouchEvent): void => {
    const [{ clientX, clientY }] = event.changedTouches;
    this.dragNDrop.touchmove(event, clientX, clientY);
  };

  private visibleTiles(): DragPosition[] {
    return this.dragNDrop.positions.filter(({ width }) => width > 0);
  }
}
