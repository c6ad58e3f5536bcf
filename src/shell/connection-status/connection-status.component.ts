/*
 * Draws a button whose icon and spoken label follow the two connection flags of the socket, and
 * whose click moves the header notices on. The getters keep no state of their own: each check
 * reads the shared services again, so the icon, label and expanded state agree.
 */
import { Component } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** Two links of a chain: whole by which road the hub is reached, and torn when it is not. Opens the notices. */
@Component({
  selector: 'app-connection-status',
  template: `
    <button
      type="button"
      [class.error]="!local && !cloud"
      [attr.aria-label]="label"
      [attr.aria-expanded]="open"
      (click)="click()"
    >
      @if (open) {
        <svg viewBox="0 0 32 32" aria-hidden="true"><path d="M9 9l14 14M23 9L9 23" /></svg>
      } @else {
        <svg viewBox="0 0 32 24" aria-hidden="true" [class.moving]="moving">
          <path class="upper" d="M14.5 14.5h-5a4.5 4.5 0 0 1 0-9h3.5" />
          <path class="lower" d="M11.5 10.5h5.5a4.5 4.5 0 0 1 0 9h-4" />
          @if (!local && !cloud) {
            <path d="M23 3L4 22" />
          } @else if (local && !cloud) {
            <path d="M22 6.5a4 4 0 0 1 3 3M22.5 2.5a8 8 0 0 1 6.5 6.5" />
          } @else if (cloud && !local) {
            <path d="M22 7a3.5 3.5 0 0 1 7 0M22 10h7" />
          }
        </svg>
      }
    </button>
  `,
  styleUrl: './connection-status.component.css',
})
export class ConnectionStatusComponent extends BaseControlComponent {
  protected get local(): boolean {
    return this.socket.connectedLocal;
  }

  /**
   * Both flags may hold at once; the template then draws the two links without an extra mark.
   */
  protected get cloud(): boolean {
    return this.socket.connectedCloud;
  }

  /**
   * Swaps the chain for a cross and also feeds aria-expanded.
   */
  protected get open(): boolean {
    return this.ui.headerNotificationsVisible;
  }

  protected get label(): string {
    const { connectedDirectly, connectedByCloud, notConnected, notifications } = this.ui.names;
    // The local road wins: with both flags set the label names the direct connection.
    const state = this.local ? connectedDirectly : this.cloud ? connectedByCloud : notConnected;
    return `${notifications}. ${state}`;
  }

  /** While something loads; in the editor of a connection only while that connection is checked. */
  protected get moving(): boolean {
    // In serverEdit, loading = 1 with loading_ex = 0 stays still; loading_ex = 1 lets it move.
    const counts = this.frames.subFrameCurrent !== 'serverEdit' || this.ui.loading_ex > 0;
    // The welcome frame shows no movement, whatever is loading.
    return this.ui.loading > 0 && counts && this.frames.frame !== 'welcome';
  }

  protected click(): void {
    this.ui.headerNotificationsNext();
  }
}
