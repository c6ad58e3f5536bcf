/*
 * Keeps the state that the screens share (language texts, menus, open room and device, rights,
 * page errors) and hands most calls on to injected services. While it is constructed, it
 * subscribes to the socket, the storage and the frames, and routes what they report to the helpers
 * for hub switching, cloud copies, sign-in follow-up and token recovery. Menus are computed from a
 * snapshot, menuState, and the results are stored in plain fields, so code that changes the
 * language, rooms or custom pages has to rebuild them afterwards. Events go out through the
 * subjects of uiEvents, mostly as a pair of methods: one that emits and one that gives the stream.
 */
import { Injectable, type OnDestroy } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { BehaviorSubject, type Observable } from 'rxjs';
import {
  firstLanguage,
  inOther,
  languageOf,
  loadLanguage,
  LOCALIZATIONS,
  NAMES,
  rememberLanguage,
  type LanguageCode,
  type LocalizationDictionary,
} from '../../assets/texts';
import { BackendService, type Tokens } from '../cloud/backend.service';
import { clientHeight, clientWidth, scrollBehavior } from '../helpers/dom';
import type { SwipeDirection } from '../helpers/gestures';
import type { CommandSource } from '../home/command-template';
import type { DevicesModel } from '../home/devices-model';
import { localizedRoomName } from '../home/room-name';
import { UiCustomSettingsService } from '../home/ui-custom-settings.service';
import { UiDashboardStateService } from '../home/ui-dashboard-state.service';
import { UiDeviceActionsService } from '../home/ui-device-actions.service';
import { UiProjectionService } from '../home/ui-projection.service';
import { UiRoomsStateService } from '../home/ui-rooms-state.service';
import { SocketService } from '../link/socket.service';
import { ErrorService } from '../log/error.service';
import type {
  CameraOrderEntry,
  CommandTemplate,
  DeviceFunction,
  DeviceGroup,
  Room,
  RoomDevice,
  RoomPage,
  RoomSensorTile,
} from '../records/home';
import type { DeviceCommand, RoleFunctions } from '../records/hub';
import type { RefreshItem } from '../records/live';
import { UserSessionList } from '../records/user-session-list';
import { ServerList, type ServerFields, type ServerRecord } from '../servers/server-list';
import { StorageService } from '../store/storage.service';
import { animationClasses } from './animation-classes';
import { CloudSync } from './cloud-sync';
import { formErrors, roomErrors, type CheckedInput, type FormErrors } from './form-errors';
import { FramesService } from './frames.service';
import type { HeaderItem } from './frames-table';
import { forgetLiveData, HubSwitch } from './hub-switch';
import { CUSTOM_PAGE, FEW_DASHBOARDS, type MenuItem, type MenuItemList, type SubMenuItem } from './menu-item';
import { SessionFollowUp } from './session-follow-up';
import { TokenRecovery } from './token-recovery';
import { UiCapabilitiesService } from './ui-capabilities.service';
import {
  UiEventsService,
  type CameraChange,
  type FooterChange,
  type IntercomState,
  type ScrollTarget,
} from './ui-events.service';
import { UiInteractionService, type ClickEmitter, type ContextMenuItem } from './ui-interaction.service';
import { UiLoadingService } from './ui-loading.service';
import { UiMenuService, type HubListItem, type MenuState } from './ui-menu.service';
import { UiNavigationService, type ViewItem } from './ui-navigation.service';

/** The main content, as the main screen hands it over. */
export interface ContentArea {
  scrollY: boolean;
}

/** The open sub-menu of a footer button. */
export interface FooterSubMenu {
  item: MenuItem;
  items: SubMenuItem[];
  /** CSS lengths: the column stands above its button. */
  left: string;
  width: string;
}

/**
 * Milliseconds that must pass without a further resize event before the footer is rebuilt.
 */
const RESIZE_PAUSE = 200;

/**
 * The one service that every screen and control holds. It forwards to the state services; what it does itself sits in
 * the classes beside it. Its fields are plain: write them, and the screens follow.
 */
@Injectable({ providedIn: 'root' })
export class UiService implements OnDestroy {
  servers = new ServerList();
  /**
   * This code and the texts in lcl belong together: speak() writes both at once, and setting one
   * alone would mix languages between names, room titles and menus.
   */
  lc_code: LanguageCode = firstLanguage();
  lcl: LocalizationDictionary = LOCALIZATIONS[this.lc_code];
  functions: RoleFunctions = {};
  errors: FormErrors = {};

  deviceReady = false;
  headerReady = false;
  /** What the intercom has told so far: a header that is made anew begins with it. */
  readonly intercom: IntercomState = {};
  headerNotifications = false;
  developerMode = false;
  fullScreen = false;
  editMode = false;
  canEditMode = false;
  /** A control is being dragged: pages do not swipe. */
  blockSwipe = false;
  toolbarVisible = true;
  toolbarExtVisible = true;
  toolbarTemporaryHidden = false;

  /**
   * Filled by setHeaderMenu() one timer turn after the call, so a read directly after setting it
   * still gives the old list.
   */
  headerMenu: HubListItem[] | null = null;
  headerLeftMenu: MenuItem[] | null = null;
  footer?: MenuItemList;
  footerItemsCount = 0;
  /** A page's own buttons, in place of the footer. */
  footerItems: unknown[] | null = null;
  footerSubMenu: FooterSubMenu | null = null;
  /** The floor on show; null is the top level, unset means that none was chosen yet. */
  roomParent?: number | null;

  cameraExists = false;
  multimediaExists = false;
  multimedia: SubMenuItem[] = [];
  device_groups?: DeviceGroup[];
  /**
   * Unset until getUserSessions() has succeeded once. forgetHub() then empties this same list
   * object instead of dropping it.
   */
  sessions?: UserSessionList;
  useLocalVosk = true;
  readonly usersLimit = 100;
  readonly userSessionsLimit = 50;
  loading_ex = 0;
  scrollLeft = 0;
  scrollTop = 0;
  /** What each page filters by, kept across page changes. */
  filter: Record<string, unknown> = {};
  authDone: number | null = null;
  selectedCustomId?: number;

