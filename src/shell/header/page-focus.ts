import type { InputModalityDetector, LiveAnnouncer } from '@angular/cdk/a11y';
import type { FramesService } from '../../core/ui/frames.service';

const CONTROLS = 'a[href], button, input, select, textarea, [tabindex]';

interface Step {
  page: string;
  /** What led on from there. */
  opener: Element | null;
  /** Its place among the controls, for a page that is drawn anew. */
  control: number;
  /** The same for a button of the header. */
  button: string;
}

/**
 * Takes those who use the keyboard along when pages change: to the heading of the new page, and on the way back to the
 * control that they came from. Everybody else who listens is told the heading.
 */
export class PageFocus {
  private page: string;
  private view: string | null;
  private trail: Step[] = [];
  private pressed: Element | null = null;

  constructor(
    private readonly frames: FramesService,
    private readonly announcer: LiveAnnouncer,
    private readonly input: Pick<InputModalityDetector, 'mostRecentModality'>,
    private readonly heading: () => HTMLElement | undefined,
    /** Does something when the new page has come to rest. */
    private readonly later: (work: () => void) => void,
  ) {
    this.page = frames.subFrameCurrent ?? '';
    this.view = frames.frameCurrent;
  }

  /** A header that comes together with its page: what was pressed went with the screen before. */
  begin(): void {
    this.later(() => {
      const isLost = document.activeElement === document.body;
      if (isLost && this.input.mostRecentModality === 'keyboard') this.heading()?.focus();
    });
  }

  /** Many buttons go with what they have saved. */
  keep(): void {
    this.pressed = document.activeElement;
  }

  /** To be called whenever something may have gone from the page. */
  check(): void {
    if (!this.pressed || this.pressed.isConnected) return;
    this.pressed = null;
    if (document.activeElement === document.body) this.heading()?.focus();
  }

  /** To be called whenever the header hears of a page; it is told of some more than once. Whether it was another one. */
  follow(): boolean {
    const { frameCurrent: view, subFrameCurrent: page } = this.frames;
    if (page === null || (view === this.view && page === this.page)) return false;
    const opener = document.activeElement as HTMLElement | null;
    const from = view === this.view ? this.leave(page, opener) : undefined;
    if (view !== this.view) this.trail = [];
    [this.view, this.page] = [view, page];
    this.pressed = null;

    // What was pressed may be gone already, and the focus with it.
    const byKeyboard = this.input.mostRecentModality === 'keyboard';
    const left = opener?.closest('app-frame');
    this.later(() => {
      if (view !== this.frames.frameCurrent || page !== this.frames.subFrameCurrent) return;
      if (!byKeyboard) {
        void this.announcer.announce(this.frames.title);
        return;
      }
      // The new page may have put the focus somewhere itself.
      const focused = document.activeElement;
      const isLost = focused === document.body || focused === opener || left?.contains(focused);
      if (!isLost && opener?.isConnected) return;
      (this.wayBack(from) ?? this.heading())?.focus();
    });
    return true;
  }

  /** Notes where the way went on; on the way back, tells where that was. */
  private leave(next: string, opener: HTMLElement | null): Step | undefined {
    const known = this.trail.findIndex(({ page }) => page === next);
    if (known >= 0) return this.trail.splice(known)[0];
    const control = opener ? this.controls(this.page).indexOf(opener) : -1;
    const button = opener?.closest('app-header') ? opener.id : '';
    this.trail.push({ page: this.page, opener, control, button });
    return undefined;
  }

  /** A list that has grown meanwhile has another control in the same place. */
  private wayBack(from?: Step): HTMLElement | null | undefined {
    if (!from) return null;
    const controls = this.controls(from.page);
    const known = controls.find((control) => control === from.opener) ?? controls[from.control];
    return document.getElementById(from.button) ?? known;
  }

  /** Views without frames draw a page before those that it leads to, which may still be on their way out. */
  private controls(page: string): HTMLElement[] {
    const place = document.querySelector(`app-frame#${page}`) ?? document.querySelector('[role=main]');
    return [...(place?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])];
  }
}
