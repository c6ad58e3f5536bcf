/*
 * Wraps the navigation in the bottom bar and passes each item chosen there to the inherited
 * clickBase. A lost connection only redefines custom properties on the bar; its own rule reads two
 * of them, and the navigation inherits them all.
 */
import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { NavigationComponent } from './navigation.component';

/** The bar at the bottom. Without a hub the whole bar says so. */
@Component({
  selector: 'app-footer',
  imports: [NavigationComponent],
  template: `
    @if (toolbar) {
      <div class="footer" [class.disconnected]="!socket.connected">
        <app-navigation (onClick)="clickBase($event)" />
      </div>
    }
  `,
  styles: `
    .footer {
      padding-bottom: var(--safe-area-bottom);
      border-top: 1px solid var(--footer-border, var(--separator-color));
      background: var(--footer-background, var(--secondary-background));
    }

    .disconnected {
      --footer-background: color-mix(in srgb, var(--error-color) 26%, var(--secondary-background));
      --footer-border: var(--error-color);
      --primary-shaded-color: var(--primary-color);
    }
  `,
})
export class FooterComponent extends BaseControlComponent {
  /**
   * False removes the navigation from the page altogether, not just from sight.
   */
  @Input() toolbar = true;
}