  // One page leaves these for another.
  activeRoom?: Room | null;
  activeDevice?: RoomDevice | null;
  cameraDevice?: RoomDevice | null;
  devices: DevicesModel | null = null;
  users?: unknown;
  deviceAdd?: unknown;
  _content: ContentArea | null = null;

  /**
   * The language asked for last. It runs ahead of lc_code while texts are still loading, which
   * lets setLocalization() notice that a later request has overtaken it.
   */
  private wanted: LanguageCode = this.lc_code;
  private readonly unreadEvents = new BehaviorSubject(0);
  private readonly hubSwitch: HubSwitch;
  private readonly cloud: CloudSync;
  private readonly session: SessionFollowUp;
  /**
   * Clicks on the title since the running one-second window began; the timer of that window sets
   * it back to 0.
   */
  private headerClicks = 0;
  private headerClicksTimer?: ReturnType<typeof setTimeout>;
  private resizeTimer?: ReturnType<typeof setTimeout>;

  constructor(
    readonly socket: SocketService,
    readonly backend: BackendService,
    readonly frames: FramesService,
    readonly storage: StorageService,
    readonly error: ErrorService,
    readonly uiLoading: UiLoadingService,
    readonly uiInteraction: UiInteractionService,
    readonly uiDeviceActions: UiDeviceActionsService,
    readonly uiNavigation: UiNavigationService,
    readonly uiMenu: UiMenuService,
    readonly uiRoomsState: UiRoomsStateService,
    readonly uiCapabilities: UiCapabilitiesService,
    readonly uiEvents: UiEventsService,
    readonly uiDashboardState: UiDashboardStateService,
    readonly uiProjection: UiProjectionService,
    readonly uiCustomSettings: UiCustomSettingsService,
  ) {
    // The helpers get this service while its constructor is still running. Field initialisers have
    // run by then, but the footer and the current view are not set up yet. The helpers must exist
    // before the subscriptions below, whose handlers call them.
    this.hubSwitch = new HubSwitch(this, socket, backend, storage, frames);
    this.cloud = new CloudSync(this, backend, storage);
    this.session = new SessionFollowUp(this, socket, backend, frames);
    const tokens = new TokenRecovery(this, backend, error);

    // Both services now share one subject, so what the frames service emits there reaches the
    // subscribers of scrollSub() too.
    frames.scrollSubject = uiEvents.scrollSubject;
    document.addEventListener('deviceready', this.onDeviceReady);
    document.addEventListener('visibilitychange', this.onVisibilityChange);
    this.speak(this.lc_code, this.lcl);
    frames.ui = this;
    // Must come before showView('welcome') below, which passes this.footer on to the navigation;
    // without this call the footer would still be undefined there.
    this.updateFooterMenu();
    window.addEventListener('resize', this.onResize);
    this.showView('welcome');

    // Runs on each authentication reply: token recovery learns first that the token was accepted,
    // then the seals are kept, and last the session follow-up gets the reply.
    socket.authSub().subscribe((reply) => {
      tokens.accepted();
      this.hubSwitch.keepSeals();
      this.session.authenticated(reply);
    });
    storage.settingsSub().subscribe(() => this.setLocalization(storage.settings.localization));
    // Each key that another window changed has its own follow-up. A changed account covers the
    // other three at once through followAccount(), whose promise is handed to endFor().
    storage.changedElsewhereSub().subscribe((key) => {
      if (key === 'servers') void this.hubSwitch.follow();
      if (key === 'settings') void this.followSettings();
      if (key === 'account') void backend.account.endFor(this.followAccount());
      if (key === 'token') void this.followTokens();
    });
    // One message is shown however many of the listed keys failed in the same report; keys outside
    // the list pass silently here.
    storage.notStoredSub().subscribe((keys) => {
      if (keys.some((key) => ['servers', 'settings', 'config', 'token', 'refresh_token'].includes(key)))
        error.onException('error', this.names.notStored, 'store');
    });
    socket.deviceUpdateSub().subscribe((ident) => this.deviceChanged(ident));
    // An event that is null, or whose is_readable is anything but true, does not start a new
    // count.
    socket.eventsSub().subscribe((event) => {
      if (event?.is_readable === true) void this.session.countUnreadEvents();
    });
    socket.errorSub().subscribe((exception) => void tokens.handle(exception));
    // The custom settings are fetched again when the frames service reports users-data, and also
    // when the socket announces an update below.
    frames.refSub().subscribe(({ ref }) => {
      if (ref === 'users-data') this.getCustomSettings();
    });
    socket.customSettingsUpdateSub().subscribe(() => this.getCustomSettings());
    this.updateHeaderLeftMenu();
  }

  /**
   * Removing a listener works only with the same function object that was added, which is why the
   * three handlers are fields and not methods. Clearing the timer keeps a pending footer rebuild
   * from running after the service is gone.
   */
  ngOnDestroy(): void {
    document.removeEventListener('deviceready', this.onDeviceReady);
    document.removeEventListener('visibilitychange', this.onVisibilityChange);
    window.removeEventListener('resize', this.onResize);
    clearTimeout(this.resizeTimer);
  }

  /**
   * An arrow function held in a field keeps `this` when the document calls it, and it is already
   * assigned when the constructor registers it. The flag is set before the event goes out, so
   * subscribers that read deviceReady find it true.
   */
  private readonly onDeviceReady = (): void => {
    this.error.log('UI.onDeviceReady');
    this.deviceReady = true;
    this.uiEvents.deviceReadySubject.next(null);
  };

  private readonly onVisibilityChange = (event: Event): void => {
    this.uiEvents.visibilityChangeSubject.next(event);
  };

  private readonly onResize = (): void => {
    clearTimeout(this.resizeTimer);
    // Each resize event restarts the wait. With events at 0, 100 and 150 ms the footer is rebuilt
    // once, at about 350 ms.
    this.resizeTimer = setTimeout(() => this.updateFooterMenu(), RESIZE_PAUSE);
  };

  // ——— language

