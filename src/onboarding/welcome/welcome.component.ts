import { InputModalityDetector } from '@angular/cdk/a11y';
import { Component, ElementRef, inject, ViewChild } from '@angular/core';
import { ENVIRONMENT } from '../../core/environment';
import type { Params } from '../../core/platform/address';
import { BiometricStore } from '../../core/platform/biometric-store';
import { wasReloaded } from '../../core/platform/program-server';
import type { Room } from '../../core/records/home';
import { ServerList } from '../../core/servers/server-list';
import { changeServers, readServers } from '../../core/servers/stored-servers';
import { wearTheme } from '../../core/settings/client-settings';
import type { ViewItem } from '../../core/ui/ui-navigation.service';
import { HeaderComponent } from '../../shell/header/header.component';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { SelectComponent } from '../../ui-kit/select/select.component';
import type { SelectOption } from '../../ui-kit/base/forms';
import { ConfigComponent } from '../wizard/config.component';
import { AccountForms } from './account-forms';
import { AccountSheetComponent } from './account-sheet.component';
import { applyLink, describeLink, findLinked, isLink, isSound, type ConnectionLink } from './connection-link';
import { LogoComponent } from './logo.component';
import { SyncPrompt } from './sync-prompt';
import { SyncSheetComponent } from './sync-sheet.component';
import type { WelcomeMode, WelcomePage } from './welcome-page';

/** How long the logo stays at least while the connections are compared with the cloud's. */
const LOGO_TIME = 1000;
/** And at most: renewing a token may take the cloud much longer. */
const LONGEST_LOGO_TIME = 5000;

/** Whoever says yes to a link as soon as this has not read what it does. */
const UNREAD = 500;

/** Where back leads in each mode. */
const BACK: Partial<Record<WelcomeMode, WelcomeMode>> = {
  login: '',
  registration: '',
  forgot: '',
  sync_profile: '',
  sync_profile_skip: 'sync_profile',
  sync_profile_errors: 'sync_profile',
  sync_profile_check: 'sync_profile',
  sync_profile_edit: 'sync_profile_check',
};

/** The first screen: it decides whether a home, the set-up or the sign-in comes first, and holds the way there. */
@Component({
  selector: 'app-welcome',
  imports: [
    AccountSheetComponent,
    ButtonComponent,
    ConfigComponent,
    HeaderComponent,
    LogoComponent,
    SelectComponent,
    SyncSheetComponent,
  ],
  templateUrl: './welcome.component.html',
  styleUrls: ['./sheet.css', './welcome.component.css'],
  host: { '[class.android-15]': 'ui.android15' },
})
export class WelcomeComponent extends BaseComponent implements WelcomePage {
  mode: WelcomeMode = '';
  protected loading = true;
  protected visible = false;
  /** A connection link is being applied: it decides itself when it is done. */
  private queryLoad = false;
  private queryParamsExists = false;
  private readonly wasReloaded = wasReloaded();
  /** The view from which a home is being opened. */
  private openedFrom?: ViewItem | null;
  /** Before this screen came. */
  private wasSignedIn = false;
  /** The hub of the open home was deleted, and there are others. */
  protected onlyChoosesHub = false;
  protected readonly localizationItems: SelectOption[] = [
    { id: 'ru', title: 'Русский' },
    { id: 'en', title: 'English' },
  ];
  private readonly input = inject(InputModalityDetector);
  protected readonly account = new AccountForms(this, inject(BiometricStore));
  protected readonly sync = new SyncPrompt(this);

  /** Back from a form or out of the home: what was pressed has gone, and there is no header to go on from. */
  @ViewChild('landing', { read: ElementRef })
  protected set landing(logo: ElementRef<HTMLElement> | undefined) {
    if (logo && this.input.mostRecentModality === 'keyboard') this.after(0, () => logo.nativeElement.focus());
  }

  /** By its name in the template: naming the class here would load it with the first screen. */
  @ViewChild('wizard') private wizard?: ConfigComponent;

  override onCreate(): void {
    this.error.log('WelcomeComponent.onCreate');
  }

  override onInit(): void {
    this.resetForms();
    this.listen(this.backend.tokenChangeSub(), ({ newToken }) => {
      if (this.queryLoad) return;
      if (!newToken) this.setMode('');
      // Another window has signed in; or a link's account has, after the hub had let nobody in without a token.
      else if (this.mode === '' && (this.refused || !this.loading)) void this.load();
    });
  }

  override onDestroy(): void {
    document.body.classList.remove('welcome');
    this.ui.errors.warning = false;
  }

  // ——— the start

  protected resetForms(): void {
    wearTheme(this.storage.settings);
    this.frames.setCurrent('welcome', 'welcome');
    this.buildForms();
    void this.start();
  }

