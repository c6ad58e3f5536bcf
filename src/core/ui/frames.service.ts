import { Injectable } from '@angular/core';
import { Observable, Subject } from 'rxjs';
import type { RoomDevice } from '../records/home';
import type { RoleFunctions } from '../records/hub';
import { activeTab } from '../home/active-tab';
import { clientWidth } from '../helpers/dom';
import {
  createFramesTable,
  type FrameEntry,
  type FramesTable,
  type FrameTexts,
  type HeaderItem,
} from './frames-table';
import type { ScrollTarget } from './ui-events.service';

export type { FrameEntry, HeaderItem };

/** Items that a page puts at the end of the strip under the header. They go with the page. */
export interface HeaderItemsEx {
  class: string | Record<string, boolean>;
  items: { id: number; title: string; class: string }[];
}

/** What the frames use of the facade. */
export interface FramesUi extends FrameTexts {
  functions?: RoleFunctions;
  storage: { animationTimeout: number };
  error: { log(...values: unknown[]): void };
  /** Where the open page stands. */
  scrollTop: number;
}

export interface ToolbarButton {
  button: string;
  value: unknown;
}

export interface RefChange {
  ref: string;
  data: unknown;
}

type Timer = ReturnType<typeof setTimeout>;

/** Views that stand beside each other need this much room. */
const WIDE = 900;

/**
 * Which page of which view is open, and how one gives way to another. `frameCurrent` and `subFrameCurrent` are where
 * the latest switch leads; `frame` and `subFrame` follow when its animation is over.
 */
@Injectable({ providedIn: 'root' })
export class FramesService {
  /** Set by the facade, like the stream on which every switch scrolls the content: to the top, or back to where one was. */
  ui: FramesUi | null = null;
  scrollSubject = new Subject<ScrollTarget | null>();

  frameCurrent: string | null = null;
  subFrameCurrent: string | null = null;
  frame: string | null = null;
  subFrame: string | null = null;

  title = '';
  headerItems: HeaderItem[] | null = null;
  headerItemsEx: HeaderItemsEx | null = null;
  headerVisible = false;
  /** The cards under the header: the plain flag keeps one drawn while it leaves, the second says where it goes. */
  roomVisible = false;
  roomVisible2 = false;
  deviceVisible = false;
  deviceVisible2 = false;
  toolbarHidden = false;

  /** The columns beside an open room and an open device on wide screens. */
  readonly roomsMenu: FrameEntry = { visible: false, animation: 'fadeInLeft' };
  readonly devicesMenu: FrameEntry = { visible: false, animation: 'fadeInLeft' };

  readonly table = createFramesTable(
    () => this.ui,
    () => this.subFrameCurrent,
  );

  readonly frameSubject = new Subject<FrameEntry>();
  readonly headerSubject = new Subject<HeaderItem>();
  private readonly toolbarSubject = new Subject<string>();
  private readonly toolbarExSubject = new Subject<ToolbarButton>();
  private readonly refSubject = new Subject<RefChange>();

  private switchedAt = -Infinity;
  private settling?: Timer;
  private headerTimer?: Timer;
  private roomTimer?: Timer;
  private deviceTimer?: Timer;

  /** The page, when the table has it: for views and pages whose names come from outside. */
  entry(view: string | null, subFrame: string | null): FrameEntry | undefined {
    const pages = this.pages(view);
    return pages && subFrame !== null && Object.hasOwn(pages, subFrame) ? pages[subFrame] : undefined;
  }

  /** A page is still on its way out to the one that its back link names. */
  get isGoingBack(): boolean {
    const { frame, subFrame } = this;
    return frame === this.frameCurrent && this.entry(frame, subFrame)?.back === this.subFrameCurrent;
  }

  get canEditDashboard(): boolean {
    return Boolean(this.ui?.functions?.['edit_dashboard']);
  }