  /** "en" is English, everything else Russian. A language that has not come yet is spoken as soon as it has. */
  async setLocalization(code: string | undefined): Promise<void> {
    // Calls may overlap, because texts can take time to load. If one language is still loading
    // when a second is asked for, the first call finds that this.wanted has moved on and returns
    // without touching anything, so the last request wins whatever the order of arrival. Asking
    // for the language already in use changes nothing either.
    this.error.log('setLocalization', code);
    const wanted = languageOf(code);
    this.wanted = wanted;
    const texts = LOCALIZATIONS[wanted] ?? (await loadLanguage(wanted));
    if (this.wanted !== wanted || texts === this.lcl) return;
    // Splitting and rebuilding the object puts menu first in its key order, ahead of the other
    // groups of texts.
    const { menu, ...others } = this.lcl;
    // Most pages are called like their entry in the menu.
    this.frames.title = inOther(this.frames.title, { menu, ...others }, texts);
    // Has to follow the title's translation, which still needs the old texts in this.lcl, and to
    // precede the two menu updates, which read the new ones from there.
    this.speak(wanted, texts);
    this.updateFooterMenu();
    this.updateHeaderLeftMenu();
  }

  /**
   * Switches code and texts together, remembers the choice and marks the document with it. It does
   * not rebuild menus or translate the page title; setLocalization() does that around this call.
   */
  private speak(code: LanguageCode, texts: LocalizationDictionary): void {
    this.lc_code = code;
    this.lcl = texts;
    rememberLanguage(code);
    // Screen readers take their voice from it.
    document.documentElement.lang = code;
    // An open question of somebody else keeps its words: a yes must mean what was read.
    if (!this.uiInteraction.questionVisible || this.uiInteraction.asksToLeave) this.resetQuestion();
  }

  /** The one question dialog asks about unsaved changes unless a page has put its own texts there. */
  resetQuestion(): void {
    // The texts are copied into the dialog here, so a later change of language does not reach them
    // until this runs again. speak() therefore assigns lcl before it calls this method.
    const { settings, main } = this.lcl;
    this.uiInteraction.questionText1 = settings.unsaved_exit_text_1;
    this.uiInteraction.questionText2 = settings.unsaved_exit_text_2;
    this.uiInteraction.questionButton1Text = main.yes;
    this.uiInteraction.questionButton2Text = main.no;
  }

  /** Asks by the one question dialog, as soon as nothing else is asked there. */
  ask(question: string, explanation = ''): Promise<boolean> {
    // The promise stays pending until one of the two answers is given; a caller that awaits it
    // must not count on anything after the await if the question is dropped unanswered. The
    // question itself goes into the second text and the explanation into the first.
    return new Promise((answer) =>
      this.uiInteraction.askInTurn({
        questionText1: explanation,
        questionText2: question,
        questionYes: () => answer(true),
        questionNo: () => answer(false),
      }),
    );
  }

  /** What icons without a text are called. */
  get names() {
    return NAMES[this.lc_code];
  }

  /**
   * The codes are the keys of the texts' own table of languages, so the list holds what the
   * current language has a label for. localization_name() looks up the label in the same table and
   * gives undefined for an unknown code.
   */
  get localizations(): string[] {
    return Object.keys(this.lcl.settings_types.localization);
  }

  localization_name(code: string): string | undefined {
    return (this.lcl.settings_types.localization as Record<string, string>)[code];
  }

  getRoomTitle(room: Pick<Room, 'title' | 'params'>): string {
    return localizedRoomName(room.title, this.lc_code, room.params);
  }

  // ——— hubs

  setServer(): void {
    this.hubSwitch.connect();
  }

  changeServer(item: HubListItem): void {
    this.hubSwitch.change(item);
  }

  removeHub(record: ServerRecord): Promise<void> {
    return this.hubSwitch.remove(record);
  }

  /** Allows the hub in use to listen, or gives it the keys of its door. */
  allowHub(allowed: Pick<ServerFields, 'listens' | 'doorCode'>): Promise<void> {
    return this.hubSwitch.allow(allowed);
  }

  /** Without a token nothing is asked of the hub, and nothing of the home shows. */
  signOut(): void {
    // Also reached from followTokens(), when the token has gone in another window. The open
    // questions are dropped before the view changes, so none of them stays on the welcome screen.
    this.socket.disconnect();
    this.uiInteraction.dropQuestions();
    this.showView('welcome');
    // In the same turn: the welcome screen must not find a token that opens the home again.
    this.backend.token = '';
  }

  /** Somebody else has signed in, in another window. */
  private followAccount(): Promise<unknown> {
    // The three run side by side. The result resolves when all are done and rejects as soon as one
    // of them fails.
    return Promise.all([this.hubSwitch.follow(), this.followSettings(), this.followTokens()]);
  }

  private async followTokens(): Promise<void> {
    // The old token is read before the await for comparison. Had one and now none: sign out. Had
    // one and now another: the view stays. Had none before: nothing happens here, whatever
    // arrives.
    const { token } = this.backend;
    await this.backend.followTokens();
    if (token && !this.backend.token) this.signOut();
  }

  /** The look and the language chosen in another window. */
  private async followSettings(): Promise<void> {
    // The old language is kept as a string, but the comparison after the await reads the same
    // settings object again. It sees a new language only when followSettings() writes into that
    // object, not when it puts another in its place.
    const { settings } = this.storage;
    const { localization } = settings;
    await this.storage.followSettings();
    // Sent whether or not the look has changed; the language, in contrast, is switched only when
    // it differs.
    this.themeSubject.next(null);
    if (settings.localization !== localization) void this.setLocalization(settings.localization);
  }

  changeServerSub(): Observable<unknown> {
    return this.uiEvents.changeServerSubject;
  }

  changeServerNext(item: unknown): void {
    this.uiEvents.changeServerSubject.next(item);
  }

