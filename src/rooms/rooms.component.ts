import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ChangeDetectorRef, Component, type ElementRef, inject, ViewChild } from '@angular/core';
import { fromEvent } from 'rxjs';
import { lowWindow } from '../core/helpers/dom';
import type { Room, RoomDevice, RoomPage } from '../core/records/home';
import type { HubListItem } from '../core/ui/ui-menu.service';
import type { ContextMenuItem } from '../core/ui/ui-interaction.service';
import { BaseComponent } from '../ui-kit/base/base.component';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { DragNDrop } from '../ui-kit/drag-n-drop/drag-n-drop';
import { FrameComponent } from '../ui-kit/frame/frame.component';
import { ScreenPulseDirective } from '../ui-kit/screen-reveal/screen-pulse.directive';
import { LoaderComponent } from '../ui-kit/loader/loader.component';
import { InPiecesPipe } from '../ui-kit/swipe-pager/in-pieces.pipe';
import { SwipePagerComponent } from '../ui-kit/swipe-pager/swipe-pager.component';
import { DeviceViewComponent } from './device-view/device-view.component';
import { DeviceComponent } from './device/device.component';
import { controlFor, POWER } from './held-menu';
import { RoomComponent } from './room/room.component';
import { RoomsOrder } from './rooms-order';
import { columnsFor, deviceKey, functionsVisible, pagesWithRooms } from './rooms.model';

/** The home: floors with their rooms, an open room with its devices, and one device after the other. */
@Component({
  selector: 'app-rooms',
  imports: [
    ButtonComponent,
    DeviceComponent,
    DeviceViewComponent,
    FrameComponent,
    InPiecesPipe,
    LoaderComponent,
    RoomComponent,
    ScreenPulseDirective,
    SwipePagerComponent,
  ],
  templateUrl: './rooms.component.html',
  styleUrl: './rooms.component.css',
})
export class RoomsComponent extends BaseComponent {
  private readonly changes = inject(ChangeDetectorRef);
  readonly announcer = inject(LiveAnnouncer);

  @ViewChild('roomPager') private roomPager?: SwipePagerComponent;
  @ViewChild('devicePager') private devicePager?: SwipePagerComponent;

  protected liteView = false;
  protected expandedRoomDevice: string | null = null;
  protected roomColumns = 1;
  protected roomPages: RoomPage[] = [];
  protected selectedDevice: RoomDevice | null = null;

  protected readonly lowWindow = lowWindow;
  protected readonly deviceKey = deviceKey;
  protected readonly functionsVisible = functionsVisible;
  protected readonly order = new RoomsOrder(this, new DragNDrop());
  private widthWatcher?: ResizeObserver;

  /** Pages are swiped unless something else is being moved. */
  protected readonly canPageSwipe = (): boolean => {
    const { frame, subFrame, frameCurrent, subFrameCurrent } = this.frames;
    const settled = frame === frameCurrent && subFrame === subFrameCurrent;
    return !this.ui.blockSwipe && !this.ui.editMode && !this.ui.fullScreen && settled;
  };

  override onInit(): void {
    // Reading the tabs settles which floor is open.
    void this.ui.parentRooms;
    this.updateRooms();
    void this.storage
      .getBoolean('lite-view')
      .then((on) => (this.liteView = Boolean(on)))
      .catch(() => {});
    this.ui.update();
    this.listen(this.socket.refreshSub(), (change) => this.ui.update(change));
    // Hearing of it draws the screen anew.
    this.listen(fromEvent(lowWindow, 'change'), () => {});
    this.listen(this.ui.roomsSub(), () => this.followTree());
    this.ui.setHeaderMenu(this.ui.serverList);
    this.listen(this.frames.toolbarSub(), (command) => this.toolbar(command));
    this.listen(this.frames.headerSub(), ({ ident }) => {
      if (this.frames.subFrame === 'rooms') this.changeRoomParent(ident as number | null);
    });
    this.after(0, () => {
      if (!this.selectedDevice && !this.ui.activeRoom) this.frames.title = this.title;
    });
    this.listen(this.socket.summarySub(), () => this.ui.update());
    this.listen(this.ui.headerMenuSub(), (item) => this.ui.changeServer(item as HubListItem));
    this.listen(this.ui.contextMenuSub(), (item) => this.contextMenu(item));
  }

  override onDestroy(): void {
    this.widthWatcher?.disconnect();
    this.ui.setHeaderMenu(null);
    this.frames.toolbarClick('edit-mode-cancel');
    this.ui.setContentScrollY(true);
  }

  // ——— what the main screen calls

