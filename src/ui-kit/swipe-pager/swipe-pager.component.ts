/*
 * Shows one item of a list and turns to another by finger or by `select`. Both ways put a
 * candidate beside the open page and end in `settle`, which starts the movement and leaves it to a
 * timer to call `finish`; that makes the candidate the open page and emits it. The touch handlers
 * run outside Angular's zone and enter it when the set of pages changes. Each change of an input
 * goes through `reset`, which drops a running drag or movement.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectorRef,
  Component,
  type ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { reducedMotion } from '../../core/helpers/dom';
import { followTouch } from '../../core/helpers/gestures';

/** So far a finger moves before it is clear whether it turns the page or scrolls it. */
const UNDECIDED = 8;
/** Where there is no further page, the open one follows the finger only a little. */
const RESISTANCE = 0.18;
/** A page turns when it was moved by a quarter of its width, or thrown. */
const FAR = 0.25;
/**
 * More than `distance` px, faster than `speed` px per ms, and let go less than `rest` ms after the
 * last move.
 */
const THROW = { distance: 20, speed: 0.45, rest: 100 };
const SETTLE = 220;
/** The tap that ends a swipe is no click. */
const NO_CLICKS = 450;

/** What takes a finger for itself. A row that scrolls sideways says so. */
const TAKEN = [
  '[data-scrolls-sideways]',
  'input, textarea, select, button, a, video, canvas, iframe',
  'app-button [role="button"], [contenteditable]:not([contenteditable="false"]), [role="slider"]',
  'app-slider, app-device-range, app-rgb, app-color-temperature, app-touch-panel, app-camera',
].join();

export interface SwipePage<T = unknown> {
  /**
   * The template tracks pages by this key, so a candidate that becomes the open page keeps its
   * elements and is not built again.
   */
  key: unknown;
  item: T;
  /** -1 left of the open page, 0 the open one, 1 right of it. */
  position: -1 | 0 | 1;
}

/**
 * One item of a list at a time, turned by a finger or by `select`. Only the open page and the one that comes into view
 * are ever drawn. While a finger moves, nothing is drawn again: the pages follow a style variable.
 */
@Component({
  selector: 'app-swipe-pager',
  imports: [NgTemplateOutlet],
  template: `
    <div #viewport class="viewport">
      @for (page of pages; track page.key) {
        <div
          class="swipe-page"
          [style.left.%]="page.position * 100"
          [attr.aria-hidden]="page.position ? true : null"
        >
          @if (pageTemplate) {
            <ng-container
              [ngTemplateOutlet]="pageTemplate"
              [ngTemplateOutletContext]="{ $implicit: page.item, active: page.position === 0 }"
            />
          }
        </div>
      }
    </div>
  `,
  styleUrl: './swipe-pager.component.css',
})
export class SwipePagerComponent<T = unknown> implements OnInit, OnChanges, OnDestroy {
  private readonly zone = inject(NgZone);
  private readonly changes = inject(ChangeDetectorRef);

  @Input() items: readonly T[] = [];
  /** The field that tells items apart, or a function that does. */
  @Input() itemKey: string | ((item: T) => unknown) = 'id';
  /**
   * Also written by `finish`, so the pager stays on the page it turned to even if the parent does
   * not change its binding.
   */
  @Input() selectedKey: unknown;
  @Input() pageTemplate?: TemplateRef<{ $implicit: T; active: boolean }> | null;
  /** Asked at every step. */
  @Input() canSwipe: () => boolean = () => true;
  @Input() animated = true;

  @Output() selected = new EventEmitter<T>();

  /**
   * Static, because the first `ngOnChanges` already moves the viewport, before `ngOnInit` and
   * before the view is drawn.
   */
  @ViewChild('viewport', { static: true }) private viewport!: ElementRef<HTMLElement>;

  /**
   * The open page is always the first, a candidate the second. Empty when no item has the selected
   * key.
   */
  protected pages: SwipePage<T>[] = [];

  private candidate: SwipePage<T> | null = null;
  private width = 0;
  /**
   * Null while no finger is followed. Clearing it is how a touch is given up: its later moves are
   * then ignored.
   */
  private touchId: number | null = null;
  private startX = 0;
  private startY = 0;
  private lastX = 0;
  private lastTime = 0;
  private velocity = 0;
  private delta = 0;
  private dragging = false;
  /**
   * True from `settle` to `rest`. Meanwhile `select` and new touches are refused.
   */
  private settling = false;
  private suppressClickUntil = 0;
  private settleTimer?: ReturnType<typeof setTimeout>;
  private resizeObserver?: ResizeObserver;

