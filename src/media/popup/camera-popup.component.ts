/*
 * Opens one camera in a modal dialog on behalf of an owner object, and closes it when the
 * surroundings no longer fit. A request is checked first, then the hub is asked for the camera,
 * and the reply counts only if hub, user and run number are still those noted before the wait.
 * Closing goes through `close`, which also ends an opening that still waits and puts back the
 * full-screen state noted by `show`.
 */
import {
  ChangeDetectorRef,
  Component,
  type ElementRef,
  inject,
  ViewChild,
  type AfterViewInit,
  type OnDestroy,
} from '@angular/core';
import { merge } from 'rxjs';
import type { RoomDevice } from '../../core/records/home';
import { soundRecords } from '../../core/records/intake';
import {
  CameraPopupService,
  type CameraOpenOptions,
  type CameraPopupHost,
  type CameraTarget,
} from '../../core/ui/camera-popup.service';
import { Layers } from '../../core/ui/layers';
import { UiService } from '../../core/ui/ui.service';
import { Lifetime } from '../../ui-kit/base/lifetime';
import { ContextMenuComponent } from '../../ui-kit/context-menu/context-menu.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { CameraComponent } from '../camera/camera.component';
import { cameraFunction } from '../camera/camera.model';
import { ENTRY } from '../controls/camera-menu';

/** What a refused request rejects with. Plugins know these texts, in every language. */
const REFUSALS = {
  right: 'Нет доступа к просмотру камер',
  request: 'Некорректный запрос камеры',
  context: 'Контекст камеры изменился',
  camera: 'Камера недоступна',
  browser: 'Просмотр камеры недоступен в этом браузере',
} as const;

/**
 * A missing ident is tested as an empty string and fails, since at least one character is needed.
 */
const IDENT = /^[a-zA-Z0-9_.:-]{1,200}$/;

/**
 * Takes no strings: 7 passes, while '7', 0, 1.5 and null do not.
 */
const isId = (id: unknown): boolean => Number.isSafeInteger(id) && Number(id) > 0;

/** One camera on top of whatever is open, for plugins and the assistant. */
@Component({
  selector: 'app-camera-popup',
  imports: [CameraComponent, ContextMenuComponent, LayerDirective, SvgIconComponent],
  templateUrl: './camera-popup.component.html',
  styleUrl: './camera-popup.component.css',
})
export class CameraPopupComponent implements CameraPopupHost, AfterViewInit, OnDestroy {
  protected readonly ui = inject(UiService);
  private readonly service = inject(CameraPopupService);
  private readonly changes = inject(ChangeDetectorRef);
  private readonly layers = inject(Layers);
  private readonly lifetime = new Lifetime();

  @ViewChild('dialog') private dialog?: ElementRef<HTMLDialogElement>;
  @ViewChild(CameraComponent) private player?: CameraComponent;

  protected title = '';
  protected device: RoomDevice | null = null;
  /**
   * Whether the camera stood in a room at opening. Only then can its absence from the rooms mean
   * that it was deleted.
   */
  private isListed = false;
  /**
   * True while the hub has yet to answer, so that `active` covers the wait and a close during it
   * reports true.
   */
  private opening = false;
  private owner: object | null = null;
  /** Every close raises it: an opening that comes too late finds another one. */
  private run = 0;
  private destroyed = false;
  /** How the page stood below. */
  private before: { fullScreen: boolean; view: unknown; dashboard: unknown } | null = null;

  ngAfterViewInit(): void {
    const { socket } = this.ui;
    // Not before the view exists: `show` needs the dialog element.
    this.service.attach(this);
    // The arrow drops the emitted value; `close` would take it for an owner and might refuse.
    this.lifetime.listen(merge(this.ui.changeServerSub(), socket.authSub()), () => void this.close());
    this.lifetime.listen(this.ui.visibilityChangeSub(), () => {
      if (document.hidden) this.close();
    });
    this.lifetime.listen(this.ui.roomsSub(), () => {
      const { device, isListed } = this;
      // Somebody has deleted it.
      if (device && isListed && !this.listed(device)) this.close();
    });
    // The journal opens below: nobody would see it. The camera's own menu has its turn first.
    this.lifetime.listen(this.ui.contextMenuSub(), ({ id, owner }) => {
      if (owner && id === ENTRY.events) this.lifetime.after(0, () => this.close());
    });
  }

  ngOnDestroy(): void {
    // Set before `close`, which must not run change detection on a view that is going away, and
    // which also makes a waiting `open` reject.
    this.destroyed = true;
    this.close();
    this.service.detach(this);
    this.lifetime.end();
  }

  get active(): boolean {
    return this.opening || this.device !== null;
  }