  goBack(): boolean {
    const { activeRoom } = this.ui;
    if (this.selectedDevice) {
      const title = activeRoom ? this.ui.getRoomTitle(activeRoom) : null;
      this.frames.goBack(title, () => {
        this.selectedDevice = null;
        this.ui.activeDevice = null;
      });
      return true;
    }
    if (!activeRoom) return false;
    this.ui.setContentScrollY(true);
    this.click(null);
    return true;
  }

  /** Opens a room; without one, returns to the floors. */
  click(room: Room | null): void {
    this.expandedRoomDevice = null;
    if (room && !this.ui.activeRoom) this.ui.selectRoomNext(room);
    if (this.ui.editMode) return;
    const page = room ? 'room' : 'rooms';
    const title = room ? this.ui.getRoomTitle(room) : (this.ui.servers.defaultTitle ?? '');
    const opened = () => {
      // A room is open at once: by now it may be another one.
      if (!room) this.ui.activeRoom = null;
      this.ui.activeDevice = null;
      this.selectedDevice = null;
      this.ui.setContentScrollY(!room);
    };
    const before = this.frames.subFrameCurrent;
    // Floors that have only just come take a tap at once.
    const fromFloors = room !== null && before === 'rooms';
    this.frames.setCurrent('rooms', page, title, !room, opened, fromFloors);
    // Another page that has only just come stays.
    if (this.frames.subFrameCurrent !== page) return;
    if (room) this.ui.activeRoom = room;
    this.ui.setHeaderMenu(room ? null : this.ui.serverList);
    if (before === page) this.ui.scroll();
    if (room) this.frames.title = title;
  }

  /** Opens a device of the active room. `fromMenu` goes past the guard against double taps. */
  clickDevice(device: RoomDevice, fromMenu = false): void {
    if (this.ui.editMode) return;
    this.expandedRoomDevice = null;
    if (!this.ui.activeDevice) this.ui.selectDeviceNext(device);
    if (this.selectedDevice && this.frames.subFrameCurrent === 'device1' && this.devicePager) {
      const isOnPages = this.devicePager.items.includes(device);
      if (isOnPages) this.devicePager.select(deviceKey(device));
      else this.selectPagedDevice(device);
      return;
    }
    this.frames.setDeviceHeaderItems('device1', device);
    this.frames.setCurrent('rooms', 'device1', device.title, false, null, fromMenu);
    // A room that has only just come stays: the second tap of two was not meant for its tiles.
    if (this.frames.subFrameCurrent !== 'device1') return;
    this.selectedDevice = device;
    this.ui.activeDevice = device;
    this.frames.title = device.title;
  }

  // ——— floors

  /** Why there are no rooms; nothing while the hub is still asked for them. */
  protected get emptyText(): string | null {
    const { servers, names, uiRoomsState } = this.ui;
    const hub = this.storage.server_id;
    if (!servers.default || uiRoomsState.answeredHub === hub) return names.noRooms;
    if (!this.socket.connectedLocal && !this.socket.connectedCloud) return names.notConnected;
    return uiRoomsState.silentHub === hub ? names.roomsNotLoaded : null;
  }

  updateRooms(): void {
    this.ui.dashboardUpdateRooms();
    this.roomPages = pagesWithRooms(this.roomPages, this.ui.rooms2);
    const known = this.roomPages.some(({ id }) => id === this.ui.roomParent);
    if (this.roomPages.length > 0 && !known) this.ui.roomParent = this.roomPages[0].id;
    this.finishRoomTransition();
  }

  /** Without a hub there are no rooms: the way on begins in the list of hubs. */
  protected openServers(): void {
    this.ui.showViewEx({ view: 'settings' });
    setTimeout(() => this.frames.setCurrent('settings', 'servers', this.ui.lcl.menu.servers));
  }

  protected selectRoomParent(page: RoomPage): void {
    if (this.frames.frameCurrent !== 'rooms' || this.frames.subFrameCurrent !== 'rooms') return;
    this.ui.roomParent = page.id;
    this.finishRoomTransition();
  }

  private changeRoomParent(id: number | null): void {
    if (id === this.ui.roomParent || !this.roomPages.some((page) => page.id === id)) return;
    this.roomPager?.select(id);
  }

  private finishRoomTransition(): void {
    for (const page of this.ui.rooms2) {
      page.visible = page.id === this.ui.roomParent;
      page.animation = '';
    }
  }

  // ——— devices

  protected selectPagedDevice(device: RoomDevice): void {
    if (this.frames.frameCurrent !== 'rooms' || this.frames.subFrameCurrent !== 'device1') return;
    this.selectedDevice = device;
    this.ui.activeDevice = device;
    this.frames.title = device.title;
    this.showTabs(device);
    this.frames.frameSubUpdate();
  }

