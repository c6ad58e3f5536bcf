import { Component, Input } from '@angular/core';
import { filter, fromEvent, interval, merge, type Subscription } from 'rxjs';
import { BaseControlComponent } from '../base/base-control.component';
import { ButtonComponent } from '../button/button.component';

/** So long a press can be taken back, in seconds. */
const SECONDS = 5;
/** So long the button is busy afterwards, whatever the screen does. */
const BUSY = 10_000;

/**
 * Deletes when its countdown is over. Whatever is pressed before that cancels, "Save" above all, and so does leaving the
 * page. `onClick` says that it is time.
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
  private elapsed = SECONDS;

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
    this.elapsed = SECONDS;
    this.countdown = this.listen(interval(1000), () => {
      this.elapsed = SECONDS - Math.floor((performance.now() - start) / 1000);
      if (this.elapsed > 0) return;
      this.stop();
      this.loading = true;
      this.after(BUSY, () => (this.loading = false));
      this.onClick.emit();
    });
    this.countdown.add(this.changesOfMind().subscribe(() => this.stop()));
  }

  private changesOfMind() {
    const { frames, element } = this;
    const here = frames.entry(frames.frameCurrent, frames.subFrameCurrent);
    const presses = ['click', 'keydown'].map((type) => fromEvent(document, type, { capture: true }));
    return merge(
      frames.frameSub().pipe(filter((page) => page !== here)),
      merge(...presses).pipe(filter(({ target }) => !element.nativeElement.contains(target as Node))),
    );
  }

  private stop(): void {
    this.countdown?.unsubscribe();
    this.countdown = null;
  }
}
