/*
 * Draws the time and date from `now` and, when the hub's summary holds a weather entry, the
 * current weather and a short forecast. The first entry of the weather list feeds both parts. The
 * template reads everything through getters, so the view follows the live socket data and the
 * chosen language.
 */
import { Component, Input } from '@angular/core';
import { dateText } from '../../core/helpers/dates';
import { isEmpty } from '../../core/helpers/is-empty';
import type { SummaryItem } from '../../core/records/live';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';

/** A time of the forecast; none of its fields is certain. */
interface ForecastEntry {
  date?: unknown;
  icon?: string;
  temperature?: unknown;
}

/**
 * Applied after filtering, so a time without a temperature does not use up a place.
 */
const SHOWN = 3;
const DAY = { weekday: 'long', day: '2-digit', month: 'short' } as const;
/**
 * Built once and looked up by `ui.lc_code`, so each language code needs its own entry here.
 */
const DAYS = { ru: new Intl.DateTimeFormat('ru-RU', DAY), en: new Intl.DateTimeFormat('en-GB', DAY) };

/** The time, the date, and the weather that the hub knows. */
@Component({
  selector: 'app-weather-item',
  imports: [SvgIconComponent],
  template: `
    <div class="now">
      <div class="clock">
        <b>{{ clockValue }}</b>
        <span class="date">{{ dateValue }}</span>
      </div>
      @if (weather; as entry) {
        @if (hasTemperature(entry)) {
          <div class="sky">
            <svg-icon [name]="$any(entry['icon'])" />
            <b>{{ entry['temperature'] }}°</b>
            <span class="description">{{ entry['descr'] }}</span>
          </div>
        }
      }
    </div>
    @if (weather) {
      <hr />
    }
    @if (forecast1.length) {
      <div class="forecast">
        @for (time of forecast1; track $index) {
          <div>
            <svg-icon [name]="time.icon" />
            <span>{{ ui.date(time.date) }}</span>
            <b>{{ time.temperature }}°</b>
          </div>
        }
      </div>
    }
  `,
  styleUrl: './weather-item.component.css',
})
export class WeatherItemComponent extends BaseControlComponent {
  /**
   * The default is taken once, at creation; nothing in this class moves it on, so a running clock
   * needs new values bound from outside.
   */
  @Input() now = Date.now();

  protected get clockValue(): string {
    return dateText(new Date(this.now), 'HH:mm');
  }

  protected get dateValue(): string {
    return DAYS[this.ui.lc_code].format(this.now);
  }

  protected get weather(): SummaryItem | null {
    return this.socket.data.summary?.weather?.[0] ?? null;
  }

  /**
   * The field is untyped, hence the array check: anything else counts as no forecast. Null times
   * drop out through `time?.`.
   */
  protected get forecast1(): ForecastEntry[] {
    const forecast = this.weather?.['forecast'];
    return (Array.isArray(forecast) ? (forecast as (ForecastEntry | null)[]) : [])
      .filter((time): time is ForecastEntry => !isEmpty(time?.temperature))
      .slice(0, SHOWN);
  }

  /**
   * Uses `isEmpty` and not truthiness, so that 0° is still shown.
   */
  protected hasTemperature(entry: SummaryItem): boolean {
    return !isEmpty(entry['temperature']);
  }
}
