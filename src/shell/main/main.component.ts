import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, inject, ViewChild } from '@angular/core';
import { fromEvent } from 'rxjs';
import { AboutComponent } from '../../admin/about/about.component';
import { SettingsComponent } from '../../admin/settings.component';
import { ActionsComponent } from '../../automation/actions/actions.component';
import { AutomationComponent } from '../../automation/automation.component';
import { ScriptsComponent } from '../../automation/scripts/scripts.component';
import { CustomComponent } from '../../custom-pages/custom.component';
import { DashboardComponent } from '../../dashboards/dashboard.component';
import { SummaryComponent } from '../../dashboards/summary.component';
import { MultimediaComponent } from '../../device-cards/multimedia.component';
import { EventsComponent } from '../../history/events/events.component';
import { HistoryComponent } from '../../history/history.component';
import { StatsComponent } from '../../history/stats/stats.component';
import { CamerasComponent } from '../../media/cameras/cameras.component';
import { CameraPopupComponent } from '../../media/popup/camera-popup.component';
import { swipeDirection, type SwipeDirection } from '../../core/helpers/gestures';
import { partLoader } from '../../core/platform/part-loader';
import type { Room, RoomDevice } from '../../core/records/home';
import { CameraPopupService } from '../../core/ui/camera-popup.service';
import { DEVICE_DASHBOARD, MenuItem } from '../../core/ui/menu-item';
import { RoomsComponent } from '../../rooms/rooms.component';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ContentComponent } from '../../ui-kit/content/content.component';
import { ContextMenuComponent } from '../../ui-kit/context-menu/context-menu.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ConnectionLineComponent } from '../connection-status/connection-line.component';
import { ToolbarExtensionComponent } from '../extension-bar/toolbar-extension.component';
import { FooterComponent } from '../footer/footer.component';
import { HeaderComponent } from '../header/header.component';
import { LeftMenuComponent } from '../side-menu/left-menu.component';
import { DeviceFinder } from './device-finder';
import { PageWaitComponent } from './page-wait.component';
import { ThemeSwitch } from './theme-switch';

/** From here on pages stand beside each other. */
const WIDE = '(min-width: 900px)';
/** A page that has not come by then is missed. */
const SLOW = 1000;
const ROOMS = 'display-menu-container-rooms';
const DEVICES = 'display-menu-container-devices';

interface OpenPage {
  goBack?(): boolean;
}

/** Pages whose header tabs a swipe turns. */
const TABBED = new Set([
  'settings_settings',
  'events_events',
  'cameras_cameras',
  'actions_devices',
  'scripts_scripts',
  'rooms_rooms',
]);

/** The frame of every view but the welcome screen: header, content, footer, and the roads between the views. */
@Component({
  selector: 'app-main',
  imports: [
    ConnectionLineComponent,
    AboutComponent,
    ActionsComponent,
    AutomationComponent,
    CameraPopupComponent,
    CamerasComponent,
    ContentComponent,
    ContextMenuComponent,
    CustomComponent,
    DashboardComponent,
    EventsComponent,
    FooterComponent,
    HeaderComponent,
    HistoryComponent,
    LeftMenuComponent,
    MultimediaComponent,
    PageWaitComponent,
    RoomsComponent,
    ScriptsComponent,
    SettingsComponent,
    StatsComponent,
    SummaryComponent,
    SvgIconComponent,
    ToolbarExtensionComponent,
  ],
  templateUrl: './main.component.html',
  styleUrl: './main.component.css',
  host: { '[class.android-15]': 'ui.android15' },
})
export class MainComponent extends BaseComponent {
  @ViewChild(HeaderComponent) header?: HeaderComponent;
  @ViewChild(RoomsComponent) private rooms?: RoomsComponent;
  private page?: OpenPage;
  /** The page's file takes its time. */
  protected waiting = false;

  /** It has a context menu of its own, which lies above everything else. */
  protected readonly cameraPopup = inject(CameraPopupService);
  protected readonly isPopupLoaded = partLoader(() => import('../../media/popup/camera-popup.component'));
  protected readonly isMenuLoaded = partLoader(
    () => import('../../ui-kit/context-menu/context-menu.component'),
  );
  protected readonly listIds = { rooms: ROOMS, devices: DEVICES };
  private readonly themes = new ThemeSwitch(
    this.storage,
    (...values) => this.error.log(...values),
    () => this.ui.themeSubject.next(null),
  );
  private readonly announcer = inject(LiveAnnouncer);
  private readonly finder = new DeviceFinder(this.ui, () => this.rooms);
  private content?: ContentComponent;
  private touch: { x: number; y: number } | null = { x: 0, y: 0 };

  @ViewChild(ContentComponent)
  protected set contentArea(content: ContentComponent | undefined) {
    this.content = content;
    this.ui._content = content ?? null;
  }

