/*
 * Shows a camera's controls for a limited time and turns buttons, menu choices and finger
 * movements into events for the component around it. Stream and camera commands leave through the
 * outputs, while switches and the journal go through the shared `ui` service. Menu choices come
 * back over a subscription and are told apart by their numeric id: one from 0 up opens a second
 * menu, a negative one is carried out or opens the choice of video formats. Each new showing
 * replaces the hiding timer before it.
 */
import { Component, EventEmitter, inject, Input, NgZone, Output } from '@angular/core';
import { isEmpty } from '../../core/helpers/is-empty';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { ContextMenuItem } from '../../core/ui/ui-interaction.service';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import type { CameraCommand } from '../camera/camera-command';
import { statusOf } from '../camera/camera.model';
import { ENTRY, functionEntries, menuEntries, videoFormatEntries } from './camera-menu';
import { listenPanTilt } from './pan-tilt';

const SHOWN = 5000;
/** The old stream has ended by then. */
const RESTART = 500;

/** What can be done with a camera, laid over its picture for a few seconds. */
@Component({
  selector: 'app-camera-controls',
  imports: [SvgIconComponent],
  templateUrl: './camera-controls.component.html',
  styleUrl: './camera-controls.component.css',
  host: {
    role: 'group',
    '[attr.tabindex]': 'hiddenControls || editMode ? null : 0',
    '[attr.aria-label]': 'device.title',
    '(focusin)': 'onFocus()',
  },
})
export class CameraControlsComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input({ required: true }) device!: RoomDevice;
  @Input() play = false;
  @Input() playing = false;
  /** They hide only when somebody taps beside them. */
  @Input() stays = false;
  @Input() config = false;
  @Input() hideControls = false;
  @Input() hiddenControls = false;
  @Input() dashboard = false;
  @Input() editMode = false;
  @Input() full_screen = false;
  /**
   * While this is empty the menu has no entry for the video format.
   */
  @Input() stream = '';

  @Output() readonly startStop = new EventEmitter<boolean>();
  @Output() readonly fullScreen = new EventEmitter<void>();
  @Output() readonly postData = new EventEmitter<CameraCommand>();
  @Output() readonly onFormat = new EventEmitter<string>();

  /** They are on show. */
  protected controls = false;
  protected lightSwitch = false;
  protected lockSwitch = false;
  /**
   * Whether the menu would have any entry, worked out anew each time the controls appear.
   */
  protected configExists = false;
  /**
   * Cancels the pending timer; it does nothing until the controls have been shown once.
   */
  private stopHiding = (): void => {};
  /**
   * Its signal takes the touch listeners off again when the component goes.
   */
  private readonly over = new AbortController();

  override onInit(): void {
    this.updateSwitches();
    if (!this.hideControls) this.showControls(false);
    this.doFormat(null);
    // Asks again with each event of `authSub`. The null goes out as a command like any other
    // value.
    this.listen(this.socket.authSub(), () => this.doFormat(null));
    this.listen(this.ui.contextMenuSub(), (item) => {
      // Choices from other owners' menus arrive here too; `showMenu` puts this component into its
      // entries as the owner.
      if (item.owner === this) this.choose(item);
    });
    // Finger movements would otherwise set off change detection at every event; the callbacks that
    // change something go back in through `zone.run`.
    this.zone.runOutsideAngular(() => this.listenTouches());
  }

  override onDestroy(): void {
    this.over.abort();
  }

  /** Shows them for a while; in a tile the next tap hides them again. */
  showControls(toggle = this.dashboard): void {
    if (this.hiddenControls) return;
    // An older timer would hide the controls before their new time is up.
    this.stopHiding();
    // With `toggle` set, controls on show become hidden and hidden ones appear; with false the
    // result is always shown.
    this.controls = !(toggle && this.controls);
    if (!this.controls) return;
    this.configExists = this.entries().length > 0;
    this.stopHiding = this.after(SHOWN, () => {
      // Whoever goes through them with the keyboard needs longer.
      if (this.stays || this.element.nativeElement.querySelector(':focus-visible')) this.showControls(false);
      else this.controls = false;
    });
  }

  /** The camera's live entry may have changed. */
  updateSwitches(): void {
    // Reads the live entry, found by ident, and not `device`, whose values may be older.
    const status = statusOf(this.socket.data.device.find(({ ident }) => ident === this.device.ident));
    // Anything but a plain true, a missing value too, counts as off.
    this.lightSwitch = status.light_switch === true;
    this.lockSwitch = status.lock_switch === true;
  }

  doFormat(value: unknown): void {
    this.changeStream('format', value);
  }

  doChannel(value: unknown): void {
    this.changeStream('channel', value);
  }

  protected hide(event: Event): void {
    event.stopPropagation();
    // A timer left running would bring them back when `stays` is set.
    this.stopHiding();
    this.controls = false;
  }

  protected onFocus(): void {
    // Focus that the browser does not mark as visible, as usually after a tap, shows nothing here.
    if (this.element.nativeElement.matches(':focus-visible')) this.showControls(false);
  }

  /** A button was pressed: they stay as long again. */
  protected press(event: Event): void {
    event.stopPropagation();
    this.showControls(false);
  }

  protected command(command: 'light' | 'lock'): void {
    this.doVibrate();
    this.postData.emit({ command });
  }

  protected openMenu(): void {
    // The menu lies on the page, which full screen covers.
    if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
    else if (this.full_screen) this.fullScreen.emit();
    // The entries are built at this moment, so they follow the current functions, stream and
    // rights.
    this.showMenu(this.entries());
  }

  private entries() {
    const hasEvents = this.ui.checkUserRoleFunction(['view_events', 'view_events_user']);
    return menuEntries(this.device, this.stream, hasEvents, this.ui.lcl);
  }

  private showMenu(entries: Omit<ContextMenuItem, 'data' | 'owner'>[]): void {
    // `data` and `owner` are added here because the functions that build entries know nothing of
    // the component.
    const data = { device: this.device };
    this.ui.showContextMenu(entries.map((entry) => ({ ...entry, data, owner: this })));
  }

  private changeStream(command: 'format' | 'channel', value: unknown): void {
    this.postData.emit({ command, value });
    // The command has gone out already; only a real value during playback is worth a restart of
    // the stream.
    if (isEmpty(value) || !this.playing) return;
    this.startStop.emit(false);
    // Stop and start are 500 ms apart, so the same output first emits false and then true.
    this.after(RESTART, () => this.startStop.emit(true));
  }

  // ——— what was chosen in the menu

  private choose({ id, value }: ContextMenuItem): void {
    // The id is the place in the camera's full list of functions, given before the menu was
    // filtered. With the functions camera and power, the entry for power has id 1.
    if (id >= 0) {
      // Few views keep the tree's values current: somebody else may have switched it since.
      this.ui.update();
      const entries = functionEntries(this.device.functions?.[id]);
      // A function without buttons to choose from opens no second menu.
      if (entries.length) this.showMenu(entries);
      return;
    }
    if (id === ENTRY.videoFormat) {
      this.showMenu(videoFormatEntries(this.stream));
      return;
    }
    this.ui.showContextMenu(null);
    // The place of the id in the list is also the place of the button: -4 gives format 1, the
    // second button, while `channel` becomes -1.
    const format = ENTRY.formats.findIndex((entry) => entry === id);
    const channel = ENTRY.channels.findIndex((entry) => entry === id);
    if (id === ENTRY.power) this.switchFunction('power', value);
    else if (id === ENTRY.nightMode) this.switchFunction('night_mode', value);
    else if (format >= 0) this.pick('format', format, (chosen) => this.doFormat(chosen));
    else if (channel >= 0) this.pick('channel', channel, (chosen) => this.doChannel(chosen));
    else if (id === ENTRY.hls) this.onFormat.emit('hls');
    else if (id === ENTRY.mjpeg) this.onFormat.emit('mjpeg');
    else if (id === ENTRY.events) this.openEvents();
  }

  private functionOf(type: string): DeviceFunction | undefined {
    return this.device.functions?.find((func) => func.type === type);
  }

  private switchFunction(type: string, value: unknown): void {
    // The camera's functions may have changed since the menu was opened, so this one is looked up
    // again.
    const func = this.functionOf(type);
    // The title of a switch sends what it shows: nothing, while nobody knows.
    if (!func || value === undefined) return;
    // The new value is written into the function first, as `clickButtons` receives the function
    // and no separate value.
    func.value = value;
    this.ui.clickButtons(this.device, func);
  }

  private pick(type: string, index: number, send: (value: unknown) => void): void {
    const button = this.functionOf(type)?.buttons?.[index];
    // If that button is gone by now, nothing is sent.
    if (button) send(button.value);
  }

  private openEvents(): void {
    const entry = this.ui.headerLeftMenu?.find(({ view }) => view === 'events');
    // Without an events entry in the side menu the filter stays as it was.
    if (!entry) return;
    // Set before the view is opened, so that the journal finds this camera in its filter.
    this.ui.filter['device_id'] = this.device.device_id;
    this.ui.showViewEx(entry);
    // The journal may be open below.
    this.frames.refChange('events-filter');
  }

  // ——— fingers

  private listenTouches(): void {
    const surface = this.element.nativeElement;
    const { signal } = this.over;
    listenPanTilt(
      surface,
      {
        // A function, not a fixed value: it reads the inputs as they are when it is called.
        canTurn: () => !this.hiddenControls && !this.editMode && Boolean(this.device.params?.['support_ptz']),
        onStart: () => (this.ui.blockSwipe = true),
        onEnd: (direction) => {
          // Pages look at it when they hear of the finger's end, which is now.
          setTimeout(() => (this.ui.blockSwipe = false));
          // The swipe lock is lifted for this case too, since its timer has been set above.
          if (direction === 'none') return;
          // The direction itself is the name of the command.
          this.zone.run(() => this.postData.emit({ command: direction, value: false }));
        },
      },
      signal,
    );
    surface.addEventListener(
      'touchend',
      () => {
        // Outside a dashboard a touch on controls that are showing gives them their full time
        // again; it never opens hidden ones.
        if (this.controls && !this.dashboard) this.zone.run(() => this.showControls(false));
      },
      { signal },
    );
  }
}
