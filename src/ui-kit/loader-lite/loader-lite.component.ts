import { Component } from '@angular/core';

/** Three pulsing dots in place of a value that is on its way. */
@Component({
  selector: 'app-loader-lite',
  template: `
    <svg viewBox="0 0 100 100" aria-hidden="true">
      <circle cx="6" cy="50" r="6" />
      <circle cx="26" cy="50" r="6" />
      <circle cx="46" cy="50" r="6" />
    </svg>
  `,
  styles: `
    svg {
      display: inline;
      width: 100%;
      height: 100%;
      fill: currentColor;
    }

    circle {
      opacity: 0;
      animation: pulse 1s 0.1s infinite;
    }

    circle:nth-child(2) {
      animation-delay: 0.2s;
    }

    circle:nth-child(3) {
      animation-delay: 0.3s;
    }

    @keyframes pulse {
      50% {
        opacity: 1;
      }
    }

    @media (prefers-reduced-motion: reduce) {
      circle {
        opacity: 0.6;
        animation: none;
      }
    }
  `,
})
export class LoaderLiteComponent {}
