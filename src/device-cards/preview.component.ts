import { Component, EventEmitter, inject, Input, NgZone, Output } from '@angular/core';
import { resolveModelPath } from '../core/home/model-path';
import type { DeviceFunction, RoomDevice } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { ButtonComponent } from '../ui-kit/button/button.component';

/** Cameras and vacuum cleaners send pictures many times a second; between them nothing is drawn. */
const LOOK = 10;
const ZOOM_STEP = 0.5;

/** A still picture that can be enlarged: one that the hub keeps current, or one that the host gives. */
@Component({
  selector: 'app-preview',
  imports: [ButtonComponent],
  templateUrl: './preview.component.html',
  styleUrl: './preview.component.css',
  host: {
    '[class.fixed]': 'fixed',
    '[class.full-height]': 'fixed || showNextPrev',
    '(touchend)': 'touchend($event)',
  },
})
export class PreviewComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input() device?: RoomDevice;
  @Input() func?: DeviceFunction;
  /** Wins over the function. */
  @Input() rawSrc?: string | null;
  /** Lies over the picture: what was found on it, for instance. */
  @Input() svg?: string | null;
  @Input() showNextPrev = false;
  @Input() disableZoom = false;
  @Input() disableFullScreen = false;
  /** The picture starts at the top of its box and may be higher than it. */
  @Input() fixed = false;

  @Output() onNext = new EventEmitter<void>();
  @Output() onPrev = new EventEmitter<void>();

  protected src = '';
  protected zoom = 1;

  private timer?: ReturnType<typeof setInterval>;

  override onInit(): void {
    this.refresh();
    this.zone.runOutsideAngular(() => (this.timer = setInterval(() => this.refresh(), LOOK)));
  }

  override onDestroy(): void {
    clearInterval(this.timer);
  }

  plus(): void {
    this.zoom += ZOOM_STEP;
  }

  minus(): void {
    this.zoom = Math.max(1, this.zoom - ZOOM_STEP);
  }

  protected fullScreen(event: Event): void {
    if (this.disableZoom || this.disableFullScreen) return;
    event.stopPropagation();
    const picture = event.currentTarget as HTMLElement;
    // Panels on a wall have no key that would lead back.
    if (document.fullscreenElement === picture) void document.exitFullscreen().catch(() => {});
    // Phones that have no full screen for pictures refuse: the picture stays where it is.
    else picture.requestFullscreen?.().catch(() => {});
  }

  /** An enlarged picture is moved by the finger; the page must not take that for a swipe. */
  protected touchend(event: Event): void {
    if (this.zoom > 1) event.stopPropagation();
  }

  private refresh(): void {
    const next = String(this.rawSrc || this.live() || '');
    if (next !== this.src) this.zone.run(() => (this.src = next));
  }

  private live(): unknown {
    return resolveModelPath(this.socket.data ?? {}, this.func?.model, this.device?.ident);
  }
}