  /**
   * Opens a page; a view without one opens with its first. While a switch within the rooms is still moving, a second
   * one is ignored unless forced: it comes from the same tap. `callback` runs when the new page has come to rest.
   */
  setCurrent(
    view: string,
    subFrame: string | null = null,
    title: string | null = null,
    back = false,
    callback: (() => void) | null = null,
    force = false,
  ): void {
    const now = performance.now();
    const inRooms = view === 'rooms' && this.frameCurrent === 'rooms';
    if (!force && inRooms && now - this.switchedAt < this.animationTime) return;
    this.switchedAt = now;

    const page = subFrame ?? Object.keys(this.pages(view) ?? {})[0];
    const target = this.entry(view, page);
    if (!target) return;
    this.ui?.error.log('setCurrent', view, page);

    const wide = clientWidth() >= WIDE;
    showMenu(this.roomsMenu, wide && view === 'rooms' && page === 'room');
    showMenu(this.devicesMenu, wide && view === 'rooms' && (page === 'device1' || page === 'device2'));
    if (view === this.frameCurrent && page === this.subFrameCurrent) return;

    clearTimeout(this.settling);
    if (this.frame !== this.frameCurrent || this.subFrame !== this.subFrameCurrent) this.settle();

    if (title !== null) setTimeout(() => (this.title = title));

    const leaving = this.entry(this.frame, this.subFrame);
    if (leaving) {
      const [out, into] = movement(view !== this.frame, back);
      leaving.animation = staysBeside(leaving) ? '' : out;
      target.animation = staysBeside(target) && this.subFrame !== 'stats' ? '' : into;
    }

    if (this.current && this.ui) this.current.scrollTop = this.ui.scrollTop;
    target.visible = true;
    this.frameCurrent = view;
    this.subFrameCurrent = page;
    this.headerItemsEx = null;
    this.updateHeaderItems();
    setTimeout(() => this.scrollSubject.next(back ? { y: target.scrollTop } : null));
    this.frameSubject.next(target);
    // Whoever heard of the new page may have gone on to another one.
    if (this.current !== target) return;

    this.settling = this.afterAnimation(() => {
      this.settle();
      callback?.();
    });
  }

  /**
   * Goes to `target`, or to where the page's back link leads. Whoever turns round while the next page is still moving
   * in returns to the one that it replaces; a second tap on the way back leads no further.
   */
  goBack(
    title: string | null = null,
    callback: (() => void) | null = null,
    target: string | null = null,
  ): void {
    const { frame, subFrame } = this;
    if (frame === null) return;
    const turnsRound = frame === this.frameCurrent && this.current?.back === subFrame;
    const back = turnsRound ? subFrame : this.entry(frame, subFrame)?.back;
    this.setCurrent(frame, target ?? (typeof back === 'string' ? back : null), title, true, callback);
  }

  getVisible(subFrame: string, view = this.frame): boolean {
    const entry = this.entry(view, subFrame);
    return entry !== undefined && (staysBeside(entry) || entry.visible);
  }

  getVisibleEx(subFrames: readonly string[]): boolean {
    return subFrames.some((subFrame) => this.getVisible(subFrame));
  }

  getAnimation(subFrame: string, view = this.frame): string {
    return this.entry(view, subFrame)?.animation ?? '';
  }

  getVisibleFrame(): string | null {
    return this.frame;
  }

  frameSub(): Observable<FrameEntry> {
    return this.frameSubject;
  }

  /** Makes the header look at the current page again. */
  frameSubUpdate(): void {
    if (this.current) this.frameSubject.next(this.current);
  }

  toolbarSub(): Observable<string> {
    return this.toolbarSubject;
  }

  toolbarExSub(): Observable<ToolbarButton> {
    return this.toolbarExSubject;
  }

  toolbarClick(button: string, value: unknown = null): void {
    if (button === 'toolbar-hide') this.toolbarHidden = true;
    if (button === 'toolbar-show') this.toolbarHidden = false;
    if (value === null) this.toolbarSubject.next(button);
    else this.toolbarExSubject.next({ button, value });
  }

