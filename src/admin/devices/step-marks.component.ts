/*
 * Shows the wizard's position as text, such as "2 / 4", and as a row of dots with the current one
 * highlighted. While `count` is 0 the template shows nothing, and for a single step it leaves the
 * dots out.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** How far the wizard is. */
@Component({
  selector: 'app-step-marks',
  template: `
    @if (count) {
      <span>{{ ui.lcl.devices.step_title }} {{ current }} / {{ count }}</span>
      @if (count > 1) {
        <span class="marks" aria-hidden="true">
          @for (mark of marks; track $index) {
            <i [class.current]="$index === current - 1"></i>
          }
        </span>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      font: var(--font-label);
      color: var(--primary-shaded-color);
    }

    .marks {
      display: flex;
      gap: 6px;
    }

    i {
      width: 4px;
      height: 4px;
      border-radius: 50%;
      background: var(--control-border-color);
    }

    .current {
      background: var(--primary-icon-color);
    }
  `,
})
export class StepMarksComponent extends BaseControlComponent {
  @Input() count = 0;
  /** Counted from 1. */
  @Input() current = 1;

  /**
   * The template needs only the length, so the items are all undefined and are tracked by index.
   * With `current` 2, the dot of index 1 is highlighted.
   */
  protected get marks(): unknown[] {
    return Array.from({ length: this.count });
  }
}
