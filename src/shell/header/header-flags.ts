/*
 * Turns page entries into the on and off states and fade names of the header's buttons. `follow`
 * goes through the listed flags and settles edit last, since edit looks at what save and filter
 * have become. A wanted button is on at once; an unwanted one normally stays on until its timer in
 * `leaving` fires, and wanting it again cancels that timer. The owner has to call `end`, or
 * pending timers still change the flags.
 */
import type { FrameEntry, FramesService } from '../../core/ui/frames.service';
import type { StorageService } from '../../core/store/storage.service';

export type HeaderFlag =
  | 'back'
  | 'intercom'
  | 'record'
  | 'values'
  | 'add'
  | 'save'
  | 'find'
  | 'filter'
  | 'readAll'
  | 'lite'
  | 'edit';

/**
 * Edit is not listed, because `follow` handles it after any list it is given.
 */
const FLAGS: HeaderFlag[] = [
  'back',
  'intercom',
  'record',
  'values',
  'add',
  'save',
  'find',
  'filter',
  'readAll',
  'lite',
];
const ON_THE_LEFT = new Set<HeaderFlag>(['back', 'intercom', 'record']);

const side = (flag: HeaderFlag): string => (ON_THE_LEFT.has(flag) ? 'Left' : 'Right');

/** Which buttons the header offers. They come at once and go when they have faded. */
export class HeaderFlags {
  readonly on: Partial<Record<HeaderFlag, boolean>> = {};
  /** The last fade of each button. */
  readonly animation: Partial<Record<HeaderFlag | 'menu' | 'cancel', string>> = { menu: 'fadeInLeft' };
  /** The menu button and the back button take turns in the same place. */
  menu = true;

  private editShowTimeout?: ReturnType<typeof setTimeout>;
  /**
   * Fades out that still run, by button name, the menu's among them.
   */
  private readonly leaving = new Map<string, ReturnType<typeof setTimeout>>();

  constructor(
    private readonly frames: FramesService,
    private readonly storage: StorageService,
    private readonly windowWidth: () => number,
  ) {}

  /**
   * With an empty list only edit is brought up to date.
   */
  follow(entry: FrameEntry, flags: HeaderFlag[] = FLAGS): void {
    for (const flag of flags) {
      if (flag === 'back') this.followBack(entry);
      else this.followButton(entry, flag);
    }
    this.followEdit(entry);
  }

  end(): void {
    clearTimeout(this.editShowTimeout);
    for (const timer of this.leaving.values()) clearTimeout(timer);
  }

  private followButton(entry: FrameEntry, flag: HeaderFlag): void {
    if (entry[flag]) this.show(flag);
    else this.hide(flag);
  }

  private show(flag: HeaderFlag): void {
    clearTimeout(this.leaving.get(flag));
    // A button that is on and not leaving keeps its animation; `delete` is true for one that was
    // leaving, and that one fades in again.
    if (this.on[flag] && !this.leaving.delete(flag)) return;
    this.animation[flag] = `fadeIn${side(flag)}`;
    this.on[flag] = true;
  }

  private hide(flag: HeaderFlag): void {
    // Starting the fade again would put off its end with each new entry.
    if (!this.on[flag] || this.leaving.has(flag)) return;
    this.animation[flag] = `fadeOut${side(flag)}`;
    this.later(flag, () => (this.on[flag] = false));
  }

  /** Where the page that back leads to stands beside this one, there is nothing to go back to. */
  private followBack(entry: FrameEntry): void {
    const target =
      typeof entry.back === 'string' ? this.frames.entry(this.frames.frame, entry.back) : undefined;
    // Back goes without a fade here, so its timer must not stay behind.
    if (!entry.ignoreWidth && target?.width && this.windowWidth() >= target.width) {
      clearTimeout(this.leaving.get('back'));
      this.leaving.delete('back');
      this.on.back = false;
      this.showMenu();
      return;
    }
    this.followButton(entry, 'back');
    if (this.on.back && entry.back) {
      this.animation.menu = 'fadeOutLeft';
      this.later('menu', () => (this.menu = false));
    } else {
      this.showMenu();
    }
  }

  private showMenu(): void {
    clearTimeout(this.leaving.get('menu'));
    this.leaving.delete('menu');
    this.animation.menu = 'fadeInLeft';
    this.menu = true;
  }

  /** Edit takes the place of save and filter, so it waits until they have left. */
  private followEdit(entry: FrameEntry): void {
    clearTimeout(this.editShowTimeout);
    // `on.save` stays true while save fades, so the place counts as taken until then.
    const placeTaken = (this.on.save || this.on.filter) && !entry.save && !entry.filter;
    if (!entry.edit || this.on.edit || !placeTaken) {
      this.followButton(entry, 'edit');
      return;
    }
    const show = () => {
      const { frameCurrent, subFrameCurrent } = this.frames;
      if (this.frames.entry(frameCurrent, subFrameCurrent) === entry && entry.edit) this.show('edit');
    };
    this.editShowTimeout = this.storage.setAnimationTimeout(show);
  }

  private later(name: string, action: () => void): void {
    clearTimeout(this.leaving.get(name));
    const timer = this.storage.setAnimationTimeout(() => {
      this.leaving.delete(name);
      action();
    });
    // Without a handle nothing is noted, and the button does not count as leaving.
    if (timer) this.leaving.set(name, timer);
  }
}
