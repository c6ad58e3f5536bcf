/*
 * Draws the bar at the top from shared state and turns clicks into calls on the services behind
 * it. Page entries, logins, rooms, summaries and device reports arrive through the subscriptions
 * made in `onInit` and update the flags, the lists and the assistant check. The getters then
 * combine these with loading, search and edit mode whenever they are read. Buttons such as edit
 * and filter only send an action name to the page; edit mode itself comes back over the toolbar
 * and change-mode streams. Hub menu and drawer are separate panels, and opening the drawer closes
 * the hub menu.
 */
import { CdkTrapFocus, InputModalityDetector, LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, type DoCheck, ElementRef, inject, ViewChild } from '@angular/core';
import { clientWidth } from '../../core/helpers/dom';
import type { FrameEntry } from '../../core/ui/frames-table';
import type { MenuItem, SubMenuItem } from '../../core/ui/menu-item';
import type { IntercomState } from '../../core/ui/ui-events.service';
import type { HubListItem } from '../../core/ui/ui-menu.service';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { UpDownComponent } from '../../ui-kit/up-down/up-down.component';
import { DeviceHeadingComponent } from '../../rooms/device/device-heading.component';
import { isMediaPlayerDevice, deviceViewKind } from '../../rooms/device-kinds';
import { ConnectionStatusComponent } from '../connection-status/connection-status.component';
import { AssistantCheck } from './assistant-check';
import { HeaderFlags, type HeaderFlag } from './header-flags';
import {
  headerValues,
  maxValuesWidth,
  quickToggles,
  type HeaderQuickToggle,
  type HeaderSummaryValue,
} from './header-values';
import { HubMenuComponent } from './hub-menu.component';
import { NavigationDrawerComponent } from './navigation-drawer.component';
import { PageFocus } from './page-focus';
import { Panel } from './panel';

/**
 * Takes the place of the home's name in the tab while there is none, and stands alone once the
 * header is gone.
 */
const PRODUCT = 'Vesk';

/** Does something on the open page. */
interface HeaderButton {
  name: 'add' | 'save' | 'filter' | 'lite' | 'cancel' | 'find' | 'readAll' | 'edit';
  icon: string;
  shown(): boolean | undefined;
  /** Its work shows on the page. */
  active?(): boolean | undefined;
  click(): void;
}

/** The bar at the top: follows the open page, and holds the ways to everywhere else. */
@Component({
  selector: 'app-header',
  imports: [
    CdkTrapFocus,
    ConnectionStatusComponent,
    DeviceHeadingComponent,
    HubMenuComponent,
    LayerDirective,
    NavigationDrawerComponent,
    SvgIconComponent,
    UpDownComponent,
  ],
  templateUrl: './header.component.html',
  styleUrl: './header.component.css',
  host: { role: 'banner' },
})
export class HeaderComponent extends BaseControlComponent implements DoCheck {
  @ViewChild('heading') private heading?: ElementRef<HTMLElement>;
  @ViewChild('search') private searchField?: ElementRef<HTMLInputElement>;

  /**
   * The width is passed as a function, so it is measured anew with each entry.
   */
  protected readonly flags = new HeaderFlags(this.frames, this.storage, clientWidth);
  protected readonly hubMenu = new Panel(this.storage);
  protected readonly drawer = new Panel(this.storage);
  /**
   * The check keeps what `after` returns as its means to cancel a pending question, so the
   * callback has to pass it on.
   */
  protected readonly assistant = new AssistantCheck(
    this.socket,
    (ms, work) => this.after(ms, work),
    (enabled) => this.ui.intercomData({ enabled }),
  );
  /**
   * The heading is asked for through a function, because the view child is not there yet when this
   * field is set up.
   */
  private readonly pageFocus = new PageFocus(
    this.frames,
    inject(LiveAnnouncer),
    inject(InputModalityDetector),
    () => this.heading?.nativeElement,
    (work) => this.after(this.storage.animationTimeout, work),
  );

