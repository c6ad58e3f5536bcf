import { Component, Input } from '@angular/core';
import { interval, type Subscription } from 'rxjs';
import type { FrameEntry } from '../../core/ui/frames.service';
import { BaseControlComponent } from '../base/base-control.component';
import { ButtonComponent } from '../button/button.component';

/** So long a press can be taken back, in seconds. */
const SECONDS = 5;
/** So long the button is busy afterwards, whatever the screen does. */
const BUSY = 10_000;

/**
 * Deletes when its countdown is over; a second press before that cancels, and so does leaving the page: another record may
 * come to it before it has gone. `onClick` says that it is time.
 */
@Component({
  selector: 'app-delete-button',
  imports: [ButtonComponent],
  template: `
    <app-button
      [presentation]="presentation === 'settings' ? 'settings' : 'legacy'"
      [icon]="presentation === 'settings' ? 'delete' : null"
      [title]="title"
      [loading]="loading"
      [vibrate]="vibrate"
      (onClick)="click()"
    />
  `,
  styleUrl: './delete-button.component.css',
  host: { '[class.compact]': 'compact' },
})
export class DeleteButtonComponent extends BaseControlComponent {
  @Input() buttonTitle?: string | null;
  @Input() compact = false;
  @Input() presentation: 'legacy' | 'settings' = 'legacy';

  protected loading = false;

  private countdown: Subscription | null = null;
  /** Where it was pressed. */
  private page?: FrameEntry;
  private elapsed = SECONDS;

  override onInit(): void {
    this.listen(this.frames.frameSub(), (page) => {
      if (page !== this.page) this.stop();
    });
  }

  protected get title(): string {
    const { main } = this.ui.lcl;
    if (this.countdown) return main.deleting.replace(':timer', String(this.elapsed));
    return this.buttonTitle || main.delete;
  }

  protected click(): void {
    if (this.countdown) {
      this.stop();
      return;
    }
    const start = performance.now();
    this.page = this.frames.entry(this.frames.frameCurrent, this.frames.subFrameCurrent);
    this.elapsed = SECONDS;
    this.countdown = this.listen(interval(1000), () => {
      this.elapsed = SECONDS - Math.floor((performance.now() - start) / 1000);
      if (this.elapsed > 0) return;
      this.stop();
      this.loading = true;
      this.after(BUSY, () => (this.loading = false));
      this.onClick.emit();
    });
  }

  private stop(): void {
    this.countdown?.unsubscribe();
    this.countdown = null;
  }
}