  ngOnInit(): void {
    const { nativeElement } = this.viewport;
    // Otherwise each touchmove would start a change detection for the whole app.
    this.zone.runOutsideAngular(() => {
      nativeElement.addEventListener('touchstart', this.touchstart, { passive: true });
      // Not passive, since a sideways drag has to keep the browser from scrolling.
      nativeElement.addEventListener('touchmove', this.touchmove, { passive: false });
      nativeElement.addEventListener('touchend', this.touchend, { passive: false });
      nativeElement.addEventListener('touchcancel', this.cancel, { passive: true });
      nativeElement.addEventListener('click', this.click, true);
      let observed = 0;
      this.resizeObserver = new ResizeObserver(() => {
        const { clientWidth } = nativeElement;
        // The offset is in pixels of the old width, so a drag or movement cannot go on after the
        // width changed. A change of height alone does no harm.
        if (clientWidth !== observed && (this.dragging || this.settling)) this.zone.run(() => this.reset());
        observed = clientWidth;
      });
      this.resizeObserver.observe(nativeElement);
    });
  }

  /**
   * A new array or function counts as a change even if it says the same, so a parent that makes
   * one at each drawing would keep breaking off swipes.
   */
  ngOnChanges(): void {
    this.reset();
  }

  ngOnDestroy(): void {
    // A page that is still settling is then never emitted.
    clearTimeout(this.settleTimer);
    this.resizeObserver?.disconnect();
  }

  /** Moves to an item, however far away it is, as if it were the next. */
  select(key: unknown): void {
    const [active] = this.pages;
    if (this.settling || !active || key === active.key || !this.canSwipe()) return;
    const from = this.indexOf(active.key);
    const to = this.indexOf(key);
    if (from < 0 || to < 0) return;

    // A finger that is already down loses the page, or it would pull against the movement.
    this.touchId = null;
    this.width = this.viewport.nativeElement.clientWidth;
    this.reveal({ key, item: this.items[to], position: to > from ? 1 : -1 });
    // Draws the candidate at once, as the layout read below can only place what is in the DOM.
    this.changes.detectChanges();
    this.viewport.nativeElement.classList.add('swiping');
    // The page has to stand beside the open one before it can move.
    void this.viewport.nativeElement.offsetWidth;
    this.settle(true);
  }

  /** Shows the selected item, at rest. */
  private reset(): void {
    clearTimeout(this.settleTimer);
    this.touchId = null;
    // With duplicate keys the first item wins.
    const item = this.items.find((one) => this.keyOf(one) === this.selectedKey);
    this.pages = item === undefined ? [] : [{ key: this.selectedKey, item, position: 0 }];
    this.rest();
  }

  private rest(): void {
    this.dragging = false;
    this.settling = false;
    this.candidate = null;
    this.delta = 0;
    // Duration 0, so the change from the moved candidate to the open page at offset 0 is not
    // animated.
    this.move(0, 0);
    this.viewport.nativeElement.classList.remove('swiping');
  }

  // ——— finger

  private readonly touchstart = (event: TouchEvent): void => {
    // Stops even a touch that is refused below, so handlers further out do not get it from here.
    event.stopPropagation();
    if (this.settling || event.touches.length > 1 || !this.canSwipe()) {
      this.cancel();
      return;
    }
    if ((event.target as Element).closest(TAKEN)) return;
    const [touch] = event.changedTouches;
    this.touchId = touch.identifier;
    this.startX = this.lastX = touch.clientX;
    this.startY = touch.clientY;
    this.lastTime = event.timeStamp;
    this.velocity = 0;
    this.delta = 0;
    const { nativeElement } = this.viewport;
    this.width = nativeElement.clientWidth;
    const { touchmove, touchend, cancel: touchcancel } = this;
    // Hands the same handlers on for this touch, so that it can be followed when the touched
    // element leaves the DOM.
    followTouch(nativeElement, event, { touchmove, touchend, touchcancel }, false);
  };

  private readonly touchmove = (event: TouchEvent): void => {
    if (this.touchId === null || this.settling) return;
    if (event.touches.length > 1 || !this.canSwipe()) {
      this.cancel();
      return;
    }
    const touch = this.trackedTouch(event);
    if (!touch) return;
    const dx = touch.clientX - this.startX;
    const dy = touch.clientY - this.startY;
    if (!this.dragging) {
      if (Math.max(Math.abs(dx), Math.abs(dy)) < UNDECIDED) return;
      // A tie goes to scrolling. The finger is given up for the rest of the touch, even if it
      // turns sideways later.
      if (Math.abs(dy) >= Math.abs(dx)) {
        this.touchId = null;
        return;
      }
      this.dragging = true;
      this.viewport.nativeElement.classList.add('swiping');
    }
    if (event.cancelable) event.preventDefault();
    event.stopPropagation();

    const time = event.timeStamp - this.lastTime;
    // Speed of the last step alone, in px per ms, negative to the left. Two events with one time
    // stamp keep the former speed instead of dividing by 0.
    if (time > 0) this.velocity = (touch.clientX - this.lastX) / time;
    this.lastX = touch.clientX;
    this.lastTime = event.timeStamp;
    this.delta = Math.max(-this.width, Math.min(this.width, dx));
    this.revealNeighbour(dx < 0 ? 1 : -1);
    this.move(this.candidate ? this.delta : RESISTANCE * this.delta, 0);
  };

