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
import { credentialsFor } from '../../core/cloud/interceptors';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { HlsVideo } from './hls-video';
import { playlistAddress } from './hub-road';
import { LayoutRecovery } from './layout-recovery';
import { PictureWatch } from './picture-watch';

const NEXT_PROBE = 1000;
/** The least time between two starts of the picture. */
const START_PAUSE = 3000;

interface NativeVideo extends HTMLVideoElement {
  webkitEnterFullscreen?(): void;
}

/** A stream that the hub makes when somebody asks for it: waits until it is there, then plays it. */
@Component({
  selector: 'app-camera-hls',
  template: `
    <video
      #video
      [id]="ident"
      [poster]="poster"
      [muted]="muted"
      crossorigin="anonymous"
      playsinline
      webkit-playsinline
      disablepictureinpicture
    ></video>
  `,
  styleUrl: './live.css',
})
export class CameraHlsComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) ident!: string;
  @Input() muted = false;
  @Input() poster = '';
  /** What fills the screen: the video, with whatever lies over it. */
  @Input() surface?: HTMLElement;

  /** Only a camera that is on has a stream. */
  @Output() readonly onStart = new EventEmitter<void>();
  @Output() readonly onLoading = new EventEmitter<boolean>();

  @ViewChild('video', { static: true }) private video!: ElementRef<NativeVideo>;
  private src = '';
  private player?: HlsVideo;
  private recovery?: LayoutRecovery;
  private watch?: PictureWatch;
  private readonly over = new AbortController();

  override onInit(): void {
    this.listen(this.ui.visibilityChangeSub(), () => {
      if (!document.hidden) this.player?.resume();
    });
    this.zone.runOutsideAngular(() => this.watchVideo(this.video.nativeElement));
    this.onStart.emit();
    this.onLoading.emit(true);
    void this.probe();
  }

  override onDestroy(): void {
    this.over.abort();
    this.recovery?.end();
    this.watch?.end();
    this.player?.destroy();
  }

  /** In and out; a refusal changes nothing. */
  fullScreen(): void {
    const video = this.video.nativeElement;
    if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
    else if (this.surface?.requestFullscreen) void this.surface.requestFullscreen().catch(() => {});
    else video.webkitEnterFullscreen?.();
  }

  private watchVideo(video: HTMLVideoElement): void {
    this.recovery = new LayoutRecovery(video);
    const tell = (isWaiting: boolean) => this.zone.run(() => this.onLoading.emit(isWaiting));
    const watch = (this.watch = new PictureWatch(this.socket, this.ident, tell));
    // One whose stream is taken away says so, too.
    video.addEventListener('timeupdate', () => video.readyState >= video.HAVE_CURRENT_DATA && watch.see());
  }

  /** The hub takes some seconds to start the stream; without a connection to it there is nobody to ask. */
  private async probe(): Promise<void> {
    const { signal } = this.over;
    const src = playlistAddress(this.ui, this.ident);
    if (src !== this.src) this.errors.log('camera->hls', src);
    this.src = src;
    try {
      if (!this.socket.connected) throw new Error('No connection');
      await this.backend.request.get(src, { ignoreError: true, responseType: 'blob', signal });
    } catch {
      this.after(NEXT_PROBE, () => void this.probe());
      return;
    }
    if (signal.aborted) return;
    if (!this.watch?.isStill) {
      this.onLoading.emit(false);
      this.watch?.see();
    }
    this.after(0, () => this.zone.runOutsideAngular(() => this.start()));
  }

  private start(): void {
    const startedAt = performance.now();
    this.player = new HlsVideo(this.video.nativeElement, {
      address: this.src,
      isLive: true,
      headers: (asked) => credentialsFor(asked, this.backend),
      onFailure: () => this.zone.run(() => this.startAgain(startedAt + START_PAUSE - performance.now())),
    });
  }

  /** The stream has ended, or the token in its address is too old. */
  private startAgain(wait: number): void {
    this.player?.destroy();
    this.player = undefined;
    this.onLoading.emit(true);
    this.after(Math.max(0, wait), () => void this.probe());
  }
}
