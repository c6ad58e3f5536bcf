/*
 * Lays out four sliders that differ in range, step, legend, presentation and read-only state.
 * Three write back into fields of the component through ngModel, while the read-only one is given
 * a constant 70. Only the first reports its events, and these gather as text in the paragraph
 * under the sliders.
 */
import { Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { SliderComponent } from '../slider/slider.component';

@Component({
  selector: 'app-slider-section',
  imports: [FormsModule, SliderComponent],
  template: `
    <div class="sliders">
      <app-slider
        label="Brightness"
        [(ngModel)]="brightness"
        (onMoveStart)="note('start')"
        (onMoveCancel)="note('cancel')"
        (onClick)="note($event)"
      />
      <app-slider
        label="Temperature"
        [min]="16"
        [max]="30"
        [step]="0.5"
        [legend]="true"
        [(ngModel)]="temperature"
      />
      <app-slider label="Song" presentation="player" [max]="240" [(ngModel)]="song" />
      <app-slider label="Download" [readOnly]="true" [hidePos]="true" [ngModel]="70" />
    </div>
    <p id="slider-log">{{ log }}</p>
  `,
  styles: `
    .sliders {
      display: grid;
      gap: 32px;
      max-width: 440px;
      padding: 24px 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }
  `,
})
export class SliderSectionComponent {
  protected brightness = 60;
  /**
   * Thirteen steps of 0.5 above the minimum of 16, so it falls on the slider's own grid.
   */
  protected temperature = 22.5;
  protected song = 80;
  protected log = '';

  /**
   * Takes unknown because the template passes fixed words as well as whatever onClick emits. A
   * start and then a cancel leave "start cancel " in the log.
   */
  protected note(event: unknown): void {
    this.log += `${event} `;
  }
}
