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
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { MpegCanvas } from './mpeg-canvas';

/** MPEG-1 video from a WebSocket, as recorders send it. */
@Component({
  selector: 'app-camera-mpeg',
  imports: [LoaderComponent],
  template: `
    @if (!hasPicture) {
      @if (poster) {
        <img [src]="poster" crossorigin="anonymous" alt="" />
      } @else {
        <app-loader />
      }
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

  override onInit(): void {
    this.listen(this.ui.visibilityChangeSub(), () => {
      if (document.hidden) this.player?.stop();
      else this.player?.play();
    });
    this.after(0, () => {
      this.onLoading.emit(false);
      this.zone.runOutsideAngular(() => this.start());
    });
  }

  override onDestroy(): void {
    this.player?.destroy();
  }

  private start(): void {
    this.player = new MpegCanvas(this.canvas.nativeElement, this.address, {
      onBytes: (count) => this.socket.setUsage('bytes_in', count),
      onPicture: () => {
        if (!this.hasPicture) this.zone.run(() => (this.hasPicture = true));
      },
      onLost: () => void this.renewToken(),
      onFailure: (error) => this.errors.log('camera->mpeg', (error as Error).message ?? error),
    });
  }

  /** Asked for as a page, the same place says when the token in its address is too old: then there is another one. */
  private async renewToken(): Promise<void> {
    const address = this.address.replace(/^ws/, 'http');
    await this.backend.request.get(address, { ignoreError: true, responseType: 'blob' }).catch(() => {});
  }
}
