import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';

/** Two arcs that run round while something loads. */
@Component({
  selector: 'app-loader',
  template: `
    <div
      class="loader"
      [class.coloured]="color"
      [class.over]="position === 'absolute'"
      [style.position]="position"
      [style.zIndex]="zIndex"
    >
      <svg viewBox="0 0 174 175" aria-hidden="true">
        <path d="M87 34.5 A53 53 0 1 1 46.4 53.4" />
        <path d="M153.7 126 A77 77 0 1 1 159.4 61.2" />
      </svg>
    </div>
  `,
  styles: `
    .loader {
      inset: 0;
      display: flex;
      align-items: center;
      justify-content: center;
      width: 100%;
      height: 100%;
      pointer-events: none;
    }

    /* In the middle of what is free, where a menu stands beside the page. */
    .over {
      left: var(--menu-beside, 0);
      width: auto;
    }

    svg {
      width: 100%;
      max-width: min(350px, var(--loader-size, 64px));
      max-height: 100%;
      fill: none;
      stroke: currentColor;
      stroke-linecap: round;
      animation: turn 1s linear infinite;
    }

    /* As thin as the lines of the icons beside it, however large it is. */
    path {
      stroke-width: 1.6px;
      vector-effect: non-scaling-stroke;
    }

    .coloured svg {
      stroke: var(--loader-color, var(--primary-icon-color));
    }

    @keyframes turn {
      0%,
      10% {
        transform: rotate(0deg);
      }
      30% {
        transform: rotate(30deg);
      }
      70% {
        transform: rotate(330deg);
      }
      90%,
      100% {
        transform: rotate(360deg);
      }
    }
  `,
})
export class LoaderComponent extends BaseControlComponent {
  @Input() position = 'absolute';
  @Input() zIndex = 0;
  /** In the theme's colour, else in that of the surrounding text. */
  @Input() color = true;
  /** Accepted from callers; changes nothing. */
  @Input() timeout?: unknown;
}
