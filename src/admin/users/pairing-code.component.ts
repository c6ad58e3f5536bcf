/*
 * Draws a text as a QR code on a canvas, anew after each change of an input, since ngOnChanges
 * does all the work. The encoder is loaded on demand, so the drawing comes a moment later than the
 * view. Modules are filled in canvas pixels, while the width on the page comes from the style.
 */
import { Component, ElementRef, Input, ViewChild, type OnChanges } from '@angular/core';

/** Cameras need so much empty space around the code, in modules. */
const QUIET = 4;

/** A text as a code for cameras. Drawn here: it may hold a key. */
@Component({
  selector: 'app-pairing-code',
  template: `<canvas #canvas role="img" [attr.aria-label]="label" [style.width.px]="size"></canvas>`,
  styles: `
    :host {
      display: block;
      width: fit-content;
      overflow: hidden;
      border-radius: var(--radius-control);
    }

    canvas {
      display: block;
      aspect-ratio: 1;
      image-rendering: pixelated;
    }
  `,
})
export class PairingCodeComponent implements OnChanges {
  @Input({ required: true }) text = '';
  @Input() label = '';
  /** Its width. */
  @Input() size = 256;
  @ViewChild('canvas', { static: true }) private canvas!: ElementRef<HTMLCanvasElement>;

  async ngOnChanges(): Promise<void> {
    const { encodeQR } = await import('qr');
    const modules = encodeQR(this.text, 'raw', { ecc: 'medium', border: QUIET });
    const canvas = this.canvas.nativeElement;
    // Whole canvas pixels for each module keep the edges sharp: 256 at a ratio of 2 with 41
    // modules, border included, gives floor(512 / 41) = 12 and a canvas of 492.
    const scale = Math.max(1, Math.floor((this.size * devicePixelRatio) / modules.length));
    canvas.width = canvas.height = modules.length * scale;
    const context = canvas.getContext('2d')!;
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.fillStyle = getComputedStyle(canvas).getPropertyValue('--qr-foreground') || 'black';
    modules.forEach((row, y) =>
      row.forEach((dark, x) => dark && context.fillRect(x * scale, y * scale, scale, scale)),
    );
  }
}
