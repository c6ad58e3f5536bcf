/*
 * Shows one device as a remote control, built from the functions that the hub gives it. Every
 * check first reconciles the pending playback request and then sorts the functions anew; the
 * getters and handlers work from that result and from live values. Most presses go straight to the
 * UI service, but play and pause pass through `PlaybackRequest`, whose wish stands in for the live
 * value while it is pending.
 */
import { Component, inject, Input, type DoCheck } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { textOf } from '../assets/texts/look-up';
import { LongClickService } from '../core/home/long-click.service';
import { identIndex } from '../core/home/model-path';
import type { DeviceFunction, RoomDevice } from '../core/records/home';
import { nowPlaying, type NowPlaying } from '../rooms/device-view/now-playing';
import { Stepper } from '../rooms/device-view/stepper';
import { DeviceRangeComponent } from '../rooms/range/device-range.component';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';
import { SliderComponent } from '../ui-kit/slider/slider.component';
import { commandOf, type PanelButton } from './panel-button';
import { AppPickerComponent } from './player/app-picker.component';
import {
  commandIcon,
  isPlaybackButton,
  mediaFunctions,
  seconds,
  transportButtons,
  volumeButtons,
  type MediaFunctions,
} from './player/media-functions';
import { PlaybackRequest } from './player/pending-playback';
import { StationLineComponent } from './player/station-line.component';
import type { StationPlayback } from './player/station-playback';
import { StationControlsComponent } from './station-controls.component';
import { TouchPanelComponent } from './touch-panel.component';

/**
 * The power switch within the title function: `model` tells whether the device is on,
 * `command_active` turns it on and `command_inactive` turns it off.
 */
interface TitleOptions {
  model?: string;
  command_active?: string;
  command_inactive?: string;
  [field: string]: unknown;
}

/** A television, a set-top box or a smart speaker as one remote control: what plays, the pad, the keys, the volume. */
@Component({
  selector: 'app-apple-tv-player',
  imports: [
    AppPickerComponent,
    DeviceRangeComponent,
    FormsModule,
    SliderComponent,
    StationControlsComponent,
    StationLineComponent,
    SvgIconComponent,
    TouchPanelComponent,
  ],
  templateUrl: './apple-tv-player.component.html',
  styleUrl: './apple-tv-player.component.css',
  host: { '[class.without-remote]': '!functions.touchPanels.length' },
})
export class AppleTvPlayerComponent extends BaseControlComponent implements DoCheck {
  @Input({ required: true }) device!: RoomDevice;
  /** Functions may belong to a tab of the device. */
  @Input() activeHeader?: string | null;

  /**
   * The `device` input is not set yet when the fields are created, so the start is a device
   * without functions. The host binding and the getters thus always find the lists they read.
   */
  protected functions: MediaFunctions = mediaFunctions({ functions: [] } as unknown as RoomDevice);
  protected readonly seconds = seconds;
  protected readonly volumeButtons = volumeButtons;
  protected readonly transportButtons = transportButtons;
  protected readonly isPlaybackButton = isPlaybackButton;
  protected readonly stepper = new Stepper(this.ui, inject(LongClickService));

  /**
   * Each callback looks up the device, the socket or the texts when it is called. The request can
   * therefore be created before the inputs are set, and it follows a device that is replaced
   * later.
   */
  private readonly request = new PlaybackRequest({
    replies: () => this.socket.postDataSub(),
    live: (model, ident) => Boolean(this.ui.getModel(model, ident)),
    ident: () => this.device.ident,
    failed: () => this.errors.onException('error', this.ui.lcl.player.playback_error),
  });

  override onDestroy(): void {
    this.request.finish();
  }

  /** Live values and the tree's objects are changed in place: they are read anew with every pass. */
  ngDoCheck(): void {
    this.request.reconcile();
    this.functions = mediaFunctions(this.device, this.activeHeader);
  }

  // ——— what plays

  protected get track(): NowPlaying | null {
    const { title, artwork } = this.functions;
    const cover = this.model(artwork?.model);
    const shown = nowPlaying(title && this.model(title.model));
    // A cover from the artwork function wins if it is a text that is not blank; otherwise the
    // cover that came with the title is used.
    const picture = typeof cover === 'string' && cover.trim() ? nowPlaying({ cover }).cover : shown.cover;
    // Nothing is shown only if both the title function and a picture are missing. A title function
    // with an empty value still gives a track, under the device's own name.
    if (!title && !picture) return null;
    return { title: shown.title || this.device.title, artist: shown.artist, cover: picture };
  }

  /**
   * The sources are asked in order: the pending wish, then the station, then the live value of the
   * play/pause button. With neither station nor button the device counts as playing.
   */
  protected get playing(): boolean {
    const { station, transportPanels } = this.functions;
    const button = transportPanels
      .flatMap(transportButtons)
      .find(
        ({ command_active, command_inactive }) => command_active === 'play' && command_inactive === 'pause',
      );
    const wish = button && this.request.wish(this.device.ident, button.model);
    // A wish of `false` means that a pause is on its way, so it is compared with undefined and not
    // tested for truth.
    if (wish !== undefined) return wish;
    if (station) return (this.model(station.model) as StationPlayback | null)?.playing === true;
    return !button || this.isOn(button);
  }

