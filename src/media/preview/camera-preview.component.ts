/*
 * Keeps the still picture of one camera on screen and tracks whether a newer one is being fetched,
 * drawn or has failed. `PreviewSource` receives the messages and requests from here and answers
 * through `show`, `startLoading`, `frameArrived`, `stopLoading` and `fail`. A new picture stays
 * pending until the image element reports that it was drawn or is broken; only the first settles
 * the loading, the second brings back the last picture that did draw.
 */
import { Component, EventEmitter, inject, Input, NgZone, Output } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import type { CameraCommand } from '../camera/camera-command';
import { PreviewLoadQueueService } from './preview-load-queue.service';
import { previewLog } from './preview-log';
import { PreviewSource, type CameraVideoMessage, type PreviewScreen } from './preview-source';
import { PreviewStorageQueueService } from './preview-storage-queue.service';

/**
 * How often the source is asked whether a picture is due, in milliseconds; a renewal may come late
 * by about that much.
 */
const TICK = 500;
const FRAME_LIMIT = 10_000;
/** A new picture that comes sooner needs no mark that it is on its way. */
const MARK_DELAY = 300;

/** A still picture of the camera, renewed every few seconds while nothing moves. */
@Component({
  selector: 'app-camera-preview',
  imports: [LoaderComponent],
  templateUrl: './camera-preview.component.html',
  styleUrl: './camera-preview.component.css',
  host: { '[class.dashboard]': 'dashboard && !fullScreen' },
})
export class CameraPreviewComponent extends BaseControlComponent implements PreviewScreen {
  private readonly zone = inject(NgZone);
  private readonly queue = inject(PreviewLoadQueueService);
  private readonly stored = inject(PreviewStorageQueueService);

  @Input({ required: true }) ident!: string;
  @Input() visible = true;
  /**
   * Also set by `onDestroy`, so that work still under way can see that its result is unwanted.
   */
  @Input() destroyed = false;
  @Input() dashboard = false;
  @Input() fullScreen = false;
  @Input() disableCache = false;
  @Input() previewInterval = 15_000;
  @Input() title = '';

  @Output() readonly postData = new EventEmitter<CameraCommand>();
  @Output() readonly onPosterUpdate = new EventEmitter<string>();

  /** The picture that the image element has been given, and the last one that it really drew. */
  protected current = '';
  private renderedPreviewSrc = '';
  /**
   * The picture whose drawing will end the loading; empty when none is awaited.
   */
  private pendingPreviewSrc = '';

  protected loadingLight = false;
  protected loadingIndicatorVisible = false;
  protected previewError = false;

  private source?: PreviewSource;
  private ticker?: ReturnType<typeof setInterval>;
  /**
   * Does nothing until a mark is scheduled, so `stopLoading` can call it at any time.
   */
  private stopMark = (): void => {};
  private stopFrameWait: (() => void) | null = null;

  override onInit(): void {
    // Not awaited: the kept picture may come before or after a fresh one, and `restore` sorts that
    // out.
    if (!this.disableCache) void this.restore();
    const source = (this.source = new PreviewSource(this.ui, this.queue, this.stored, this));
    this.listen(this.socket.videoSub(), (frame) => source.onFrame(frame as CameraVideoMessage));
    this.listen(this.socket.postDataSub(), (reply) => source.onReply(reply));
    this.listen(this.socket.authSub(), () => source.onAuthenticated());
    this.listen(this.ui.visibilityChangeSub(), () => {
      if (!document.hidden) source.request('visibility');
    });
    // Two ticks a second for each camera would otherwise set off change detection every time; the
    // zone is entered only when a request is due.
    this.zone.runOutsideAngular(() => {
      this.ticker = setInterval(() => {
        if (source.isDue) this.zone.run(() => source.request('interval'));
      }, TICK);
    });
    // Last, when the listeners for the answer are in place.
    source.request('init');
  }

  override onDestroy(): void {
    this.destroyed = true;
    clearInterval(this.ticker);
    this.source?.end();
  }

  protected retry(event: Event): void {
    // The camera below would take it for a tap on the picture.
    event.stopPropagation();
    if (!this.loadingLight) this.source?.request('retry');
  }

  /** The image element has drawn a picture. */
  protected onDrawn(image: HTMLImageElement): void {
    // The raw attribute is compared because `image.src` would give a resolved address. An event
    // that belongs to an earlier picture is ignored.
    if (!image.naturalWidth || image.getAttribute('src') !== this.current) return;
    this.renderedPreviewSrc = this.current;
    if (this.pendingPreviewSrc === this.current) this.settle();
  }

  /** A new picture, or one that was kept from last time. */
  protected onBroken(image: HTMLImageElement): void {
    const { current, renderedPreviewSrc: last } = this;
    if (image.getAttribute('src') !== current) return;
    // A kept picture that turns out broken is not pending, so it vanishes without an error.
    if (this.pendingPreviewSrc === current) this.fail();
    // Also where there is no other: the same broken picture once more would not be tried, and its mark would stay.
    this.setCurrent(last === current ? '' : last);
  }

  private async restore(): Promise<void> {
    const picture = await this.stored.read(this.ident);
    // A fresh picture may have arrived during the read, and the kept one must not replace it.
    if (!picture || this.current || this.destroyed) return;
    previewLog('cache-restored', this.ident);
    this.setCurrent(picture);
  }

  show(picture: string): void {
    // The same source again makes the image element report nothing, so the loading has to be
    // settled here.
    if (picture === this.current && picture === this.renderedPreviewSrc) {
      this.settle();
      return;
    }
    this.pendingPreviewSrc = picture;
    this.setCurrent(picture);
  }

  private settle(): void {
    this.pendingPreviewSrc = '';
    this.previewError = false;
    this.stopLoading();
  }

  private setCurrent(picture: string): void {
    this.current = picture;
    this.onPosterUpdate.emit(picture);
  }

  startLoading(forFrame = false): void {
    if (!forFrame) this.frameArrived();
    else this.stopFrameWait ??= this.after(FRAME_LIMIT, () => this.fail());
    if (this.loadingLight) return;
    this.loadingLight = true;
    const show = () => (this.loadingIndicatorVisible = true);
    // With a picture on screen the mark may wait 300 ms; with none it shows at once.
    if (this.renderedPreviewSrc) this.stopMark = this.after(MARK_DELAY, show);
    else show();
  }

  /**
   * Ends only the wait for the frame. The loading goes on until its picture is drawn.
   */
  frameArrived(): void {
    this.stopFrameWait?.();
    this.stopFrameWait = null;
  }

  stopLoading(): void {
    this.frameArrived();
    // Otherwise a mark that is not yet due would appear after the loading has ended.
    this.stopMark();
    this.loadingLight = false;
    this.loadingIndicatorVisible = false;
  }

  fail(): void {
    this.stopLoading();
    // Otherwise a late drawing of the failed picture would clear the error.
    this.pendingPreviewSrc = '';
    this.previewError = true;
  }
}
