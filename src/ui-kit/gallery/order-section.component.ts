/*
 * Lets tiles in a three-column grid be dragged into a new order. The edit button saves or resets
 * the positions kept by the drag helper, the mouse and touch handlers feed it pointer coordinates,
 * and drop turns its result into a new tiles array. Its moveMode decides whether a mouse move or a
 * release counts.
 */
import { Component, type ElementRef, ViewChild } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import { DragNDrop } from '../drag-n-drop/drag-n-drop';

interface Tile {
  id: string;
}

@Component({
  selector: 'app-order-section',
  imports: [ButtonComponent],
  template: `
    <div #grid class="grid" (mousemove)="mousemove($event)" (mouseup)="drop()" (touchend)="drop()">
      @for (tile of tiles; track tile.id) {
        <div
          class="tile"
          [id]="tile.id"
          (mousedown)="dragNDrop.moveStart($any($event.currentTarget), tile, $event.clientX, $event.clientY)"
          (touchstart)="touchstart($event, tile)"
          (touchmove)="touchmove($event)"
        >
          {{ tile.id }}
        </div>
      }
    </div>
    <div class="line">
      <app-button
        class="secondary"
        presentation="settings"
        [title]="editing ? 'Done' : 'Edit'"
        (onClick)="edit()"
      />
      <span id="order-state">{{ order }}</span>
    </div>
  `,
  styles: `
    .grid {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: 12px;
      margin: 16px 0;
      user-select: none;
    }

    .line {
      --button-background: var(--secondary-background);
      display: flex;
      gap: 16px;
      align-items: center;
    }

    .tile {
      height: 72px;
      padding: 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }
  `,
})
export class OrderSectionComponent {
  /**
   * Can be static because the grid stands outside the loop and any condition, so it is resolved
   * before the first change detection.
   */
  @ViewChild('grid', { static: true }) private grid!: ElementRef<HTMLElement>;

  protected readonly dragNDrop = new DragNDrop<Tile>();
  protected tiles: Tile[] = ['kitchen', 'hall', 'study', 'bath', 'garage', 'attic', 'porch'].map((id) => ({
    id,
  }));
  protected editing = false;

  protected get order(): string {
    return this.tiles.map((tile) => tile.id).join(' ');
  }

  /**
   * The flag flips first, so the branch goes by the new state: entering edit mode saves positions,
   * leaving it resets them.
   */
  protected edit(): void {
    this.editing = !this.editing;
    if (this.editing) this.dragNDrop.savePositions(this.grid.nativeElement);
    else this.dragNDrop.resetPositions(this.grid.nativeElement);
  }

  protected mousemove(event: MouseEvent): void {
    if (this.dragNDrop.moveMode) this.dragNDrop.move(event.clientX, event.clientY, this.grid.nativeElement);
  }

  protected touchstart(event: TouchEvent, tile: Tile): void {
    // On touch events this list holds the touches that caused the event, so the first entry
    // exists.
    const { clientX, clientY } = event.changedTouches[0];
    // The listener sits on the tile, so currentTarget is the tile itself, whichever node inside it
    // was touched.
    this.dragNDrop.touchstart(event.currentTarget as HTMLElement, tile, clientX, clientY);
  }

  protected touchmove(event: TouchEvent): void {
    const { clientX, clientY } = event.changedTouches[0];
    this.dragNDrop.touchmove(event, clientX, clientY);
  }

  protected drop(): void {
    // The grid also gets a mouseup after a plain click; without this check that would go on to
    // reorder the tiles.
    if (!this.dragNDrop.moveMode) return;
    // Ends mouse drags as well as touch ones. The result is read as a map from tile id to rank.
    const order = this.dragNDrop.touchend();
    // Sorts a copy, as sort works in place. Ranks kitchen 2, hall 0, study 1 give hall, study,
    // kitchen.
    this.tiles = [...this.tiles].sort((a, b) => order[a.id] - order[b.id]);
    this.dragNDrop.done(this.grid.nativeElement);
  }
}