  headerSub(): Observable<HeaderItem> {
    return this.headerSubject;
  }

  /** Tells other pages that data they show has changed. */
  refChange(ref: string, data: unknown = null): void {
    this.refSubject.next({ ref, data });
  }

  refSub(): Observable<RefChange> {
    return this.refSubject;
  }

  /** Brings the tabs and the cards under the header in line with the current page. */
  updateHeaderItems(): void {
    clearTimeout(this.headerTimer);
    clearTimeout(this.roomTimer);
    clearTimeout(this.deviceTimer);
    const entry = this.current;
    if (!entry) return;

    const { headerItems } = entry;
    const showTabs = () => {
      this.headerVisible = true;
      this.headerItems = headerItems!;
    };
    const hideTabs = () => {
      this.headerVisible = false;
      this.headerTimer = this.afterAnimation(() => (this.headerItems = null));
    };
    if (!headerItems?.length) this.headerTimer = setTimeout(hideTabs);
    else if (entry.deviceVisible) showTabs();
    else this.headerTimer = setTimeout(showTabs);

    this.roomVisible2 = Boolean(entry.roomVisible);
    if (entry.roomVisible) this.roomVisible = true;
    else this.roomTimer = this.afterAnimation(() => (this.roomVisible = false));

    this.deviceVisible2 = Boolean(entry.deviceVisible);
    if (entry.deviceVisible) this.deviceVisible = true;
    else this.deviceTimer = this.afterAnimation(() => (this.deviceVisible = false));
  }

  setHeaderItems(items: HeaderItem[] | null): void {
    setTimeout(() => (this.headerItems = items));
  }

  /** Makes the tabs of a device's page from what the hub says about the device. */
  setDeviceHeaderItems(subFrame: string, device: RoomDevice): void {
    const entry = this.entry('rooms', subFrame);
    if (!entry) return;
    const tabs = (device.header_items ?? []).map((item) => ({
      ...item,
      title: () => item.title,
      active: () => activeTab(device) === item.ident,
    }));
    entry.headerItems = tabs.length ? tabs : null;
  }

  updateHeaderItemsEx(items: HeaderItemsEx | null): void {
    this.headerItemsEx = items;
    this.ui?.error.log('FramesService.updateHeaderItemsEx', items);
  }

  private get current(): FrameEntry | undefined {
    return this.entry(this.frameCurrent, this.subFrameCurrent);
  }

  private get animationTime(): number {
    return this.ui?.storage.animationTimeout ?? 0;
  }

  private pages(view: string | null): Record<string, FrameEntry> | undefined {
    return view !== null && Object.hasOwn(this.table, view)
      ? this.table[view as keyof FramesTable]
      : undefined;
  }

  /** The latest switch is over: its page stays, the one before it goes. */
  private settle(): void {
    const left = this.entry(this.frame, this.subFrame);
    if (left) left.visible = false;
    this.frame = this.frameCurrent;
    this.subFrame = this.subFrameCurrent;
  }

  private afterAnimation(action: () => void): Timer | undefined {
    if (this.animationTime > 0) return setTimeout(action, this.animationTime);
    action();
    return undefined;
  }
}

function showMenu(menu: FrameEntry, visible: boolean): void {
  if (visible) menu.animation = 'fadeInLeft';
  else if (menu.visible) menu.animation = 'fadeOutLeft';
  menu.visible = visible;
}

/** How the old page leaves and the new one comes. */
function movement(otherView: boolean, back: boolean): [string, string] {
  if (otherView) return ['fadeOut', 'fadeIn'];
  return back ? ['fadeOutRight', 'fadeInLeft'] : ['fadeOutLeft', 'fadeInRight'];
}

function staysBeside(entry: FrameEntry): boolean {
  return entry.width !== undefined && clientWidth() >= entry.width;
}
