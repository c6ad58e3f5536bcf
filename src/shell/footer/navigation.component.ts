/*
 * Turns presses, keys and the wheel on the footer buttons into clicks, sub-menus or scrolling, and
 * keeps an indicator behind the active button. A press starts a timer and is remembered by its
 * pointer; moving too far, leaving or the timer itself uses it up, and only a release of an unused
 * press reaches clickBase. Sub-menus are handed over through the shared UI service, first the data
 * and then the signal. After each view check the active button is looked up again, and a resize
 * observer keeps the indicator and an open sub-menu in place.
 */
import { Component, ElementRef, inject, NgZone, ViewChild } from '@angular/core';
import { clientWidth, reducedMotion } from '../../core/helpers/dom';
import { hasPointer } from '../../core/helpers/gestures';
import type { MenuItem } from '../../core/ui/menu-item';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';

interface Press {
  id: number;
  x: number;
  y: number;
  button: HTMLElement;
}

/** A press that lasts this long opens the sub-menu; one that moves further than that is no click. */
const LONG_PRESS = 1000;
/**
 * In pixels on each axis separately: 8 across and 8 down is still a click, 9 on either is not.
 */
const SLACK = 8;
const SUB_MENU_WIDTH = 300;
/** Where small phones may divide them. */
const LONG_WORDS = /^(Мульти|Видео)/;

/** Where a column stands that is centred on a button and kept inside the window. */
export function subMenuPlace(
  left: number,
  width: number,
  windowWidth: number,
): { left: number; width: number } {
  // At least SUB_MENU_WIDTH, wider for a wider button, but never wider than the window, which
  // keeps the right-hand limit below from going negative.
  const column = Math.min(Math.max(width, SUB_MENU_WIDTH), windowWidth);
  const centred = left - Math.floor((column - width) / 2);
  // For a button at 920, 80 wide, in a window of 1000: centred is 810, the limit is 1000 - 300 =
  // 700, so left is 700.
  return { left: Math.max(0, Math.min(centred, windowWidth - column)), width: column };
}