  private readonly touchend = (event: TouchEvent): void => {
    event.stopPropagation();
    if (this.touchId === null || !this.trackedTouch(event)) return;
    this.touchId = null;
    if (!this.dragging) return;
    if (event.cancelable) event.preventDefault();
    // A finger that stood still sends no moves, so the last speed would still look like a throw.
    const velocity = event.timeStamp - this.lastTime < THROW.rest ? this.velocity : 0;
    const isFar = Math.abs(this.delta) >= FAR * this.width;
    // The sign makes the throw count only in the direction of the drag: -25 px at -0.625 gives
    // 0.625 and turns, -25 px at +0.625 gives -0.625 and does not.
    const isThrown = Math.abs(this.delta) > THROW.distance && velocity * Math.sign(this.delta) > THROW.speed;
    this.settle(this.candidate !== null && (isFar || isThrown) && this.canSwipe());
  };

  private readonly cancel = (): void => {
    this.touchId = null;
    // Before the drag has begun nothing has moved, so there is nothing to bring back.
    if (this.dragging && !this.settling) this.settle(false);
  };

  private readonly click = (event: Event): void => {
    if (performance.now() >= this.suppressClickUntil) return;
    event.stopPropagation();
    event.preventDefault();
  };

  private trackedTouch(event: TouchEvent): Touch | undefined {
    return [...event.changedTouches].find(({ identifier }) => identifier === this.touchId);
  }

  // ——— pages

  private revealNeighbour(side: -1 | 1): void {
    // The usual case during a drag: the zone is entered only when the finger changes sides.
    if (this.candidate?.position === side) return;
    const index = this.indexOf(this.pages[0]?.key) + side;
    // Without an open page `indexOf` gives -1, and one to the right of that would be the first
    // item.
    const item = this.pages.length ? this.items[index] : undefined;
    // No neighbour before and none now. If there was one on the other side, it still has to be
    // taken away.
    if (item === undefined && !this.candidate) return;
    this.zone.run(() => this.reveal(item ? { key: this.keyOf(item), item, position: side } : null));
  }

  private reveal(candidate: SwipePage<T> | null): void {
    this.candidate = candidate;
    this.pages = candidate ? [this.pages[0], candidate] : [this.pages[0]];
  }

  /** Brings the candidate into view, or the open page back to its place. */
  private settle(commit: boolean): void {
    this.dragging = false;
    this.settling = true;
    this.suppressClickUntil = performance.now() + NO_CLICKS;
    const duration = this.animated && !reducedMotion() ? SETTLE : 0;
    const { candidate } = this;
    // A page on the right comes in by moving left: position 1 at a width of 200 gives -200 px.
    this.move(commit && candidate ? -candidate.position * this.width : 0, duration);
    this.zone.runOutsideAngular(() => {
      // Runs by timer even with a duration of 0, so `selected` is never emitted within the call
      // that began the movement.
      this.settleTimer = setTimeout(
        () => this.zone.run(() => this.finish(commit ? candidate : null)),
        duration,
      );
    });
  }

  private finish(opened: SwipePage<T> | null): void {
    if (opened) this.selectedKey = opened.key;
    this.pages = opened ? [{ ...opened, position: 0 }] : this.pages.slice(0, 1);
    // Before the emit, so that a listener finds the pager at rest and may call `select` again.
    this.rest();
    if (opened) this.selected.emit(opened.item);
  }

  private move(offset: number, duration: number): void {
    const { style } = this.viewport.nativeElement;
    style.setProperty('--swipe-duration', `${duration}ms`);
    style.setProperty('--swipe-offset', `${offset}px`);
  }

  private keyOf(item: T): unknown {
    const { itemKey } = this;
    return typeof itemKey === 'function' ? itemKey(item) : (item as Record<string, unknown>)[itemKey];
  }

  /**
   * Compares strictly: null is found as a key, but '1' does not find 1. Gives -1 for an unknown
   * key.
   */
  private indexOf(key: unknown): number {
    return this.items.findIndex((item) => this.keyOf(item) === key);
  }
}
