/*
 * Shows a short text over the field on a tap and takes it away on a second tap, on a tap at the
 * text or when the reading time is over. All three ways end in `hideDesc`, which lets the note
 * fade before it leaves the DOM. One timer slot serves both the reading time and the fade, so
 * starting one has to cancel the other.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';

/** Long enough to read it twice. */
const READING_TIME = 30_000;

/** The mark beside a field's title that explains the field when it is tapped. */
@Component({
  selector: 'app-explanation',
  imports: [SvgIconComponent],
  template: `
    <button
      type="button"
      [attr.aria-label]="ui.names.explain"
      [attr.aria-expanded]="desc.show"
      (click)="showDesc($event)"
    >
      <svg-icon name="exclamation" />
    </button>
    @if (desc.show) {
      <div role="note" [class]="ui.getAnimationClasses(desc.class, 'text')" (click)="hideDesc($event)">
        {{ text }}
      </div>
    }
  `,
  styles: `
    button {
      display: flex;
      margin: -13px -9px;
      padding: 13px;
      border: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
      --icon-width: 18px;
      --icon-height: 18px;
    }

    button:focus-visible {
      outline-offset: -8px;
    }

    .text {
      position: absolute;
      top: 24px;
      left: 0;
      right: 0;
      z-index: 3;
      padding: 12px 16px;
      border-radius: var(--radius-control);
      background: var(--tooltip-background);
      box-shadow: var(--shadow-menu);
      font: var(--font-body);
      color: var(--player-on-accent);
      white-space: pre-line;
      cursor: pointer;
    }
  `,
})
export class ExplanationComponent extends BaseControlComponent {
  @Input() text?: string;

  protected readonly desc = { show: false, class: '' };
  /**
   * Cancels whichever timer was started last; does nothing until there is one.
   */
  private cancelTimer = () => {};

  protected showDesc(event: Event): void {
    event.stopPropagation();
    if (this.desc.show) {
      this.hideDesc();
      return;
    }
    this.cancelTimer();
    this.desc.show = true;
    this.desc.class = 'fadeIn';
    this.cancelTimer = this.after(READING_TIME, () => this.hideDesc());
  }

  protected hideDesc(event?: Event): void {
    event?.stopPropagation();
    // Without this, a note closed after 10 s and opened again at 12 s would be closed by the first
    // timer at 30 s, after only 18 s of reading.
    this.cancelTimer();
    this.desc.class = 'fadeOut';
    const close = () => void (this.desc.show = false);
    // `show` stays true during the fade, so a tap on the mark in that time starts the fade's timer
    // anew instead of opening the note.
    if (this.storage.animationTimeout) this.cancelTimer = this.after(this.storage.animationTimeout, close);
    else close();
  }
}
