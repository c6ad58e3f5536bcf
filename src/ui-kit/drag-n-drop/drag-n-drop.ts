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

/** How tiles make room. */
const GLIDE = 'top 0.2s, left 0.2s';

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
      const { element, width, height } = position;
      Object.assign(element.style, { position: 'absolute', width: `${width}px`, height: `${height}px` });
      put(element, position);
      element.style.transition = GLIDE;
    }
    window.addEventListener('resize', this.pinAnew);
    this.tiles.observe(container, { childList: true });
  }

  resetPositions(container: HTMLElement): void {
    window.removeEventListener('resize', this.pinAnew);
    this.tiles.disconnect();
    this.changed = false;
    this.moveMode = false;
    this.dragged = null;
    for (const { style } of [container, ...container.children] as HTMLElement[]) {
      style.position = style.top = style.left = style.width = style.height = '';
      style.transition = style.zIndex = style.boxShadow = '';
    }
  }

  /**
   * After the screen has taken over the new order: unpins the tiles, and pins them where they stand then. When the next
   * one is dragged already, that waits for its end.
   */
  done(container: HTMLElement): void {
    if (!this.changed || this.moveMode) return;
    this.resetPositions(container);
    // Nobody takes a tile until then.
    this.positions = [];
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
    Object.assign(element.style, { transition: 'none', zIndex: '1', boxShadow: 'var(--shadow-menu)' });
  }

  /** Each tile that the mouse passes changes the order that those before it have made. */
  move(x: number, y: number, container: HTMLElement | null = this.container): void {
    this.follow(x, y, this.positions, container);
  }

  touchstart(element: HTMLElement, item: Item, x: number, y: number): void {
    this.moveStart(element, item, Math.floor(x), Math.floor(y));
  }

  /** The tile takes the place that the one under the finger had when the drag began. */
  touchmove(event: Event, x: number, y: number): void {
    if (!this.moveMode) return;
    if (event.cancelable) event.preventDefault();
    this.follow(Math.floor(x), Math.floor(y), this.startOrder, this.container);
  }

  /** Ends a drag of either kind; tells the new place of every tile by the id of its element. */
  touchend(): Record<string, number> {
    if (this.dragged) {
      const { element } = this.dragged;
      Object.assign(element.style, { transition: GLIDE, zIndex: '', boxShadow: '' });
      put(element, this.dragged);
    }
    this.dragged = null;
    this.moveMode = false;
    return Object.fromEntries(this.positions.map(({ id, index }) => [id, index]));
  }

  /** Moves the dragged tile along, and gives it the place that the tile under the pointer has in `order`. */
  private follow(x: number, y: number, order: DragPosition[], container: HTMLElement | null): void {
    const { dragged, startPlace, startPointer } = this;
    if (!dragged) return;
    this.changed = true;
    put(dragged.element, {
      top: startPlace.top + y - startPointer.top,
      left: startPlace.left + x - startPointer.left,
    });
    const crossed = this.positions.find(
      ({ element }) =>
        element !== dragged.element && contains(element.getBoundingClientRect(), { top: y, left: x }),
    );
    if (!crossed) return;
    const next = order.filter((position) => position !== dragged);
    next.splice(order.indexOf(crossed), 0, dragged);
    if (!this.comesUnder(this.inside(container, y, x), next)) this.arrange(next);
  }

  /** Tiles that are still gliding to their new places must not be called back to the pointer. */
  private comesUnder(pointer: Place, order: DragPosition[]): boolean {
    return order.filter(isVisible).some((position, at) => {
      const slot = this.slots[at];
      const stays = position.top === slot.top && position.left === slot.left;
      return position !== this.dragged && !stays && contains(slot, pointer);
    });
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

  /** A tablet that was turned has room for other rows, and others add and remove tiles. */
  private readonly pinAnew = (): void => {
    const { container } = this;
    if (!container?.isConnected) window.removeEventListener('resize', this.pinAnew);
    // Not under the finger: `done` does it.
    else if (this.moveMode) this.changed = true;
    else {
      this.resetPositions(container);
      this.savePositions(container);
    }
  };

  private readonly tiles = new MutationObserver(this.pinAnew);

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