  /** In the current language. */
  private buildForms(): void {
    void this.account.build();
    this.sync.build();
  }

  private async start(): Promise<void> {
    const token = await this.backend.getToken().catch(() => undefined);
    if (token) {
      this.wasSignedIn = true;
      await this.load();
    } else if (!this.queryLoad) {
      this.showLanding();
    }
  }

  private showLanding(): void {
    this.visible = true;
    this.loading = false;
  }

  async load(): Promise<void> {
    if (this.queryLoad) {
      this.visible = true;
      return;
    }
    // Whoever has just registered is not asked to sign in.
    if (this.mode === '') this.loading = true;
    try {
      const [config, servers] = await Promise.all([
        this.storage.getBoolean('config'),
        // A full store has not taken a link's hub.
        this.queryParamsExists ? this.ui.servers : readServers(this.storage),
      ]);
      if (this.mode === 'reset') this.visible = true;
      else if (servers && !config) await this.openHome(servers);
      else await this.openSetup(servers);
    } catch (error) {
      // The store cannot be read: better the sign-in than a logo for ever.
      this.error.log('WelcomeComponent.load', (error as Error).message);
      this.showLanding();
    }
  }

  private async openHome(servers: ServerList): Promise<void> {
    this.ui.servers = servers;
    const hub = servers.default;
    if (!hub) return this.showHubs();
    this.openedFrom = this.ui.view;
    this.ui.setServer();
    const rooms = await this.storage.getObject<Room[]>(`${hub.id}-rooms`).catch(() => undefined);
    this.visible = true;
    // The hub may have been faster than the store.
    if (!this.ui.rooms.length) this.ui.loadRooms(rooms as Room[]);
    this.ui.updateHeaderItems();

    const { cloudSyncDisconnected, cloudSyncKey } = this.storage.settings;
    if (!cloudSyncDisconnected && !cloudSyncKey && !this.queryParamsExists && !this.wasReloaded) {
      this.setMode('sync_profile');
      return;
    }
    if (!cloudSyncDisconnected) {
      const logo = new Promise((over) => setTimeout(over, LOGO_TIME));
      await Promise.all([this.syncQuietly(), logo]);
      // It was deleted on another device.
      if (!this.ui.servers.default && !this.refused) return this.showHubs();
    }
    await this.openDashboard();
  }

  /** None of the saved hubs is in use. Only who has just signed in needs the set-up. */
  private showHubs(): void {
    this.onlyChoosesHub = this.wasSignedIn && this.ui.servers.items.length > 0;
    this.showSetup();
  }

  private async openSetup(servers: ServerList | null): Promise<void> {
    if (!servers && !this.storage.settings.cloudSyncDisconnected) await this.syncQuietly();
    this.showSetup();
  }

  /** The home and the set-up open all the same when the cloud does not answer. */
  private syncQuietly(): Promise<unknown> {
    const tooLong = new Promise((over) => setTimeout(over, LONGEST_LOGO_TIME));
    return Promise.race([this.ui.cloudSync().catch(() => undefined), tooLong]);
  }

  private showSetup(): void {
    this.loading = false;
    this.mode = 'config';
    setTimeout(() => {
      this.visible = true;
      this.frames.setCurrent('welcome', 'servers', '');
    });
  }

  /** Shows the dashboard that opens by itself, or the rooms. */
  async openDashboard(): Promise<void> {
    if (this.refused) {
      if (this.loading) this.showLanding();
      return;
    }
    const { dashboardExists, dashboard } = this.ui.uiDashboardState;
    if (!dashboardExists) {
      this.ui.showView('rooms');
      return;
    }
    const { server_id } = this.storage;
    const { view } = this.ui;
    const stored = await this.storage.getString(`${server_id}_dashboard`).catch(() => undefined);
    if (this.ui.view !== view || this.storage.server_id !== server_id) return;

    const candidates = dashboard.filter((item) => item.autoSelect);
    const chosen = candidates.find(({ ident }) => ident === stored) ?? candidates[0];
    // The last time, a plugin's page on it may have held up everything. The next start tries it again.
    const opening = `${server_id}_plugin-opening`;
    const opens = chosen && chosen.id !== Number(localStorage.getItem(opening));
    localStorage.removeItem(opening);
    if (opens) this.ui.changeDashboard(chosen.ident, chosen.id, false);
    this.ui.showView(opens ? 'dashboard' : 'rooms');
  }

  /** A hub that refuses the sign-in leads to the welcome view, which is there already, but is another one then. */
  private get refused(): boolean {
    const { view } = this.ui;
    return Boolean(this.openedFrom) && view?.view === 'welcome' && view !== this.openedFrom;
  }

  // ——— modes