  private readonly tell = (action: string) => () => this.frames.toolbarClick(action);
  /** On the right, in this order. */
  protected readonly buttons: HeaderButton[] = [
    {
      name: 'add',
      icon: 'header-plus',
      // Goes by `ready` and not by `offers`, so unlike filter or lite it stays in change mode;
      // find does the same.
      shown: () => this.ready && this.flags.on.add,
      click: () => this.ui.clickAdd(),
    },
    { name: 'save', icon: 'header-save', shown: () => this.showSave, click: () => this.ui.clickSave() },
    {
      name: 'filter',
      icon: 'header-filter',
      shown: () => this.offers('filter'),
      active: () => this.page?.isFiltered,
      click: this.tell('filter'),
    },
    { name: 'lite', icon: 'summary', shown: () => this.offers('lite'), click: this.tell('lite') },
    { name: 'cancel', icon: 'header-cancel', shown: () => this.showCancel, click: () => this.cancel() },
    {
      name: 'find',
      icon: 'header-find',
      shown: () => this.ready && this.flags.on.find,
      click: () => this.clickFind(),
    },
    { name: 'readAll', icon: 'header-check', shown: () => this.showReadAll, click: this.tell('read-all') },
    { name: 'edit', icon: 'header-edit', shown: () => this.showEdit, click: this.tell('edit') },
  ];

  protected hasIntercom = false;
  protected intercomActive = false;
  protected findMode = false;
  protected findStr = '';
  protected changeMode = false;
  protected eventsUnreadCount = 0;
  protected toggles: HeaderQuickToggle[] = [];
  protected readings: HeaderSummaryValue[] = [];

  /** Puts the page's own list back under the title when the hubs have left it. */
  private restoreHeaderMenu = () => {};

  /** The hardware back button works only while this says so. */
  get back(): boolean {
    // Still true while the button fades out, since the flag falls at the end of the fade.
    return Boolean(this.flags.on.back);
  }

  override onInit(): void {
    // Back is taken from the entry under `frame`, the other buttons from the one under
    // `frameCurrent`. Both calls settle edit as well, so where there is a current page the second
    // one decides about it.
    const settled = this.frames.entry(this.frames.frame, this.frames.subFrameCurrent);
    if (settled) this.flags.follow(settled, ['back']);
    if (this.page) this.flags.follow(this.page, ['intercom', 'record', 'values', 'lite']);
    // The root, which waits for it, has had its turn in this pass.
    this.after(0, () => (this.ui.headerReady = true));

    // After a start by a link rooms and rights were there before the header; other pages look for their way here, too.
    this.ui.updateHeaderLeftMenu();
    this.listen(this.ui.eventsUnreadCountSub(), (count) => (this.eventsUnreadCount = count));
    this.listen(this.frames.toolbarSub(), (action) => this.followToolbar(action));
    this.listen(this.ui.changeModeSub(), (on) => this.setChangeMode(on));
    // Flags and assistant are brought up to date for a repeated entry too. Closing the search and
    // the menus is kept for a real change of page, or turning a tablet would throw away what the
    // user has open.
    this.listen(this.frames.frameSub(), (entry) => {
      this.flags.follow(entry);
      this.assistant.start();
      // A tablet that is turned tells of the same page again.
      if (!this.pageFocus.follow()) return;
      if (this.findMode) this.closeSearch();
      if (this.hubMenu.open) this.closeHubMenu();
      if (this.drawer.open) this.drawer.close();
      this.closeFooterSubMenu();
    });
    // Reads the stored state once, so that a report from before this subscription is not lost.
    this.followIntercom(this.ui.intercom);
    this.listen(this.ui.intercomSub(), (state) => this.followIntercom(state));
    this.listen(this.ui.footerSubMenuSub(), (open) => {
      if (!open) this.closeFooterSubMenu();
    });
    this.listen(this.ui.roomsSub(), () => {
      this.ui.updateHeaderLeftMenu();
      this.updateLists();
    });
    // The empty list settles edit alone and leaves the other buttons as they are. Starting the
    // assistant check again replaces a question that is still waiting for its turn.
    this.listen(this.socket.authSub(), () => {
      this.ui.updateHeaderLeftMenu();
      // The right to edit may have been given or taken.
      if (this.page) this.flags.follow(this.page, []);
      this.assistant.start();
    });
    this.listen(this.socket.summarySub(), () => this.updateLists());
    this.listen(this.socket.refreshSub(), (refresh) => {
      const toggle = refresh?.item.status && this.toggles.find(({ id }) => id === refresh.item.ident);
      // Asks whether `power` is there, not whether it is true: a power of 0 has to switch the
      // toggle off, while a status without it says nothing and changes nothing.
      if (toggle && 'power' in refresh.item.status!) toggle.active = Boolean(refresh.item.status!['power']);
    });
    // Dashboards and media devices come here, too: they change no hub.
    this.listen(this.ui.headerMenuSub(), (item) => this.ui.changeServer(item as HubListItem));
    this.listen(this.ui.saveSub(), () => this.pageFocus.keep());
    this.updateLists();
    this.assistant.start();
    this.pageFocus.begin();
  }