  /** Empties what belongs to the hub that is being left, and to its user. */
  forgetHub(): void {
    // Order matters here: live data, rights, pages and rooms are emptied first, and the two menus
    // are rebuilt last, since they are computed from those very values. A new field that belongs
    // to one hub has to be emptied here too, above the menu updates, or it would carry over to the
    // next hub.
    forgetLiveData(this.socket);
    this.backend.serverVersion = null;
    this.functions = {};
    this.device_groups = undefined;
    this.setEventsUnreadCount(0);
    this.sessions?.update([]);
    this.users = undefined;
    this.filter = {};
    this.activeRoom = null;
    this.activeDevice = null;
    this.cameraDevice = null;
    this.uiCustomSettings.customSetting = null;
    this.uiCustomSettings.customSettings = null;
    this.selectedCustomId = undefined;
    this.uiDashboardState.reset();
    // Passes false for store, so clearing the selection is not handed on as a choice to keep.
    this.changeDashboard(null, null, false);
    this.needToSave(false);
    // They were about this hub: a yes would do the same to the next one.
    this.uiInteraction.dropQuestions();
    this.editMode = false;
    // Emits to the subscribers of changeModeSub() as well, even if the mode was off already.
    this.changeMode(false);
    // Goes through the usual loading path instead of assigning an empty array, so that the rooms
    // service can bring what it derives from the rooms in line.
    this.loadRooms([]);
    this.updateFooterMenu();
    this.updateHeaderLeftMenu();
  }

  /** Uploads a sealed copy of a connection; resolves with the cloud's reply, or null when it stays on this device. */
  saveCloudServer(record: ServerFields, force = false, password?: string) {
    return this.cloud.save(record, force, password);
  }

  /** With another sync password, which counts from then on; or with the one there is. */
  cloudSync(password?: string): Promise<ServerList> {
    return this.cloud.sync(password);
  }

  /** Tells the cloud of a saved connection that was changed. */
  syncChange(): void {
    this.cloud.syncChange();
  }

  deleteServerCopy(record: ServerRecord): Promise<boolean> {
    return this.cloud.deleteCopy(record);
  }

  /** Signs in to the cloud. Without a name it is a link that does. */
  enterAccount(tokens: Tokens, email?: string): Promise<void> {
    return this.cloud.enterAccount(tokens, email);
  }

  forgetAccount(): Promise<void> {
    return this.cloud.forgetAccount();
  }

  // ——— the loading indicator

  get loading(): number {
    // The count, the reason and the start time live in uiLoading. These accessors keep no copy, so
    // writing through either service has the same effect.
    return this.uiLoading.loading;
  }

  set loading(count: number) {
    this.uiLoading.loading = count;
  }

  get loadingReason(): string {
    return this.uiLoading.loadingReason;
  }

  set loadingReason(reason: string) {
    this.uiLoading.loadingReason = reason;
  }

  get loadingStart(): number {
    return this.uiLoading.loadingStart;
  }

  set loadingStart(time: number) {
    this.uiLoading.loadingStart = time;
  }

  startLoadingEx(reason = ''): void {
    this.uiLoading.startLoadingEx(reason);
  }

  startLoading(reset = true, autoStop = true, delay = 500, reason = ''): void {
    this.uiLoading.startLoading(reset, autoStop, delay, reason);
  }

  incLoading(reason = ''): void {
    this.uiLoading.incLoading(reason);
  }

  stopLoading(callback: (() => void) | null = null, reason = ''): void {
    this.uiLoading.stopLoading(callback, reason);
  }

  // ——— unsaved changes, context menu, overlays

  needToSave(on = false): void {
    this.uiInteraction.needToSave(on, this.frames);
  }

  /** Every save that a page waits for: `this.ui.saving(this.socket.saveZone(…))`. */
  saving<T>(answer: Promise<T>): Promise<T> {
    // isSent() is asked about this very promise object, and not before the callback runs. Pass on
    // the promise that the socket returned: one made from it with then() would be a different
    // object.
    return this.uiInteraction.saving(answer, this.frames, () =>
      this.tellUnanswered(this.socket.isSent(answer)),
    );
  }

  /** Nobody has said what became of a change. */
  tellUnanswered(isSent = true): void {
    // Tells two cases apart: the change went out but no answer came, or it was not sent at all.
    // Without an argument the first is assumed.
    this.error.onException('error', isSent ? this.names.noAnswer : this.names.notSent, 'saving');
  }

  clickBack(): void {
    // The step back is a callback that emits on backSubject, which leaves it to uiInteraction
    // when, and whether, the event goes out.
    this.uiInteraction.clickBack(this.frames, () => this.uiEvents.backSubject.next(null));
  }

  clickOutside(emitter: ClickEmitter, data: unknown): void {
    this.uiInteraction.clickOutside(this.frames, emitter, data, () => this.uiEvents.backSubject.next(null));
  }

  /** Any other way out of a page: goes there at once, or when the user agrees to leave changes behind. */
  leave(go: () => void): void {
    // The same function is given twice, as the emitter's emit and as the callback for going back,
    // so whichever of the two clickOutside() picks leads to the same place.
    this.uiInteraction.clickOutside(this.frames, { emit: go }, null, go);
  }

  showContextMenu(items: ContextMenuItem[] | null): void {
    this.uiInteraction.showContextMenu(items);
  }

  getDeviceContextMenu(device: RoomDevice, room: Room | null): ContextMenuItem[] {
    return this.uiInteraction.getDeviceContextMenu(device, room, this.lcl.main.extended);
  }

  clickContextMenu(item: ContextMenuItem): void {
    this.uiInteraction.clickContextMenu(item, (chosen) => this.uiEvents.contextMenuSubject.next(chosen));
  }

  showIntercom(on = true): void {
    this.uiInteraction.showIntercom(on);
  }

  get headerNotificationsVisible(): boolean {
    return this.uiInteraction.headerNotificationsVisible;
  }

  set headerNotificationsVisible(on: boolean) {
    this.uiInteraction.headerNotificationsVisible = on;
  }

  headerNotificationsNext(): void {
    this.uiInteraction.headerNotificationsNext();
  }

  // ——— what the hub can do and the user may do

  checkServerVersion(range: string): boolean {
    return this.uiCapabilities.checkServerVersion(range);
  }

  checkUserRoleFunction(
    names: string | readonly string[],
    range = '>=1.1.201',
    strict = false,
    denyOnOlder = false,
  ): boolean {
    // The rights come from this.functions, which is an empty object at the start and again after
    // forgetHub(); names, range and both flags go on unchanged.
    return this.uiCapabilities.checkUserRoleFunction(this.functions, names, range, strict, denyOnOlder);
  }

