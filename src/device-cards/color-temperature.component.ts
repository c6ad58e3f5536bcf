/*
 * A vertical slider for colour temperature, worked by pointer or keyboard. A press starts a
 * `PointerDrag`, which calls `begin`, `update` and `release`; each position becomes a Kelvin value
 * between `min` and `max`. Setting the value and sending it are separate: `onClick` tells the
 * parent to send, and `moving` frames the drag.
 */
import { Component, EventEmitter, forwardRef, inject, Input, NgZone, Output } from '@angular/core';
import { NG_VALUE_ACCESSOR } from '@angular/forms';
import { cssVar } from '../core/helpers/css-vars';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import {
  isActiveStep,
  KELVIN_RGB_TABLE,
  temperatureAt,
  temperatureSteps,
  temperatureSwatches,
  type ColorTemperatureStep,
  type ColorTemperatureSwatch,
} from './colour/kelvin';
import { PointerDrag } from './colour/pointer-drag';
import { SwipeBlock } from './colour/swipe-block';

/** A finger that rests on the scale sends the value every so often, so that the lamp follows. */
const REPEAT = 250;
const KEY_STEP = 100;

/**
 * These bounds apply when the parent gives none, or gives something that is not a finite number.
 */
const LOWEST = 1000;
const HIGHEST = 10_000;

/**
 * `Number.isFinite` converts nothing, so null, NaN and a text such as '2700' are all refused.
 */
const isKelvin = (value: unknown): value is number => Number.isFinite(value);

function lowerBound(value: unknown): number {
  return isKelvin(value) ? value : LOWEST;
}

function upperBound(value: unknown): number {
  return isKelvin(value) ? value : HIGHEST;
}

/** The scale of white light, from warm at the bottom to cool at the top. Its form value is in Kelvin. */
@Component({
  selector: 'app-color-temperature',
  templateUrl: './color-temperature.component.html',
  styleUrl: './color-temperature.component.css',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => ColorTemperatureComponent), multi: true },
  ],
})
export class ColorTemperatureComponent extends BaseControlComponent {
  @Input({ transform: lowerBound }) min = LOWEST;
  @Input({ transform: upperBound }) max = HIGHEST;
  /** While it is dragged, live values must not take the place of the one under the hand. */
  @Output() moving = new EventEmitter<boolean>();

  protected steps: ColorTemperatureStep[] = [];
  protected stepColors: ColorTemperatureSwatch[] = [];

  protected readonly drag = new PointerDrag(inject(NgZone));
  private readonly swipes = new SwipeBlock(this.ui);
  private timer?: ReturnType<typeof setInterval>;

  override onInit(): void {
    this.steps = temperatureSteps(this.min, this.max);
    this.stepColors = temperatureSwatches(this.min, this.max, (kelvin) => this.colorOf(kelvin));
  }

  override onDestroy(): void {
    clearInterval(this.timer);
    // Emitted before `stop`, while `active` still tells of the drag; otherwise the parent would go
    // on holding back live values.
    if (this.drag.active) this.moving.emit(false);
    this.drag.stop();
    this.swipes.end();
  }

  protected getActive(step: ColorTemperatureStep | undefined): boolean {
    return Boolean(step) && isActiveStep(this.value, step!, step === this.steps[0], this.max);
  }

  protected press(event: PointerEvent): void {
    // Taken now because the browser clears `currentTarget` after the event has been dispatched,
    // while later moves still need the column.
    const column = event.currentTarget as HTMLElement;
    this.drag.start(event, {
      begin: (first) => this.begin(column, first),
      move: (next) => this.update(column, next),
      end: () => this.release(),
    });
  }

  protected key(event: KeyboardEvent): void {
    // Without a number as its value, the scale starts from the lower bound.
    const value = isKelvin(this.value) ? this.value : this.min;
    const next: Record<string, number> = {
      ArrowUp: value + KEY_STEP,
      ArrowRight: value + KEY_STEP,
      ArrowDown: value - KEY_STEP,
      ArrowLeft: value - KEY_STEP,
      Home: this.min,
      End: this.max,
    };
    if (!(event.key in next)) return;
    // Only the keys handled here lose their default action, such as scrolling the page; Tab still
    // moves the focus.
    event.preventDefault();
    // Steps stop at the bounds: with a minimum of 2700, arrow down from 2750 gives 2650, which
    // becomes 2700.
    this.value = Math.min(this.max, Math.max(this.min, next[event.key]));
    this.onClick.emit();
  }

  private begin(column: HTMLElement, event: PointerEvent): void {
    this.swipes.take();
    // Announced before the first value is set, so that live values are already held back.
    this.moving.emit(true);
    this.update(column, event);
    // A mouse gets no timer: its value is sent on release alone.
    if (event.pointerType !== 'mouse') this.timer = setInterval(() => this.onClick.emit(), REPEAT);
  }

  private release(): void {
    clearInterval(this.timer);
    this.swipes.giveBack();
    this.moving.emit(false);
    // Sends the final value, which the last tick of the timer may have missed.
    this.onClick.emit();
  }

  private update(column: HTMLElement, event: PointerEvent): void {
    // Measured anew for each event, so the position stays right if the column has moved or changed
    // its height.
    const { top, height } = column.getBoundingClientRect();
    this.value = temperatureAt(event.clientY - top, height, this.min, this.max);
  }

  private colorOf(kelvin: number): string {
    // Only exact table entries have a colour; any other temperature is logged and drawn in the
    // media background colour.
    const color = KELVIN_RGB_TABLE.get(kelvin);
    if (!color) console.error(`No colour for ${kelvin} K`);
    return color ?? cssVar('--media-background');
  }
}
