/*
 * Shows one bounded value of a device as a row and turns key presses into events for its host. The
 * texts, the percentage and the key steps come from the range rules and are computed from func at
 * each read, so a change on the record needs no copying here. A key ends as a commit with a new
 * value or, while a command is pending, as a nudge with a direction.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { DeviceFunction } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { SliderComponent } from '../../ui-kit/slider/slider.component';
import {
  formattedValue,
  isMired,
  keyValue,
  percentFor,
  temperatureUnit,
  type RangeKind,
} from './range-rules';

/**
 * A generic range has no icon, and no standard title below either.
 */
const ICONS: Record<RangeKind, string | null> = {
  brightness: 'brightness_max',
  temperature: 'temp_sensor',
  volume: 'player-volume',
  speed: 'fan',
  generic: null,
};
const TITLES = {
  brightness: 'brightness',
  temperature: 'colorTemperature',
  volume: 'volume',
  speed: 'speed',
} as const;
/**
 * Other keys pass through untouched, so Tab still leaves the track.
 */
const KEYS = new Set(['ArrowRight', 'ArrowUp', 'ArrowLeft', 'ArrowDown', 'Home', 'End']);

/**
 * One bounded value of a device: the whole track is the handle. It only reports; its host sends. While a command runs
 * the track takes no finger, but it keeps the focus: keys step on, and so do the buttons beside it.
 */
@Component({
  selector: 'app-device-range',
  imports: [FormsModule, SliderComponent, SvgIconComponent],
  templateUrl: './device-range.component.html',
  styleUrl: './device-range.component.css',
  host: {
    '[title]': 'title',
    '[class.disabled]': 'disabled && !pending',
    '[class.pending]': 'pending',
    '[class.temperature]': 'kind === "temperature"',
    '[class.mired]': 'kind === "temperature" && mired',
    '(click)': '$event.stopPropagation()',
    '(mousedown)': '$event.stopPropagation()',
  },
})
export class DeviceRangeComponent {
  private readonly ui = inject(UiService);

  @Input({ required: true }) func!: DeviceFunction;
  @Input() kind: RangeKind = 'brightness';
  @Input() deviceTitle = '';
  @Input() showTitle = false;
  @Input() disabled = false;
  @Input() pending = false;
  @Input() showButtons = false;

  @Output() moveStart = new EventEmitter<void>();
  @Output() moveCancel = new EventEmitter<void>();
  /**
   * Carries the new value itself, while nudge carries only a direction.
   */
  @Output() commit = new EventEmitter<number>();
  @Output() nudge = new EventEmitter<-1 | 1>();

  /**
   * The function's title may be one text or a list; flat and join accept both, and a missing one
   * becomes empty, which lets the standard title in.
   */
  get title(): string {
    const own = [this.func.title].flat().join(' ');
    return own || (this.kind === 'generic' ? '' : this.ui.lcl.deviceTile[TITLES[this.kind]]);
  }

  protected get hasButtons(): boolean {
    return this.showButtons && !this.func.readOnly;
  }

  protected get waits(): boolean {
    return this.disabled || this.pending;
  }

  protected get valueText(): string {
    return formattedValue(this.func, this.kind);
  }

  protected get percent(): number {
    return percentFor(this.func);
  }

  protected get mired(): boolean {
    return isMired(this.func);
  }

  protected get icon(): string | null {
    return ICONS[this.kind];
  }

  /**
   * Only temperature bounds carry a unit; trim drops the space that is left when there is none.
   */
  protected bound(value: unknown): string {
    return this.kind === 'temperature'
      ? `${value} ${temperatureUnit(this.func)}`.trim()
      : String(value ?? '');
  }

  protected step(event: KeyboardEvent): void {
    if (!KEYS.has(event.key)) return;
    // Taken before the check for disabled, so that arrows do not scroll the page under a disabled
    // track.
    event.preventDefault();
    event.stopPropagation();
    const value = this.disabled ? null : keyValue(this.func, event.key);
    if (value === null) return;
    // While a command is pending, Home and End are dropped, because a nudge can say only one step
    // up or down.
    if (!this.pending) this.commit.emit(value);
    else if (event.key.startsWith('Arrow')) this.nudge.emit(value < Number(this.func.value) ? -1 : 1);
  }
}