  // ——— the current view

  get view(): ViewItem | null {
    return this.uiNavigation.view;
  }

  showViewEx(item: ViewItem, subFrame: string | null = null): void {
    this.uiNavigation.showViewEx(item, this.lcl, subFrame);
  }

  /**
   * Going to the welcome screen first sets the unread count to 0 and hides the notifications;
   * other views leave both alone. The footer passed on is the one built last, so it has to be up
   * to date before the call.
   */
  showView(name: string): void {
    if (name === 'welcome') {
      this.setEventsUnreadCount(0);
      // The welcome screen has no button that closes them.
      this.headerNotificationsVisible = false;
    }
    this.uiNavigation.showView(name, this.footer, this.lcl);
  }

  get selectedDashboard(): string | null | undefined {
    return this.uiNavigation.selectedDashboard;
  }

  get selectedDashboardId(): number | null | undefined {
    return this.uiNavigation.selectedDashboardId;
  }

  /**
   * Supplies the navigation with two ways to find a device, by number and by dashboard. Once the
   * selection is made, the editing mode is switched off if the dashboard now on show cannot be
   * edited.
   */
  changeDashboard(ident?: string | null, deviceId?: number | null, store = true): void {
    this.uiNavigation.changeDashboard(
      (id) => this.findDeviceById(id),
      (dashboard) => {
        // A dashboard may name its device separately. An entry with ident "hall" and deviceIdent
        // "lamp" leads to the device "lamp"; without an entry, or with no deviceIdent in it,
        // "hall" itself is looked up as a device.
        const found = this.uiDashboardState.dashboard.find((item) => item.ident === dashboard);
        return this.findDevice(found?.deviceIdent || dashboard);
      },
      ident,
      deviceId,
      store,
    );
    if (!this.dashboardEditable && this.socket.changeModeValue) this.changeMode(false);
  }

  get dashboardEditable(): boolean {
    // If the selected dashboard is not in the list, the first one counts as shown. An editable
    // flag that is missing means yes, and so does an empty list; only an explicit false forbids
    // editing. An arranged state forbids it in any case.
    const { dashboard, arranged } = this.uiDashboardState;
    const shown = dashboard.find((item) => item.ident === this.selectedDashboard) ?? dashboard[0];
    return shown?.editable !== false && !arranged;
  }

  get dashboardPickerRequired(): boolean {
    // Strictly more than the limit: a list of exactly FEW_DASHBOARDS entries needs no picker.
    return this.uiDashboardState.dashboard.length > FEW_DASHBOARDS;
  }

  // ——— menus

  get menuState(): MenuState {
    // Builds a new object on each read. Its plain values are a snapshot, so writing to one of them
    // does not change this service; see takeParentRooms() for the one value that is copied back.
    return {
      cameraExists: this.cameraExists,
      multimediaExists: this.multimediaExists,
      multimedia: this.multimedia,
      customSettings: this.uiCustomSettings.customSettings,
      dashboard: this.uiDashboardState.dashboard,
      functions: this.functions,
      lcl: this.lcl,
      rooms: this.rooms,
      servers: this.servers,
      roomParent: this.roomParent,
      // Reads the service's value at the time of the call, whereas roomParent above is fixed when
      // the snapshot is made. The two differ once either of them has been changed.
      getRoomParent: () => this.roomParent,
      // The top level has no room of its own, so a missing floor gets the default title from the
      // texts.
      getFloorTitle: (floor) => (floor ? this.getRoomTitle(floor) : this.lcl.zones.default_parent),
      findDevice: (ident) => this.findDevice(ident),
      selectedDashboard: this.selectedDashboard,
      selectedDashboardId: this.selectedDashboardId,
      selectedCustomId: this.selectedCustomId,
      view: this.view,
      dashboardList:
        this.frames.frameCurrent === 'dashboard' && this.frames.subFrameCurrent === 'dashboardList',
      toolbarHidden: this.frames.toolbarHidden,
    };
  }

  /**
   * Has to be called after changes to rooms, dashboards, custom pages, rights or language, because
   * the footer is stored and not computed on reading. Items and count come from the same
   * computation and are replaced together.
   */
  updateFooterMenu(): MenuItemList {
    const { footer, footerItemsCount } = this.uiMenu.updateFooterMenu(this.menuState, (ident) =>
      this.findDevice(ident),
    );
    this.footer = footer;
    this.footerItemsCount = footerItemsCount;
    return footer;
  }

  updateHeaderLeftMenu(): void {
    this.setHeaderLeftMenu(this.uiMenu.updateHeaderLeftMenu(this.menuState));
  }

  setHeaderLeftMenu(items: MenuItem[] | null): void {
    this.headerLeftMenu = items;
  }

  /** Brings the floors in line with the rooms, as tabs and as pages: also for a rooms view that opens later. */
  updateHeaderItems(): void {
    // Comes first because reading the tabs can change roomParent, which dashboardUpdateRooms()
    // then passes on. In the other order the pages would be built for the floor that was open
    // before.
    this.frames.table.rooms.rooms.headerItems = this.takeParentRooms();
    this.dashboardUpdateRooms();
    this.frames.updateHeaderItems();
  }

  /** The floors as tabs. Reading them settles which floor is open: not for templates. */
  get parentRooms(): HeaderItem[] | null {
    return this.takeParentRooms();
  }

  get serverList(): HubListItem[] | null {
    return this.uiMenu.getServerList(this.servers);
  }

  setHeaderMenu(items: HubListItem[] | null): void {
    // The assignment waits for the next timer turn, after the code that is running now has
    // finished. With several calls in one turn, the last one stays.
    setTimeout(() => (this.headerMenu = items));
  }

  isActiveView(item: MenuItem): boolean {
    return this.uiMenu.isActiveView(this.menuState, item);
  }

  setFooterItems(items: unknown[] | null): void {
    this.footerItems = items;
  }