  /** The browser's tab names the page and the home. */
  ngDoCheck(): void {
    this.pageFocus.check();
    // The set drops a name that occurs twice, and the filter an empty one: a page called Home in a
    // home called Home gives "Home" and not "Home – Home".
    const names = new Set([this.frames.title, this.ui.servers.defaultTitle || PRODUCT]);
    const title = [...names].filter(Boolean).join(' – ');
    // This runs in every change detection pass, so the document is written only when the title
    // differs.
    if (title !== document.title) document.title = title;
  }

  override onDestroy(): void {
    document.title = PRODUCT;
    // Pending fades would otherwise still fire and change the flags after the header is gone.
    this.flags.end();
    this.hubMenu.end();
    this.drawer.end();
    this.closeFooterSubMenu();
  }

  // ——— what shows

  private get page(): FrameEntry | undefined {
    return this.frames.entry(this.frames.frameCurrent, this.frames.subFrameCurrent);
  }

  /**
   * First of three steps that build on each other: here no loading and a connection, in `ready`
   * also no search, in `offers` also the button's flag and no change mode. A new button should
   * take the step that fits it.
   */
  private get canAct(): boolean {
    return this.ui.loading === 0 && this.socket.connected;
  }

  private get ready(): boolean {
    return !this.findMode && this.canAct;
  }

  private offers(flag: HeaderFlag): boolean {
    return this.ready && Boolean(this.flags.on[flag]) && !this.changeMode;
  }

  private get canEdit(): boolean {
    const editable = this.frames.frameCurrent !== 'dashboard' || this.ui.dashboardEditable;
    // A page that works offline can do without the connection, but still waits until nothing is
    // loading.
    const canAct = this.canAct || (this.page?.worksOffline && this.ui.loading === 0);
    return Boolean(this.flags.on.edit && canAct && editable);
  }

  private get showEdit(): boolean {
    return this.canEdit && !this.findMode && !this.changeMode;
  }

  private get showSave(): boolean {
    const isHub = this.frames.subFrameCurrent === 'serverEdit';
    // On the hub's page save can show without its flag and without a connection; there it is
    // enough that `loading_ex` is 0.
    return this.offers('save') || (isHub && this.ui.loading_ex === 0);
  }

  private get showCancel(): boolean {
    // Whatever the hub does meanwhile: a page in edit mode may have no other way out.
    return this.findMode || (this.changeMode && Boolean(this.flags.on.edit));
  }

  private get showReadAll(): boolean {
    return this.offers('readAll') && this.ui.checkServerVersion('>=1.1.257') && this.eventsUnreadCount > 0;
  }

  protected get showBack(): boolean {
    // Narrower than `back`: in edit mode the button is hidden although `back` may still be true.
    return this.back && !this.ui.editMode;
  }

  /**
   * A reading has room where this exceeds its threshold. At 900 px it is 191, enough for
   * temperature (96) and humidity (190) but not for co2 (311); without the flag it is 0, and none
   * fits.
   */
  protected get valuesWidth(): number {
    return this.flags.on.values ? maxValuesWidth(clientWidth()) : 0;
  }

  protected get headerNotifications(): boolean {
    return this.ui.headerNotifications || this.ui.headerNotificationsVisible;
  }

