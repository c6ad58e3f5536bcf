import { hubMatches } from '../helpers/version';
import {
  CatalogueDevice,
  DeviceCatalogue,
  DeviceListReply,
  CatalogueDriver,
  DeviceType,
  HubRoles,
  HubUser,
  Manufacturer,
} from '../records/catalogue';
import { DeviceGroup, Room } from '../records/home';
import { CustomSetting, DeviceCommand, HubSettings, RequestOptions } from '../records/hub';
import { fillAccessSettings, fillDeviceSettings, mergeManufacturers } from './device-catalogue';
import { RequestTunnel } from './request-tunnel';

type Id = number | string;

/**
 * The hub's REST calls by name. Values go into paths as they come: callers encode what needs it. Calls whose reply
 * belongs to one feature take its type: `getActions<ActionsPayload>()`.
 */
export class HubCalls {
  private version?: Promise<{ version?: string } | undefined>;

  constructor(
    private readonly tunnel: Pick<RequestTunnel, 'sendRequest'>,
    private readonly backend: { serverVersion?: string | null },
    private readonly hub: { serverId: string; externalUrl: string },
  ) {}

  // The home
  readonly getZoneDevices = (ident?: string | null) =>
    this.get<Room[]>(`/api/v2/zones/devices${ident ? `?ident=${ident}` : ''}`);
  readonly getZones = <T = unknown>() => this.get<T>('/api/v2/zones');
  readonly addZone = <T = unknown>(zone: unknown) => this.post<T>('/api/v2/zones', zone);
  readonly saveZone = <T = unknown>(id: Id, zone: unknown) => this.put<T>(`/api/v2/zones/${id}`, zone);
  readonly deleteZone = <T = unknown>(id: Id) => this.delete<T>(`/api/v2/zones/${id}`);
  readonly changeZonePosition = <T = unknown>(positions: unknown) =>
    this.post<T>('/api/v2/zones/position', positions);
  readonly changePosition = <T = unknown>(positions: unknown) =>
    this.post<T>('/api/v2/devices/position', positions);
  readonly getRefDeviceGroups = () => this.get<DeviceGroup[]>('/api/v2/refs/device_groups');
  readonly getRefMeasure = () => this.get<{ id: string; title: string }[]>('/api/v2/refs/measure');
  readonly getRefPowerPurpose = <T = unknown>() => this.get<T>('/api/v2/refs/power_purpose');

  // Users
  readonly getUsers = <T = HubUser[]>() => this.get<T>('/api/v2/users');
  readonly saveUser = <T = HubUser[]>(user: unknown) => this.post<T>('/api/v2/users', user);
  readonly deleteUser = <T = HubUser[]>(id: Id) => this.delete<T>(`/api/v2/users/${id}`);
  readonly getUserRoles = <T = HubRoles>() => this.get<T>('/api/v2/roles');
  readonly saveRole = <T = HubRoles>(role: unknown) => this.post<T>('/api/v2/roles', role);
  readonly deleteRole = <T = HubRoles>(id: Id) => this.delete<T>(`/api/v2/roles/${id}`);
  readonly getUserSessions = <T = unknown>() => this.get<T>('/api/v2/user_sessions');
  readonly activateUserSession = <T = unknown>(id: Id) => this.put<T>(`/api/v2/user_sessions/${id}`);
  readonly deleteUserSession = <T = unknown>(id: Id) => this.delete<T>(`/api/v2/user_sessions/${id}`);

  // Scenes and rules
  readonly getScripts = <T = unknown>() => this.get<T>('/api/v2/scripts');
  readonly getScript = <T = unknown>(id: Id) =>
    this.supportsEmbeddedScriptsApi ? this.get<T>(`/api/v2/scripts/${id}`) : this.getScripts<T>();
  readonly getScriptCatalog = <T = unknown>() =>
    this.supportsEmbeddedScriptsApi ? this.get<T>('/api/v2/scripts/catalog') : this.getScripts<T>();
  readonly saveScript = <T = unknown>(script: unknown, minimal = false) =>
    this.post<T>(
      `/api/v2/scripts${minimal && this.supportsEmbeddedScriptsApi ? '?response=minimal' : ''}`,
      script,
    );
  readonly deleteScript = <T = unknown>(id: Id) => this.delete<T>(`/api/v2/scripts/${id}`);
  readonly runScript = <T = unknown>(id: Id) => this.post<T>(`/api/v2/scripts/run/${id}`, {});
  readonly getActions = <T = unknown>() => this.get<T>('/api/v2/actions');
  readonly saveAction = <T = unknown>(rule: unknown) =>
    this.post<T>('/api/v2/actions?response=minimal', rule);
  readonly deleteAction = <T = unknown>(id: Id) => this.delete<T>(`/api/v2/actions/${id}`);
  readonly setActionActive = <T = unknown>(id: Id, active: boolean) =>
    this.post<T>(`/api/v2/actions/${id}/active`, { is_active: active });