  /** Opens a custom page that stands in a menu. */
  show(item: { id?: number }): void {
    // Menu ids of custom pages start at CUSTOM_PAGE, and the distance from it is the index: id
    // CUSTOM_PAGE + 2 opens customSettings[2]. A lower id is ignored. If the list is not loaded or
    // has no such entry, the open page becomes null and the title empty, while selectedCustomId
    // still takes the index.
    const id = item.id ?? 0;
    if (id < CUSTOM_PAGE) return;
    this.uiCustomSettings.customSetting = this.uiCustomSettings.customSettings?.[id - CUSTOM_PAGE] ?? null;
    this.selectedCustomId = id - CUSTOM_PAGE;
    // Where another page of the hub was open, nobody else changes it.
    this.frames.title = this.uiCustomSettings.customSetting?.name ?? '';
    // Sent in a later timer turn, and frameCurrent is read then, not when the item was clicked.
    setTimeout(() => this.footerChangeNext({ current: this.frames.frameCurrent, id }));
  }

  // ——— device commands

  clickIcon(device: RoomDevice, callback: ((failure: unknown) => void) | null = null): void {
    this.uiDeviceActions.clickIcon(device, callback);
  }

  clickSwitch(
    device: RoomDevice,
    func: DeviceFunction | null = null,
    data: CommandTemplate | null = null,
    path: string | null = null,
    loadingValue?: unknown,
  ): void {
    this.uiDeviceActions.clickSwitch(device, func, data, path, loadingValue);
  }

  changeSwitch(device: RoomDevice, func: DeviceFunction): void {
    this.uiDeviceActions.changeSwitch(device, func);
  }

  changeRgb(device: RoomDevice, func: DeviceFunction): void {
    this.uiDeviceActions.changeRgb(device, func);
  }

  changeSlider(device: RoomDevice, func: DeviceFunction, loadingValue?: unknown): void {
    this.uiDeviceActions.changeSlider(device, func, loadingValue);
  }

  clickButtons(device: RoomDevice, func: DeviceFunction): void {
    this.uiDeviceActions.clickButtons(device, func);
  }

  clickButton(device: RoomDevice, source: CommandSource, value: unknown): void {
    // Adds the text for a hub that is not connected in the current language; uiDeviceActions gets
    // its wording from here, as in atOnce().
    this.uiDeviceActions.clickButton(device, source, value, this.names.notConnected);
  }

  getModel(path: string, ident: string | null = null): unknown {
    return this.uiDeviceActions.getModel(path, ident);
  }

  deviceCommand<T>(command: DeviceCommand): Promise<T> {
    // The command is handed to the socket first, and atOnce() then watches over the promise that
    // comes back.
    return this.atOnce(this.socket.deviceCommand<T>(command));
  }

  /** What somebody wants done now: `this.ui.atOnce(this.socket.runScript(id))`. */
  atOnce<T>(answer: Promise<T>): Promise<T> {
    return this.uiDeviceActions.atOnce(answer, this.names.notConnected);
  }

  setModel(path: string, value: unknown, ident: string | null = null): void {
    this.uiDeviceActions.setModel(path, value, ident);
  }

  getDeviceButtonActive(device: RoomDevice): boolean {
    return this.uiDeviceActions.getDeviceButtonActive(device);
  }

  // ——— the rooms tree and its live values

  get rooms(): Room[] {
    return this.uiRoomsState.rooms;
  }

  set rooms(rooms: Room[]) {
    this.uiRoomsState.rooms = rooms;
  }

  get rooms2(): RoomPage[] {
    return this.uiRoomsState.rooms2;
  }

  saveRooms(): void {
    // Saved under the hub in use, so each hub has its own entry; saveCams() uses the same id.
    this.uiRoomsState.saveRooms(this.servers.defaultId);
  }

  saveCams(order: CameraOrderEntry[]): void {
    this.uiRoomsState.saveCams(this.servers.defaultId, order);
  }

  loadRooms(rooms: Room[], ident: string | null = null): boolean {
    // Passes this service itself as the context, as updateRooms() and rebuildRoomGroups() do, so
    // the rooms service can reach the current texts and menus without keeping a reference.
    return this.uiRoomsState.loadRooms(this, rooms, ident);
  }

  updateRooms(ident: string | null = null): void {
    this.uiRoomsState.updateRooms(this, ident);
  }

  rebuildRoomGroups(source: string): void {
    this.uiRoomsState.rebuildRoomGroups(this, source);
  }

  updateIcons(tiles: RoomSensorTile[], roomId: number): void {
    this.uiRoomsState.updateIcons(
      { lcl: this.lcl, roomSensors: this.socket.data.room_sensors },
      tiles,
      roomId,
    );
  }

  findDevice(ident: string): RoomDevice | null {
    return this.uiRoomsState.findDevice(ident);
  }

  findDeviceById(id: number): RoomDevice | null {
    return this.uiRoomsState.findDeviceById(id);
  }

  findZone(id: number): Room | null {
    return this.uiRoomsState.findZone(id);
  }

  getActiveStatus(room: Room) {
    return this.uiRoomsState.getActiveStatus(room);
  }

  dashboardUpdateRooms(): void {
    this.uiRoomsState.dashboardUpdateRooms({
      roomParent: this.roomParent,
      toolbarHidden: this.frames.toolbarHidden,
    });
  }

  /** Writes the live values onto what the screens draw: of one device, or with null of all. */
  update(item: RefreshItem | null = null): void {
    // Socket data and rooms are read anew for each call. The data object and the tree may be
    // replaced when the hub changes, so neither should be held on to between calls.
    this.uiProjection.update(item, {
      socketData: this.socket.data,
      rooms: this.rooms,
      getModel: (path, ident) => this.getModel(path, ident),
    });
  }

  restoreCustomPages(): void {
    // Both this and getCustomSettings() end in followCustomPages(), so the selected number and the
    // footer are adjusted whichever way the pages arrive.
    void this.uiCustomSettings.restore(() => this.followCustomPages());
  }

  getCustomSettings(): void {
    this.uiCustomSettings.getCustomSettings(() => this.followCustomPages());
  }

  /** The menus count the pages: the open one may have another number now. */
  private followCustomPages(): void {
    // Finds the open page again by its ident, because its position can shift. With pages a, b, c
    // and b open the index is 1; once a is deleted it is 0; if b itself is gone, or nothing is
    // open, the selection becomes undefined. The footer is rebuilt afterwards because it reads
    // that number.
    const { customSetting: open, customSettings: pages } = this.uiCustomSettings;
    const index = open && pages ? pages.findIndex(({ ident }) => ident === open.ident) : -1;
    this.selectedCustomId = index < 0 ? undefined : index;
    this.updateFooterMenu();
  }

