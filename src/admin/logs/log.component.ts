/*
 * Draws the messages it is given as one row each, inside a focusable box that scrolls both ways
 * and keeps their spaces. Rows are tracked by object identity, so lines passed again as the same
 * objects keep their elements, while a copied line counts as a new row.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

export interface LogLine {
  message: string;
  error?: boolean;
}

/** Lines as they were written; they scroll in both directions. */
@Component({
  selector: 'app-log',
  template: `
    @for (line of data; track line) {
      <div [class]="classes" [class.error]="line.error">{{ line.message }}</div>
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      overflow: auto;
      padding: var(--space-3) var(--space-4);
      border-radius: var(--radius-card);
      background: var(--secondary-background);
      font-size: 0.8125rem;
      line-height: 1.125rem;
      white-space: pre;
      user-select: text;
    }

    div {
      width: max-content;
    }

    .error {
      color: var(--error-color);
    }
  `,
  host: { tabindex: '0', role: 'log', '(touchend)': '$event.stopPropagation()' },
})
export class LogComponent extends BaseControlComponent {
  /**
   * Only read here: the array stays the parent's.
   */
  @Input() data: readonly LogLine[] = [];

  protected get classes(): string[] {
    return this.ui.getAnimationClasses('fadeInDown');
  }
}
