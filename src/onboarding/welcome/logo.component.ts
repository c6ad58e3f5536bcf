import { Component } from '@angular/core';

/** The logo is part of index.html, which shows it from the first bytes on. */
@Component({
  selector: 'app-logo',
  template: `
    <svg viewBox="0 0 240 140" role="img" aria-label="VESK">
      <use href="#vesk" />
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
      fill: var(--primary-icon-color);
    }
  `,
})
export class LogoComponent {}
