interface Place {
  top: number;
  left: number;
}

interface Slot extends Place {
  width: number;
  height: number;
}

/** One tile of the grid: where it stands (px), and which place in the order that is. */
export interface DragPosition extends Slot {
  id: string;
  element: HTMLElement;
  index: number;
}

/**
 * Puts the tiles of a grid into another order by hand. While it is at work every tile is pinned at its place; the one
 * that is dragged follows the pointer, and those it passes make room. Nothing is drawn again until the drag is over.
 */
export class DragNDrop<Item = unknown> {
  /** In the order that the tiles have at the moment. */
  positions: DragPosition[] = [];
  moveMode = false;
  /** Places are taken relative to the grid; false takes them relative to the window. */
  diff = true;
  /** Something was moved since the places were taken. */
  changed = false;
  touchElement: HTMLElement | null = null;
  touchDevice: Item | null = null;

  private container: HTMLElement | null = null;
  /** The places themselves, in order. Hidden tiles have a turn in the order, but no place. */
  private slots: Slot[] = [];
  private dragged: DragPosition | null = null;
  /** As things stood when the drag began. */
  private startOrder: DragPosition[] = [];
  private startPointer: Place = { top: 0, left: 0 };
  private startPlace: Place = { top: 0, left: 0 };

  /** Takes the place of every child and pins it there. */
  savePositions(container: HTMLElement): void {
    this.container = container;
    this.positions = [...container.children].map((child, index) => {
      const element = child as HTMLElement;
      const { top, left, width, height } = element.getBoundingClientRect();
      return { id: element.id, element, ...this.inside(container, top, left), width, height, index };
    });
    this.slots = this.positions
      .filter(isVisible)
      .map(({ top, left, width, height }) => ({ top, left, width, height }));

    // Pinned children no longer hold the grid open.
    container.style.height = `${container.getBoundingClientRect().height}px`;
    container.style.position = 'relative';
    for (const position of this.positions) {
      const { style } = position.element;
      style.position = 'absolute';
      style.width = `${position.width}px`;
      style.height = `${position.height}px`;
      put(position.element, position);
    }
  }

  resetPositions(container: HTMLElement): void {
    this.changed = false;
    for (const { style } of [container, ...container.children] as HTMLElement[]) {
      style.position = style.top = style.left = style.width = style.height = '';
    }
  }

  /** After the screen has taken over the new order: unpins the tiles, and pins them where they stand then. */
  done(container: HTMLElement): void {
    if (!this.changed) return;
    this.resetPositions(container);
    setTimeout(() => this.savePositions(container));
  }

  moveStart(element: HTMLElement, item: Item, x: number, y: number): void {
    this.dragged = this.positions.find((position) => position.element === element) ?? null;
    if (!this.dragged) return;
    this.moveMode = true;
    this.touchElement = element;
    this.touchDevice = item;
    this.startOrder = this.positions;
    this.startPointer = { top: y, left: x };
    this.startPlace = { top: this.dragged.top, left: this.dragged.left };
    element.style.zIndex = '1';
  }

  /** Each tile that the mouse passes changes the order that those before it have made. */
  move(x: number, y: number, container: HTMLElement | null = this.container): void {
    const crossed = this.follow(x, y);
    if (!crossed) return;
    const order = this.orderOver(crossed, this.positions);
    const pointer = this.inside(container, y, x);
    // A tile that is still on its way to its new place must not jump back under the pointer.
    const comesBack = order.filter(isVisible).some((position, at) => {
      const slot = this.slots[at];
      const stays = position.top === slot.top && position.left === slot.left;
      return position !== this.dragged && !stays && contains(slot, pointer);
    });
    if (!comesBack) this.arrange(order);
  }

  touchstart(element: HTMLElement, item: Item, x: number, y: number): void {
    this.moveStart(element, item, Math.floor(x), Math.floor(y));
  }

  /** The tile takes the place that the one under the finger had when the drag began. */
  touchmove(event: Event, x: number, y: number): void {
    if (!this.moveMode) return;
    if (event.cancelable) event.preventDefault();
    const crossed = this.follow(Math.floor(x), Math.floor(y));
    if (crossed) this.arrange(this.orderOver(crossed, this.startOrder));
  }

  /** Ends a drag of either kind; tells the new place of every tile by the id of its element. */
  touchend(): Record<string, number> {
    if (this.dragged) {
      put(this.dragged.element, this.dragged);
      this.dragged.element.style.zIndex = '';
    }
    this.dragged = null;
    this.moveMode = false;
    return Object.fromEntries(this.positions.map(({ id, index }) => [id, index]));
  }

  /** Moves the dragged tile along with the pointer; returns the tile that lies under it. */
  private follow(x: number, y: number): DragPosition | undefined {
    const { dragged, startPlace, startPointer } = this;
    if (!dragged) return undefined;
    this.changed = true;
    put(dragged.element, {
      top: startPlace.top + y - startPointer.top,
      left: startPlace.left + x - startPointer.left,
    });
    const pointer = { top: y, left: x };
    return this.positions.find(
      (position) => position !== dragged && contains(position.element.getBoundingClientRect(), pointer),
    );
  }

  /** The dragged tile takes the place of the crossed one; those between the two move up. */
  private orderOver(crossed: DragPosition, order: DragPosition[]): DragPosition[] {
    const others = order.filter((position) => position !== this.dragged);
    others.splice(order.indexOf(crossed), 0, this.dragged!);
    return others;
  }

  private arrange(order: DragPosition[]): void {
    this.positions = order;
    order.forEach((position, index) => (position.index = index));
    order.filter(isVisible).forEach((position, at) => {
      const { top, left } = this.slots[at];
      Object.assign(position, { top, left });
      if (position !== this.dragged) put(position.element, position);
    });
  }

  /** A point of the window, as the grid counts. */
  private inside(container: HTMLElement | null, top: number, left: number): Place {
    if (!this.diff || !container) return { top, left };
    const rect = container.getBoundingClientRect();
    return { top: top - rect.top - container.clientTop, left: left - rect.left - container.clientLeft };
  }
}

const isVisible = ({ width }: DragPosition): boolean => width > 0;

function put({ style }: HTMLElement, { top, left }: Place): void {
  style.top = `${top}px`;
  style.left = `${left}px`;
}

function contains(slot: Slot, { top, left }: Place): boolean {
  return left > slot.left && left < slot.left + slot.width && top > slot.top && top < slot.top + slot.height;
}
