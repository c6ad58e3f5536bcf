/*
 * Shows a status line while the home is away and there are rooms to show, with the time of last
 * contact if one is known. Once the line has been shown, a later connection is announced in hidden
 * text that names the road, local or cloud. Both states are worked out anew on each change check.
 */
import { Component, type DoCheck } from '@angular/core';
import { dateText } from '../../core/helpers/dates';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** While the home is out of reach, one line says so, and how old everything below it is. */
@Component({
  selector: 'app-connection-line',
  template: `
    @if (told) {
      <p>
        <b>{{ ui.names.notConnected }}</b>
        @if (socket.lastSeen; as time) {
          <span>{{ ui.names.asOf }} {{ dateText(time, 'HH:mm') }}</span>
        }
      </p>
    } @else if (wasTold && socket.connected) {
      <!-- The eye sees that the line has gone. -->
      <span class="visually-hidden">{{
        socket.connectedLocal ? ui.names.connectedDirectly : ui.names.connectedByCloud
      }}</span>
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
    }

    p {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: 0 12px;
      margin: 0 var(--page-gutter) 8px;
      padding: 7px 12px;
      border: 1px solid var(--separator-color);
      border-radius: var(--radius-control);
      background: var(--secondary-background);
      font: var(--font-label);
    }

    b {
      font-weight: 600;
    }

    span {
      color: var(--primary-shaded-color);
    }
  `,
  host: { role: 'status', '[class.told]': 'told', '[class.gone]': 'wasTold && !told' },
})
export class ConnectionLineComponent extends BaseControlComponent implements DoCheck {
  protected readonly dateText = dateText;
  /**
   * Latches at the first outage told and is not reset, so a normal start announces no connection.
   */
  protected wasTold = false;

  /**
   * Runs before the template is refreshed, so the latch already holds when the line is drawn or
   * goes.
   */
  ngDoCheck(): void {
    this.wasTold ||= this.told;
  }

  /** An empty page says it itself. */
  protected get told(): boolean {
    // With no rooms an outage does not set the latch either.
    return this.socket.away && this.ui.rooms.length > 0;
  }
}
