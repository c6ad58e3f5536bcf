/*
 * Shows one event full size: its pictures, fetched one at a time from the device, or its clip with
 * the same camera's other clips beside it. `show` resets the state for an event, starts the clip
 * if there is one, and loads the first picture in any case, so that it can stand in when the clip
 * is unavailable. Arrow keys and swipes move the index at once and load after a pause. Answers
 * come late and out of order, so each load takes a check from `Latest` and gives up once a newer
 * load or step has replaced it.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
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
import { FormsModule } from '@angular/forms';
import { swipeDirection } from '../../../core/helpers/gestures';
import { PreviewComponent } from '../../../device-cards/preview.component';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../../ui-kit/layer/layer.directive';
import { LoaderComponent } from '../../../ui-kit/loader/loader.component';
import { SliderComponent } from '../../../ui-kit/slider/slider.component';
import { Latest } from '../../../core/helpers/latest';
import { getDateTime } from '../event-dates';
import { KIND } from '../event-kinds';
import { mergeEvents, type EventLook } from '../event-merge';
import type { EventHolder, EventPage, EventRecord } from '../event-records';
import { parseObject } from '../event-texts';
import { EventClip } from './event-clip';
import { carText, overlayPath, pictureDate, svgAddress, timelineQuery } from './event-media';
import { getDeviceFile, jpeg, type EventSnapshots } from './event-snapshots';

/** Quick steps through the pictures fetch only the one that is reached. */
const STEP_PAUSE = 500;
/** The progress of a download is gone when nobody has told of it for so long. */
const PROGRESS_KEPT = 10_000;

/** The pictures of an event, or its clip and the camera's other ones beside it. */
@Component({
  selector: 'app-event-viewer',
  imports: [
    CdkTrapFocus,
    FormsModule,
    LayerDirective,
    LoaderComponent,
    PreviewComponent,
    SliderComponent,
    SvgIconComponent,
  ],
  templateUrl: './event-viewer.component.html',
  styleUrl: './event-viewer.component.css',
  host: {
    '(touchstart)': 'touchstart($event)',
    '(touchend)': 'touchend($event)',
    '(document:keydown.arrowleft)': 'prev()',
    '(document:keydown.arrowright)': 'next()',
  },
})
export class EventViewerComponent extends BaseControlComponent {
  /**
   * The player's callbacks come from outside the zone; the clip enters it through this one so that
   * its failures are drawn.
   */
  private readonly zone = inject(NgZone);

  /** The event that it was opened for; another one needs another viewer. */
  @Input({ required: true }) event!: EventRecord;
  /**
   * Used for the thumbnails of the timeline; pictures this instance already knows are not asked
   * for again.
   */
  @Input({ required: true }) snapshots!: EventSnapshots;
  @Input({ required: true }) look!: EventLook;

  @Output() onClose = new EventEmitter<void>();

  @ViewChild('video') private video?: ElementRef<HTMLVideoElement>;

  /**
   * Paths on the device, not addresses: each has to be fetched before it can be shown.
   */
  protected images: string[] = [];
  /**
   * Moves ahead of `currentPicture` while a step waits or its picture loads.
   */
  protected currentPictureIndex = 0;
  protected currentPicture = '';
  protected currentSvg = '';
  protected currentText = '';
  protected currentCar = '';
  protected currentDate = '';
  protected pictureMissing = false;
  protected currentTimeline: EventRecord[] = [];
  protected timelineLoading = false;
  protected progress: { received: number; total: number } | null = null;
  /**
   * Handed functions instead of values, since the video element does not exist yet when this field
   * is set up.
   */
  protected readonly clip = new EventClip(
    this.ui,
    () => this.video?.nativeElement,
    (work) => this.zone.run(work),
  );

  /** Which of the images `currentPicture` is. */
  private shownImage?: string;
  /**
   * `loadImage` takes a new check from it; a step or the end of the viewer drops the one in use.
   */
  private readonly pictures = new Latest();
  private cancelStep = () => {};
  private cancelProgress = () => {};
  private touch: { x: number; y: number } | null = null;

  override onInit(): void {
    const { event } = this;
    // Set here and not in `show`: text and car stay those of the opened event when another clip is
    // chosen.
    this.currentText = event.text ?? '';
    this.currentCar = carText(event);
    // The header, which shows the loader, has had its turn in this pass.
    this.after(0, () => this.show(event));
    // `loadTimeline` relies on the device being there.
    if (this.hasClip && event.device) void this.loadTimeline();
    this.listen(this.socket.downloadProgressSub(), ({ received, total }) => {
      // Zero bytes received is still progress, hence the comparison with undefined; a total of
      // zero gives nothing to measure against.
      if (event.kind === KIND.camera && received !== undefined && total)
        this.showProgress({ received, total });
    });
  }

  override onDestroy(): void {
    this.pictures.drop();
    this.clip.end();
    // `touchstart` sets this and `touchend` leaves it set, so the page gets its swipe back only
    // here.
    this.ui.blockSwipe = false;
  }

  protected get isPlate(): boolean {
    return this.event.kind === KIND.vehicle;
  }

  protected get hasClip(): boolean {
    // Asks the opened event, not the one shown; the timeline keeps only entries that have both
    // fields too, so the answer fits them as well.
    return Boolean(this.event.ident && this.event.parent);
  }

  /** Without its clip, an event still has its pictures. */
  protected get showsClip(): boolean {
    return Boolean(this.clip.currentVideo) && !this.clip.unavailable;
  }