  async open(target: CameraTarget, options: CameraOpenOptions): Promise<void> {
    if (!this.mayWatch) throw new Error(REFUSALS.right);
    const { socket } = this.ui;
    const { ident, deviceId } = target ?? {};
    const isSound = IDENT.test(ident ?? '') && (deviceId === undefined || isId(deviceId));
    if (!socket.connected || !isId(socket.authenticatedUserId) || !options?.owner || !isSound) {
      throw new Error(REFUSALS.request);
    }
    this.close();
    // Read after `close`, which raises it. If it was 4, this opening carries 5, and the next close
    // makes it 6, so the reply no longer matches.
    const { run } = this;
    const [hub, user] = [socket.serverId, socket.authenticatedUserId];
    const checkContext = () => {
      const isSame = run === this.run && hub === socket.serverId && user === socket.authenticatedUserId;
      const isWanted = !this.destroyed && socket.connected && (options.current?.() ?? true);
      if (!isSame || !isWanted) throw new Error(REFUSALS.context);
    };
    // The caller's own `current` may already say no. Nothing has been marked as opening yet, so
    // there is nothing to undo.
    checkContext();
    this.owner = options.owner;
    this.opening = true;
    try {
      const zones = soundRecords(await socket.getZoneDevices(encodeURIComponent(ident)));
      checkContext();
      // `Number` lets an id of '7' match 7. Without a `deviceId` the first record with this ident
      // and a camera function wins.
      const device = zones
        .flatMap(({ devices }) => soundRecords(devices ?? []))
        .find(
          (item) =>
            item.ident === ident &&
            (deviceId === undefined || Number(item.device_id) === deviceId) &&
            cameraFunction(item),
        );
      // The right is asked for again, as it may have been withdrawn during the wait.
      if (!device || !this.mayWatch) throw new Error(REFUSALS.camera);
      const listed = this.listed(device);
      this.isListed = listed !== undefined;
      this.show(listed ?? device);
    } catch (error) {
      // A newer opening has raised the run and owns the state now: a late failure of the older one
      // must not close it.
      if (run === this.run) this.close();
      throw error;
    }
    // Lowered after `show` has set the device, so `active` has no gap in between.
    this.opening = false;
  }

  /**
   * Without an owner it closes whatever is there; a stranger changes nothing and gets false. The
   * result tells whether anything was open or opening.
   */
  close(owner?: object): boolean {
    if (owner && owner !== this.owner) return false;
    const wasActive = this.active;
    this.run++;
    this.opening = false;
    this.owner = null;
    // An opening that still waits has shown nothing and noted no page state to restore.
    if (!this.device) return wasActive;

    this.ui.showContextMenu(null);
    // Before the device goes, while the player is still there to be told.
    this.player?.doPlay(false, 'pop-up closed');
    this.device = null;
    this.title = '';
    // The player ends now, not with the next pass: it still has to say so to its hub.
    if (!this.destroyed) this.changes.detectChanges();
    // Present whenever a device is: `show` fills it first.
    const { fullScreen, view, dashboard } = this.before!;
    // If the page has moved to another view or dashboard meanwhile, full screen ends instead of
    // being forced on the new page.
    const isSamePage = view === this.ui.view && dashboard === this.ui.selectedDashboard;
    this.ui.fullScreen = isSamePage && fullScreen;
    this.dialog?.nativeElement.close();
    return wasActive;
  }

  protected dismiss(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.close();
  }

  /** The dialog's own edge counts as the dialog: a finger that misses a button of the camera closes nothing. */
  protected clickBackdrop(event: MouseEvent): void {
    const dialog = this.dialog?.nativeElement;
    if (!dialog || event.target !== dialog) return;
    // A click on the backdrop and one on the dialog's own padding both have the dialog as target;
    // only the rectangle tells them apart. With a left edge at 100, x = 90 dismisses and x = 100
    // does not.
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    const { clientX: x, clientY: y } = event;
    if (x < left || x > right || y < top || y > bottom) this.dismiss(event);
  }

  /** Some phones tell the dialog itself that somebody wants to go back. */
  protected onCancel(event: Event): void {
    // The browser would otherwise close the dialog by itself and leave `device` and `owner` set.
    event.preventDefault();
    this.layers.closeTop();
  }

  private get mayWatch(): boolean {
    return this.ui.checkUserRoleFunction('view_video');
  }

  /** The home's own record of the camera: it follows what the hub reports, and its switches show it. */
  private listed({ ident, device_id }: RoomDevice): RoomDevice | undefined {
    return this.ui.rooms
      .flatMap(({ devices }) => devices)
      .find((device) => device.ident === ident && device.device_id === device_id && cameraFunction(device));
  }

  private show(device: RoomDevice): void {
    const dialog = this.dialog?.nativeElement;
    // Checked before anything changes, so a browser without modal dialogs keeps its page as it
    // was.
    if (!dialog?.showModal) throw new Error(REFUSALS.browser);
    const { fullScreen, view, selectedDashboard } = this.ui;
    this.before = { fullScreen, view, dashboard: selectedDashboard };
    this.title = typeof device.title === 'string' ? device.title : 'Камера';
    this.ui.showContextMenu(null);
    // Comes before the device is set: if it throws, `close` finds no device and skips the
    // restoring.
    dialog.showModal();
    this.device = device;
    // Draws the player at once, so it is in place when `open` resolves.
    this.changes.detectChanges();
  }
}
