/*
 * Draws the live summary: a row of weather entries and columns of titled info lines, each part
 * only where the data has it. The template reads `socket.data.summary` itself, so the
 * subscriptions carry no data into the component; they only call for an update when something has
 * arrived.
 */
import { Component } from '@angular/core';
import { merge } from 'rxjs';
import { BaseComponent } from '../ui-kit/base/base.component';
import { WeatherComponent } from './weather.component';

/** The weather and the house at a glance. */
@Component({
  selector: 'app-summary',
  imports: [WeatherComponent],
  template: `
    @if (socket.data.summary; as summary) {
      @if (summary.weather) {
        <div class="row">
          @for (entry of summary.weather; track entry.id) {
            <app-weather [class]="entrance" [data]="entry" />
          }
        </div>
      }
      @if (summary.info) {
        <div class="columns">
          @for (block of summary.info; track block.id) {
            <section class="flex xs12 sm6 md4" [class]="entrance">
              @if (block.title) {
                <h2>{{ block.title }}</h2>
              }
              <div class="rows hide-scrollbar" tabindex="0">
                @for (line of block.values; track $index) {
                  <p>
                    <span>{{ line.title }}</span>
                    <b>{{ line.value }}{{ line.measure ? ' ' + line.measure : '' }}</b>
                  </p>
                }
              </div>
            </section>
          }
        </div>
      }
    }
  `,
  styleUrl: './summary.component.css',
})
export class SummaryComponent extends BaseComponent {
  /**
   * `entrance` reads the animation's name from here, so weather entries and info blocks come in
   * alike.
   */
  protected readonly parent = { animation: 'fadeInRight' };

  /** The weather comes from a device: without this page's help it would stand still. */
  override onInit(): void {
    // What the refresh stream emits is handed on to `update`; the calls below pass nothing.
    this.listen(this.socket.refreshSub(), (refresh) => this.ui.update(refresh));
    this.listen(merge(this.socket.summarySub(), this.socket.authSub()), () => this.ui.update());
    // Called once at the start as well, so that the page does not wait for the first event of
    // either stream.
    this.ui.update();
  }

  protected get entrance(): string[] {
    return this.ui.getAnimationClasses(this.parent.animation);
  }
}
