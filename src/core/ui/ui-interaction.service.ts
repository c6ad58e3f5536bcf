import { Injectable } from '@angular/core';
import type { Room, RoomDevice } from '../records/home';
import type { FramesService } from './frames.service';

/** An entry of the context menu sheet. What its id means is known to whoever builds the menu. */
export interface ContextMenuItem {
  id: number;
  title: string;
  /** "switcher" and "slider" put a control into the entry, which writes `value`. */
  type?: string;
  value?: unknown;
  params?: {
    valueMin?: number;
    valueMax?: number;
    valueStep?: number;
    unit?: string;
    legend?: unknown;
    functionIndex?: number;
  };
  data?: { device?: RoomDevice; room?: Room | null };
  /** Who built the menu and waits for the choice. The menus of tiles have none: the open page takes those. */
  owner?: object;
}

/** Where a navigation click was going when the question held it back. */
export interface ClickEmitter {
  emit(data: unknown): void;
}

type MarkedFrames = Pick<FramesService, 'frameCurrent' | 'subFrameCurrent' | 'entry'>;

/** Functions that a tile offers in its context menu. */
const SHORTCUTS = ['power', 'speed', 't_set'];

/** Unsaved changes with the one question dialog that serves everybody, the context menu, and two overlays. */
@Injectable({ providedIn: 'root' })
export class UiInteractionService {
  /** The page with unsaved changes. */
  needToSaveFrame: string | null = null;
  needToSaveSubFrame: string | null = null;

  questionVisible = false;
  questionText1 = '';
  questionText2 = '';
  /** The confirming and the refusing button; one without a text is not there. */
  questionButton1Text = '';
  questionButton2Text = '';
  questionYes: (() => void) | null = null;
  questionNo: (() => void) | null = null;
  /** The open question is the one about unsaved changes. */
  asksToLeave = false;

  /** The click that raised the question: goes on when the user confirms. */
  backEvent: ClickEmitter | null = null;
  backEventData: unknown = null;

  /** Closes what covers the whole window, like a camera: back does that first. */
  covering: (() => void) | null = null;

  menu: ContextMenuItem[] | null = null;
  intercomVisible = false;
  headerNotificationsVisible = false;

  needToSave(on: boolean, frames: Pick<MarkedFrames, 'frameCurrent' | 'subFrameCurrent'>): void {
    this.needToSaveFrame = on ? frames.frameCurrent : null;
    this.needToSaveSubFrame = on ? frames.subFrameCurrent : null;
    // Saved while the user was asked: a yes would lead one page too far.
    if (!on && this.asksToLeave) this.questionVisible = this.asksToLeave = false;
  }

  /** Asks when the current page has unsaved changes; else goes on with `action`. */
  clickBack(frames: MarkedFrames, action: () => void): void {
    if (this.covering) this.covering();
    else if (this.isMarked(frames)) this.ask(null, null);
    else action();
  }

  /** The same for a click that leads out of the view: any page with unsaved changes counts. */
  clickOutside(frames: MarkedFrames, emitter: ClickEmitter, data: unknown, action: () => void): void {
    if (this.hasUnsavedChanges(frames)) this.ask(emitter, data);
    else action();
  }

  /** On the current page, or on any other one. */
  hasUnsavedChanges(frames: MarkedFrames): boolean {
    return this.isMarked(frames) || frames.entry(this.needToSaveFrame, this.needToSaveSubFrame) !== undefined;
  }

  showContextMenu(items: ContextMenuItem[] | null): void {
    this.menu = items;
  }

  getDeviceContextMenu(device: RoomDevice, room: Room | null, extendedTitle: string): ContextMenuItem[] {
    const data = { device, room };
    const items = (device.functions ?? []).map(({ type, title }, id): ContextMenuItem => {
      return { id, data, title: [title].flat().join(' '), type };
    });
    return [
      ...items.filter((item) => SHORTCUTS.includes(item.type!)),
      { id: -1, data, title: extendedTitle },
    ];
  }

  clickContextMenu(item: ContextMenuItem, action: (item: ContextMenuItem) => void): void {
    action(item);
  }

  showIntercom(on = true): void {
    this.intercomVisible = on;
  }

  headerNotificationsNext(): void {
    this.headerNotificationsVisible = !this.headerNotificationsVisible;
  }

  private isMarked({ frameCurrent, subFrameCurrent }: MarkedFrames): boolean {
    return (
      this.needToSaveFrame !== null &&
      this.needToSaveFrame === frameCurrent &&
      this.needToSaveSubFrame === subFrameCurrent
    );
  }

  private ask(emitter: ClickEmitter | null, data: unknown): void {
    this.backEvent = emitter;
    this.backEventData = data;
    this.questionVisible = this.asksToLeave = true;
  }
}
