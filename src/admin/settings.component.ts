import { Component, ViewChild } from '@angular/core';
import { ServersComponent } from '../connections/servers.component';
import { clientHeight, clientWidth } from '../core/helpers/dom';
import { MenuItem, MenuItemList } from '../core/ui/menu-item';
import { BaseComponent } from '../ui-kit/base/base.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../ui-kit/loader/loader.component';
import { LoaderLiteComponent } from '../ui-kit/loader-lite/loader-lite.component';
import { CommonComponent } from './common/common.component';
import { DevicesComponent } from './devices/devices.component';
import { HubData } from './hub-data';
import { LogsComponent } from './logs/logs.component';
import { NetworkComponent } from './network/network.component';
import { ProfileComponent } from './profile/profile.component';
import { RolesComponent } from './roles/roles.component';
import type { RolesPayload } from './roles/role-list';
import { DEVELOPER_ENTRIES, menuEntries, sectionOf } from './sections';
import { SessionsComponent } from './sessions/sessions.component';
import { UpdatesComponent } from './updates/updates.component';
import { UsersComponent } from './users/users.component';
import { ZonesComponent } from './zones/zones.component';

/** The settings: a menu of what the user may see, and the chosen section beside it or in its place. */
@Component({
  selector: 'app-settings',
  imports: [
    CommonComponent,
    DevicesComponent,
    LoaderComponent,
    LoaderLiteComponent,
    LogsComponent,
    NetworkComponent,
    ProfileComponent,
    RolesComponent,
    ServersComponent,
    SessionsComponent,
    SvgIconComponent,
    UpdatesComponent,
    UsersComponent,
    ZonesComponent,
  ],
  templateUrl: './settings.component.html',
  styleUrls: ['./nav-list.css', './settings.component.css'],
  host: { '(touchstart)': 'ui.clickDevMode()' },
})
export class SettingsComponent extends BaseComponent {
  @ViewChild('section') private section?: { goBack?(): boolean };

  readonly data = new HubData(this.ui);
  protected items = new MenuItemList({ items: [] });

  override onInit(): void {
    this.updateItems();
    this.updateMenu();
    this.listen(this.frames.refSub(), ({ ref, data }) => {
      if (ref === 'users-data') this.data.takeUsers(data as object[]);
      if (ref === 'roles-data') this.data.takeRoles(data as RolesPayload);
      if (ref === 'zones-data') this.data.takeZones(data as object[]);
      if (ref === 'zones') void this.data.getZones();
    });
    this.listen(this.socket.settingsUpdateSub(), () => {
      void this.data.getDevices();
      if (this.data.settings) void this.data.getSettings();
    });
    this.listen(this.socket.deviceUpdateSub(), () => void this.data.followDevices());
    // Floors and rooms may have other names.
    this.listen(this.ui.roomsSub(), () => this.data.zones && void this.data.getZones(false));
    this.listen(this.ui.devModeSub(), () => this.updateMenu());
    this.listen(this.frames.frameSub(), () => this.forgetChanges());
    this.listen(this.ui.changeServerSub(), () => this.forget());
    this.listen(this.socket.authSub(), () => this.authenticated());
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => void this.open());
  }

  override onDestroy(): void {
    this.data.ended = true;
  }

  /** The section of the open page; while the menu moves in, the one that leaves. */
  protected get selected(): string | undefined {
    return sectionOf(this.frames.subFrameCurrent) ?? sectionOf(this.frames.subFrame);
  }

  updateItems(): void {
    const may = (right: string) => this.ui.checkUserRoleFunction(right);
    const items = menuEntries({ hasRoles: this.ui.checkServerVersion('>=1.1.201'), may });
    this.items = new MenuItemList({ lcl: this.ui.lcl, items });
  }

  updateMenu(): void {
    const { items } = this.items;
    if (!this.ui.developerMode || items.some(({ view }) => view === 'logs')) return;
    items.push(...DEVELOPER_ENTRIES.map((entry) => new MenuItem(this.items, entry)));
  }

  select(item: MenuItem | null): void {
    const page = item?.view ?? 'settings';
    this.frames.setCurrent('settings', page, this.title(page), !item);
    this.data.need(page);
  }

  protected choose(item: MenuItem): void {
    this.ui.leave(() => this.select(item));
  }

  protected title(page: string): string {
    const titles: Partial<Record<string, string>> = this.ui.lcl.menu;
    return titles[page] ?? this.ui.lcl.menu.settings;
  }

  /** One step back within the settings; false when the menu itself is open. */
  goBack(): boolean {
    if (!sectionOf(this.frames.subFrameCurrent)) return false;
    if (!this.section?.goBack?.()) this.select(null);
    return true;
  }

  protected getScreen(): string {
    return `${clientWidth()}x${clientHeight()}`;
  }

  /** What was open of a list goes with it. */
  private forget(): void {
    this.data.forget();
    const { selected = '' } = this;
    if (this.frames.frameCurrent !== 'settings' || !this.data.lacks(selected)) return;
    this.select(this.items.items.find(({ view }) => view === selected) ?? null);
  }

  /** A form that was left holds nothing any more: nobody is to be asked about it. */
  private forgetChanges(): void {
    const { needToSaveFrame, needToSaveSubFrame } = this.ui.uiInteraction;
    const { frameCurrent, subFrameCurrent } = this.frames;
    const isOpen = frameCurrent === 'settings' && needToSaveSubFrame === subFrameCurrent;
    if (needToSaveFrame === 'settings' && !isOpen) this.ui.needToSave(false);
  }

  private async open(): Promise<void> {
    this.ui.startLoading(false, false, 0, 'version');
    try {
      const reply = await this.socket.getVersion();
      this.backend.serverVersion = reply?.version ?? null;
      this.updateItems();
      this.updateMenu();
      void this.data.getUsers();
      void this.data.getUserRoles();
      void this.data.getZones();
      void this.data.getSettings();
    } catch {
      // The next authentication asks again.
    } finally {
      this.ui.stopLoading(null, 'version');
    }
  }

  /** What did not come while there was no connection is asked for again. */
  private authenticated(): void {
    this.ui.loading = 0;
    this.data.restarting = this.data.rebooting = false;
    this.updateItems();
    this.updateMenu();
    // A right may have been taken away since.
    const { selected } = this;
    if (selected && !this.items.items.some(({ view }) => view === selected)) this.select(null);
    this.data.loading.clear();
    void this.data.followDevices();
    this.data.need('devices');
    if (selected) this.data.need(selected);
  }
}
