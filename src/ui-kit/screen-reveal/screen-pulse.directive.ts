import {
  Directive,
  ElementRef,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  type SimpleChanges,
} from '@angular/core';
import { reducedMotion } from '../../core/helpers/dom';
import { Reveal } from './reveal';

/**
 * Uncovers the tiles of a screen that comes into view: rings spread from the footer button that led here, and each tile
 * appears as they reach it. Whatever the user does ends it at once.
 */
@Directive({ selector: '[appScreenPulse]' })
export class ScreenPulseDirective implements OnChanges, OnDestroy {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);

  /** Each change plays the reveal again; an empty value plays none. */
  @Input() appScreenPulse: unknown;
  @Input() screenPulseActive = true;
  @Input() screenPulseDisabled = false;
  /** The tiles, and the part of each that fades in and rises. */
  @Input() screenPulseItems = ':scope > .container > .item-container:not(.border)';
  @Input() screenPulseContent = ':scope > .item';
  /** Tiles with a camera or a video take part. */
  @Input() screenPulseMediaReveal = false;

  private frame = 0;
  private reveal: Reveal | null = null;

  ngOnChanges(changes: SimpleChanges): void {
    if (!this.screenPulseActive || this.screenPulseDisabled) {
      this.stop();
    } else if (changes['appScreenPulse'] || changes['screenPulseActive']) {
      this.stop();
      if (!this.appScreenPulse) return;
      this.zone.runOutsideAngular(() => (this.frame = requestAnimationFrame(() => this.play())));
    }
  }

  ngOnDestroy(): void {
    this.stop();
  }

  private play(): void {
    if (!this.host.isConnected || document.hidden || reducedMotion()) return;
    this.reveal = new Reveal(this.host);
    this.reveal.play(this.screenPulseItems, this.screenPulseContent, this.screenPulseMediaReveal);
  }

  private stop(): void {
    cancelAnimationFrame(this.frame);
    this.reveal?.stop();
    this.reveal = null;
  }
}
