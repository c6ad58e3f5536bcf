import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  ViewChild,
  type OnChanges,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import { Latest } from '../../core/helpers/latest';
import { listCameras } from './cameras';

const PAUSE = 120;
/** Enough for a code that fills a quarter of the picture, and little enough for an old phone. */
const LARGEST_SIDE = 800;

/** Shows a camera's picture and reads QR codes in it. It decodes without WebAssembly: the desktop window forbids it. */
@Component({
  selector: 'app-qr-camera',
  template: '<video #video muted playsinline></video>',
  styles: `
    :host,
    video {
      display: block;
      width: 100%;
      height: 100%;
    }
    video {
      object-fit: contain;
    }
  `,
})
export class QrCameraComponent implements OnInit, OnChanges, OnDestroy {
  /** Nothing is read until one of `camerasFound` is chosen. */
  @Input() device?: MediaDeviceInfo;
  @Output() readonly camerasFound = new EventEmitter<MediaDeviceInfo[]>();
  @Output() readonly scanSuccess = new EventEmitter<string>();
  @Output() readonly scanError = new EventEmitter<unknown>();

  @ViewChild('video', { static: true }) private video!: ElementRef<HTMLVideoElement>;
  private readonly zone = inject(NgZone);
  private stream?: MediaStream;
  /** Every start and stop ends what an earlier start still waits for. */
  private readonly turns = new Latest();

  ngOnInit(): void {
    if (!this.device) void this.find();
  }

  ngOnChanges(): void {
    if (this.device) void this.read(this.device.deviceId);
  }

  ngOnDestroy(): void {
    this.scanStop();
  }

  scanStop(): void {
    this.turns.drop();
    for (const track of this.stream?.getTracks() ?? []) track.stop();
    this.stream = undefined;
    this.video.nativeElement.srcObject = null;
  }

  private async find(): Promise<void> {
    const isLatest = this.turns.next();
    const cameras = await listCameras().catch((error: unknown) => this.fail(isLatest, error));
    if (isLatest() && cameras?.length) this.camerasFound.emit(cameras);
  }

  private async read(deviceId: string): Promise<void> {
    this.scanStop();
    const isLatest = this.turns.next();
    try {
      // First: if it could not be loaded, nobody would switch the camera off.
      const { default: decode } = await import('qr/decode.js');
      const camera = { deviceId: { exact: deviceId }, width: { ideal: 1280 } };
      const stream = await navigator.mediaDevices.getUserMedia({ video: camera });
      if (!isLatest()) {
        for (const track of stream.getTracks()) track.stop();
        return;
      }
      this.stream = stream;
      const video = this.video.nativeElement;
      video.srcObject = stream;
      await video.play();
      const text = await this.zone.runOutsideAngular(() => this.watch(isLatest, video, decode));
      if (text !== undefined) this.zone.run(() => this.scanSuccess.emit(text));
    } catch (error) {
      this.fail(isLatest, error);
    }
  }

  /** The first code's text; none when the scan was stopped before. */
  private async watch(
    isLatest: () => boolean,
    video: HTMLVideoElement,
    decode: (picture: ImageData) => string,
  ): Promise<string | undefined> {
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    while (isLatest()) {
      const { videoWidth, videoHeight } = video;
      const scale = Math.min(1, LARGEST_SIDE / Math.max(videoWidth, videoHeight));
      canvas.width = Math.round(videoWidth * scale);
      canvas.height = Math.round(videoHeight * scale);
      if (canvas.width && canvas.height) {
        context.drawImage(video, 0, 0, canvas.width, canvas.height);
        try {
          return decode(context.getImageData(0, 0, canvas.width, canvas.height));
        } catch {
          // no code in this picture
        }
      }
      await new Promise((next) => setTimeout(next, PAUSE));
    }
    return undefined;
  }

  private fail(isLatest: () => boolean, error: unknown): void {
    if (isLatest()) this.zone.run(() => this.scanError.emit(error));
  }
}
