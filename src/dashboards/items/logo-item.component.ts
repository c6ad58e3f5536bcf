import { Component } from '@angular/core';

/** The house with its lit window in one corner, the name in the other. */
@Component({
  selector: 'app-logo-item',
  template: `
    <svg class="emblem" viewBox="0 0 86 50" role="img" aria-label="VESK">
      <path
        fill-rule="evenodd"
        d="M22.4 1.1a4 4 0 0 1 5.2 0L47 16.8a4 4 0 0 1 1.4 3.1v24.3a4.8 4.8 0 0 1-4.8 4.8H6.4a4.8 4.8 0 0 1-4.8-4.8V19.9A4 4 0 0 1 3 16.8ZM21.8 23.2a3.2 3.2 0 0 0-3.2 3.2v7.2a3.2 3.2 0 0 0 3.2 3.2h6.4a3.2 3.2 0 0 0 3.2-3.2v-7.2a3.2 3.2 0 0 0-3.2-3.2Z"
      />
    </svg>
    <svg class="word" viewBox="0 0 147 17" aria-hidden="true">
      <path transform="translate(55 .5) scale(.4)" d="M0 0h9.5L18 27.5 26.5 0H36L23 40H13Z" />
      <path transform="translate(64 .5) scale(.4)" d="M44 0h28v8H53v8h17v8H53v8h19v8H44Z" />
      <path
        transform="translate(74 .5) scale(.4)"
        d="M110 8H93a4 4 0 0 0 0 8h7a12 12 0 0 1 0 24H81v-8h19a4 4 0 0 0 0-8h-7a12 12 0 0 1 0-24h17Z"
      />
      <path
        transform="translate(84 .5) scale(.4)"
        d="M121 0h9v16.5L143 0h11l-15.5 19.5L155 40h-11l-14-17.5V40h-9Z"
      />
    </svg>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      height: 100%;
      min-height: 96px;
    }

    svg {
      position: absolute;
      max-width: calc(100% - 40px);
      fill: var(--primary-color);
      fill-opacity: 0.8;
    }

    .emblem {
      top: 20px;
      left: 20px;
      height: calc(100% - 40px);
    }

    .word {
      right: 20px;
      bottom: 20px;
      height: 20%;
    }
  `,
})
export class LogoItemComponent {}
