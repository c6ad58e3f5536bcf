import { Injectable, NgZone } from '@angular/core';
import { Platform } from '../core/platform/platform';
import { Layers } from '../core/ui/layers';
import { UiService } from '../core/ui/ui.service';

/** Where the way back ends. */
const STARTS = new Set(['rooms/rooms', 'welcome/welcome']);

const stepOf = (state: unknown): number => (state as { step?: number } | null)?.step ?? 0;

/**
 * The browser's Back does what the back button of phones does. It is told only while the browser's history holds a step
 * within the program, so every page that opens leaves one there, and everything that lies over a page.
 */
@Injectable({ providedIn: 'root' })
export class BrowserBack {
  private step = stepOf(history.state);
  private page = '';
  private goingBack = false;

  constructor(
    private readonly ui: UiService,
    private readonly zone: NgZone,
    private readonly layers: Layers,
    platform: Platform,
  ) {
    if (platform.native) return;
    this.page = this.openPage;
    ui.frames.frameSub().subscribe(() => this.follow());
    layers.opened.subscribe(() => this.addStep());
    // Outside, so that what has been closed is gone when the work in the zone is done.
    zone.runOutsideAngular(() => addEventListener('popstate', ({ state }) => this.popped(stepOf(state))));
  }

  private get openPage(): string {
    const { frameCurrent, subFrameCurrent } = this.ui.frames;
    return `${frameCurrent}/${subFrameCurrent}`;
  }

  /** The header is told of a page more than once. */
  private follow(): void {
    if (this.openPage === this.page) return;
    this.page = this.openPage;
    if (!this.goingBack && !STARTS.has(this.page)) this.addStep();
  }

  private popped(step: number): void {
    const isForward = step > this.step;
    this.step = step;
    if (isForward) return;
    if (this.zone.run(() => this.layers.closeTop())) {
      this.keepStep();
      return;
    }
    if (STARTS.has(this.page)) {
      // Steps may be left of what was closed by other ways: on to where the browser was before.
      history.back();
      return;
    }
    this.goingBack = true;
    this.zone.run(() => this.goBack());
    this.goingBack = false;
    this.keepStep();
  }

  /** It may all have stayed: a page that asks about what was not saved, a call that rings, the layer below. */
  private keepStep(): void {
    if (this.step === 0 && (this.layers.open || !STARTS.has(this.page))) this.addStep();
  }

  /** The statistics keep every step back for themselves: where the header offers none, the way leads home. */
  private goBack(): void {
    if (this.page === 'stats/stats' && !this.ui.frames.entry('stats', 'stats')?.back)
      this.ui.showView('rooms');
    else this.ui.clickBack();
  }

  private addStep(): void {
    history.pushState({ ...history.state, step: ++this.step }, '');
  }
}
