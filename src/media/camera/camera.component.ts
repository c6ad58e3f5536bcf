import { Component, inject, Input, ViewChild } from '@angular/core';
import { fromEvent, merge } from 'rxjs';
import type { RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { CameraControlsComponent } from '../controls/camera-controls.component';
import { CameraPreviewComponent } from '../preview/camera-preview.component';
import type { CameraCommand } from './camera-command';
import { CameraHlsComponent } from './camera-hls.component';
import { CameraMpegComponent } from './camera-mpeg.component';
import { CameraStreamComponent } from './camera-stream.component';
import { CameraPower } from './camera-power';
import {
  detectFormat,
  displayFor,
  isWebSocket,
  resolveStream,
  statusOf,
  streamIdent,
  type Display,
} from './camera.model';
import { hubRoad } from './hub-road';
import { markStreamError } from './stream-error';

/** Time for the live display to end before the camera's tile is marked. */
const MARK_DELAY = 1000;
/** A camera may start later than the hub does, and nobody presses Play on a tablet at the wall. */
const NEXT_TRY = 60_000;
const CONTROLS_READY = 1000;

/**
 * The one camera player. A preview, until somebody wants to see more; then the live display that the camera's format
 * asks for. The address of a stream follows the hub's reports; its format is settled by the first of them.
 */
@Component({
  selector: 'app-camera',
  imports: [
    CameraControlsComponent,
    CameraHlsComponent,
    CameraMpegComponent,
    CameraPreviewComponent,
    CameraStreamComponent,
    LayerDirective,
    LoaderComponent,
  ],
  templateUrl: './camera.component.html',
  styleUrl: './camera.component.css',
  host: {
    '[class.dashboard]': 'dashboard',
    '[class.full-screen]': 'full_screen',
    '(click)': 'controls?.showControls()',
  },
})
export class CameraComponent extends BaseControlComponent {
  @Input({ required: true }) device!: RoomDevice;
  /** Offers play and pause. */
  @Input() play?: boolean;
  /** Offers the menu. */
  @Input() config?: boolean;
  /** Plays by itself. */
  @Input() startPlay?: boolean;
  @Input() muted?: boolean;
  /** The controls wait for a tap, or never come. */
  @Input() hideControls?: boolean;
  @Input() hiddenControls?: boolean;
  /** Fills a tile, or the pop-up. */
  @Input() dashboard?: boolean;
  @Input() editMode = false;
  @Input() loader = true;
  @Input() previewInterval = 15_000;
  @Input() streamAddress = '';
  /** Does not begin with the last picture that this device has seen. */
  @Input() disableCache?: boolean;
  @Input() initialFormat?: string;
  /** A mark in the corner in place of the large loader. */
  @Input() lightLoading?: boolean;

  protected readonly power = inject(CameraPower);

  @ViewChild(CameraControlsComponent) protected controls?: CameraControlsComponent;
  @ViewChild(CameraHlsComponent) private hls?: CameraHlsComponent;

  protected ident = '';
  protected stream = '';
  protected mode: Display = 'preview';
  protected playing = false;
  protected loading = true;
  protected full_screen = false;
  /** The latest preview: stands in until a live picture comes. */
  protected poster = '';
  protected destroyed = false;
  protected isLightLoading = false;
  /** The live picture has ended, and nobody has pressed Pause. It does not begin by itself, and its controls stay. */
  protected hasEnded = false;

  private format = '';
  private selectedFormat = '';
  private isFormatKnown = false;
  private hub = '';
  private isOn = false;
  /** What can't be reached behind the full screen. */
  private covered: HTMLElement[] = [];

  override onInit(): void {
    this.ident = streamIdent(this.device.ident);
    this.stream = this.streamAddress;
    this.hub = this.socket.serverId;
    this.follow();
    // The token stands in the stream's address.
    this.listen(merge(this.socket.refreshExSub(), this.backend.tokenChangeSub()), () => this.follow());
    // Whoever closes the window or goes on to another site or hub leaves its cameras, too. He may never come back.
    this.listen(merge(fromEvent(window, 'pagehide'), this.socket.leaveSub()), () => {
      this.doPlay(false, 'page left');
      this.power.leave(this);
    });
    // It may have started anew, or has not heard it; and a window that nobody sees leaves it off.
    const returns = merge(this.socket.authSub(), this.ui.visibilityChangeSub());
    this.listen(returns, () => this.mode === 'hls' && this.power.play(this));
    // Only what somebody switches here is on or off before the hub says so.
    this.listen(this.ui.uiDeviceActions.commands, ({ ident }) => {
      if (ident !== this.device.ident) return;
      if (this.hasGoneOff() && this.mode === 'hls') this.end('switched off');
      else if (this.isOn && this.hasEnded && this.startPlay) this.autoplay();
    });
    this.listen(this.ui.cameraChangeSub(), ({ ident, current, next }) => {
      if (ident !== this.device.ident) return;
      if (current && this.playing) this.doPlay(false, 'camera change');
      // The display of the camera before has ended by then.
      if (next) this.after(0, () => this.startPlay && this.doPlay(true, 'camera change'));
    });
  }

  override onDestroy(): void {
    this.destroyed = true;
    this.power.leave(this);
    if (!this.ui.checkServerVersion('>=1.1.224')) this.send({ command: 'preview', value: 'unsubscribe' });
    this.markStreamError(false);
    this.leaveFullScreen();
  }

  /** Starts or stops the live picture. The reason is for the log. */
  doPlay(play: boolean, reason = ''): void {
    this.errors.log('camera->play', this.ident, play, reason);
    const display = displayFor(this.format, this.stream);
    // Started by two at once: it would wait for a picture that is there already.
    if (play && this.playing && display === this.mode) return;
    if (!play) this.mode = 'preview';
    else if (display) this.mode = display;
    // Nothing comes from a camera whose format nobody can show.
    this.loading = Boolean(display) || !this.isFormatKnown;
    this.playing = play;
    this.hasEnded = false;
  }

  /** Reads the camera's live entry anew. */
  getFormat(): void {
    const live = this.socket.data.device.find(({ ident }) => ident === this.device.ident);
    if (!live) return;
    this.stream = resolveStream(live, this.stream, hubRoad(this.ui));
    if (!this.isFormatKnown) {
      const detected = detectFormat(this.stream, statusOf(live));
      this.format = this.selectedFormat || detected;
      this.isFormatKnown = true;
    }
    this.controls?.updateSwitches();
  }

  protected get isLoaderVisible(): boolean {
    return this.loader && !this.isLightLoading && this.loading && (!this.play || this.playing);
  }

  protected get isMarkVisible(): boolean {
    return this.loader && this.isLightLoading && this.loading && !isWebSocket(this.stream);
  }

  /** A command for this camera. After a change of hubs there is nobody left who knows it. */
  send({ command, value, id, data }: CameraCommand): void {
    if (this.socket.serverId !== this.hub) return;
    const { path, ident } = this.device;
    this.socket.postData({ path, data: { ident, command, value, ...(id && { id }), ...(data && { data }) } });
  }

  protected onFormat(format: string): void {
    this.selectedFormat = format;
    const wasPlaying = this.playing;
    if (wasPlaying) this.doPlay(false, 'format');
    this.format = format;
    if (wasPlaying) this.after(0, () => this.doPlay(true, 'format'));
  }

  protected onStreamError(): void {
    this.end('stream error');
    this.after(MARK_DELAY, () => this.markStreamError(true));
    this.after(NEXT_TRY, () => this.hasEnded && this.startPlay && this.autoplay());
  }

  protected toggleFullScreen(): void {
    if (this.full_screen) this.leaveFullScreen();
    else if (this.mode === 'hls') this.hls?.fullScreen();
    else this.setFullScreen(true);
  }

  protected leaveFullScreen(): void {
    if (this.full_screen) this.setFullScreen(false);
  }

  private end(reason: string): void {
    this.doPlay(false, reason);
    this.hasEnded = true;
    this.controls?.showControls(false);
  }

  private follow(): void {
    this.getFormat();
    if (this.hasGoneOff() && this.mode === 'hls') {
      // Somebody has stopped watching elsewhere. Who has pressed Play here goes on.
      this.power.play(this);
    } else if (this.startPlay && this.format && !this.playing && !this.hasEnded) {
      this.autoplay();
    } else if (this.playing && this.mode === 'preview' && displayFor(this.format, this.stream)) {
      // Wanted before the hub had said how it plays.
      this.doPlay(true, 'format known');
    }
  }

  private hasGoneOff(): boolean {
    const wasOn = this.isOn;
    const { model, ident, valueOn, value } = this.device;
    this.isOn = model ? this.ui.getModel(model, ident) === valueOn : Boolean(value);
    return wasOn && !this.isOn;
  }

  private autoplay(): void {
    const { initialFormat } = this;
    if (initialFormat && this.controls) this.controls.doFormat(initialFormat);
    else if (initialFormat) this.after(CONTROLS_READY, () => this.controls?.doFormat(initialFormat));
    this.isLightLoading = Boolean(this.lightLoading);
    this.doPlay(true, 'autoplay');
  }

  private markStreamError(failed: boolean): void {
    markStreamError(this.socket.data.device, this.ident, failed);
  }

  /** Above everything, wherever in the page the camera stands: what moves or clips around it has no say there. */
  private setFullScreen(on: boolean): void {
    const host = this.element.nativeElement;
    this.full_screen = on;
    this.ui.fullScreen = on;
    for (const element of this.covered) element.inert = false;
    this.covered = on ? besides(host) : [];
    for (const element of this.covered) element.inert = true;
    if (!host.showPopover) return;
    host.popover = on ? 'manual' : null;
    if (on) host.showPopover();
  }
}

/** What else the page offers: the keyboard must not go to what a full screen covers. */
function besides(element: HTMLElement): HTMLElement[] {
  const parent = element.parentElement;
  if (!parent?.closest('[role=main]')) return [];
  const others = [...parent.children] as HTMLElement[];
  return [...others.filter((other) => other !== element && !other.inert), ...besides(parent)];
}
