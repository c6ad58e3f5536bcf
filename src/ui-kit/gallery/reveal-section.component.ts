/*
 * Plays the screen pulse over a grid of nine tiles. The directive gets selectors for the tiles and
 * their content, and each press of Play changes the number bound to it.
 */
import { Component } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import { ScreenPulseDirective } from '../screen-reveal/screen-pulse.directive';

@Component({
  selector: 'app-reveal-section',
  imports: [ButtonComponent, ScreenPulseDirective],
  template: `
    <div
      class="grid"
      screenPulseItems=":scope > .tile"
      screenPulseContent=":scope > b"
      [appScreenPulse]="runs"
    >
      @for (name of names; track name) {
        <div class="tile">
          <b>{{ name }}</b>
        </div>
      }
    </div>
    <div class="line">
      <app-button class="secondary" presentation="settings" title="Play" (onClick)="play()" />
    </div>
  `,
  styles: `
    .grid {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: 12px;
      margin: 16px 0;
    }

    .line {
      --button-background: var(--secondary-background);
      display: flex;
    }

    .tile {
      height: 96px;
      padding: 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }

    b {
      display: block;
    }
  `,
})
export class RevealSectionComponent {
  protected readonly names = [
    'Kitchen',
    'Hall',
    'Study',
    'Bath',
    'Garage',
    'Attic',
    'Porch',
    'Garden',
    'Cellar',
  ];
  /**
   * A counter and not a flag: Angular passes a binding on only when its value changes, so every
   * press needs a value that differs from the one before.
   */
  protected runs = 0;

  protected play(): void {
    this.runs++;
  }
}