  setMode(mode: WelcomeMode): void {
    this.account.leave();
    this.loading = false;
    this.visible = true;
    document.body.classList.add('welcome');
    this.mode = mode;
    if (mode === 'login') void this.account.startBiometricLogin();
    this.frames.setCurrent('welcome', mode || 'welcome', 'VESK');
  }

  protected get hasHeader(): boolean {
    return this.visible && this.mode !== '' && this.mode !== 'config' && this.mode !== 'reset';
  }

  override onBack(): boolean {
    delete this.ui.errors.message;
    if (this.mode === 'config') return this.wizard?.goBack() ?? false;
    const back = BACK[this.mode];
    if (back === undefined) return false;
    if (back) {
      this.setMode(back);
    } else {
      this.account.leave();
      this.mode = '';
      this.frames.goBack(null);
    }
    return true;
  }

  protected async setLocalization(item?: SelectOption): Promise<void> {
    if (!item) return;
    await this.ui.setLocalization(String(item.id));
    this.storage.settings.localization = this.ui.lc_code;
    await this.storage.saveSettings();
    this.resetForms();
  }

  // ——— links

  override onQueryParamsChanged(params: Params): void {
    if (isLink(params) && isSound(params)) {
      void this.followLink(params);
    } else if (params['action'] === 'reset-password' && params['code']) {
      // At once, so that a stored sign-in does not open the home; the forms exist from the next turn on.
      this.mode = 'reset';
      setTimeout(() => {
        this.account.resetForm.form.patchValue({ code: params['code'] });
        this.setMode('reset');
      });
    } else if (Object.keys(params).length) {
      // Letters cut links off and change them: what is left leads nowhere, and may be a secret all the same.
      this.forgetLink();
    }
  }

  private async followLink(link: ConnectionLink): Promise<void> {
    this.queryLoad = true;
    // It holds a key, and would undo a later sign-out or change of hubs.
    this.forgetLink();
    let isWanted = false;
    try {
      isWanted = await this.isWanted(link);
      if (isWanted) await this.applyLink(link);
    } catch (error) {
      this.error.log('The connection link was not followed', (error as Error).message);
    }
    this.queryLoad = false;
    if (isWanted) await this.load();
    else await this.start();
  }

  /** Any web page can lead here: what takes the place of a home or an account needs a yes. */
  private async isWanted(link: ConnectionLink): Promise<boolean> {
    const [servers, token] = await Promise.all([readServers(this.storage), this.storage.getString('token')]);
    if (servers) this.ui.servers = servers;
    const isSaved = Boolean(findLinked(link, this.ui.servers));
    const bringsAccount = Boolean(link.token) && link.token !== token;
    if (token ? isSaved && !bringsAccount : isSaved || !servers?.items.length) return true;
    const { names, lcl } = this.ui;
    const explanation = `${names.linkReplaces}\n\n${describeLink(link, lcl.servers)}`;
    // The page before may have had its visitor tap quickly, just where "Yes" is now.
    for (;;) {
      const asked = Date.now();
      const isWanted = await this.ui.ask(names.followLink, explanation);
      if (!isWanted || Date.now() - asked > UNREAD) return isWanted;
    }
  }

  private async applyLink(link: ConnectionLink): Promise<void> {
    this.queryParamsExists = true;
    if (link.localization) {
      await this.ui.setLocalization(link.localization).catch(() => undefined);
      this.buildForms();
    }
    const { servers } = this.ui;
    const keepsAccount = !link.token && findLinked(link, servers) && (await this.backend.getToken());
    if (!keepsAccount) await this.takeAccount(link);
    await changeServers(this.storage, servers, () => applyLink(link, servers));
    await this.storage.delete('config');
  }

  private async takeAccount({ token = '' }: ConnectionLink): Promise<void> {
    if (!token) this.backend.token = '';
    else if (token !== this.backend.token) await this.ui.enterAccount({ token });
    if (!token) void this.signInForLink();
  }

  forgetLink(): void {
    void this.router.navigate([], { queryParams: {}, replaceUrl: true });
  }

  protected leaveReset(): void {
    this.forgetLink();
    this.setMode('login');
  }

  private async signInForLink(): Promise<void> {
    const { main_url, linkFallbackEmail: email, linkFallbackPassword: password } = ENVIRONMENT;
    if (!email || !password) return;
    try {
      const { user } = await this.backend.request.post<{ user: { token: string; refresh_token: string } }>(
        `${main_url}/site/v2/user/login`,
        { user: { email, password } },
        { ignoreError: true },
      );
      await this.ui.enterAccount(user, email);
    } catch (failure) {
      const { message } = (failure as { errors?: { message?: string } }).errors ?? {};
      if (message) this.ui.errors = { message };
    }
  }
}
