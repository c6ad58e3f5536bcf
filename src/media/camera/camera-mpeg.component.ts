/*
 * Plays a WebSocket video stream on a canvas. The address may come before the player exists, so
 * the setter keeps it and only a running player is told at once. Start is deferred by a zero delay
 * and runs outside Angular's zone. The player's callbacks go back into the zone only to report
 * loading or to renew the token.
 */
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
import { MpegCanvas } from './mpeg-canvas';
import { PictureWatch } from './picture-watch';

/** MPEG-1 video from a WebSocket, as recorders send it. */
@Component({
  selector: 'app-camera-mpeg',
  template: `
    @if (poster && !hasPicture) {
      <img [src]="poster" crossorigin="anonymous" alt="" />
    }
    <canvas #canvas></canvas>
  `,
  styleUrl: './live.css',
})
export class CameraMpegComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) ident!: string;
  /** A "ws://" or "wss://" address. */
  @Input({ required: true })
  set stream(address: string) {
    this.address = address;
    this.player?.follow(address);
  }
  @Input() poster = '';

  @Output() readonly onLoading = new EventEmitter<boolean>();

  @ViewChild('canvas', { static: true }) private canvas!: ElementRef<HTMLCanvasElement>;
  protected hasPicture = false;
  private address = '';
  private player?: MpegCanvas;
  private watch?: PictureWatch;

  override onInit(): void {
    this.listen(this.ui.visibilityChangeSub(), () => {
      if (document.hidden) this.player?.stop();
      else this.player?.play();
    });
    this.after(0, () => {
      this.onLoading.emit(!this.poster);
      this.zone.runOutsideAngular(() => this.start());
    });
  }

  override onDestroy(): void {
    // Both may be missing still, when the component goes before the deferred start has run.
    this.watch?.end();
    this.player?.destroy();
  }

  private start(): void {
    const tell = (isWaiting: boolean) => this.zone.run(() => this.onLoading.emit(isWaiting));
    const watch = (this.watch = new PictureWatch(this.socket, this.ident, tell));
    this.player = new MpegCanvas(this.canvas.nativeElement, this.address, {
      onBytes: (count) => this.socket.setUsage('bytes_in', count),
      onPicture: () => {
        watch.see();
        if (this.hasPicture) return;
        // Set before telling: leaving the zone runs change detection, which then finds the flag
        // and takes the poster away. Later pictures return above, so the zone is entered once for
        // them all.
        this.hasPicture = true;
        tell(false);
      },
      onVainTries: () => this.zone.run(() => this.renewToken()),
      onFailure: (error) => this.errors.log('camera->mpeg', (error as Error).message ?? error),
    });
  }

  /** Only the recorder knows that the one in the address is too old: the line to the hub may stand for days. */
  private renewToken(): void {
    const { token } = this.backend;
    // The address carries the token encoded, so "a+b" must be sought as "a%2Bb". An address with
    // another token, or none, asks for no renewal.
    if (!token || !this.address.includes(encodeURIComponent(token))) return;
    this.backend.refreshToken().catch(() => undefined);
  }
}
