import { fillZoneSelectItems } from '../core/home/catalog-items';
import { DevicesModel } from '../core/home/devices-model';
import type { DriverSetting } from '../core/records/catalogue';
import type { RoomParams } from '../core/records/home';
import type { HubSettings } from '../core/records/hub';
import type { UiService } from '../core/ui/ui.service';
import { loadDeviceList, SHORT_LIST } from './devices/device-lists';
import { RoleList, type RolesPayload } from './roles/role-list';
import { UserList } from './users/user-list';
import { untilAnswered } from './until-answered';
import { ZonesModel } from './zones/zones-model';

/**
 * What the sections of the settings share: each list is loaded for all of them, and again when one has changed it.
 * Without an answer a list stays as it was; the hub's refusal is a notice by itself.
 */
export class HubData {
  users?: UserList;
  roles?: RoleList;
  zones?: ZonesModel;
  settings?: HubSettings;
  /** The sections whose data is on its way. */
  readonly loading = new Set<string>();
  /** Until the hub has let this client in again. */
  restarting = false;
  rebooting = false;
  /** Nobody looks at the settings any more. */
  ended = false;
  /** By section: the question whose answer counts. A list that came with a save is newer than all of them. */
  private readonly asked = new Map<string, object>();

  constructor(private readonly ui: UiService) {
    this.forget();
  }

  /** Another hub, or another user: nothing of the last one stays. */
  forget(): void {
    this.users = this.roles = this.zones = this.settings = undefined;
    this.restarting = this.rebooting = false;
    this.ui.devices = new DevicesModel();
    this.ui.devices.lcl = this.ui.lcl;
  }

  /**
   * For a section that opens. Nobody tells of changed users and roles, nor of all floors and settings: they are asked for
   * each time. The devices come again only if an earlier load was refused, or lost with the connection.
   */
  need(section: string): void {
    if (this.loading.has(section)) return;
    if (section === 'users' || section === 'sessions') void this.getUsers();
    if (section === 'roles' || section === 'users') void this.getUserRoles();
    if (section === 'zones') void this.getZones(!this.has('devices'));
    if (section === 'devices' && !this.has('devices')) void this.getZones();
    if (section === 'common') void this.getSettings();
  }

  /** The section is a list that has not come yet. */
  lacks(section: string): boolean {
    return (section === 'users' || section === 'roles' || section === 'zones') && !this[section];
  }

  async getUsers(): Promise<void> {
    if (!this.ui.checkUserRoleFunction('view_users')) return;
    await this.load('users', () => this.ui.socket.getUsers<object[]>(), this.takeUsers);
  }

  async getUserRoles(): Promise<void> {
    if (!this.ui.checkUserRoleFunction(['view_roles', 'view_users'], '>=1.1.201', true)) return;
    await this.load('roles', () => this.ui.socket.getUserRoles<RolesPayload>(), this.takeRoles);
  }

  /** The floors and rooms, and the devices in them. */
  async getZones(withDevices = true): Promise<void> {
    await this.load('zones', () => this.ui.socket.getZones<object[]>(), this.takeZones);
    if (withDevices && this.zones) await this.getDevices();
  }

  async getDevices(): Promise<void> {
    const version = this.ui.backend.serverVersion;
    await this.load(
      'devices',
      () => this.ui.socket.getDevices(version),
      (catalogue) => {
        const model = this.ui.devices!;
        model.devices = catalogue.devices;
        model.drivers = catalogue.drivers;
        model.types = catalogue.types;
        model.manufacturers = catalogue.manufacturers;
        if (this.ui.checkServerVersion('>=1.1.256')) model.listDevices = catalogue.devices;
        model.update(model.activeDeviceSource);
        this.fillZones();
        // The list is there already.
        this.ui.deviceChanged(null, { skipListReload: true });
      },
    );
  }

  /** Others have changed a device, or may have while there was no line: the list is read again, whichever page is open. */
  async followDevices(): Promise<void> {
    if (!this.has('devices')) return;
    if (!this.ui.checkServerVersion(SHORT_LIST)) return this.getDevices();
    const { devices } = this.ui;
    const isWanted = () => !this.ended && devices === this.ui.devices;
    await untilAnswered(() => loadDeviceList(this.ui), isWanted).catch(() => undefined);
    this.ui.uiEvents.deviceSubject.next({ skipListReload: true });
  }

  async getSettings(): Promise<void> {
    await this.load(
      'common',
      () => this.ui.socket.getSettings(),
      (settings) => void (this.settings = settings),
    );
  }

  readonly takeUsers = (users: object[]): void => {
    this.asked.delete('users');
    this.ui.users = this.users = new UserList(users);
  };

  readonly takeRoles = (roles: RolesPayload): void => {
    this.asked.delete('roles');
    this.roles = new RoleList(roles);
  };

  readonly takeZones = (zones: object[]): void => {
    this.asked.delete('zones');
    const model = this.ui.devices!;
    model.zones = zones.map(this.named);
    model.update(model.activeDeviceSource);
    this.zones ??= new ZonesModel();
    this.zones.update(zones.map((zone) => ({ ...zone, title: this.titleOf(zone) })));
    for (const floor of this.zones.items) floor.items = floor.items.filter((room) => room.id);
    this.fillZones();
    this.ui.frames.refChange('zones2');
  };

  /** Rooms go by the name that they have in the user's language. */
  private readonly named = (zone: { name?: string; params?: RoomParams }): object => ({
    ...zone,
    hub_name: zone.name,
    name: this.titleOf(zone),
  });

  private titleOf({ name, params }: { name?: string; params?: RoomParams }): string {
    return this.ui.getRoomTitle({ title: name ?? '', params });
  }

  /** Lets the devices' settings offer the rooms. */
  private fillZones(): void {
    const { zones, activeDevices } = this.ui.devices!;
    for (const device of activeDevices) fillZoneSelectItems(device.settings as DriverSetting[], zones);
  }

  private has(section: string): boolean {
    if (section === 'devices') return Boolean(this.ui.devices?.drivers.length);
    return Boolean(section === 'common' ? this.settings : this[section as 'users']);
  }

  private async load<T>(
    section: string,
    ask: () => Promise<T>,
    take: (reply: T) => void | Promise<void>,
  ): Promise<void> {
    const { storage } = this.ui;
    const hub = storage.server_id;
    const question = {};
    this.asked.set(section, question);
    const isWanted = () => hub === storage.server_id && this.asked.get(section) === question;
    // What is there already stays as it is meanwhile, and so do the header's buttons.
    if (!this.has(section) && !this.loading.has(section)) {
      this.loading.add(section);
      this.ui.startLoading(false, false, 0, section);
    }
    try {
      const reply = await untilAnswered(ask, () => !this.ended && isWanted());
      if (isWanted()) await take(reply);
    } catch (error) {
      console.log(`settings->${section}`, (error as Error)?.message);
    } finally {
      if (this.loading.delete(section)) this.ui.stopLoading(null, section);
    }
  }
}
