import { Component, Input } from '@angular/core';
import { soundRecords } from '../core/records/intake';
import type { SummaryItem } from '../core/records/live';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';

/** A time of the forecast: with a temperature, or with a word for what happens then. */
interface WeatherForecastEntry {
  date?: unknown;
  icon?: string;
  temperature?: unknown;
  humidity?: unknown;
  descr?: string;
}

/** A place, how the weather is there, and how it will be. */
interface WeatherEntry extends SummaryItem {
  location?: string;
  icon?: string;
  temperature?: unknown;
  humidity?: unknown;
  forecast?: WeatherForecastEntry[];
}

/** Draws nothing until the weather's device has been heard. */
@Component({
  selector: 'app-weather',
  imports: [SvgIconComponent],
  templateUrl: './weather.component.html',
  styleUrl: './weather.component.css',
})
export class WeatherComponent extends BaseControlComponent {
  @Input({ required: true }) set data(entry: SummaryItem) {
    this.entry = entry as WeatherEntry;
  }

  protected entry!: WeatherEntry;

  protected get forecast(): WeatherForecastEntry[] {
    return soundRecords(this.entry.forecast ?? []);
  }

  /** The strip is pulled sideways: that turns no page. */
  touchend(event: Event): void {
    event.stopPropagation();
  }

  displayDescription(text: string | undefined): string | undefined {
    const { time_type_sunrise: sunrise, time_type_sunset: sunset } = this.ui.lcl.actions;
    if (text === 'main.sunrise') return sunrise;
    return text === 'main.sunset' ? sunset : text;
  }
}