  /** On the page of an ordinary device its own heading takes the title's place. */
  protected get deviceHeading(): boolean {
    const device = this.ui.activeDevice;
    return Boolean(
      device &&
      this.frames.deviceVisible2 &&
      this.frames.frameCurrent === 'rooms' &&
      deviceViewKind(device) === 'legacy' &&
      !isMediaPlayerDevice(device) &&
      !this.ui.editMode,
    );
  }

  protected fade(name: string | undefined): string[] {
    return this.ui.getAnimationClasses(name);
  }

  /** The notices would lie over its first lines. */
  private unfold(panel: Panel): void {
    this.ui.headerNotificationsVisible = false;
    panel.unfold();
  }

  // ——— title and hubs

  protected clickHeader(): void {
    this.ui.clickDevMode();
    if (this.hubMenu.open) {
      this.closeHubMenu();
    } else if (this.ui.headerMenu) {
      this.unfold(this.hubMenu);
    }
  }

  protected clickHeaderItem(item: HubListItem): void {
    this.closeHubMenu();
    this.ui.headerMenuSubject.next(item);
  }

  protected closeHubMenu(): void {
    // The list is put back by a callback given to the panel and not by a call here, so the panel
    // decides when the entries change.
    this.hubMenu.close(this.restoreHeaderMenu);
  }

  /** Whatever stands under the title, the hubs take its place. */
  private offerHubs(): void {
    const before = this.ui.headerMenu;
    const hubs = this.ui.serverList;
    this.ui.headerMenu = hubs;
    // Puts the old list back only while the hubs still stand there. If something has set another
    // list meanwhile, that one is newer and must stay.
    this.restoreHeaderMenu = () => {
      if (this.ui.headerMenu === hubs) this.ui.headerMenu = before;
    };
    this.unfold(this.hubMenu);
  }

  // ——— navigation drawer

  protected showMenu(open = !this.drawer.open): void {
    // Called without an argument it toggles; with one it brings about the state asked for.
    if (!open) {
      this.drawer.close();
      return;
    }
    if (this.hubMenu.open) this.closeHubMenu();
    this.ui.updateHeaderLeftMenu();
    this.unfold(this.drawer);
  }

  /**
   * The kinds of entry part here: changing the hub and opening a device end early, while 'custom'
   * and 'dashboard' do a step of their own and then go on to `showViewEx` like the rest.
   */
  protected setMenu(item: MenuItem): void {
    if (item.view === 'change_server') {
      // One after the other, or the drawer would take the focus back.
      this.drawer.close(() => this.offerHubs());
      return;
    }
    this.drawer.close();
    if (item.view === 'device') {
      this.ui.openDeviceNext(item);
      return;
    }
    if (item.view === 'custom') this.ui.show(item);
    if (item.view === 'dashboard') {
      // A missing or non-numeric device id becomes 0.
      this.ui.changeDashboard(item.ident, Number(item.device_id) || 0);
      // The page must exist to hear it.
      setTimeout(() => this.ui.headerMenuSubject.next(item));
    }
    this.ui.showViewEx(item);
  }

  protected clickDevices({ device, func }: HeaderQuickToggle): void {
    // Few views keep the tree's values current: somebody else may have switched it since.
    this.ui.update();
    // The new value is the opposite of what the tree holds, so `update` has to come first: with a
    // stale false for a lamp that is already on, the click would send "on" again. `active` is not
    // touched here; it follows when a refresh reports the power.
    func.value = !func.value;
    this.ui.clickButtons(device, func);
  }

  // ——— buttons

  protected clickBack(): void {
    // During a search the first click only ends the search, and the page stays.
    if (this.findMode) {
      this.closeSearch();
      return;
    }
    this.ui.changeMode(false);
    this.ui.clickBack();
  }

  private clickFind(): void {
    this.findMode = true;
    this.flags.animation.cancel = 'fadeInRight';
    // Waits a turn, so that the view can follow `findMode` before the field is focused.
    setTimeout(() => this.searchField?.nativeElement.focus());
  }

  protected findChange(text: string): void {
    this.findStr = text;
    this.ui.findSubject.next(text);
  }

  protected closeSearch(): void {
    this.findMode = false;
    // The empty text goes out to the page too, which takes the search away there; `cancel` leaves
    // this step out.
    this.findChange('');
  }

