/*
 * Shows one switcher component as toggles, power actions, segments and in its default look, with
 * loading, error, read-only, compact and vertical variants. Switchers bound to the same field or
 * state object change together, because ngModel writes a choice there and the others read it back.
 * The first two rows run over one list of states; the strips share a period or a mode, and the
 * last row shares the power.
 */
import { Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { SwitcherComponent } from '../switcher/switcher.component';

@Component({
  selector: 'app-switcher-section',
  imports: [FormsModule, SwitcherComponent],
  template: `
    <div class="row">
      @for (state of states; track $index) {
        <app-switcher
          presentation="toggle"
          label="Lamp"
          [buttons]="onOff"
          [(ngModel)]="state.value"
          [readOnly]="!!state.readOnly"
          [loading]="state.loading"
          [error]="state.error"
        />
      }
    </div>
    <div class="row">
      @for (state of states; track $index) {
        <app-switcher
          class="pair"
          presentation="power-actions"
          label="Lamp"
          [buttons]="onOff"
          [(ngModel)]="state.value"
          [readOnly]="!!state.readOnly"
          [loading]="state.loading"
          [error]="state.error"
        />
      }
    </div>
    <div class="strips">
      <app-switcher presentation="segments" label="Period" [buttons]="periods" [(ngModel)]="period" />
      <app-switcher
        presentation="segments"
        label="Period"
        [buttons]="periods"
        [(ngModel)]="period"
        loading="month"
        error="year"
      />
      <app-switcher
        presentation="segments"
        label="Period"
        [buttons]="periods"
        [(ngModel)]="period"
        [readOnly]="true"
      />
      <app-switcher
        presentation="segments"
        label="Period"
        [compact]="true"
        [buttons]="periods"
        [(ngModel)]="period"
      />
      <app-switcher presentation="segments" label="Fan" [buttons]="modes" [(ngModel)]="mode" />
      <app-switcher
        presentation="segments"
        label="Fan"
        [vertical]="true"
        [buttons]="modes"
        [(ngModel)]="mode"
      />
    </div>
    <div class="row">
      <app-switcher [(ngModel)]="power" />
      <app-switcher width="120px" height="60px" [(ngModel)]="power" />
      <app-switcher width="120px" height="60px" [(ngModel)]="power" [loading]="power" [error]="1 - power" />
      <app-switcher width="120px" [vertical]="true" [(ngModel)]="power" />
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding: 1px 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }

    .row {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 24px;
      margin: 16px 0;
    }

    .pair {
      flex: 1 1 232px;
    }

    .strips {
      display: grid;
      gap: 16px;
      max-width: 358px;
    }
  `,
})
export class SwitcherSectionComponent {
  /**
   * Values without titles. The states below use the same 0 and 1 for their value, loading and
   * error.
   */
  protected readonly onOff = [{ value: 0 }, { value: 1 }];
  /**
   * Both rows bind to the value inside these very objects, so switching the third toggle switches
   * the third power action too. Entries leave out what does not apply: a missing loading or error
   * reaches the switcher as undefined, and a missing readOnly becomes false through the double
   * negation. Loading and error hold the value of a button, not a flag.
   */
  protected readonly states: Record<string, unknown>[] = [
    { value: 1 },
    { value: 0 },
    { value: 1, loading: 1 },
    { value: 1, readOnly: true },
    { value: 0, readOnly: true },
    { value: 0, error: 1 },
  ];
  /**
   * The second strip names month and year from this list as loading and error, so a value renamed
   * here has to be renamed in the template as well.
   */
  protected readonly periods = [
    { value: 'day', title: 'Day' },
    { value: 'week', title: 'Week' },
    { value: 'month', title: 'Month' },
    { value: 'year', title: 'Year' },
  ];
  protected readonly modes = [
    { value: 0, title: 'Automatic', icon: 'fan' },
    { value: 1, title: 'Quiet night', icon: 'night' },
    { value: 2, title: 'Medium', icon: 'fan' },
    { value: 3, title: 'Strongest', icon: 'fan' },
  ];
  /**
   * Neither month nor year: in the second strip the chosen, the loading and the failed button are
   * three different ones.
   */
  protected period = 'week';
  protected mode = 3;
  /**
   * A number, since the template reckons with it: at 1 the third switcher of the last row gets
   * loading 1 and error 0, and at 0 the two change places.
   */
  protected power = 1;
}
