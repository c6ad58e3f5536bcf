import { Component, EventEmitter, inject, Input, NgZone, Output } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';

export type PadDirection = 'up' | 'right' | 'down' | 'left' | 'select';

/** A shorter way is a tap. */
const SWIPE = 50;
/** The scales of the touch surface: an arrow at both ends, a mark every few pixels between them. */
const ARROWS = 44;
const MARKS = 11;

const KEYS: Record<string, PadDirection> = {
  ArrowUp: 'up',
  ArrowRight: 'right',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  Enter: 'select',
  ' ': 'select',
};

/**
 * The pad of a remote control: taps, swipes, and swipes that are held. "remote" has five buttons and takes every
 * pointer, "legacy" is a bare surface for fingers. It only reports; its host sends.
 */
@Component({
  selector: 'app-touch-panel',
  imports: [SvgIconComponent],
  templateUrl: './touch-panel.component.html',
  styleUrl: './touch-panel.component.css',
  host: { '[class.remote-presentation]': 'remote' },
})
export class TouchPanelComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input() presentation: 'remote' | 'legacy' = 'legacy';
  /** A swipe that is held repeats after so many milliseconds. */
  @Input() byTimeout?: number | null;

  @Output() onUp = new EventEmitter<void>();
  @Output() onRight = new EventEmitter<void>();
  @Output() onDown = new EventEmitter<void>();
  @Output() onLeft = new EventEmitter<void>();
  /** A held swipe has been released. */
  @Output() onTimeoutClick = new EventEmitter<void>();

  protected readonly directions: PadDirection[] = ['up', 'left', 'select', 'right', 'down'];
  protected vertElements: number[] = [];
  protected horzElements: number[] = [];

  /** Where the gesture began, and where it is. */
  private oX = 0;
  private oY = 0;
  private lastX = 0;
  private lastY = 0;
  /** The swipe has repeated, so its end is no swipe of its own. */
  private oEvent = false;
  private oTimeout?: ReturnType<typeof setInterval>;
  private pointerId: number | null = null;
  private pointerDirection: PadDirection = 'select';

  protected get remote(): boolean {
    return this.presentation === 'remote';
  }

  /** Fingers and pointers move often: only what they mean enters the zone. */
  override onAfterViewInit(): void {
    const pad = this.element.nativeElement;
    const on = <K extends keyof HTMLElementEventMap>(
      types: K[],
      handler: (e: HTMLElementEventMap[K]) => void,
    ) => types.forEach((type) => pad.addEventListener(type, handler, { passive: false }));
    this.zone.runOutsideAngular(() => {
      on(['pointerdown'], (event) => this.pointerStart(event));
      on(['pointermove'], (event) => this.pointerMove(event));
      on(['pointerup'], (event) => this.pointerEnd(event));
      on(['pointercancel', 'lostpointercapture'], (event) => this.pointerCancel(event));
      on(['touchstart'], (event) => this.touchstart(event));
      on(['touchmove'], (event) => this.touchmove(event));
      on(['touchend'], (event) => this.touchend(event));
      on(['touchcancel'], (event) => this.touchcancel(event));
    });
    if (!this.remote) this.after(0, () => this.drawScales());
  }

  override onDestroy(): void {
    this.stopTimeout();
    this.pointerId = null;
  }

  /** Pointers have done their work by pressing and releasing: only the keyboard's clicks are left. */
  protected remoteDirection(direction: PadDirection, event: MouseEvent): void {
    event.stopPropagation();
    if (event.detail === 0) this.emit(direction);
  }

  protected key(event: KeyboardEvent): void {
    const direction = KEYS[event.key];
    if (!direction) return;
    event.preventDefault();
    event.stopPropagation();
    this.emit(direction);
  }

  // ——— the pad with buttons

  private pointerStart(event: PointerEvent): void {
    if (!this.remote) return;
    event.stopPropagation();
    if (!event.isPrimary || event.button !== 0 || this.pointerId !== null) return;
    const button = (event.target as Element).closest<HTMLElement>('[data-direction]');
    this.pointerId = event.pointerId;
    this.pointerDirection = (button?.dataset['direction'] as PadDirection | undefined) ?? 'select';
    this.begin(event);
    try {
      this.element.nativeElement.setPointerCapture(event.pointerId);
    } catch {
      // The pointer has gone already: its end still arrives here.
    }
  }

  private pointerMove(event: PointerEvent): void {
    if (!this.remote) return;
    event.stopPropagation();
    if (event.pointerId !== this.pointerId) return;
    event.preventDefault();
    this.moveTo(event);
  }

  private pointerEnd(event: PointerEvent): void {
    if (!this.remote) return;
    event.stopPropagation();
    if (event.pointerId !== this.pointerId) return;
    this.pointerId = null;
    this.end(event, this.pointerDirection);
    const pad = this.element.nativeElement;
    if (pad.hasPointerCapture(event.pointerId)) pad.releasePointerCapture(event.pointerId);
  }

  private pointerCancel(event: PointerEvent): void {
    if (!this.remote) return;
    event.stopPropagation();
    if (event.pointerId !== this.pointerId) return;
    this.stopTimeout();
    this.pointerId = null;
  }

  // ——— the bare surface

  private touchstart(event: TouchEvent): void {
    event.stopPropagation();
    if (!this.remote) this.begin(event.changedTouches[0]);
  }

  private touchmove(event: TouchEvent): void {
    if (this.remote) {
      event.stopPropagation();
      return;
    }
    if (event.cancelable) event.preventDefault();
    this.moveTo(event.changedTouches[0]);
  }

  private touchend(event: TouchEvent): void {
    event.stopPropagation();
    if (!this.remote) this.end(event.changedTouches[0], 'select');
  }

  private touchcancel(event: TouchEvent): void {
    event.stopPropagation();
    if (!this.remote) this.stopTimeout();
  }

  private drawScales(): void {
    const { width, height } = this.element.nativeElement.querySelector('.surface')!.getBoundingClientRect();
    const marks = (length: number) =>
      Array.from({ length: Math.max(0, Math.ceil((length - ARROWS) / MARKS)) }, (_, index) => index);
    this.vertElements = marks(height);
    this.horzElements = marks(width / 2);
  }

  // ——— a gesture, whatever makes it

  private begin({ clientX, clientY }: { clientX: number; clientY: number }): void {
    this.oX = this.lastX = clientX;
    this.oY = this.lastY = clientY;
    this.oEvent = false;
    this.stopTimeout();
    if (this.byTimeout) this.oTimeout = setInterval(() => this.timeout(), this.byTimeout);
  }

  private moveTo({ clientX, clientY }: { clientX: number; clientY: number }): void {
    this.lastX = clientX;
    this.lastY = clientY;
  }

  private end(point: { clientX: number; clientY: number }, tapped: PadDirection): void {
    this.stopTimeout();
    this.moveTo(point);
    if (this.oEvent) this.zone.run(() => this.onTimeoutClick.emit());
    else if (!this.check()) this.emit(tapped);
  }

  /** The origin stays where it is, so a finger that rests far from it goes on repeating. */
  private timeout(): void {
    if (this.check()) this.oEvent = true;
  }

  private stopTimeout(): void {
    clearInterval(this.oTimeout);
    this.oTimeout = undefined;
  }

  /** Emits the swipe, if it is one. */
  private check(): boolean {
    const dx = this.oX - this.lastX;
    const dy = this.oY - this.lastY;
    const [width, height] = [Math.abs(dx), Math.abs(dy)];
    if (width <= SWIPE && height <= SWIPE) return false;
    if (width > height) this.emit(dx > 0 ? 'left' : 'right');
    else this.emit(dy > 0 ? 'up' : 'down');
    return true;
  }

  private emit(direction: PadDirection): void {
    const outputs: Record<PadDirection, EventEmitter<void>> = {
      up: this.onUp,
      right: this.onRight,
      down: this.onDown,
      left: this.onLeft,
      select: this.onClick,
    };
    this.zone.run(() => outputs[direction].emit());
  }
}