  protected get options(): TitleOptions | undefined {
    return this.functions.title?.options;
  }

  protected get powered(): boolean {
    return Boolean(this.model(this.options?.model));
  }

  protected power(): void {
    const { options, powered } = this;
    // The options come from the title function, so once they are known to exist, that function
    // does too.
    if (!options || this.locked(this.functions.title!)) return;
    const command = powered ? options.command_inactive : options.command_active;
    this.ui.clickButton(this.device, options, { ident: this.device.ident, command });
  }

  protected selectApp(func: DeviceFunction, value: unknown): void {
    // The choice travels on the function itself, since `clickButtons` is given no separate value.
    func.value = value;
    this.ui.clickButtons(this.device, func);
  }

  // ——— the pad and the keys

  /** What is out of reach is off here as on the tile. */
  protected locked(func: DeviceFunction): boolean {
    const live = identIndex(this.socket.data.device).last.get(this.device.ident);
    // A device that the live state does not list has no status and counts as away, just like one
    // that is not connected.
    const away = this.socket.away || !live?.status?.['connected'];
    return Boolean(func.readOnly) || this.ui.editMode || away;
  }

  protected point(func: DeviceFunction, direction: number): void {
    this.ui.clickButton(this.device, func, direction);
  }

  protected buttonCommand(button: PanelButton): string {
    return commandOf(button, this.isOn(button)) ?? '';
  }

  /**
   * The icon of the command comes first, then the button's common icon, then the one for its
   * state. If that state has none, the icon of the other state is used.
   */
  protected buttonIcon(button: PanelButton): string | undefined {
    const { icon, icon_active, icon_inactive } = button;
    const own = this.isOn(button) ? icon_active || icon_inactive : icon_inactive || icon_active;
    return commandIcon(this.buttonCommand(button)) ?? (icon || own);
  }

  /**
   * The localized text for the command is preferred to the hub's title; the bare command name is
   * the last resort.
   */
  protected buttonTitle(button: PanelButton): string {
    const command = this.buttonCommand(button);
    return textOf(this.ui.lcl.player, command) ?? (button.title || command);
  }

  /** What stands under a key: only where the hub gave it a title. */
  protected buttonLabel(button: PanelButton): string {
    // Stands before the check of the title, so this key has its label even where the hub sent
    // none.
    if (this.buttonCommand(button) === 'home') return 'TV';
    return button.title ? this.buttonTitle(button) : '';
  }

  protected isPlaybackPending(button: PanelButton): boolean {
    return isPlaybackButton(button) && this.request.wish(this.device.ident, button.model) !== undefined;
  }

  protected clickButton(panel: DeviceFunction, button: PanelButton): void {
    if (this.locked(panel)) return;
    const command = this.buttonCommand(button);
    // A copy carries the command, so the button in the device's tree stays as the hub described
    // it.
    const pressed = { ...button, command };
    if (!isPlaybackButton(button)) {
      this.ui.clickButton(this.device, panel, pressed);
      return;
    }
    // The request supplies an id, and the command is sent from within its callback. The id goes
    // into copies of the panel and its data, with the device's data as the template when the panel
    // has none, so neither original is changed.
    this.request.start(this.device.ident, button.model!, command === 'play', (id) => {
      const template = panel.data ?? this.device.data;
      this.ui.clickButton(this.device, { ...panel, data: { ...template!, id } }, pressed);
    });
  }

  // ——— positions and volumes

  protected startMove(func: DeviceFunction): void {
    func.moving = true;
  }

  /**
   * Ends the drag without sending a value; the update draws the control again.
   */
  protected cancelSeek(func: DeviceFunction): void {
    func.moving = false;
    this.ui.update();
  }

  protected seek(func: DeviceFunction, value: number): void {
    // The device may have become locked during the drag: the new position is then dropped instead
    // of sent.
    if (this.locked(func)) {
      this.cancelSeek(func);
      return;
    }
    func.moving = false;
    this.stepper.forgetSteps(func);
    // `changeSlider` receives only the function, so the value has to be written to it first.
    func.value = value;
    this.ui.changeSlider(this.device, func);
  }

  protected isPending({ loading }: DeviceFunction): boolean {
    // Any other value, even 0 or `false`, counts as pending.
    return loading !== undefined && loading !== null;
  }

  // ——— private

  private model(path?: string): unknown {
    return path ? this.ui.getModel(path, this.device.ident) : undefined;
  }

  /** While play or pause is on its way, the wish counts. */
  private isOn(button: PanelButton): boolean {
    // With `??` a wish of `false` holds against a live `true`; `||` would fall through to the live
    // value and show the old state.
    return this.request.wish(this.device.ident, button.model) ?? Boolean(this.model(button.model));
  }
}