  /** The event itself, or one from beside its clip. */
  protected show(event: EventRecord): void {
    this.images = event.images ?? [];
    this.currentPictureIndex = 0;
    this.currentPicture = event.snapshot ?? '';
    // The thumbnail counts as the first image. If the full picture then fails to come, `loadImage`
    // finds the same path here and keeps the thumbnail instead of blanking it.
    this.shownImage = this.images[0];
    this.currentDate = getDateTime(event.created_at);
    this.progress = null;
    if (this.hasClip) void this.clip.show(event);
    void this.loadImage();
  }

  // ——— pictures

  protected next(): void {
    this.step(1);
  }

  protected prev(): void {
    this.step(-1);
  }

  protected touchstart({ changedTouches: [touch] }: TouchEvent): void {
    // The page below must not go back with this swipe.
    this.ui.blockSwipe = true;
    this.touch = { x: touch.clientX, y: touch.clientY };
  }

  protected touchend({ changedTouches: [touch] }: TouchEvent): void {
    const start = this.touch;
    this.touch = null;
    if (!start) return;
    const direction = swipeDirection(start.x, touch.clientX, start.y, touch.clientY);
    if (direction === 'left') this.next();
    if (direction === 'right') this.prev();
  }

  private step(by: 1 | -1): void {
    // With two images, a step on from index 1 gives 2, which is not in the array, and a step back
    // from 0 gives -1: both are ignored, so the index never leaves the list.
    const index = this.currentPictureIndex + by;
    if (this.showsClip || !(index in this.images)) return;
    this.currentPictureIndex = index;
    // Drops a load still under way at once, not after the pause; otherwise its picture could
    // appear under the new index. Three quick steps from 0 reach index 3 and fetch only that
    // image.
    this.pictures.drop();
    this.cancelStep();
    this.cancelStep = this.after(STEP_PAUSE, () => void this.loadImage());
  }

  private async loadImage(): Promise<void> {
    const isLatest = this.pictures.next();
    const path = this.images[this.currentPictureIndex];
    if (!path) return;
    const date = pictureDate(path);
    // The file name tells when this very picture was taken; with a clip, the time of the event
    // stays.
    if (date && !this.hasClip) this.currentDate = getDateTime(date);
    this.currentSvg = '';
    this.pictureMissing = false;
    this.ui.startLoading();
    // Not awaited: the picture appears without waiting for its overlay, and the shared check
    // discards an overlay that comes after a step.
    if (this.isPlate) void this.loadOverlay(path, isLatest);
    const data = await this.file(path).catch(() => undefined);
    // Comes before the check, so that a load that was overtaken still ends the loader it started.
    this.ui.stopLoading();
    if (!isLatest()) return;
    // The one before must not pass for it.
    if (data || this.shownImage !== path) this.currentPicture = data ? jpeg(data) : '';
    // Remembered even when nothing came. Say `a` is shown and `b` fails: the picture is emptied
    // and `b` stands here, so a failed return to `a` cannot bring back an old image.
    this.shownImage = path;
    this.pictureMissing = !this.currentPicture;
  }

  /** What was recognised on the picture, drawn over it. */
  private async loadOverlay(path: string, isLatest: () => boolean): Promise<void> {
    const data = await this.file(overlayPath(path)).catch(() => undefined);
    if (!data || !isLatest()) return;
    try {
      // `atob` gives one character per byte; the bytes are decoded as UTF-8 afterwards, or letters
      // beyond ASCII would come out garbled.
      const bytes = Uint8Array.from(atob(data), (char) => char.charCodeAt(0));
      const svg = parseObject(new TextDecoder().decode(bytes))?.['svg'];
      if (typeof svg === 'string') this.currentSvg = svgAddress(svg);
    } catch {
      // The picture says enough without it.
    }
  }

  private file(path: string): Promise<string | undefined> {
    // The device is that of the opened event; this holds for clips from the timeline too, as they
    // are filtered by its `ident`.
    return getDeviceFile(this.socket, this.event.device?.ident ?? '', path);
  }

  // ——— clips

  private async loadTimeline(): Promise<void> {
    const { event } = this;
    const { ident, zone_id } = event.device!;
    // An event without a room is looked for in all of them. The search is needed because the event
    // names its device by `ident`, while the query takes the `device_id`.
    const rooms = this.ui.rooms.filter(({ id }) => !zone_id || id === zone_id);
    const device = rooms.flatMap(({ devices }) => devices ?? []).find((item) => item.ident === ident);
    // A holder of its own, starting empty, keeps these events apart from the journal's list.
    const holder: EventHolder = { events: null };
    this.timelineLoading = true;
    try {
      const reply = await this.socket.getEvents<EventPage>(1, timelineQuery(event, device?.device_id ?? 0));
      mergeEvents(reply, holder, this.look);
      this.snapshots.fill(reply.items);
      // Keeps only clips of this very device that can be played: without `ident` and `parent` no
      // clip address can be built.
      this.currentTimeline = reply.items.filter(
        (item) => item.device?.ident === ident && item.ident && item.parent,
      );
    } catch {
      // The clip plays all the same.
    }
    // Stands after the catch, so a failed request ends the waiting too.
    this.timelineLoading = false;
  }

  private showProgress(progress: { received: number; total: number }): void {
    this.progress = progress;
    // Each report starts the ten seconds anew; without this, the timer of an earlier one would
    // clear progress that is still moving.
    this.cancelProgress();
    this.cancelProgress = this.after(PROGRESS_KEPT, () => (this.progress = null));
  }
}
