import {
  Component,
  ElementRef,
  EventEmitter,
  forwardRef,
  HostListener,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import { NG_VALUE_ACCESSOR } from '@angular/forms';
import { BaseControlComponent } from '../base/base-control.component';

/** So far a finger moves before it is clear whether it drags the value or scrolls the page. */
const UNDECIDED = 8;

/** Halves go up, also below zero. */
const nearest = (value: number): number => Math.floor(value + 0.5);

/** The horizontal range control of the whole interface. Its height and colours come from custom properties. */
@Component({
  selector: 'app-slider',
  templateUrl: './slider.component.html',
  styleUrl: './slider.component.css',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => SliderComponent), multi: true }],
  host: { '[class.player-presentation]': 'presentation === "player"' },
})
export class SliderComponent extends BaseControlComponent {
  @Input() min = 0;
  @Input() max = 100;
  @Input() step?: number | null;
  @Input() legend = false;
  @Input() readOnly = false;
  @Input() hidePos = false;
  @Input() presentation: 'legacy' | 'player' = 'legacy';

  @Output() onMoveStart = new EventEmitter<void>();
  @Output() onMoveCancel = new EventEmitter<void>();

  @ViewChild('bar', { static: true }) private bar!: ElementRef<HTMLElement>;

  protected items: number[] = [];

  private moving = false;
  private mouseElement = false;
  private touchIdentifier: number | null = null;
  private touchStartX = 0;
  private touchStartY = 0;
  private touchStartValue: unknown;
  private touchDirection: 'horizontal' | 'vertical' | null = null;
  private swipeBlocked = false;
  private cancelRelease = () => {};
  /** What the form has said during a drag: [value], or nothing. */
  private deferred: [unknown] | null = null;

  override onInit(): void {
    if (!this.legend) return;
    for (let value = this.min; value <= this.max; value += this.step || 1) this.items.push(value);
  }

  override onDestroy(): void {
    if (this.moving) this.onMoveCancel.emit();
    if (this.swipeBlocked) this.ui.blockSwipe = false;
  }

  /** Values that arrive while the user drags wait, so that the thumb does not jump. */
  override writeValue(value: unknown): void {
    if (!this.moving) super.writeValue(value);
    else if (value !== this.value) this.deferred = [value];
  }

  protected get position(): number {
    const position = ((Number(this.value) - this.min) * 100) / (this.max - this.min);
    if (this.presentation === 'legacy') return position;
    return Number.isFinite(position) ? Math.min(100, Math.max(0, position)) : 0;
  }

  // ——— mouse

  protected mousedown(event: MouseEvent): void {
    if (this.readOnly) return;
    this.moving = true;
    this.mouseElement = true;
    this.deferred = null;
    this.onMoveStart.emit();
    this.update(event.clientX);
  }

  protected mousemove(event: MouseEvent): void {
    if (this.mouseElement) this.update(event.clientX);
  }

  @HostListener('document:mouseup', ['$event'])
  protected documentMouseup(event: MouseEvent): void {
    if (!this.mouseElement) return;
    this.update(event.clientX);
    this.moving = false;
    this.mouseElement = false;
    this.deferred = null;
    this.onClick.emit(this.value);
  }

  // ——— finger

  protected touchstart(event: TouchEvent): void {
    if (this.readOnly) return;
    event.stopPropagation();
    if (this.moving) return;
    const [touch] = event.changedTouches;
    this.cancelRelease();
    this.ui.blockSwipe = true;
    this.swipeBlocked = true;
    this.moving = true;
    this.touchIdentifier = touch.identifier;
    this.touchStartX = touch.clientX;
    this.touchStartY = touch.clientY;
    this.touchStartValue = this.value;
    this.touchDirection = null;
    this.deferred = null;
    this.onMoveStart.emit();
  }

  protected touchmove(event: TouchEvent): void {
    const touch = this.trackedTouch(event);
    if (!touch) return;
    event.stopPropagation();
    if (this.readOnly) {
      this.cancelTouch();
      return;
    }
    const [dx, dy] = [Math.abs(touch.clientX - this.touchStartX), Math.abs(touch.clientY - this.touchStartY)];
    if (!this.touchDirection && Math.max(dx, dy) >= UNDECIDED) {
      this.touchDirection = dx >= dy ? 'horizontal' : 'vertical';
    }
    if (this.touchDirection !== 'horizontal') return;
    this.update(touch.clientX);
    if (event.cancelable) event.preventDefault();
  }

  protected touchend(event: TouchEvent): void {
    const touch = this.trackedTouch(event);
    if (!touch) return;
    event.stopPropagation();
    if (this.readOnly || this.touchDirection === 'vertical') {
      this.cancelTouch();
      return;
    }
    this.update(touch.clientX);
    this.endTouch();
    this.deferred = null;
    this.onClick.emit(this.value);
  }

  protected touchcancel(event: TouchEvent): void {
    if (!this.trackedTouch(event)) return;
    event.stopPropagation();
    if (!this.deferred) this.value = this.touchStartValue;
    this.cancelTouch();
  }

  private trackedTouch(event: TouchEvent): Touch | undefined {
    if (!this.moving || this.touchIdentifier === null) return undefined;
    return [...event.changedTouches].find((touch) => touch.identifier === this.touchIdentifier);
  }

  private cancelTouch(): void {
    this.endTouch();
    const deferred = this.deferred;
    this.deferred = null;
    if (deferred) super.writeValue(deferred[0]);
    this.onMoveCancel.emit();
  }

  private endTouch(): void {
    this.moving = false;
    this.touchIdentifier = null;
    this.touchDirection = null;
    // The page's own handler for this touch still has to see the block.
    this.cancelRelease = this.after(0, () => {
      this.swipeBlocked = false;
      this.ui.blockSwipe = false;
    });
  }

  /** Takes the value under the pointer. */
  private update(x: number): void {
    const { left, width } = this.bar.nativeElement.getBoundingClientRect();
    if (!width) return;
    const raw = this.min + ((this.max - this.min) * (x - left)) / width;
    const value = this.step
      ? Math.round((this.min + nearest((raw - this.min) / this.step) * this.step) * 1e10) / 1e10
      : nearest(raw);
    this.value = Math.min(this.max, Math.max(this.min, value));
  }
}
