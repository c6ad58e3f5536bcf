/*
 * Draws a button for each curtain position that the item offers and sends the position to set when
 * one is clicked. The rules in device-rules decide which buttons appear, which is active and what
 * an active one sends. Everything is worked out from the function's current value, so the buttons
 * change as soon as that value does and no state is kept here.
 */
import { Component } from '@angular/core';
import type { DeviceFunction, FunctionButton } from '../../core/records/home';
import { buttonActive, curtainsButtonVisible, curtainsValue } from './device-rules';
import { DashboardWidget } from './widget';

/** By position: 1 closed, 2 open, 0 stop. */
const DRAWINGS: Record<number, string> = {
  0: 'M5 7a2 2 0 0 1 2-2h10a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2z',
  1: 'M3 4h18M5 4v16h14V4M12 4v16M8.5 8v8M15.5 8v8',
  2: 'M3 4h18M4.5 4v16h2c1.6-4 2-9 2-16M19.5 4v16h-2c-1.6-4-2-9-2-16',
};

/** Closes, stops and opens; or one button that does the opposite of how things are. */
@Component({
  selector: 'app-dashboard-curtains',
  template: `
    @for (func of functions('buttons'); track func) {
      <!-- One that turns into its opposite keeps the keyboard. -->
      @for (button of shown(func); track $index) {
        <button
          type="button"
          class="plate"
          [class.active]="isActiveButton(button, func)"
          [attr.aria-pressed]="isActiveButton(button, func)"
          [attr.aria-label]="nameOf(func, button)"
          (click)="clickCurtains(func, button)"
        >
          <svg viewBox="0 0 24 24" aria-hidden="true">
            <path [attr.d]="drawing(button)" />
          </svg>
        </button>
      }
    }
  `,
  styleUrl: './plates.css',
  styles: `
    svg {
      width: 24px;
      height: 24px;
      fill: none;
      stroke: currentColor;
      stroke-width: 1.6;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
  `,
})
export class DashboardCurtainsComponent extends DashboardWidget {
  protected readonly isActiveButton = buttonActive;

  /** Stopped half way, or nobody knows where, there is no opposite: then both ends are offered. */
  protected shown(func: DeviceFunction): FunctionButton[] {
    const { buttons = [] } = func;
    // Without single every button passes. With it, only a button above 0 that equals the
    // function's value does: at "1" button 1 remains.
    const shown = buttons.filter((button) => curtainsButtonVisible(this.item, button, func));
    // At 0 or 7 a single item matches no button, so the ones above 0 are offered and stop is left
    // out.
    return shown.length ? shown : buttons.filter(({ value }) => Number(value) > 0);
  }

  /**
   * Number lets "1" and 1 find the same path; a value without a drawing gives undefined.
   */
  protected drawing({ value }: FunctionButton): string | undefined {
    return DRAWINGS[Number(value)];
  }

  protected clickCurtains(func: DeviceFunction, button: FunctionButton): void {
    // With single at value 2, button 2 is active and sends 1. Half way neither end is active, so
    // each sends its own value. Without single, curtainsValue hands back the button's value
    // unchanged.
    this.choose(func, buttonActive(button, func) ? curtainsValue(this.item, button) : button.value);
  }
}