  /** Ends the search and keeps what was found, or leaves edit mode. */
  private cancel(): void {
    // One button serves both, and a search goes first: if change mode is on as well, it takes a
    // second click to leave that.
    if (!this.findMode) {
      this.frames.toolbarClick('cancel');
      return;
    }
    this.flags.animation.cancel = 'fadeOutRight';
    this.findMode = false;
  }

  protected showIntercom(): void {
    this.ui.showIntercom();
  }

  protected enableAudioRecord(): void {
    void this.ui.allowHub({ listens: !this.storage.record });
  }

  // ——— the sub-menu that the footer has opened

  protected clickFooter(item: SubMenuItem): void {
    const isOpen = this.ui.view?.view === item.view;
    if (!isOpen) {
      // An item that is neither open nor in the footer is dropped, and the sub-menu stays as it
      // is.
      if (!this.ui.footer?.items.some(({ view }) => view === item.view)) return;
      // A page that has to be loaded first finds its dashboard chosen.
      if (item.view === 'dashboard') this.ui.changeDashboard(item.ident);
      this.ui.showViewEx(item);
    }
    const tell = () => {
      this.ui.headerMenuSubject.next(item);
      this.closeFooterSubMenu();
    };
    // A page that is already open can be told at once; one that was just asked for gets a turn to
    // appear.
    if (isOpen) tell();
    else setTimeout(tell);
  }

  protected focusEntry(event: Event, step: -1 | 1): void {
    event.preventDefault();
    const entries = [...(event.currentTarget as HTMLElement).children] as HTMLElement[];
    const index = entries.indexOf(event.target as HTMLElement) + step;
    // Wraps at both ends. With four entries a step on from the last gives 4 % 4 = 0, the first; a
    // step back from the first gives -1 % 4 = -1, which `at` reads as the last.
    entries.at(index % entries.length)?.focus();
  }

  protected closeFooterSubMenu(): void {
    // The mark sits on the item itself, so it has to be cleared before the reference is dropped.
    // With no sub-menu open the call does no harm.
    if (this.ui.footerSubMenu) this.ui.footerSubMenu.item.expanded = false;
    this.ui.footerSubMenu = null;
  }

  // ——— private

  private followIntercom({ enabled, active }: IntercomState): void {
    // A report may carry just one of the two: what is missing keeps its last value, while an
    // explicit false replaces it.
    this.hasIntercom = enabled ?? this.hasIntercom;
    this.intercomActive = active ?? this.intercomActive;
  }

  private followToolbar(action: string): void {
    if (action !== 'edit-mode' && action !== 'edit-mode-cancel') return;
    const on = action === 'edit-mode';
    this.fadeButtons(on);
    // Here the buttons swap after the fade has run; `setChangeMode` swaps them at once.
    this.storage.setAnimationTimeout(() => this.switchButtons(on));
  }

  private fadeButtons(on: boolean): void {
    this.flags.animation.cancel = on ? 'fadeInRight' : 'fadeOutRight';
    this.flags.animation.edit = on ? 'fadeOutRight' : 'fadeInRight';
  }

  /** "Edit" and "Cancel" take each other's place: the keyboard goes on where it was. */
  private switchButtons(on: boolean): void {
    // Remembered before the mode changes, because the redraw may remove the focused button.
    const pressed = document.activeElement;
    this.changeMode = on;
    setTimeout(() => {
      // The focus moves only if its element has left the document; somewhere else on the page it
      // stays put.
      if (pressed && !pressed.isConnected)
        document.getElementById(`header-button-${on ? 'cancel' : 'edit'}`)?.focus();
    });
  }

  private setChangeMode(on: boolean): void {
    this.switchButtons(on);
    this.fadeButtons(on);
    if (!on) this.ui.setFooterItems(null);
  }

  private updateLists(): void {
    this.readings = headerValues(this.socket.data.summary);
    // Below this version the list is emptied, and the known toggles go with their `active` marks.
    const offers = this.ui.checkServerVersion('>=1.1.222');
    // The present toggles are passed in again, so one whose device object is unchanged keeps the
    // `active` that the last refresh gave it.
    this.toggles = offers ? quickToggles(this.toggles, this.ui.rooms, this.socket.data.device) : [];
  }
}