  // Journal and statistics
  readonly getEvents = <T = unknown>(page: Id = 1, query = '') =>
    this.get<T>(`/api/v2/events?page=${page}${query}`, { timeout: 180_000 });
  readonly getEventsUnreadCount = () => this.get<{ unread_count: number }>('/api/v2/events/unread-count');
  readonly readEvents = (ids: Id[]) => this.post<{ unread_count: number }>('/api/v2/events/read', { ids });
  readonly requestEventAction = <T = unknown>(id: Id, action: Id, payload: unknown) =>
    this.post<T>(`/api/v2/events/${id}/actions/${action}/request`, { payload });
  readonly getStatsNew = <T = unknown>(
    kind: string,
    type: unknown,
    start: unknown,
    end: unknown,
    devices: unknown,
    apiVersion: Id,
    group = 'days',
  ) =>
    this.get<T>(
      kind === 'electricity_load'
        ? '/api/electricity/load'
        : `/api/v${apiVersion}/stats?kind=${kind}&type=${type}&start_date=${start}&end_date=${end}` +
            `&devices=${devices}&group=${group}`,
    );

  // Devices
  readonly getDevicesEx = () => this.get<DeviceListReply>('/api/v2/devices/devices');
  readonly getDevicesList = (version: string | null | undefined) =>
    this.get<DeviceListReply>(
      hubMatches(version, '>=1.1.256') ? '/api/v3/devices/list' : '/api/v2/devices/devices',
    );
  /** Only hubs of the third API know this call, so the version makes no difference. */
  readonly getDeviceDetails = (_version: string | null | undefined, id: Id) =>
    this.get<CatalogueDevice>(`/api/v3/devices/${id}`);
  readonly addDevice = (device: unknown) => this.post<DeviceListReply>(this.devicesPath, device);
  readonly saveDevice = (id: Id, device: unknown) =>
    this.put<DeviceListReply>(`${this.devicesPath}/${id}`, device);
  readonly deleteDevice = (id: Id) => this.delete<DeviceListReply>(`${this.devicesPath}/${id}`);
  readonly saveUnassignedDevice = <T = unknown>(id: Id, device: unknown) =>
    this.put<T>(`/api/v2/devices/unassigned/${id}`, device);
  readonly deviceCommand = <T = unknown>(command: DeviceCommand, options?: RequestOptions) =>
    this.post<T>('/api/v2/devices/command', command, options);
  readonly previewDeviceSettings = <T = unknown>(
    driverId: Id | null | undefined,
    deviceId: Id | null | undefined,
    params: unknown,
  ) =>
    this.post<T>(
      `/api/v3/${deviceId ? `devices/${deviceId}` : `drivers/${driverId}`}/settings-preview`,
      { params },
      { timeout: 15_000 },
    );
  readonly getDeviceMerge = <T = unknown>(id: Id) => this.get<T>(`/api/v2/devices/merge/${id}`);
  /** Starts a search: what is found comes as "find-device" events. */
  readonly findDevice = (ident: string, parentId: Id = '') =>
    this.get(`/api/v2/devices/find/${ident}?parent_id=${parentId}`);
  readonly scanWifi = () => this.get('/api/v2/scan-wifi');

  // Records that plugins keep at the hub
  readonly getCustomData = <T = unknown>(id: unknown, ident: unknown, filter: unknown, page: unknown) =>
    this.get<T>(`/api/v2/devices/custom_data?id=${id}&ident=${ident}&filter=${filter}&page=${page}`);
  readonly addCustomData = <T = unknown>(record: unknown) =>
    this.post<T>('/api/v2/devices/custom_data', record);
  readonly updateCustomData = <T = unknown>(record: unknown) =>
    this.post<T>('/api/v2/devices/custom_data/update', record);
  readonly deleteCustomData = <T = unknown>(id: Id) => this.delete<T>(`/api/v2/devices/custom_data/${id}`);

