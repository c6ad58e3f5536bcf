import { Component, Input, NgZone, inject } from '@angular/core';
import { textOf } from '../../assets/texts/look-up';
import { hubNow } from '../../core/link/hub-clock';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { seconds } from './media-functions';
import { estimateMediaPosition, nextRepeat, type StationPlayback } from './station-playback';

interface CommandReply {
  error?: unknown;
  result?: { error?: unknown } | null;
}

/** Where a smart speaker is in its music, and in which order it goes on. */
@Component({
  selector: 'app-station-line',
  templateUrl: './station-line.component.html',
  styleUrl: './station-line.component.css',
})
export class StationLineComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) func!: DeviceFunction;

  protected readonly seconds = seconds;
  protected readonly nextRepeat = nextRepeat;
  protected stationError = '';
  /** The position under the hand, until its command has ended. */
  protected stationSeeking: number | null = null;

  private shown?: RoomDevice;
  private stationPending = false;
  private stationNow = hubNow(this.socket.data);
  /** Answers to what was asked of another device are nobody's. */
  private stationGeneration = 0;
  private stationClock?: ReturnType<typeof setInterval>;

  @Input({ required: true }) set device(device: RoomDevice) {
    if (device.ident !== this.shown?.ident) this.forget();
    this.shown = device;
  }

  get device(): RoomDevice {
    return this.shown!;
  }

  override onInit(): void {
    this.zone.runOutsideAngular(() => (this.stationClock = setInterval(() => this.tick(), 1000)));
  }

  override onDestroy(): void {
    this.stationGeneration++;
    clearInterval(this.stationClock);
  }

  protected get playback(): StationPlayback | null {
    const { model } = this.func;
    return (model && (this.ui.getModel(model, this.device.ident) as StationPlayback)) || null;
  }

  protected get stationProgress(): number {
    return this.stationSeeking ?? estimateMediaPosition(this.playback, this.stationNow);
  }

  protected get stationLocked(): boolean {
    return Boolean(this.func.readOnly || this.ui.editMode || this.playback?.disconnected);
  }

  /** While a command runs nothing more is sent, but the keyboard's focus stays for the next one. */
  protected get stationDisabled(): boolean {
    return this.stationLocked || this.stationPending;
  }

  protected repeatText(mode: unknown): string {
    const { repeat, repeat_modes } = this.ui.lcl.station;
    return `${repeat}: ${textOf(repeat_modes, String(mode))}`;
  }

  protected stationDrag(line: HTMLInputElement): void {
    if (this.stationDisabled) line.valueAsNumber = this.stationProgress;
    else this.stationSeeking = line.valueAsNumber;
  }

  /** Without a drag there is nothing to send: it was called off while the finger was still down. */
  protected stationSeek(): void {
    if (this.stationSeeking !== null) void this.stationCommand('seek', this.stationSeeking);
  }

  protected async stationCommand(command: string, value: unknown): Promise<void> {
    if (this.stationDisabled) return;
    const generation = this.stationGeneration;
    this.stationPending = true;
    this.stationError = '';
    const failed = await this.ui
      .deviceCommand<CommandReply | null>({ ident: this.device.ident, command, value })
      .then((reply) => Boolean(reply?.error || reply?.result?.error))
      .catch(() => true);
    if (generation !== this.stationGeneration) return;
    if (failed) this.stationError = this.ui.lcl.station.errors.command_error;
    this.stationPending = false;
    this.stationSeeking = null;
  }

  private forget(): void {
    this.stationGeneration++;
    this.stationPending = false;
    this.stationSeeking = null;
    this.stationError = '';
  }

  /** Draws only when the seconds on the screen change. */
  private tick(): void {
    const before = Math.floor(this.stationProgress);
    // A line that was locked under the finger never tells that it was released.
    if (this.stationLocked) this.stationSeeking = null;
    this.stationNow = hubNow(this.socket.data);
    if (Math.floor(this.stationProgress) !== before) this.zone.run(() => {});
  }
}
