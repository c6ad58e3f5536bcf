/*
 * Shows one dashboard or the picker, and keeps title, tabs, layout, edit mode and the home's
 * readings in step with the hub. onInit() subscribes to the streams; a choice made by somebody or
 * read from the store goes to ui.changeDashboard() and then startDashboard(), which clears what
 * belonged to the last dashboard. followHome() is the common step after changes: it leaves edit
 * mode where that is no longer allowed, then refreshes plates and sensor icons. The arrangement is
 * picked from the measured area, so a resize measures first.
 */
import { Component, ElementRef, inject, ViewChild } from '@angular/core';
import { fromEvent, interval, merge, Observable, type Subscription } from 'rxjs';
import type { DashboardDefinition, DashboardItem } from '../core/records/dashboards';
import type { DeviceHeaderItem, RoomSensorTile } from '../core/records/home';
import { AudioService } from '../core/sound/audio.service';
import { DEVICE_DASHBOARD } from '../core/ui/menu-item';
import { BaseComponent } from '../ui-kit/base/base.component';
import { FrameComponent, FrameContentDirective } from '../ui-kit/frame/frame.component';
import { ScreenPulseDirective } from '../ui-kit/screen-reveal/screen-pulse.directive';
import { DimmerPopup } from './blocks/dimmer-popup';
import { DimmerPopupComponent } from './blocks/dimmer-popup.component';
import { Carousel, isCarousel } from './carousel';
import { EditItemComponent } from './edit/edit-item.component';
import { countTracks } from './edit/grid-drag';
import { GridEditor, type EditedGrid } from './edit/grid-editor';
import { DashboardItemComponent } from './items/dashboard-item.component';
import {
  activeDashboardLayout,
  getDashboardLayoutItem,
  getDashboardLayoutItemValue,
  getDashboardSizing,
  measureArea,
  trackList,
  type Area,
  type DashboardLayout,
  type DashboardSizing,
} from './layout/dashboard-layout';
import { DashboardPickerComponent } from './picker/dashboard-picker.component';
import type { DashboardPickerTile } from './picker/picker-items';
import { followPointer } from './pointer';

/** What can be drawn. Items of other types take no place. */
const DASHBOARD_WIDGET_TYPES = new Set([
  'weather',
  'curtains',
  'switch',
  'switch2',
  'dimmer',
  'dimmer2',
  'dimmer3',
  'media',
  'camera',
  'climate',
  'logo',
  'climate_control',
  'mode',
  'border',
  'status_grid',
  'thermostat',
  'plugin_web',
]);

/**
 * Milliseconds until the alert beep is stopped.
 */
const BEEP = 1000;

/** The pages that the hub describes: one of them, or all to choose from. */
@Component({
  selector: 'app-dashboard',
  imports: [
    DashboardItemComponent,
    DashboardPickerComponent,
    DimmerPopupComponent,
    EditItemComponent,
    FrameComponent,
    FrameContentDirective,
    ScreenPulseDirective,
  ],
  providers: [DimmerPopup],
  templateUrl: './dashboard.component.html',
  styleUrl: './dashboard.component.css',
  host: { '(pointerdown)': 'keepPage($event)' },
})
export class DashboardComponent extends BaseComponent {
  private readonly page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly audio = inject(AudioService);
  private readonly popup = inject(DimmerPopup);
  protected readonly dashboard = this.ui.uiDashboardState;

  editMode = false;
  /** The clock of everything that counts. */
  dashboardNow = Date.now();

  protected area: Area = { width: 0, height: 0 };
  protected readonly visibleIcons: RoomSensorTile[] = [];
  protected readonly isCarousel = isCarousel;
  protected readonly carousel = new Carousel(this.ui, this.zone);
  protected readonly editor = new GridEditor(
    this.ui,
    this.socket,
    this.error,
    this.zone,
    () => this.editedGrid,
  );

  /** The dashboard needs more width than there is: it is pulled across. */
  protected isWide = false;
  private mainSizes?: Subscription;

  /**
   * Runs when the main element appears or goes. The old subscription is dropped first, so an
   * element that has gone is no longer observed. The measuring enters the zone, because a
   * ResizeObserver's callback does not by itself make Angular update the view.
   */
  @ViewChild('main') protected set main(main: ElementRef<HTMLElement> | undefined) {
    this.mainSizes?.unsubscribe();
    if (!main) return;
    const { nativeElement: element } = main;
    const look = () => this.zone.run(() => (this.isWide = element.offsetWidth > this.page.clientWidth));
    this.mainSizes = this.listen(resized(element), look);
  }

