import type { EventEmitter, NgZone } from '@angular/core';
import { followTouch } from '../../core/helpers/gestures';
import { ACTION_WIDTH } from './list-actions.component';
import type { ListLine } from './list-records';

/** A finger pulls a panel out of the end of a line; elsewhere it scrolls. */
const PULL_AREA = 100;
const SWIPE = 30;
const LONG_PRESS = 1000;
const AFTER_RELEASE = 100;

/** What lies under a pointer: a category's header, or a row. */
export interface PressedLine {
  element: HTMLElement;
  record: ListLine;
  isCategory: boolean;
}

/** What the gestures need of the list. */
export interface GestureOwner {
  readonly onLongClick: EventEmitter<{ item: unknown }>;
  lineAt(target: EventTarget | null): PressedLine | null;
  hasPanel(isCategory: boolean): boolean;
  /** How many buttons a panel is pulled out for. */
  actionCount(isCategory: boolean): number;
  actionsBarred(line: PressedLine): boolean;
  resetVisible(rows: boolean, categories: boolean): void;
  doVibrate(): void;
}

/**
 * Swipes that reveal the action panel of a line, and long presses: rows by finger, headers by finger and mouse. Works
 * outside of change detection and enters it only when a panel appears, opens or closes.
 */
export class ListGestures {
  /** The line under the running press. */
  element: HTMLElement | null = null;
  /** The record of the last press that counted. */
  selected: ListLine | null = null;
  oX = 0;
  oY = 0;
  /** A long press has fired; the click that follows it is none. */
  longClick = false;
  /** A finger has swiped: the next tap in the list only ends that. */
  suppressClick = false;

