import { Component, ViewChild } from '@angular/core';
import { ServersComponent } from '../connections/servers.component';
import { BaseComponent } from '../ui-kit/base/base.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';
import { DevicesComponent } from './devices/devices.component';
import { LogsComponent } from './logs/logs.component';
import { NetworkComponent } from './network/network.component';
import { ProfileComponent } from './profile/profile.component';
import { RolesComponent } from './roles/roles.component';
import { SessionsComponent } from './sessions/sessions.component';
import { UpdatesComponent } from './updates/updates.component';
import { UsersComponent } from './users/users.component';
import { ZonesComponent } from './zones/zones.component';

/** The sections with their pages; the first page has the section's name. */
const SECTIONS = {
  profile: [],
  servers: ['serverEdit'],
  roles: ['roleEdit'],
  users: ['userEdit'],
  sessions: [],
  zones: ['zoneEdit', 'roomEdit'],
  devices: [
    'deviceEdit',
    'devicePreConfig',
    'driverSelect',
    'deviceAddSelect',
    'connectionType',
    'wifiSelect',
    'findDevice',
    'deviceSettings',
    'deviceParent',
    'deviceFinalSettings',
  ],
  updates: [],
  network: ['networkEdit'],
  logs: ['client_logs', 'server_logs'],
} satisfies Record<string, string[]>;

type Section = keyof typeof SECTIONS;

/** The settings: a menu, and the chosen section beside it or in its place. */
@Component({
  selector: 'app-settings',
  imports: [
    DevicesComponent,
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
  styleUrl: './settings.component.css',
})
export class SettingsComponent extends BaseComponent {
  @ViewChild('section') private section?: { goBack(): boolean };

  protected readonly sections = Object.keys(SECTIONS) as Section[];

  protected get selected(): Section | undefined {
    return this.sections.find((section) => this.frames.getVisibleEx([section, ...SECTIONS[section]]));
  }

  protected movement(page: string): string[] {
    return this.ui.getAnimationClasses(this.frames.getAnimation(page));
  }

  protected open(section: Section): void {
    this.frames.setCurrent('settings', section, this.ui.lcl.menu[section]);
  }

  /** One step back within the settings; false when the menu itself is open. */
  goBack(): boolean {
    if (this.section?.goBack()) return true;
    if (this.frames.subFrameCurrent === 'settings') return false;
    this.frames.setCurrent('settings', 'settings', this.ui.lcl.menu.settings, true);
    return true;
  }
}