  /** The hub names them in its language. */
  loadDeviceGroups(): void {
    void this.session.loadGroups();
  }

  deviceChanged(ident: string | null = null, data: unknown = null): void {
    // The rooms are brought up to date before the event goes out, so subscribers of deviceSub()
    // that look up a device find its new state. Updates from the socket pass just the ident, and
    // the event then carries null.
    this.updateRooms(ident);
    this.uiEvents.deviceSubject.next(data);
  }

  // ——— forms, links, look

  checkErrors(form: FormGroup, inputs: readonly CheckedInput[] = []): void {
    // Replaces the errors of the previous check as a whole, so fields that are valid now lose
    // their message. The notLatin text comes from names because it is added to the group of error
    // texts.
    this.errors = formErrors(form, inputs, { ...this.lcl.errors, notLatin: this.names.notLatin });
    this.error.log(this.errors);
  }

  checkRooms(rooms: readonly { inputs: readonly CheckedInput[]; form: FormGroup }[]): boolean {
    // Mind the result: true means that errors were found, not that the rooms are in order. The
    // errors are stored in the same field that checkErrors() uses, so each check overwrites the
    // other.
    this.errors = roomErrors(rooms, this.lcl.errors);
    this.error.log(this.errors);
    return Object.keys(this.errors).length > 0;
  }

  /** A link to a file on the hub. */
  getUrl(
    path: string,
    prefix: string,
    file: string,
    withToken = false,
    useHubUrl: boolean | null = null,
    withSession = false,
  ): string {
    // Takes the hub's own address only when useHubUrl is true; null and false both mean the
    // external one. The slash is added only if the base lacks it: "base" and "base/" with prefix
    // "files", path "cams" and file "a.jpg" both give "base/files/cams/a.jpg".
    const base = (useHubUrl ? this.servers.defaultUrl : this.socket.externalUrl) ?? '';
    let url = `${base}${base.endsWith('/') ? '' : '/'}${prefix}/${path}/${file}`;
    if (withToken) url += `?token=${this.backend.token ?? ''}&server_id=${this.storage.server_id ?? ''}`;
    // The separator depends on whether the token has opened the query already:
    // "?token=…&server_id=…&session=…" with both, "?session=…" with the session alone.
    if (withSession) url += `${withToken ? '&' : '?'}session=${this.socket.socket?.id ?? ''}`;
    return url;
  }

  getAnimationClasses(
    name = '',
    extra: string | Record<string, unknown> | null = '',
    enabled: boolean | undefined = true,
  ): string[] {
    // Needs both the user's setting and the caller's consent. The default of true stands in for
    // undefined alone, so a null from a caller would switch the animation off.
    return animationClasses(Boolean(this.storage.settings.animation && enabled), name, extra);
  }

  /** Follows the main content: keeps its place, and tells endless lists when its end comes near. */
  logScrolling(event: {
    target: EventTarget | null;
    detail?: { scrollLeft: number; scrollTop: number };
  }): void {
    // The position comes from the event's detail. An event without one is judged by the position
    // stored last.
    if (event.detail) {
      this.scrollLeft = event.detail.scrollLeft;
      this.scrollTop = event.detail.scrollTop;
    }
    const { scrollHeight, clientHeight } = event.target as HTMLElement;
    // What is still hidden under the visible part, in pixels. With a height of 2000, 800 of it
    // visible and a scroll position of 1050, 150 are left, which is within 200, so the end is
    // announced. Content that fits without scrolling announces nothing. Each further event within
    // that range announces again, so subscribers must cope with repeats.
    const below = scrollHeight - clientHeight - this.scrollTop;
    if (scrollHeight > clientHeight && below <= 200) this.scrollBottom();
  }

  scrollToId(id: string): void {
    const behavior = scrollBehavior(this.storage.settings.animation);
    document.getElementById(id)?.scrollIntoView({ behavior });
  }

  /** Switches the vertical scrolling of the main content on or off. */
  setContentScrollY(on: boolean): void {
    if (this._content) this._content.scrollY = on;
    else console.error('The main content is not there yet');
  }

  devMode(on: boolean): void {
    this.developerMode = on;
    this.error.log(`Screen size: ${clientWidth()}x${clientHeight()}`);
    this.uiEvents.devModeSubject.next(on);
  }

  /** Six clicks on the title within a second, and each further one, switch developer mode. */
  clickDevMode(): void {
    this.headerClicks++;
    // The window starts with the first click and is not prolonged by later ones, since ??= leaves
    // a running timer alone. Clicks one to five do nothing, the sixth toggles the mode and a
    // seventh within the same second toggles it back.
    this.headerClicksTimer ??= setTimeout(() => {
      this.headerClicks = 0;
      this.headerClicksTimer = undefined;
    }, 1000);
    if (this.headerClicks > 5) this.devMode(!this.developerMode);
  }

  async getUserSessions(): Promise<unknown> {
    // In an async method this becomes a rejected promise, and its reason is a plain object with a
    // message, not an Error. The hub is not asked in that case, and the list stored earlier stays.
    if (!this.checkUserRoleFunction('view_sessions', '>=1.1.240', true)) throw { message: 'No rights' };
    const sessions = (await this.socket.getUserSessions()) as object[];
    this.sessions = new UserSessionList(sessions);
    return sessions;
  }