  // The hub itself
  /** Everybody asks when a hub is back: who comes while the answer is on its way waits for the same one. */
  readonly getVersion = () =>
    (this.version ??= this.get<{ version?: string } | undefined>('/version').finally(
      () => (this.version = undefined),
    ));
  readonly getCustomSettings = () => this.get<{ settings?: CustomSetting[] }>('/api/v2/settings/custom');
  readonly saveSettings = <T = unknown>(settings: unknown) =>
    this.post<T>('/api/v2/settings/saveSettings', settings);
  readonly saveCloud = <T = unknown>(data: unknown) => this.post<T>('/api/v2/settings/cloud', data);
  readonly updateHomeKitURI = <T = HubSettings>() => this.post<T>('/api/v2/settings/updateHomeKitURI', {});
  readonly restartHomeKit = <T = HubSettings>() => this.post<T>('/api/v2/settings/homekit/restart', {});
  readonly homeKitCommand = <T = unknown>(action: string, args?: unknown) =>
    this.post<T>('/api/v2/settings/homekit', { action, args });
  readonly restart = () => this.post('/api/v2/settings/restart');
  readonly reboot = () => this.post('/api/v2/settings/reboot');
  readonly forceUpdate = <T = unknown>(data: unknown) => this.post<T>('/api/v2/settings/force_update', data);
  readonly getNetwork = <T = unknown>() => this.get<T>('/api/v3/network');
  readonly saveNetwork = <T = unknown>(network: unknown) => this.post<T>('/api/v3/network', network);
  readonly getIntercom = <T = unknown>() => this.get<T>('/api/v2/settings/intercom');
  readonly getAssistant = <T = unknown>() => this.get<T>('/api/v2/settings/assistant');
  readonly getPlugins = <T = unknown>() => this.get<T>('/api/plugins');
  readonly savePlugins = <T = unknown>(plan: unknown, onPluginProgress?: (progress: unknown[]) => void) =>
    this.post<T>('/api/plugins', plan, onPluginProgress && { onPluginProgress, timeout: 180_000 });

  /** Scenes one by one, and their short catalogue. */
  get supportsEmbeddedScriptsApi(): boolean {
    return hubMatches(this.backend.serverVersion, '>=1.1.262');
  }

  /** The hub's settings; the outside address among them is kept for links to pictures and streams. */
  readonly getSettings = async (): Promise<HubSettings> => {
    const asked = this.hub.serverId;
    const settings = await this.get<HubSettings>('/api/v2/settings');
    if (this.hub.serverId === asked) {
      const address = settings?.EXTERNAL_URL;
      this.hub.externalUrl = typeof address === 'string' ? address : '';
    }
    return settings;
  };

  /** The voice assistant's settings; null on hubs that have none. */
  readonly getAssistantEx = async <T = unknown>(): Promise<T | null> => {
    const reply = await this.getVersion();
    return hubMatches(reply?.version, '>=1.1.248') ? this.getAssistant<T>() : null;
  };

  /** The whole device catalogue: one call on old hubs, on others the parts together. */
  readonly getDevices = async (version?: string | null): Promise<DeviceCatalogue> => {
    if (!hubMatches(version, '>=1.1.166')) return this.get<DeviceCatalogue>('/api/v2/devices');

    const [users, roles, types, list, drivers] = await Promise.all([
      this.getUsers(),
      hubMatches(version, '>=1.1.230') ? this.getUserRoles() : undefined,
      this.get<DeviceType[]>('/api/v2/devices/types'),
      this.getDevicesList(version),
      this.get<{ drivers?: CatalogueDriver[]; manufacturers?: Manufacturer[] }>('/api/v2/devices/drivers'),
    ]);
    const catalogue: DeviceCatalogue = {
      devices: list?.devices ?? [],
      drivers: drivers?.drivers ?? [],
      manufacturers: mergeManufacturers(list?.manufacturers, drivers?.manufacturers),
      types: types ?? [],
      created: list?.created,
      users,
      roles,
    };
    if (hubMatches(version, '>=1.1.227')) fillAccessSettings(catalogue.drivers, users, roles);
    try {
      this.updateDevices(version, catalogue);
    } catch (error) {
      console.error(error);
    }
    return catalogue;
  };

  readonly updateDevices = fillDeviceSettings;

  private get devicesPath(): string {
    return hubMatches(this.backend.serverVersion, '>=1.1.256') ? '/api/v3/devices' : '/api/v2/devices';
  }

  private get<T = unknown>(path: string, options?: { timeout?: number }): Promise<T> {
    return this.tunnel.sendRequest<T>('get', path, undefined, options);
  }

  private post<T = unknown>(
    path: string,
    body?: unknown,
    options?: Parameters<RequestTunnel['sendRequest']>[3],
  ): Promise<T> {
    return this.tunnel.sendRequest<T>('post', path, body, options);
  }

  private put<T = unknown>(path: string, body?: unknown): Promise<T> {
    return this.tunnel.sendRequest<T>('put', path, body);
  }

  private delete<T = unknown>(path: string): Promise<T> {
    return this.tunnel.sendRequest<T>('delete', path);
  }
}
