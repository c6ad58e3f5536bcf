import { Injectable } from '@angular/core';
import type { DeviceFunction, Room, RoomDevice } from '../records/home';
import type { FramesService } from './frames.service';

/** An entry of the context menu sheet. What its id means is known to whoever builds the menu. */
export interface ContextMenuItem {
  id: number;
  title: string;
  /** "switcher" and "slider" put a control into the entry, which writes `value`. */
  type?: string;
  value?: unknown;
  /** The value whose command the hub has not answered yet, and the value whose command failed. */
  loading?: unknown;
  error?: unknown;
  params?: {
    valueMin?: number;
    valueMax?: number;
    valueStep?: number;
    unit?: string;
    legend?: unknown;
  };
  data?: { device?: RoomDevice; room?: Room | null; func?: DeviceFunction };
  /** Who built the menu and waits for the choice. The menus of tiles have none: the open page takes those. */
  owner?: object;
}

/** Where a navigation click was going when the question held it back. */
export interface ClickEmitter {
  emit(data: unknown): void;
}

type ShownPage = Pick<FramesService, 'frameCurrent' | 'subFrameCurrent'>;
type MarkedFrames = ShownPage & Pick<FramesService, 'entry'>;

/** What is asked by `UiService.ask()`. */
type Question = Pick<UiInteractionService, 'questionText1' | 'questionText2' | 'questionYes' | 'questionNo'>;

/** Functions that a tile offers in its context menu. */
const SHORTCUTS = ['power', 'speed', 't_set'];

/** Unsaved changes with the one question dialog that serves everybody, the context menu, and two overlays. */
@Injectable({ providedIn: 'root' })
export class UiInteractionService {
  /** The page with unsaved changes. */
  needToSaveFrame: string | null = null;
  needToSaveSubFrame: string | null = null;
  /** The answer that the save of the open page waits for. */
  private save: Promise<unknown> | null = null;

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
  private waiting: Question[] = [];

  /** The click that raised the question: goes on when the user confirms. */
  backEvent: ClickEmitter | null = null;
  backEventData: unknown = null;

  menu: ContextMenuItem[] | null = null;
  intercomVisible = false;
  headerNotificationsVisible = false;

  needToSave(on: boolean, frames: ShownPage): void {
    this.needToSaveFrame = on ? frames.frameCurrent : null;
    this.needToSaveSubFrame = on ? frames.subFrameCurrent : null;
    // What has changed since is not in it.
    if (on) this.save = null;
    // Saved while the user was asked: a yes would lead one page too far.
    if (!on && this.asksToLeave) this.questionVisible = this.asksToLeave = false;
  }

  /**
   * The current page is being saved until the hub's `answer` has come: nobody is asked about it meanwhile. `unanswered` is
   * called when nobody has said what became of it.
   */
  async saving<T>(answer: Promise<T>, frames: ShownPage, unanswered: () => void): Promise<T> {
    this.save = answer;
    try {
      return await answer;
    } catch (error) {
      if (!error) unanswered();
      // The page was left while its save was on its way: there is nothing any more to ask about.
      if (this.needToSaveFrame !== frames.frameCurrent) this.needToSave(false, frames);
      throw error;
    } finally {
      if (this.save === answer) this.save = null;
    }
  }

  /** A yes must mean what was read: while another question is open, this one waits. */
  askInTurn(question: Question): void {
    this.waiting.push(question);
    this.askNext();
  }

  askNext(): void {
    if (!this.questionVisible && this.waiting.length)
      Object.assign(this, this.waiting.shift(), { questionVisible: true });
  }

  /** They make no sense any more: the answer is no. */
  dropQuestions(): void {
    const dropped = [this, ...this.waiting];
    this.waiting = [];
    this.questionVisible = false;
    for (const { questionNo } of dropped) questionNo?.();
  }

  /** Asks when the current page has unsaved changes; else goes on with `action`. */
  clickBack(frames: MarkedFrames, action: () => void): void {
    if (this.isMarked(frames) && !this.save) this.ask(null, null);
    else {
      if (this.isMarked(frames)) this.needToSave(false, frames);
      action();
    }
  }

  /** The same for a click that leads out of the view: any page with unsaved changes counts. */
  clickOutside(frames: MarkedFrames, emitter: ClickEmitter, data: unknown, action: () => void): void {
    if (this.hasUnsavedChanges(frames)) this.ask(emitter, data);
    else action();
  }

  /** On the current page, or on any other one. */
  hasUnsavedChanges(frames: MarkedFrames): boolean {
    return !this.save && frames.entry(this.needToSaveFrame, this.needToSaveSubFrame) !== undefined;
  }

  showContextMenu(items: ContextMenuItem[] | null): void {
    this.menu = items;
  }

  getDeviceContextMenu(device: RoomDevice, room: Room | null, extendedTitle: string): ContextMenuItem[] {
    const data = { device, room };
    const items = (device.functions ?? []).map((func, id): ContextMenuItem => {
      return { id, data: { ...data, func }, title: [func.title].flat().join(' '), type: func.type };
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

  private isMarked({ frameCurrent, subFrameCurrent }: ShownPage): boolean {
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