  /** Seconds since 1970 as the time of day; anything else as it is. */
  date(value: unknown): unknown {
    // Zero counts as no time and is returned unchanged, like strings and null. Otherwise hours and
    // minutes are in the device's time zone, with two digits each: 3900 gives "01:05" where local
    // time equals UTC.
    if (typeof value !== 'number' || value === 0) return value;
    const time = new Date(value * 1000);
    return [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
  }

  get android15(): boolean {
    // Despite the name it matches Android 15 to 18. Without device information the answer is
    // false.
    return /Android 1[5-8]/.test(this.socket.deviceInfo?.user_agent ?? '');
  }

  // ——— unread events: the one stream that keeps its value

  get eventsUnreadCount(): number {
    return this.unreadEvents.value;
  }

  setEventsUnreadCount(count: unknown): void {
    // Anything that is not a positive number becomes 0, including NaN, null and text, so readers
    // can rely on a count that is not negative.
    this.unreadEvents.next(typeof count === 'number' && count > 0 ? count : 0);
  }

  eventsUnreadCountSub(): Observable<number> {
    // A BehaviorSubject gives each new subscriber the present count at once, without waiting for
    // the next change.
    return this.unreadEvents;
  }

  // ——— what happened: streams that screens, shell and services share

  get footerSubject() {
    // This getter and the six after it give the subject itself, so callers can emit on it as well
    // as listen. The methods ending in Sub give a view that can only be listened to.
    return this.uiEvents.footerSubject;
  }

  get backSubject() {
    return this.uiEvents.backSubject;
  }

  get findSubject() {
    return this.uiEvents.findSubject;
  }

  get themeSubject() {
    return this.uiEvents.themeSubject;
  }

  get headerMenuSubject() {
    return this.uiEvents.headerMenuSubject;
  }

  get footerSubMenuSubject() {
    return this.uiEvents.footerSubMenuSubject;
  }

  get roomsSubject() {
    return this.uiEvents.roomsSubject;
  }

  footerSub() {
    return this.uiEvents.footerSubject.asObservable();
  }

  backSub() {
    return this.uiEvents.backSubject.asObservable();
  }

  footerChangeSub() {
    return this.uiEvents.footerChangeSubject.asObservable();
  }

  footerChangeNext(change: FooterChange): void {
    this.uiEvents.footerChangeSubject.next(change);
  }

  selectRoomSub() {
    return this.uiEvents.selectRoomSubject.asObservable();
  }

  selectRoomNext(room: Room): void {
    this.uiEvents.selectRoomSubject.next(room);
  }

  selectDeviceSub() {
    return this.uiEvents.selectDeviceSubject.asObservable();
  }

  selectDeviceNext(device: RoomDevice): void {
    this.uiEvents.selectDeviceSubject.next(device);
  }

  findSub() {
    return this.uiEvents.findSubject.asObservable();
  }

  themeSub() {
    return this.uiEvents.themeSubject.asObservable();
  }

  contextMenuSub() {
    return this.uiEvents.contextMenuSubject.asObservable();
  }

  headerMenuSub() {
    return this.uiEvents.headerMenuSubject.asObservable();
  }

  footerSubMenuSub() {
    return this.uiEvents.footerSubMenuSubject.asObservable();
  }

  cameraChangeSub() {
    return this.uiEvents.cameraChangeSubject.asObservable();
  }

  cameraChangeNext(change: CameraChange): void {
    this.uiEvents.cameraChangeSubject.next(change);
  }

  customSettingsUpdateSub() {
    return this.uiEvents.customSettingsUpdateSubject.asObservable();
  }

  customSettingsUpdateNext(): void {
    this.uiEvents.customSettingsUpdateSubject.next({});
  }

  addSub() {
    return this.uiEvents.addSubject.asObservable();
  }

  clickAdd(): void {
    this.uiEvents.addSubject.next(null);
  }

  saveSub() {
    return this.uiEvents.saveSubject.asObservable();
  }

  clickSave(): void {
    this.uiEvents.saveSubject.next(null);
  }

  reloadSub() {
    return this.uiEvents.reloadSubject.asObservable();
  }

  clickReload(request: unknown): void {
    this.uiEvents.reloadSubject.next(request);
  }

  roomsSub() {
    return this.uiEvents.roomsSubject.asObservable();
  }

  deviceReadySub() {
    return this.uiEvents.deviceReadySubject.asObservable();
  }

  visibilityChangeSub() {
    return this.uiEvents.visibilityChangeSubject.asObservable();
  }

  scrollSub() {
    return this.uiEvents.scrollSubject.asObservable();
  }

  /** Scrolls the main content; to the top without a target. */
  scroll(target: ScrollTarget | null = null): void {
    this.uiEvents.scrollSubject.next(target);
  }

  changeModeSub() {
    return this.uiEvents.changeModeSubject.asObservable();
  }

  changeMode(on: boolean): void {
    // The flag is written before the event goes out, so a subscriber that reads it from the socket
    // already finds the new mode. changeDashboard() relies on the same flag to decide whether
    // editing must end.
    this.socket.changeModeValue = on;
    this.uiEvents.changeModeSubject.next(on);
  }

  scrollBottomSub() {
    return this.uiEvents.scrollBottomSubject.asObservable();
  }

  scrollBottom(): void {
    this.uiEvents.scrollBottomSubject.next(null);
  }

  swipeSub() {
    return this.uiEvents.swipeSubject.asObservable();
  }

  swipe(direction: SwipeDirection): void {
    this.uiEvents.swipeSubject.next(direction);
  }

  deviceSub() {
    return this.uiEvents.deviceSubject.asObservable();
  }

  devModeSub() {
    return this.uiEvents.devModeSubject.asObservable();
  }

  intercomSub() {
    return this.uiEvents.intercomSubject.asObservable();
  }

  intercomData(state: IntercomState): void {
    // Merges the news into the kept state: fields that are absent from it keep their earlier
    // value. Subscribers get just the news, so one that needs the whole picture reads intercom.
    Object.assign(this.intercom, state);
    this.uiEvents.intercomSubject.next(state);
  }

  openDeviceSub() {
    return this.uiEvents.openDeviceSubject.asObservable();
  }

  openDeviceNext(item: MenuItem): void {
    this.uiEvents.openDeviceSubject.next(item);
  }

  private takeParentRooms(): HeaderItem[] | null {
    // Kept in a variable because each read of menuState builds another object. getParentRooms()
    // may settle the open floor by writing roomParent on this snapshot, and the line after it
    // copies that back; without the copy the choice would be lost. This is why reading the tabs
    // has a side effect.
    const state = this.menuState;
    const tabs = this.uiMenu.getParentRooms(state);
    this.roomParent = state.roomParent;
    return tabs;
  }
}
