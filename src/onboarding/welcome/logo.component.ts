import { Component } from '@angular/core';

/** A house with one lit window, and the name: the same as in index.html, which shows it from the first bytes on. */
@Component({
  selector: 'app-logo',
  template: `
    <svg viewBox="0 0 240 140" role="img" aria-label="VESK">
      <path
        fill-rule="evenodd"
        d="M45.3 39.6a5 5 0 0 1 6.4 0L75.7 59a5 5 0 0 1 1.8 3.9V93a6 6 0 0 1-6 6h-46a6 6 0 0 1-6-6V62.9A5 5 0 0 1 21.3 59ZM44.5 67a4 4 0 0 0-4 4v9a4 4 0 0 0 4 4h8a4 4 0 0 0 4-4v-9a4 4 0 0 0-4-4Z"
      />
      <g transform="translate(94 53) scale(0.85)">
        <path d="M0 0h9.5L18 27.5 26.5 0H36L23 40H13Z" />
        <path d="M44 0h28v8H53v8h17v8H53v8h19v8H44Z" />
        <path d="M110 8H93a4 4 0 0 0 0 8h7a12 12 0 0 1 0 24H81v-8h19a4 4 0 0 0 0-8h-7a12 12 0 0 1 0-24h17Z" />
        <path d="M121 0h9v16.5L143 0h11l-15.5 19.5L155 40h-11l-14-17.5V40h-9Z" />
      </g>
    </svg>
  `,
  styles: `
    :host {
      display: block;
      padding: 0 20px;
    }

    svg {
      display: block;
      width: 100%;
    }

    path {
      fill: var(--primary-icon-color);
    }
  `,
})
export class LogoComponent {}