  private line: PressedLine | null = null;
  private dragging = false;
  private timeout?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly list: GestureOwner,
    private readonly zone: NgZone,
  ) {}

  listen(container: HTMLElement): void {
    this.zone.runOutsideAngular(() => {
      container.addEventListener('touchstart', this.touchstart, { passive: true });
      container.addEventListener('touchmove', this.touchmove, { passive: true });
      container.addEventListener('touchend', this.touchend);
      container.addEventListener('touchcancel', this.touchcancel);
      container.addEventListener('mousedown', this.mousedown);
      container.addEventListener('contextmenu', this.contextmenu);
    });
  }

  end(): void {
    clearTimeout(this.timeout);
    this.followMouse(false);
  }

  private readonly touchstart = (event: TouchEvent): void => {
    const line = this.list.lineAt(event.target);
    if (event.touches.length > 1) this.touchcancel();
    else if (line && this.press(line, event.changedTouches[0], true)) {
      const { touchmove, touchend, touchcancel } = this;
      followTouch(event.currentTarget as HTMLElement, event, { touchmove, touchend, touchcancel });
    }
  };

  private readonly touchmove = (event: TouchEvent): void => {
    this.move(event.changedTouches[0]);
  };

  private readonly touchend = (event: TouchEvent): void => {
    // The page must not take a swipe in the list for its own.
    event.stopPropagation();
    this.release(event.changedTouches[0], event);
  };

  /** The browser has taken the finger, to scroll for instance. */
  private readonly touchcancel = (): void => {
    this.longClick = false;
    this.cancel();
  };

  private readonly mousedown = (event: MouseEvent): void => {
    const line = event.button === 0 ? this.list.lineAt(event.target) : null;
    if (line?.isCategory && this.press(line, event, false)) this.followMouse(true);
  };

  private readonly mousemove = (event: MouseEvent): void => {
    // Browsers also tell moves that are none, when something changes under the pointer.
    if (event.movementX || event.movementY) this.move(event);
  };

  private readonly mouseup = (event: MouseEvent): void => {
    this.followMouse(false);
    this.release(event, event);
  };

  /** What a finger swipes for, others get by the right button or the menu key. */
  private readonly contextmenu = (event: MouseEvent): void => {
    const line = this.list.lineAt(event.target);
    if (!line || !this.list.hasPanel(line.isCategory) || this.list.actionsBarred(line)) return;
    if ((event as PointerEvent).pointerType === 'touch') return;
    event.preventDefault();
    this.selected = line.record;
    this.zone.run(() => this.settle(line, !line.record.visible, event));
  };

  /** The pointer may leave the line while it drags. */
  private followMouse(on: boolean): void {
    const change = on ? document.addEventListener : document.removeEventListener;
    change.call(document, 'mousemove', this.mousemove as EventListener);
    change.call(document, 'mouseup', this.mouseup as EventListener, true);
  }

  private press(line: PressedLine, { clientX, clientY }: Touch | MouseEvent, byFinger: boolean): boolean {
    if (line.isCategory && !this.list.hasPanel(true)) return false;
    const { right } = line.element.getBoundingClientRect();
    if (byFinger && !this.selected?.visible && clientX < right - PULL_AREA) return false;

    this.line = line;
    this.element = line.element;
    this.selected = line.record;
    this.oX = Math.floor(clientX);
    this.oY = Math.floor(clientY);
    clearTimeout(this.timeout);
    this.timeout = setTimeout(() => {
      if (!this.list.onLongClick.observed) return;
      this.list.doVibrate();
      this.longClick = true;
    }, LONG_PRESS);
    return true;
  }

  private move({ clientX, clientY }: Touch | MouseEvent): void {
    const { line } = this;
    if (!line) return;
    clearTimeout(this.timeout);
    this.longClick = false;
    if (!this.list.hasPanel(line.isCategory)) return;
    // What goes rather up or down is a scroll that has not begun yet.
    const distance = this.oX - clientX;
    if (!this.dragging && Math.abs(distance) <= Math.abs(this.oY - clientY)) return;

    const { record } = line;
    const full = ACTION_WIDTH * this.list.actionCount(line.isCategory);
    const pulled = record.visible ? full + this.oX - Math.floor(clientX) : Math.floor(distance);
    const width = `${Math.min(full, Math.max(0, pulled))}px`;
    if (this.dragging) {
      record.width = width;
      // Only the panel moves: the rest of the list need not be looked at.
      const panel = line.element.querySelector<HTMLElement>(':scope > app-list-actions');
      if (panel) panel.style.width = width;
      return;
    }
    this.dragging = true;
    this.zone.run(() => {
      this.closeOthers(line);
      record.width = width;
    });
  }

  private release(point: Touch | MouseEvent, event: Event): void {
    const { line } = this;
    if (!line) return;
    clearTimeout(this.timeout);
    const dx = this.oX - point.clientX;
    const isSwipe = Math.abs(this.oY - point.clientY) < SWIPE && Math.abs(dx) > SWIPE;
    if (isSwipe && this.list.hasPanel(line.isCategory)) {
      if (event.type === 'touchend') this.suppressClick = true;
      else swallowClick();
      this.zone.run(() => this.settle(line, dx > 0, event));
      this.forget();
    } else {
      this.cancel();
    }
    if (!this.longClick) return;
    event.stopPropagation();
    setTimeout(() => {
      this.zone.run(() => this.list.onLongClick.emit({ item: line.record }));
      this.longClick = false;
    }, AFTER_RELEASE);
  }

  /** Lets the panel stand where the swipe has brought it. */
  private settle(line: PressedLine, open: boolean, event: Event): void {
    const { record } = line;
    const wasOpen = Boolean(record.visible);
    this.closeOthers(line);
    record.width = null;
    if (this.list.actionsBarred(line)) return;
    if (open !== wasOpen) event.stopPropagation();
    record.visible = open;
  }

  private closeOthers({ record, isCategory }: PressedLine): void {
    const { visible } = record;
    this.list.resetVisible(true, isCategory);
    record.visible = visible;
  }

  /** Back to how it was before the press. */
  private cancel(): void {
    clearTimeout(this.timeout);
    const { line, dragging } = this;
    this.forget();
    if (dragging) this.zone.run(() => (line!.record.width = null));
  }

  private forget(): void {
    this.line = null;
    this.element = null;
    this.dragging = false;
  }
}

/** The mouse clicks where it lets go, be it on a button of the panel. */
function swallowClick(): void {
  const swallow = (event: Event): void => {
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => document.removeEventListener('click', swallow, true));
}