  private showTabs(device: RoomDevice): void {
    this.frames.setDeviceHeaderItems('device1', device);
    this.frames.updateHeaderItems();
  }

  protected toggleRoomDevice(device: RoomDevice): void {
    const key = deviceKey(device);
    this.expandedRoomDevice = this.expandedRoomDevice === key ? null : key;
    if (this.expandedRoomDevice) return;
    // A tile that closes keeps the focus.
    requestAnimationFrame(() => {
      const button = document.querySelector<HTMLElement>(
        `[aria-controls="room-controls-${CSS.escape(key)}"]`,
      );
      button?.focus({ preventScroll: true });
    });
  }

  /** Tiles stand in as many columns as their own container has room for. */
  @ViewChild('devices')
  protected set devices(container: ElementRef<HTMLElement> | undefined) {
    this.widthWatcher?.disconnect();
    if (!container) return;
    this.widthWatcher = new ResizeObserver(([{ contentRect }]) => {
      const columns = columnsFor(contentRect.width);
      if (contentRect.width <= 0 || columns === this.roomColumns) return;
      // Not within the observation: what it changes would have to be observed again.
      requestAnimationFrame(() =>
        this.zone.run(() => {
          this.roomColumns = columns;
          this.changes.markForCheck();
        }),
      );
    });
    this.widthWatcher.observe(container.nativeElement);
  }

  private get title(): string {
    const { activeRoom, servers } = this.ui;
    const { subFrameCurrent } = this.frames;
    if (this.selectedDevice && subFrameCurrent === 'device1') return this.selectedDevice.title;
    return activeRoom && subFrameCurrent !== 'rooms'
      ? this.ui.getRoomTitle(activeRoom)
      : (servers.defaultTitle ?? '');
  }

  private followTree(): void {
    this.updateRooms();
    const { activeRoom } = this.ui;
    if (activeRoom && !this.ui.rooms.includes(activeRoom)) {
      // Its tiles may be being sorted.
      if (this.ui.editMode) this.order.finish();
      this.click(null);
      return;
    }
    // It may be called something else now.
    this.frames.title = this.title;
    if (!this.selectedDevice) return;
    if (activeRoom?.devices) {
      // Not by its id, which a restored hub may have given to another one.
      const { ident, identifier } = this.selectedDevice;
      const isShown = (device: RoomDevice) => device.ident === ident && device.identifier === identifier;
      this.selectedDevice = activeRoom.devices.find(isShown) ?? null;
      this.ui.activeDevice = this.selectedDevice;
      // Somebody has removed it: an empty page would stay.
      if (!this.selectedDevice) this.frames.goBack(this.ui.getRoomTitle(activeRoom));
      else this.showTabs(this.selectedDevice);
    } else if (this.frames.subFrameCurrent === 'rooms') {
      this.selectedDevice = null;
      this.ui.activeDevice = null;
    }
  }

  private turnPage(step: -1 | 1): void {
    const devices = this.ui.activeRoom?.devices ?? [];
    const index = devices.indexOf(this.selectedDevice!);
    const next = index < 0 ? undefined : devices[index + step];
    if (next) this.devicePager?.select(deviceKey(next));
    else if (step < 0) this.ui.backSubject.next(null);
  }

  // ——— commands of the header and of the context menu

  private toolbar(command: string): void {
    this.error.log('RoomsComponent.toolbarSub', command);
    // While a device opens, the button is still there; its screen has no way out of edit mode.
    if (command === 'edit' && this.frames.subFrameCurrent !== 'device1') {
      this.expandedRoomDevice = null;
      this.order.start();
    }
    if (command === 'cancel') this.order.finish();
    if (command === 'lite') {
      this.expandedRoomDevice = null;
      this.liteView = !this.liteView;
      void this.storage.setBool('lite-view', this.liteView);
    }
    if (command === 'back' && this.selectedDevice) this.turnPage(-1);
    if (command === 'next' && this.selectedDevice) this.turnPage(1);
    if (command === 'toolbar-hide' || command === 'toolbar-show') {
      this.ui.updateHeaderItems();
      this.updateRooms();
    }
  }

  private contextMenu(item: ContextMenuItem): void {
    const { device, room, func } = item.data ?? {};
    // Cameras build menus with the same ids.
    if (item.owner || !device || !this.ui.findDevice(device.ident)) return;
    if (item.id === -1) {
      this.ui.activeRoom = room;
      this.ui.setHeaderMenu(null);
      this.clickDevice(device);
    } else if (func && device.functions?.includes(func)) {
      if (item.id >= 0) this.ui.showContextMenu([controlFor(func, item)]);
      else if (item.id === POWER) this.ui.clickButtons(device, func);
      else this.ui.changeSlider(device, func);
    }
  }
}
