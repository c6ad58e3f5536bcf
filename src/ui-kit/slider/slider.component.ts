import { Component, ElementRef, EventEmitter, forwardRef, Input, Output, ViewChild } from '@angular/core';
import { NG_VALUE_ACCESSOR } from '@angular/forms';
import { hasPointer, onMouseTaken } from '../../core/helpers/gestures';
import { isEmpty } from '../../core/helpers/is-empty';
import { BaseControlComponent } from '../base/base-control.component';
import { keyTarget, legendMarks, snap, type LegendMark } from './slider-scale';

/** So far a finger moves before it is clear whether it drags the value or scrolls the page. */
const UNDECIDED = 8;

/** What moves the value at the moment. */
interface Drag {
  by: 'mouse' | 'keys' | 'touch';
  startValue: unknown;
  /** Of a finger: which one, where it started, where it goes. */
  identifier?: number;
  x?: number;
  y?: number;
  direction?: 'horizontal' | 'vertical';
}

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
  /** None means whole numbers. */
  @Input() step?: number | null;
  @Input() legend = false;
  @Input() readOnly = false;
  @Input() hidePos = false;
  @Input() presentation: 'legacy' | 'player' = 'legacy';
  /** What screen readers call it. Only with a name it takes the keyboard: without, the control around it does. */
  @Input() label = '';

  @Output() onMoveStart = new EventEmitter<void>();
  @Output() onMoveCancel = new EventEmitter<void>();

  @ViewChild('bar', { static: true }) private bar!: ElementRef<HTMLElement>;

  protected items: LegendMark[] = [];

  private drag: Drag | null = null;
  private mouse?: AbortController;
  private swipeBlocked = false;
  private cancelRelease = () => {};
  /** What the form has said during a drag: [value], or nothing. */
  private deferred: [unknown] | null = null;

  override onInit(): void {
    if (this.legend) this.items = legendMarks(this.min, this.max, this.step);
  }

  override onDestroy(): void {
    this.mouse?.abort();
    document.removeEventListener('touchstart', this.anotherFinger, true);
    if (this.drag) this.onMoveCancel.emit();
    if (this.swipeBlocked) this.ui.blockSwipe = false;
  }

  /** Values that arrive while the user drags wait, so that the thumb does not jump. */
  override writeValue(value: unknown): void {
    if (!this.drag) super.writeValue(value);
    else if (value !== this.value || this.deferred) this.deferred = [value];
  }

  /** In percent. The legacy look shows values outside the range as they are; none is no 0. */
  protected get position(): number {
    if (isEmpty(this.value)) return 0;
    const position = ((Number(this.value) - this.min) * 100) / (this.max - this.min);
    if (!Number.isFinite(position)) return 0;
    return this.presentation === 'player' ? Math.min(100, Math.max(0, position)) : position;
  }

  // ——— mouse

  protected mousedown(event: MouseEvent): void {
    if (this.readOnly || event.button !== 0 || !hasPointer(event)) return;
    this.begin({ by: 'mouse', startValue: this.value });
    this.followMouse();
    this.update(event.clientX);
  }

  private readonly mousemove = (event: MouseEvent): void => {
    if (this.readOnly) this.cancel();
    else this.update(event.clientX);
  };

  private readonly documentMouseup = (event: MouseEvent): void => {
    this.mousemove(event);
    if (this.drag) this.commit();
  };

  /** The pointer may leave the bar while it drags. */
  private followMouse(): void {
    this.mouse?.abort();
    this.mouse = new AbortController();
    const { signal } = this.mouse;
    document.addEventListener('mousemove', this.mousemove, { signal });
    document.addEventListener('mouseup', this.documentMouseup, { signal, capture: true });
    onMouseTaken(() => this.cancel(), signal);
  }

  // ——— finger

  protected touchstart(event: TouchEvent): void {
    if (this.readOnly) return;
    event.stopPropagation();
    if (this.drag) return;
    this.cancelRelease();
    this.ui.blockSwipe = true;
    this.swipeBlocked = true;
    const { identifier, clientX: x, clientY: y } = event.changedTouches[0];
    this.begin({ by: 'touch', startValue: this.value, identifier, x, y });
    document.addEventListener('touchstart', this.anotherFinger, { capture: true, passive: true });
  }

  /** Two fingers that come down together want to see the page larger. */
  private readonly anotherFinger = (): void => {
    this.drag!.direction ??= 'vertical';
  };

  protected touchmove(event: TouchEvent): void {
    const touch = this.trackedTouch(event);
    if (!touch) return;
    event.stopPropagation();
    if (this.readOnly) {
      this.cancel();
      return;
    }
    const drag = this.drag!;
    drag.direction ??= direction(touch.clientX - drag.x!, touch.clientY - drag.y!);
    if (drag.direction !== 'horizontal') return;
    this.update(touch.clientX);
    if (event.cancelable) event.preventDefault();
  }

  protected touchend(event: TouchEvent): void {
    const touch = this.trackedTouch(event);
    if (!touch) return;
    event.stopPropagation();
    if (this.readOnly || this.drag!.direction === 'vertical') {
      this.cancel();
      return;
    }
    this.update(touch.clientX);
    // Else the browser tells the same tap once more as a mouse press.
    if (event.cancelable) event.preventDefault();
    this.commit();
  }

  protected touchcancel(event: TouchEvent): void {
    if (!this.trackedTouch(event)) return;
    event.stopPropagation();
    this.cancel();
  }

  private trackedTouch(event: TouchEvent): Touch | undefined {
    const tracked = this.drag?.identifier;
    return [...event.changedTouches].find(({ identifier }) => identifier === tracked);
  }

  // ——— keys: held down they move the value, released they send it

  protected keydown(event: KeyboardEvent): void {
    const target = keyTarget(event.key, this.value, this.min, this.max, this.step);
    if (target === null || this.readOnly || (this.drag && this.drag.by !== 'keys')) return;
    event.preventDefault();
    event.stopPropagation();
    if (!this.drag) this.begin({ by: 'keys', startValue: this.value });
    this.value = target;
  }

  protected keysEnd(): void {
    if (this.drag?.by !== 'keys') return;
    if (this.readOnly) this.cancel();
    else this.commit();
  }

  // ——— a drag, whatever does it

  private begin(drag: Drag): void {
    this.drag = drag;
    this.deferred = null;
    this.onMoveStart.emit();
  }

  private commit(): void {
    const chosen = this.value;
    // The form holds another value by now: it has to hear of the chosen one again.
    if (this.deferred) this.innerValue = this.deferred[0];
    this.end();
    this.value = chosen;
    this.onClick.emit(chosen);
  }

  /** Back to what the form said last. */
  private cancel(): void {
    const { deferred } = this;
    if (!deferred) this.value = this.drag!.startValue;
    this.end();
    if (deferred) this.writeValue(deferred[0]);
    this.onMoveCancel.emit();
  }

  private end(): void {
    this.drag = null;
    this.deferred = null;
    this.mouse?.abort();
    document.removeEventListener('touchstart', this.anotherFinger, true);
    if (!this.swipeBlocked) return;
    // The page's own handler for this touch still has to see the block.
    this.cancelRelease = this.after(0, () => {
      this.swipeBlocked = false;
      this.ui.blockSwipe = false;
    });
  }

  /** Takes the value under the pointer. */
  private update(x: number): void {
    const { left, width } = this.bar.nativeElement.getBoundingClientRect();
    if (width) this.value = snap((x - left) / width, this.min, this.max, this.step);
  }
}

export function direction(dx: number, dy: number): Drag['direction'] {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < UNDECIDED) return undefined;
  return Math.abs(dx) >= Math.abs(dy) ? 'horizontal' : 'vertical';
}
