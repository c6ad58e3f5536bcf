import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../base/base-control.component';

/** Two arcs that run round while something loads. */
@Component({
  selector: 'app-loader',
  template: `
    <div class="loader" [class.coloured]="color" [style.position]="position" [style.zIndex]="zIndex">
      <svg viewBox="0 0 174 175" aria-hidden="true">
        <g>
          <path d="M87 29.5 a58 58 0 1 1 -44.4 20.7" />
          <path d="M140.6 132.5 a70 70 0 1 1 12.9 -22.4" />
        </g>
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

    svg {
      width: 100%;
      max-width: min(350px, var(--loader-size, 64px));
      max-height: 100%;
      fill: none;
      stroke: currentColor;
      stroke-width: var(--loader-stroke, 4px);
      stroke-linecap: round;
    }

    .coloured svg {
      stroke: var(--loader-color, var(--primary-icon-color));
    }

    g {
      transform-origin: 87px 87.5px;
      animation: turn 1s linear infinite;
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