  /** The open page by its name in the template: naming its class here would load it with the first screen. */
  @ViewChild('page')
  protected set openPage(page: OpenPage | undefined) {
    this.page = page;
    if (page && this.waiting) this.after(0, () => (this.waiting = false));
  }

  override onCreate(): void {
    this.error.log('Main.onCreate');
  }

  override onInit(): void {
    this.error.log('Main.onInit');
    this.themes.setTheme();
    this.listen(this.ui.themeSub(), () => {
      this.error.log('themeSub');
      this.themes.setTheme();
    });
    this.listen(this.ui.scrollSub(), (target) => this.content?.scrollToPoint(target?.x ?? 0, target?.y ?? 0));
    this.listen(this.ui.deviceReadySub(), () => {
      this.error.log('Main.onDeviceReady');
      this.restore();
    });
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command !== 'toolbar-hide' && command !== 'toolbar-show') return;
      this.ui.toolbarVisible = command === 'toolbar-show';
      document.body.classList.toggle('toolbar-hidden', !this.ui.toolbarVisible);
    });
    this.listen(this.frames.frameSub(), () => {
      this.leaveView();
      this.waiting = false;
      this.after(SLOW, () => (this.waiting = !this.page && this.ui.view?.view !== 'rooms'));
    });
    this.listen(fromEvent(matchMedia(WIDE), 'change'), () => this.followWidth());
    this.listen(this.ui.uiDeviceActions.failures, ({ title }) => {
      void this.announcer.announce(`${title}. ${this.ui.lcl.deviceTile.commandError}`, 'assertive');
    });
    this.listen(this.socket.sunSub(), (sun) => this.themes.followSun(sun));
    this.listen(this.ui.selectRoomSub(), ({ id }) => this.scrollTo(id, ROOMS));
    this.listen(this.ui.selectDeviceSub(), ({ device_id }) => this.scrollTo(device_id, DEVICES));
    this.listen(this.ui.openDeviceSub(), (item) => this.openDeviceFromMenu(item));
    this.after(1000, () => this.openLastView());
  }

  override onDestroy(): void {
    this.themes.end();
    this.finder.stop();
    // Whoever signs in next has not asked for it.
    this.ui.showContextMenu(null);
  }

  /** A tablet has been turned: the lists beside the page and the way back are there or not. */
  private followWidth(): void {
    const { frameCurrent, subFrameCurrent } = this.frames;
    if (frameCurrent) this.frames.setCurrent(frameCurrent, subFrameCurrent, null, false, null, true);
    this.frames.frameSubUpdate();
  }

  private leaveView(): void {
    const { frame, frameCurrent, subFrameCurrent } = this.frames;
    if (frame === frameCurrent) return;
    // An answer that the view before still waits for, perhaps in vain, keeps no button from the next one.
    this.ui.loading = 0;
    // A page in edit mode has no footer and no way back: the next one needs them.
    if (this.ui.editMode) this.frames.toolbarClick('edit-mode-cancel');
    this.ui.editMode = false;
    // The rooms view opens with its floors, also where it was left from a room.
    if (frameCurrent !== 'rooms' || subFrameCurrent !== 'rooms') return;
    this.ui.activeRoom = null;
    this.ui.activeDevice = null;
  }

  /** Wall panels are told by a key in the browser's storage where to start. */
  private openLastView(): void {
    const view = localStorage.getItem('lastView');
    if (!view || view === 'dashboard') return;
    this.ui.updateHeaderLeftMenu();
    const entry = this.ui.headerLeftMenu?.find((item) => item.view === view);
    if (entry) this.ui.showViewEx(entry);
  }

  // ——— the footer's choices

  protected clickButton(item: MenuItem): void {
    const isOpen = item.view === this.ui.view?.view;
    const isGeneral = item.view === 'dashboard' && item.id === 6 && !item.ident && !item.device_id;
    if (isGeneral && this.ui.dashboardPickerRequired) {
      this.ui.showViewEx(item, 'dashboardList');
      return;
    }
    if (isGeneral && isOpen && this.frames.subFrameCurrent !== 'dashboardList') return;
    if (item.view === 'dashboard') this.selectDashboard(item, isOpen);

    if (!isOpen) {
      if (item.view === 'custom') this.ui.show(item);
      this.ui.showViewEx(item);
      // After the view's own title, which comes one turn later.
      if (item.view === 'dashboard') setTimeout(() => (this.frames.title = this.dashboardTitle(item)));
    } else if (item.view === 'rooms') {
      this.frames.setCurrent('rooms', 'rooms', this.ui.servers.defaultTitle ?? '', true, () => {
        this.ui.activeRoom = null;
        this.ui.activeDevice = null;
        this.ui.setHeaderMenu(this.ui.serverList);
        this.ui.setContentScrollY(true);
      });
    }
  }

  private selectDashboard(item: MenuItem, isOpen: boolean): void {
    const fromId = item.id && item.id > DEVICE_DASHBOARD ? item.id - DEVICE_DASHBOARD : 0;
    const deviceId = item.device_id ? parseInt(String(item.device_id), 10) : fromId;
    if (item.ident || deviceId) this.ui.changeDashboard(item.ident, deviceId);
    this.frames.title = this.dashboardTitle(item);
    if (!isOpen) return;
    this.frames.setCurrent('dashboard', 'dashboard', this.frames.title);
    const id = deviceId ? DEVICE_DASHBOARD + deviceId : item.id;
    this.ui.footerChangeNext({ current: this.frames.frameCurrent, next: 'dashboard', id, ident: item.ident });
  }

  /** The button that stands for all dashboards has no name of its own. */
  private dashboardTitle(item: MenuItem): string {
    return item.name || this.ui.lcl.menu.dashboard;
  }

  // ——— back

  /** The open page goes one step back; where it has none, the way leads home. */
  override onBack(): void {
    // The second of two taps was meant for the page that is still on its way out.
    if (this.frames.isGoingBack) return;
    if (this.ui.view?.view === 'rooms' && this.rooms?.goBack()) return;
    if (this.page?.goBack?.()) return;
    this.ui.showView('rooms');
    this.content?.scrollToPoint(0, 0);
  }

  // ——— swipes

  protected touchstart(event: TouchEvent): void {
    const [touch] = event.changedTouches;
    const isSwipe = touch && event.touches.length === 1 && !this.ui.blockSwipe;
    this.touch = isSwipe ? { x: touch.clientX, y: touch.clientY } : null;
  }

  protected touchend(event: TouchEvent): void {
    const [touch] = event.changedTouches;
    const start = this.touch;
    this.touch = null;
    if (this.ui.blockSwipe || !touch || !start) return;
    this.ui.swipe(swipeDirection(start.x, touch.clientX, start.y, touch.clientY));
  }

  override onSwipe(direction: SwipeDirection): void {
    if (direction !== 'left' && direction !== 'right') return;
    const { frame, subFrame } = this.frames;
    const page = `${frame}_${subFrame}`;
    if (page === 'rooms_device1' || page === 'rooms_device2') {
      this.frames.toolbarClick(direction === 'left' ? 'next' : 'back');
    } else if (TABBED.has(page)) {
      this.turnTab(direction === 'left' ? 1 : -1);
    } else if (direction === 'right') {
      this.ui.clickBack();
    }
  }

  private turnTab(step: -1 | 1): void {
    const items = this.frames.headerItems ?? [];
    const active = items.findIndex((item) => item.active());
    const next = active < 0 ? undefined : items[active + step];
    if (next) this.frames.headerSubject.next(next);
  }

  // ——— rooms and devices from the menus

  protected selectRoom(room: Room): void {
    this.rooms?.click(room);
  }

  protected deviceClick(device: RoomDevice): void {
    this.rooms?.clickDevice(device);
  }

  private openDeviceFromMenu(item: MenuItem): void {
    // In edit mode no device opens.
    if (this.ui.editMode) this.frames.toolbarClick('cancel');
    if (this.ui.view?.view === 'rooms') {
      this.finder.open(item);
      return;
    }
    const rooms = this.ui.headerLeftMenu?.find(({ view }) => view === 'rooms');
    this.ui.showViewEx(rooms ?? new MenuItem({}, { view: 'rooms' }));
    setTimeout(() => this.finder.open(item));
  }

  /** Brings the chosen entry of a side list into sight. */
  private scrollTo(id: number, listId: string): void {
    setTimeout(() => {
      const item = document.getElementById(`room-menu-${id}`);
      const list = document.getElementById(listId);
      if (!item || !list) return;
      const isBelow = item.offsetTop + item.offsetHeight > list.offsetTop + list.offsetHeight;
      if (isBelow) list.scrollTop = item.offsetTop - 2 * item.offsetHeight;
    });
  }

  protected restore(): void {
    this.frames.toolbarClick('toolbar-show');
  }

  protected logScrolling(event: Parameters<typeof this.ui.logScrolling>[0]): void {
    this.ui.logScrolling(event);
  }

  /** The rooms view has its own, beside the side menu. */
  protected get hasExtension(): boolean {
    const { headerItems, headerItemsEx, roomVisible, deviceVisible } = this.frames;
    const isUsed = Boolean(headerItems || headerItemsEx || roomVisible || deviceVisible);
    return this.ui.view?.view !== 'rooms' && this.ui.toolbarVisible && isUsed;
  }
}
