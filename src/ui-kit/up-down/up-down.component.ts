/*
 * Draws a chevron that points down while folded and turns by 180 degrees when `expanded` is true;
 * the flag only switches a class, and the CSS transition does the turning.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';

/** The chevron of something that unfolds. */
@Component({
  selector: 'app-up-down',
  template: `
    <svg viewBox="0 0 32 24" aria-hidden="true" [class.expanded]="expanded">
      <path d="M10 9.66 L15.66 15.31 L21.31 9.66" />
    </svg>
  `,
  styles: `
    :host {
      display: inline-flex;
    }

    svg {
      width: 32px;
      height: 24px;
      fill: none;
      stroke: currentColor;
      stroke-width: 1.75;
      stroke-linecap: round;
      stroke-linejoin: round;
      transition: transform 0.3s;
    }

    .expanded {
      transform: rotate(180deg);
    }
  `,
})
export class UpDownComponent extends BaseControlComponent {
  /**
   * Left unset it counts as folded, because the class binding drops the class for undefined too.
   */
  @Input() expanded?: boolean;
}
