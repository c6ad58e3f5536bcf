/*
 * Shows the buttons side by side in their looks and states, together with the loader and the
 * up-down mark, so that they can be compared and tried by hand. The first row draws each entry of
 * `states` as a command button and as a settings button, then a round one and one that can be
 * held. Its buttons share two counters, whose values stand in the line at the bottom. The second
 * row shows three colours, at rest and loading, and counts nothing.
 */
import { Component } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import { LoaderComponent } from '../loader/loader.component';
import { UpDownComponent } from '../up-down/up-down.component';

@Component({
  selector: 'app-button-section',
  imports: [ButtonComponent, LoaderComponent, UpDownComponent],
  template: `
    <div class="row">
      @for (state of states; track $index) {
        <app-button
          presentation="command"
          icon="find"
          title="Command"
          (onClick)="clicks = clicks + 1"
          [active]="state.active"
          [loading]="state.loading"
          [error]="state.error"
        />
        <app-button
          presentation="settings"
          icon="edit"
          title="Settings"
          (onClick)="clicks = clicks + 1"
          [active]="state.active"
          [loading]="state.loading"
          [error]="state.error"
        />
      }
      <app-button presentation="command" icon="close" [round]="true" (onClick)="clicks = clicks + 1" />
      <app-button
        class="legacy"
        icon="close"
        [useLongClick]="true"
        (onClick)="clicks = clicks + 1"
        (onLongClick)="holds = holds + 1"
      />
      <app-up-down [expanded]="clicks % 2 === 1" />
      <div class="loader"><app-loader /></div>
    </div>
    <div class="row">
      @for (loading of [false, true]; track loading) {
        <app-button class="primary" presentation="settings" title="Сохранить" [loading]="loading" />
        <app-button class="secondary" presentation="settings" title="Пропустить" [loading]="loading" />
        <app-button
          class="danger"
          presentation="settings"
          title="Удалить"
          icon="delete"
          [loading]="loading"
        />
      }
    </div>
    <p>Clicks: {{ clicks }}, holds: {{ holds }}</p>
  `,
  styles: `
    :host {
      display: block;
      padding: 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }

    .row + .row {
      margin-top: 12px;
    }

    .row {
      display: flex;
      flex-wrap: wrap;
      gap: 12px;
      align-items: center;
    }

    .legacy {
      width: 44px;
      height: 44px;
    }

    .loader {
      position: relative;
      width: 64px;
      height: 64px;
    }
  `,
})
export class ButtonSectionComponent {
  /**
   * Also drives the up-down mark, which is expanded at odd counts: a third click opens it and a
   * fourth closes it again.
   */
  protected clicks = 0;
  /**
   * Counted apart from the clicks, so that one can see which of the two events a long press on the
   * `legacy` button brings.
   */
  protected holds = 0;
  /**
   * Four entries give eight buttons, two for each. An entry has nothing that names it, so the
   * template tracks it by its place, which is enough for a list that does not change.
   */
  protected readonly states = [
    { active: true, loading: false, error: null },
    { active: false, loading: false, error: null },
    { active: true, loading: true, error: null },
    { active: true, loading: false, error: true },
  ];
}
