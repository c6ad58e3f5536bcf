import { Component, inject, Input, NgZone, type DoCheck } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { cssVar, cssVarList } from '../core/helpers/css-vars';
import type { RgbValue } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { SliderComponent } from '../ui-kit/slider/slider.component';
import { fromHex, isColor, toHex, toHsv, toRgb, type Hsv } from './colour/hsv';
import { PointerDrag } from './colour/pointer-drag';
import { SwipeBlock } from './colour/swipe-block';

/** The box keeps this much free on all sides, so that the handle is whole in its corners. */
const PADDING = 10;

/** The way of the arrow keys on the box. */
const ARROWS: Record<string, [saturation: number, brightness: number]> = {
  ArrowRight: [1, 0],
  ArrowLeft: [-1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

/** So long after a choice the lamp may still report those before it. */
const HOLD = 2000;

const percent = (value: number): number => Math.min(100, Math.max(0, value));

/** Picks the colour of a lamp. Every change that a person makes is reported at once; its host sends. */
@Component({
  selector: 'app-rgb',
  imports: [FormsModule, SliderComponent],
  templateUrl: './rgb.component.html',
  styleUrl: './rgb.component.css',
  host: { '(click)': '$event.stopPropagation()' },
})
export class RgbComponent extends BaseControlComponent implements DoCheck {
  protected readonly swatches = cssVarList('--rgb-swatches').map((color) => color.toUpperCase());
  /** What is shown; empty for a lamp whose colour nobody knows. */
  protected hex = '';
  protected picked: Hsv = toHsv(fromHex(cssVar('--player-on-accent')) ?? { red: 255, green: 255, blue: 255 });

  /** What somebody writes; null for the colour that is shown. */
  protected typed: string | null = null;

  protected readonly round = Math.round;
  protected readonly drag = new PointerDrag(inject(NgZone));
  private readonly swipes = new SwipeBlock(this.ui);
  private locked = false;
  private forget?: () => void;

  /** Changed in place when somebody else chooses a colour. */
  @Input() color?: RgbValue | null;

  @Input() set readOnly(readOnly: boolean) {
    this.locked = readOnly;
    if (!readOnly) return;
    this.drag.stop();
    this.swipes.giveBack();
  }

  get readOnly(): boolean {
    return this.locked;
  }

  ngDoCheck(): void {
    if (this.swipes.held || this.forget) return;
    const { color } = this;
    this.hex = isColor(color) ? toHex(color) : '';
    // The hue that was chosen for a grey, white or black stays when that colour comes back.
    if (isColor(color) && this.hex !== toHex(toRgb(this.picked))) this.picked = toHsv(color);
  }

  override onDestroy(): void {
    this.drag.stop();
    this.swipes.end();
  }

  protected chooseColor(text: string): void {
    const color = fromHex(text);
    if (color) this.publish(toHsv(color));
  }

  /** An entry that is no colour gives way to the one that is shown. */
  protected commitHex(field: HTMLInputElement): void {
    this.chooseColor(field.value);
    field.value = this.hex;
    this.typed = null;
  }

  protected changeHue(hue: number): void {
    this.publish({ ...this.picked, hue });
  }

  protected moveColor(event: KeyboardEvent): void {
    const way = ARROWS[event.key];
    if (!way || this.readOnly) return;
    event.preventDefault();
    const step = event.shiftKey ? 10 : 1;
    const { hue, saturation, brightness } = this.picked;
    this.publish({
      hue,
      saturation: percent(saturation + way[0] * step),
      brightness: percent(brightness + way[1] * step),
    });
  }

  protected press(event: PointerEvent): void {
    if (this.readOnly) return;
    const box = event.currentTarget as HTMLElement;
    const isHandle = Boolean((event.target as Element).closest('.handle'));
    this.drag.start(
      event,
      {
        begin: (first) => {
          this.swipes.take();
          if (!isHandle) this.pick(box, first);
        },
        move: (next) => this.pick(box, next),
        end: () => this.swipes.giveBack(),
      },
      isHandle,
    );
  }

  private pick(box: HTMLElement, { clientX, clientY }: PointerEvent): void {
    const { left, top, width, height } = box.getBoundingClientRect();
    const saturation = percent(((clientX - left - PADDING) / (width - 2 * PADDING)) * 100);
    const brightness = percent(100 - ((clientY - top - PADDING) / (height - 2 * PADDING)) * 100);
    const { picked } = this;
    if (saturation === picked.saturation && brightness === picked.brightness) return;
    this.publish({ hue: picked.hue, saturation, brightness });
  }

  private publish(picked: Hsv): void {
    if (this.readOnly) return;
    this.picked = picked;
    const color = toRgb(picked);
    this.hex = toHex(color);
    this.forget?.();
    this.forget = this.after(HOLD, () => (this.forget = undefined));
    this.onClick.emit(color);
  }
}