/** The buttons at the bottom: the views of the home, or those that a page has put there. */
@Component({
  selector: 'app-navigation',
  imports: [ButtonComponent, SvgIconComponent],
  templateUrl: './navigation.component.html',
  styleUrl: './navigation.component.css',
})
export class NavigationComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @ViewChild('bar') private bar?: ElementRef<HTMLElement>;
  @ViewChild('indicator') private indicator?: ElementRef<HTMLElement>;

  protected eventsUnreadCount = 0;
  protected expanded: MenuItem | null = null;

  /**
   * Null when no press is being followed; its pointer id keeps other fingers from moving or ending
   * it.
   */
  private pressOrigin: Press | null = null;
  /** The press in progress may no longer count as a click. */
  private pressed = false;
  /**
   * Starts as an empty function so that it can be called before the first press.
   */
  private cancelTimer = () => {};
  private opener?: HTMLElement;
  private activeFooterButton: HTMLElement | null = null;
  /**
   * The last drawn place as "left,top,width,height", used both to skip equal placings and as the
   * start of a slide; empty when nothing is shown.
   */
  private indicatorGeometry = '';
  private indicatorAnimation?: Animation;
  private indicatorResizeObserver?: ResizeObserver;

  override onInit(): void {
    this.listen(this.ui.eventsUnreadCountSub(), (count) => (this.eventsUnreadCount = count));
  }

  /**
   * The active class is set by the template, so it can be read only once the view has been
   * updated. This runs very often, hence the early return for an unchanged button.
   */
  override onAfterViewChecked(): void {
    this.followActiveButton();
  }

  override onDestroy(): void {
    this.indicatorAnimation?.cancel();
    this.indicatorResizeObserver?.disconnect();
  }

  protected label(item: MenuItem): string {
    const titles: Partial<Record<string, string>> = this.ui.lcl.menu;
    // An item's own name is used as it is. Only a title from the menu gets a soft hyphen after its
    // first part, which shows just where the word breaks; a view without a title gives an empty
    // label.
    return item._name || (titles[item.view] ?? '').replace(LONG_WORDS, '$1\u00AD');
  }

  protected clickFooter(item: unknown): void {
    this.ui.footerSubject.next(item);
  }

  // ——— presses

  protected startPress(event: PointerEvent, item: MenuItem): void {
    // A button that went while it was pressed has never told the end of it.
    const isPressing = this.pressOrigin?.button.isConnected;
    // Only the first finger or the main mouse button counts, and a running press is not replaced
    // while its button is still in the page.
    if (!event.isPrimary || event.button !== 0 || isPressing) return;
    const button = event.currentTarget as HTMLElement;
    this.pressed = false;
    this.pressOrigin = { id: event.pointerId, x: event.clientX, y: event.clientY, button };
    if (this.expanded) this.expanded.expanded = false;
    this.cancelTimer();
    // The flag is set even if the item has no sub-menu, so a long hold never ends as a click.
    this.cancelTimer = this.after(LONG_PRESS, () => {
      this.pressed = true;
      this.openSubMenu(item, button);
    });
    // A new press closes the sub-menu that is open.
    if (this.ui.footerSubMenu) this.ui.footerSubMenuSubject.next(false);
  }

  protected movePress(event: PointerEvent): void {
    const origin = this.pressOrigin;
    if (origin?.id !== event.pointerId) return;
    const moved = Math.max(Math.abs(event.clientX - origin.x), Math.abs(event.clientY - origin.y));
    if (moved > SLACK) this.cancelPress();
  }

  protected endPress(event: PointerEvent, item: MenuItem): void {
    // The release counts as a last move: a finger lifted too far away cancels here, and the check
    // below then finds no origin.
    this.movePress(event);
    if (this.pressOrigin?.id !== event.pointerId) return;
    this.cancelTimer();
    this.pressOrigin = null;
    if (!this.pressed) this.clickBase(item);
  }

  protected leavePress(event: PointerEvent): void {
    if (this.pressOrigin?.id === event.pointerId) this.cancelPress();
  }

  /**
   * Clearing the origin makes later events of the same pointer miss, so the press cannot come back
   * by returning to the button.
   */
  protected cancelPress(): void {
    if (!this.pressOrigin) return;
    this.cancelTimer();
    this.pressed = true;
    this.pressOrigin = null;
  }

  /** The way of keys and screen readers to the same views. */
  protected click(event: MouseEvent, item: MenuItem): void {
    // A click made by a pointer has already been handled by endPress and would otherwise be sent
    // twice.
    if (!hasPointer(event)) this.clickBase(item);
  }

  protected pressKey(event: Event, item: MenuItem): void {
    event.preventDefault();
    this.clickBase(item);
  }

  protected clickFooterSubMenu(event: Event, item: MenuItem): void {
    event.stopPropagation();
    // A timer still running could open the sub-menu again after this click has closed it.
    this.cancelTimer();
    this.pressed = true;
    // The clicked element lies inside the button, so the parent is what the sub-menu is centred
    // on.
    if (item.expanded) this.ui.footerSubMenuSubject.next(false);
    else this.openSubMenu(item, (event.currentTarget as HTMLElement).parentElement!);
  }

  /** A wheel has only one direction: over a bar that is too long it moves the bar. */
  protected scrollNavigation(event: WheelEvent): void {
    const bar = this.bar!.nativeElement;
    // A bar that fits, or a mostly sideways wheel, is left to the browser.
    if (bar.scrollWidth <= bar.clientWidth || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
    event.preventDefault();
    // The buttons move away under the pointer, so a press in progress must not end as a click.
    this.cancelPress();
    bar.scrollLeft += event.deltaY;
  }

  /**
   * Keeps at most one item expanded: the former one is folded before the new one is marked.
   * Without sub-items nothing changes.
   */
  private openSubMenu(item: MenuItem, button: HTMLElement): void {
    if (!item.subItems?.length) return;
    if (this.expanded) this.expanded.expanded = false;
    item.expanded = true;
    this.expanded = item;
    this.opener = button;
    // The data must be in place before the subject tells its listeners to show it.
    this.ui.footerSubMenu = { item, items: item.subItems, ...this.placeOver(button) };
    this.ui.footerSubMenuSubject.next(true);
  }

  private placeOver(button: HTMLElement): { left: string; width: string } {
    const box = button.getBoundingClientRect();
    const { left, width } = subMenuPlace(Math.round(box.left), Math.round(box.width), clientWidth());
    return { left: `${left}px`, width: `${width}px` };
  }

  /** The phone was turned: the open sub-menu stays with its button. */
  private followOpener(): void {
    const { footerSubMenu } = this.ui;
    if (!footerSubMenu || !this.opener?.isConnected) return;
    // The resize observer calls from outside Angular, so the change has to enter the zone to be
    // drawn. The object is altered in place and keeps its items.
    this.zone.run(() => Object.assign(footerSubMenu, this.placeOver(this.opener!)));
  }

  // ——— the circle behind the active button

  private followActiveButton(): void {
    const bar = this.bar?.nativeElement;
    const active = bar?.querySelector<HTMLElement>('.footer-active') ?? null;
    // With no active button all traces are reset, so the next one appears at once instead of
    // sliding from an old place.
    if (!active || !bar) {
      this.activeFooterButton = null;
      this.indicatorGeometry = '';
      this.indicatorAnimation?.cancel();
      this.indicatorResizeObserver?.disconnect();
      if (this.indicator) this.indicator.nativeElement.style.visibility = 'hidden';
      return;
    }
    if (active === this.activeFooterButton) return;
    // Only a change from one active button to another slides.
    const slide = this.activeFooterButton !== null;
    this.activeFooterButton = active;
    const show = () => {
      // By the time a delayed frame runs, another button may be active; that one has its own call.
      if (active !== this.activeFooterButton) return;
      bringIntoView(bar, active);
      this.placeIndicator(slide);
    };
    // Frame and resize callbacks inside the zone would each start another change check.
    this.zone.runOutsideAngular(() => {
      // The first one waits for the layout of its frame: the page is only half there, and would be laid out twice.
      if (slide) show();
      else requestAnimationFrame(show);
      this.indicatorResizeObserver ??= new ResizeObserver(() => {
        this.placeIndicator(false);
        this.followOpener();
      });
      // One observer serves all buttons; the former targets must go before the new ones are added.
      this.indicatorResizeObserver.disconnect();
      this.indicatorResizeObserver.observe(bar);
      this.indicatorResizeObserver.observe(active);
      this.indicatorResizeObserver.observe(active.querySelector('.icon')!);
    });
  }

  private placeIndicator(slide: boolean): void {
    const icon = this.activeFooterButton?.querySelector<HTMLElement>('.icon');
    const row = this.indicator?.nativeElement.parentElement;
    if (!icon || !row) return;
    const [box, origin] = [icon.getBoundingClientRect(), row.getBoundingClientRect()];
    // Measured from the indicator's parent, so the place does not depend on where the bar stands
    // in the window.
    const place = [box.left - origin.left, box.top - origin.top, box.width, box.height].map(Math.round);
    const geometry = place.join();
    // A hidden icon has no size and is skipped. Equal geometry returns before the cancel below, so
    // the first callback after observing does not cut off a slide that has just begun.
    if (!box.width || !box.height || geometry === this.indicatorGeometry) return;
    // Read before it is overwritten; an empty string gives a single number, which the length check
    // below takes as no starting place.
    const before = this.indicatorGeometry.split(',').map(Number);
    this.indicatorGeometry = geometry;
    this.indicatorAnimation?.cancel();

    const indicator = this.indicator!.nativeElement;
    const frame = ([left, top, width, height]: number[]) => ({
      transform: `translate(${left}px, ${top}px)`,
      width: `${width}px`,
      height: `${height}px`,
    });
    // The final place is set first, so the indicator stands right when the animation ends, is
    // cancelled or is not wanted.
    Object.assign(indicator.style, frame(place), { visibility: 'visible' });
    const still = reducedMotion() || !this.storage.settings.animation;
    if (!slide || before.length < 4 || still) return;
    this.indicatorAnimation = indicator.animate([frame(before), frame(place)], {
      duration: 280,
      easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
    });
  }
}

/**
 * Scrolls by just the hidden part: a button ending at 340 in a bar ending at 300 moves it by 40.
 * One in full view moves nothing.
 */
function bringIntoView(bar: HTMLElement, button: HTMLElement): void {
  const [outer, inner] = [bar.getBoundingClientRect(), button.getBoundingClientRect()];
  if (inner.right > outer.right) bar.scrollLeft += inner.right - outer.right;
  else if (inner.left < outer.left) bar.scrollLeft += inner.left - outer.left;
}
