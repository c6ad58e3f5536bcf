import type { NgZone } from '@angular/core';
import type { DashboardItem } from '../core/records/dashboards';
import type { UiService } from '../core/ui/ui.service';
import { WITHOUT_BLOCKS } from './blocks/device-rules';
import { followPointer, swallowClick } from './pointer';

/** So far a finger goes for one device. */
const STEP = 50;

/** Whether the item has devices that wait behind the one in sight. */
export const isCarousel = ({ ident, scrollX, type }: DashboardItem): boolean =>
  ident.length > 1 && !scrollX && !WITHOUT_BLOCKS.has(type);

const canTurn = (item: DashboardItem, step: number): boolean =>
  isCarousel(item) && item.ident[item.selected + step] !== undefined;

type CarouselUi = Pick<UiService, 'blockSwipe' | 'findDevice' | 'cameraChangeNext'> & {
  readonly storage: { readonly animationTimeout: number };
};

/** Turns the devices of an item under a finger or a mouse. */
export class Carousel {
  private release = (): void => {};

  constructor(
    private readonly ui: CarouselUi,
    private readonly zone: Pick<NgZone, 'run' | 'runOutsideAngular'>,
  ) {}

  /** A press on an item. The page itself does not swipe from there. */
  press(event: PointerEvent, item: DashboardItem): void {
    if (event.button !== 0 || item.type === 'thermostat') return;
    this.release();
    let oldPos = event.clientX;
    let turned = false;
    this.zone.runOutsideAngular(() => {
      this.release = followPointer(event, this.ui, {
        move: ({ clientX }) => {
          const step = clientX < oldPos - STEP ? 1 : clientX > oldPos + STEP ? -1 : 0;
          if (!step || !canTurn(item, step)) return;
          oldPos = clientX;
          turned = true;
          this.zone.run(() => this.next(item, step));
        },
        // A mouse that is let go over the button where it was pressed has clicked it, as far as the browser knows.
        end: () => void (turned && swallowClick()),
      });
    });
  }

  /** The arrow keys do the same, where the item itself has the focus. */
  key(event: KeyboardEvent, item: DashboardItem): void {
    const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
    if (event.target !== event.currentTarget || !step || !canTurn(item, step)) return;
    event.preventDefault();
    this.next(item, step);
  }

  end(): void {
    this.release();
  }

  private next(item: DashboardItem, step: number): void {
    item.animation = 'fadeOut';
    this.tell(item, { current: true });
    item.selected += step;
    this.tell(item, { next: true });
    setTimeout(() => {
      item.selected2 = item.selected;
      item.animation = 'fadeIn';
    }, this.ui.storage.animationTimeout / 2);
  }

  /** The players stop and start with it. */
  private tell({ ident, selected }: DashboardItem, change: { current: true } | { next: true }): void {
    const device = this.ui.findDevice(ident[selected]);
    if (device) this.ui.cameraChangeNext({ ident: device.ident, ...change });
  }
}
