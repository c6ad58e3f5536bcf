import {
  Component,
  type ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  ViewChild,
} from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SafeUrlPipe } from '../../ui-kit/safe-url/safe-url.pipe';
import { markStreamError } from './stream-error';

const FIRST_PICTURE = 5000;

/** An MJPEG stream: one picture that never ends. */
@Component({
  selector: 'app-camera-stream',
  imports: [SafeUrlPipe],
  template: `
    @if (preview && !loadDone) {
      <img [src]="preview" crossorigin="anonymous" alt="" />
    }
    <img #image [attr.src]="current ? (current | safeUrl) : null" alt="" />
  `,
  styleUrl: './live.css',
})
export class CameraStreamComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) ident!: string;
  /** An HTTP address. A new one counts from the next start. */
  @Input({ required: true }) stream!: string;
  /** Stands in until the first picture comes. */
  @Input() preview = '';

  @Output() readonly onLoading = new EventEmitter<boolean>();
  @Output() readonly onStreamError = new EventEmitter<boolean>();

  @ViewChild('image', { static: true }) private image!: ElementRef<HTMLImageElement>;
  /** The address on show: without one the download ends. */
  protected current = '';
  protected loadDone = false;
  private stopWaiting = (): void => {};

  override onInit(): void {
    const image = this.image.nativeElement;
    // Some browsers tell of every single picture.
    this.zone.runOutsideAngular(() => {
      image.addEventListener('load', () => {
        if (!this.loadDone) this.zone.run(() => this.onPicture());
      });
      image.addEventListener('error', () => {
        // One without an address says so too: that is no failure.
        if (this.current) this.zone.run(() => this.onStreamError.emit(true));
      });
    });
    this.start();
    this.listen(this.socket.authSub(), () => this.start());
    this.listen(this.socket.streamStartedSub(), ({ ident }) => {
      if (ident === this.ident) this.start();
    });
  }

  override onDestroy(): void {
    this.current = '';
    // Removed from the page, it would go on loading; without the attribute itself Chromium would never forget it.
    this.image.nativeElement.src = '';
    markStreamError(this.socket.data.device, this.ident, false);
  }

  private onPicture(): void {
    this.loadDone = true;
    markStreamError(this.socket.data.device, this.ident, false);
    this.onLoading.emit(false);
  }

  private start(): void {
    this.current = `${this.stream}${this.stream.includes('?') ? '&' : '?'}${Date.now()}`;
    this.loadDone = false;
    markStreamError(this.socket.data.device, this.ident, false);
    this.stopWaiting();
    this.stopWaiting = this.after(FIRST_PICTURE, () =>
      markStreamError(this.socket.data.device, this.ident, !this.loadDone),
    );
  }
}