  /** What edit mode was entered for: when it has gone, nobody wants to move the items of the next one. */
  private edited?: DashboardDefinition;
  /** The room whose readings the climate item shows. */
  private roomId: number | null = null;
  /** Somebody has chosen a dashboard: the stored choice comes too late. */
  private deviceAlreadyUpdated = false;
  /**
   * Asked by work that may finish late, such as the read of the store, before it touches the frame
   * or the selection.
   */
  private destroyed = false;
  private lastBeep = Date.now();

  override onInit(): void {
    // A selection that the ui service already holds counts as chosen, and the store is not asked.
    this.deviceAlreadyUpdated = Boolean(this.ui.selectedDashboard);
    this.area = measureArea(this.page);
    this.listen(this.frames.frameSub(), () => {
      if (this.frames.frameCurrent !== 'dashboard') return;
      // The picker has no grid to edit, so arriving there ends edit mode.
      if (this.isPicker) this.leaveEditMode();
      this.after(0, () => this.updateTitle());
    });
    this.listen(interval(1000), () => (this.dashboardNow = Date.now()));
    // Holds for the whole document while the page lives, so holding a button does not bring up the
    // browser's menu.
    this.listen(fromEvent(document, 'contextmenu'), (event) => event.preventDefault());

    this.listen(merge(this.socket.refreshExSub(), this.socket.authSub()), () => this.followHome());
    this.listen(this.ui.roomsSub(), () => {
      // Comes before followHome(), which would otherwise go on with the room found among the old
      // ones.
      this.forgetDevices();
      this.editor.followHub();
      // The device of the open dimmer may have been deleted; then the dimmer goes at once, without
      // its animation.
      if (!this.ui.findDevice(this.popup.expandedDevice?.ident ?? '')) this.popup.remove();
      this.followHome();
      this.updateTitle();
    });
    this.listen(this.socket.refreshSub(), (refresh) => this.ui.update(refresh));
    this.listen(this.socket.summarySub(), () => this.ui.update());
    this.listen(this.socket.roomSensorsSub(), () => this.updateIcons());
    this.ui.update();

    this.listen(this.frames.headerSub(), ({ ident }) => this.changeTab(ident));
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'edit') this.changeMode(true);
      if (command === 'cancel') this.changeMode(false);
    });
    this.listen(this.ui.changeModeSub(), (on) => {
      // Only the end is followed here. Turning edit mode on goes through changeMode(), which
      // checks the permission.
      if (on) return;
      this.editMode = false;
      this.editor.end();
    });
    this.listen(this.ui.headerMenuSub(), (entry) => this.selectEntry(entry));
    this.listen(this.ui.changeServerSub(), () => {
      // The choice belonged to the other server. With the flag still up, readStored() would drop
      // what it reads.
      this.deviceAlreadyUpdated = false;
      void this.readStored();
    });
    this.listen(this.ui.footerChangeSub(), ({ next, id, ident }) => {
      // The dashboard's id is carried as an offset: DEVICE_DASHBOARD + 3 selects id 3, and
      // DEVICE_DASHBOARD itself selects none.
      if (next === 'dashboard' && id && id > DEVICE_DASHBOARD)
        this.select(ident ?? null, id - DEVICE_DASHBOARD);
    });
    this.listen(resized(this.page), () => this.zone.run(() => this.onDashboardResize()));

    if (!this.deviceAlreadyUpdated) void this.readStored();
    this.audio.loadAlertBeep();
    this.followHome();
    this.after(0, () => this.updateTitle());
  }

  override onDestroy(): void {
    // Raised first, so a read of the store still under way changes nothing when it returns.
    this.destroyed = true;
    this.carousel.end();
    this.editor.end();
    this.popup.remove();
    this.leaveEditMode();
    this.ui.setContentScrollY(true);
  }

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    // The picker is the outermost step of this page; from a dashboard the way back leads to it.
    if (this.isPicker) return false;
    this.leaveEditMode();
    this.frames.setCurrent('dashboard', 'dashboardList', this.ui.lcl.dashboardPicker.title, true);
    return true;
  }

  // ——— what is shown

  get selectedDashboard(): DashboardDefinition | undefined {
    const { dashboard } = this.dashboard;
    // An ident that is not in the list falls back to the first dashboard; the result is undefined
    // only when the list is empty.
    return dashboard.find(({ ident }) => ident === this.ui.selectedDashboard) ?? dashboard[0];
  }

  /** None until somebody, or the store, has said which. */
  protected get shownDashboard(): DashboardDefinition | undefined {
    return this.ui.selectedDashboard === undefined ? undefined : this.selectedDashboard;
  }

  /** A plugin's page that has the dashboard to itself. */
  get standalonePluginDashboard(): boolean {
    const items = this.selectedDashboard?.items;
    // False in edit mode, so a lone plugin is then sized as an ordinary item.
    return !this.editMode && items?.length === 1 && items[0].type === 'plugin_web';
  }

  protected get isPicker(): boolean {
    return this.frames.subFrameCurrent === 'dashboardList';
  }

  protected sizing(dashboard: DashboardDefinition): DashboardSizing {
    const layout = activeDashboardLayout(dashboard, this.area);
    return getDashboardSizing(dashboard, layout, this.standalonePluginDashboard);
  }

  protected visibleItem(item: DashboardItem): boolean {
    // An item without a tab list belongs to every tab. In edit mode the tab does not count, so
    // items of other tabs can be reached too.
    const tabs = item['active_headers'] as unknown[] | undefined;
    const isOnTab = !tabs || tabs.includes(this.selectedDashboard?.['active_header']);
    return DASHBOARD_WIDGET_TYPES.has(item.type) && (this.editMode || isOnTab);
  }

  protected readonly line = getDashboardLayoutItemValue;

  /** Where an arrangement for this size of the window places the item, there is nothing to move. */
  protected isMovable(item: DashboardItem, index: number, layout: DashboardLayout | null): boolean {
    return getDashboardLayoutItem(item, index, layout) === null;
  }

  /** A finger that pulls at the dashboard does not turn the page. */
  protected keepPage(event: PointerEvent): void {
    // No handlers are given: the pointer is followed only to hold back the page's swipe.
    if (this.editMode || this.isWide) this.zone.runOutsideAngular(() => followPointer(event, this.ui, {}));
  }

  protected onDashboardResize(): void {
    this.area = measureArea(this.page);
    this.updateArranged();
  }

  private updateArranged(): void {
    const shown = this.selectedDashboard;
    const layout = shown ? activeDashboardLayout(shown, this.area) : null;
    // One drawable item that can be moved makes this false. With no dashboard at all it is true.
    this.dashboard.arranged = !shown?.items.some(
      (item, index) => DASHBOARD_WIDGET_TYPES.has(item.type) && this.isMovable(item, index, layout),
    );
  }

  // ——— which one

  protected openDashboard({ ident, id, title }: Pick<DashboardPickerTile, 'ident' | 'id' | 'title'>): void {
    this.select(ident, id);
    this.frames.setCurrent('dashboard', 'dashboard', title);
    // select() has set a title already, but while the picker was still in front, so that was the
    // picker's. After setCurrent() it has to be done again.
    this.updateTitle();
  }

  private select(ident: string | null, id?: number): void {
    // From here on a read of the store that is still under way is ignored.
    this.deviceAlreadyUpdated = true;
    this.ui.changeDashboard(ident, id);
    this.startDashboard();
  }

  /** Hubs and media devices come by the same stream. */
  private selectEntry(entry: unknown): void {
    if (this.frames.frameCurrent !== 'dashboard') return;
    const ident = (entry as { ident?: string } | null)?.ident;
    const chosen = this.dashboard.dashboard.find((item) => item.ident === ident);
    if (chosen) this.openDashboard(chosen);
  }

  private async readStored(): Promise<void> {
    // Kept before the wait and compared after it: if the server changes from 7 to 8 meanwhile, the
    // value read under 7_dashboard is dropped. A failed read counts as nothing stored.
    const { server_id } = this.storage;
    const stored = await this.storage.getString(`${server_id}_dashboard`).catch(() => undefined);
    if (this.destroyed || this.deviceAlreadyUpdated || this.storage.server_id !== server_id) return;
    // Passes null and not undefined when nothing is stored, since shownDashboard takes undefined
    // as not yet decided.
    this.ui.changeDashboard(stored || null, null, false);
    this.startDashboard();
  }

  private startDashboard(): void {
    this.popup.remove();
    this.forgetDevices();
    // Emptied in place, as updateIcons() hands this same array to the ui service to fill.
    this.visibleIcons.length = 0;
    this.followHome();
    this.updateTitle();
  }

  // ——— title and tabs

  protected updateTitle(): void {
    // Delayed calls may arrive when another frame is in front, whose title must stay.
    if (this.destroyed || this.frames.frameCurrent !== 'dashboard') return;
    if (this.isPicker) {
      this.frames.title = this.ui.lcl.dashboardPicker.title;
      return;
    }
    this.updateArranged();
    const shown = this.selectedDashboard;
    if (!shown) return;
    this.frames.title = shown.title;
    const tabs = shown.header_items ?? [];
    // A tab that still exists stays active. Otherwise the one whose value equals header_value is
    // taken, then the first: with values 1 and 2 and a header_value of 2, the second opens.
    // Without tabs the active one becomes undefined.
    if (!tabs.some(({ ident }) => ident === shown['active_header'])) {
      const first = tabs.find(({ value }) => value === shown.header_value) ?? tabs[0];
      shown['active_header'] = first?.ident;
    }
    this.frames.table.dashboard.dashboard.headerItems = tabs.length
      ? tabs.map((tab) => headerItem(tab, shown))
      : null;
    this.frames.updateHeaderItems();
  }

  private changeTab(ident: unknown): void {
    const shown = this.selectedDashboard;
    // The ident comes from the shared header, so only one that belongs to a tab of this dashboard
    // is accepted.
    if (this.frames.frameCurrent !== 'dashboard' || !shown?.header_items.some((tab) => tab.ident === ident))
      return;
    shown['active_header'] = ident;
    this.onDashboardResize();
  }

  // ——— edit mode

  changeMode(on: boolean): void {
    // Only entering needs the permission. Leaving must work without it, since followHome() calls
    // this when the permission has been lost.
    if (on && !this.ui.dashboardEditable) return;
    this.popup.remove();
    this.ui.changeMode(on);
    this.editMode = on;
    this.edited = this.selectedDashboard;
  }

  private leaveEditMode(): void {
    if (this.editMode) this.changeMode(false);
  }

  /**
   * The editor gets this through a callback, so each reading fits the dashboard and the area of
   * that moment.
   */
  private get editedGrid(): EditedGrid | null {
    const dashboard = this.selectedDashboard;
    if (!dashboard) return null;
    const layout = activeDashboardLayout(dashboard, this.area);
    const [columns, rows] = [trackList(dashboard, layout, 'columns'), trackList(dashboard, layout, 'rows')];
    // Both lists must be known: with columns but no rows, neither is counted from its tracks.
    const isKnown = columns && rows;
    return {
      dashboard,
      columns: countTracks(isKnown ? columns : undefined),
      rows: countTracks(isKnown ? rows : undefined),
    };
  }

  // ——— what the items need of the home

  /** They are looked for again: others may have moved or deleted them. */
  private forgetDevices(): void {
    this.dashboard.skudDevices = [];
    // Null makes updateIcons() search for the room again.
    this.roomId = null;
  }

  private followHome(): void {
    // Compares the objects, not their idents: a definition replaced by a new object counts as
    // gone, and edit mode ends.
    const isThere = this.dashboard.dashboard.includes(this.edited!);
    const mayEdit = this.frames.canEditDashboard && this.ui.dashboardEditable;
    if (this.editMode && !(isThere && mayEdit)) this.changeMode(false);
    this.updateSkud();
    this.updateIcons();
  }

  private updateIcons(): void {
    // A room once found is kept until forgetDevices(); while there is none, each call searches
    // again.
    this.roomId ??= this.dashboard.findClimateRoomId({
      selectedDashboard: this.selectedDashboard,
      rooms: this.ui.rooms,
    });
    if (this.roomId === null) this.visibleIcons.length = 0;
    else this.ui.updateIcons(this.visibleIcons, this.roomId);
  }

  /** The cameras of the access control show the plates that they read. */
  private updateSkud(): void {
    this.dashboard.updateSkud({
      selectedDashboard: this.selectedDashboard,
      selectedDashboardIdent: this.ui.selectedDashboard,
      rooms: this.ui.rooms,
      findDevice: (ident) => this.ui.findDevice(ident),
      getDevicesEx: () => this.socket.getDevicesEx(),
      getFuncModelValue: (device, path) => this.ui.getModel(path, device.ident),
      errorLog: (...values) => this.error.log(...values),
      // The time of the last beep lives in this component and is read and written through these
      // two functions, so it outlasts a single call.
      getLastBeep: () => this.lastBeep,
      setLastBeep: (time) => (this.lastBeep = time),
      playBeep: () => {
        this.audio.playAlertBeep(true);
        // Also when the page has been left by then.
        setTimeout(() => this.audio.stopAlertBeep(), BEEP);
      },
    });
  }
}

/**
 * title and active are functions, so they read the tab and the dashboard when called. That is why
 * changeTab() can move the mark without building the list again.
 */
const headerItem = (tab: DeviceHeaderItem, shown: DashboardDefinition) => ({
  ...tab,
  title: () => tab.title,
  active: () => shown['active_header'] === tab.ident,
});

/** Tells of every new size of the element. */
const resized = (element: HTMLElement): Observable<void> =>
  new Observable((observer) => {
    const sizes = new ResizeObserver(() => observer.next());
    // Observing reports the size once at the start as well, so subscribers measure without waiting
    // for a change.
    sizes.observe(element);
    return () => sizes.disconnect();
  });
