/*
 * Gives pages and services one injectable object for the hub, while the state and the work stay in
 * the objects it builds. HubConnections comes first and is handed to LiveState, RequestTunnel and
 * HubCalls, with HubCalls sending through the tunnel. Values that can change are read through
 * getters at each access, whereas objects and functions are copied once as fields, so both sides
 * share them. A REST call enters through sendRequest or one of the copied calls, waits in the
 * tunnel's map, and settles when a reply with its id arrives or its time runs out.
 */
import { Injectable, NgZone } from '@angular/core';
import { BackendService } from '../cloud/backend.service';
import { ErrorService } from '../log/error.service';
import { Platform } from '../platform/platform';
import { DeviceFunction, RoomDevice } from '../records/home';
import {
  HubException,
  PostDataCommand,
  RequestOptions,
  TunnelRequest,
  UnassignedDevice,
} from '../records/hub';
import { StatsPeriodEntry } from '../records/live';
import { StorageService } from '../store/storage.service';
import type { LiveData } from '../records/live';
import { HubCalls } from './hub-calls';
import { HubConnection } from './hub-connection';
import { HubConnections } from './hub-connections';
import { LiveState } from './live-state';
import { RequestTunnel } from './request-tunnel';

/** The link to the hub: one face for the four modules that do the work. */
@Injectable({ providedIn: 'root' })
export class SocketService {
  /**
   * The initializers read constructor parameter properties, so the compiler must assign those
   * before the fields, as TypeScript does with useDefineForClassFields off. Order matters further
   * down too: each object takes the ones built above it, and the copied fields below read from all
   * four, so none of them can move above this block.
   */
  private readonly hub = new HubConnections(
    this.storage,
    this.backend,
    this.errors,
    this.zone,
    this.platform,
  );
  private readonly live = new LiveState(this.hub, this.errors, this.zone);
  /**
   * Building the tunnel already has effects: it sets itself as the hub's waitingRequests, listens
   * for "request" events and subscribes to connectSub. When that reports another home, each
   * pending request is given up and its promise rejects without a value, so no answer is awaited
   * from the hub that was left.
   */
  private readonly tunnel = new RequestTunnel(this.hub, this.backend, this.errors, this.zone);
  private readonly calls = new HubCalls(this.tunnel, this.backend, this.hub);

  constructor(
    private readonly storage: StorageService,
    private readonly backend: BackendService,
    private readonly errors: ErrorService,
    private readonly zone: NgZone,
    private readonly platform: Platform,
  ) {
    // A function, not a list: the addresses are read when the backend asks, so a later change of
    // hub is seen. The current server address comes first and the outside one second; the second
    // may be an empty text.
    backend.hubAddresses = () => [this.serverUrl, this.externalUrl];
  }

  // Connection: fields
  readonly connections = this.hub.connections;
  /**
   * Like connections above, this and the next two are references taken once at construction. They
   * stay right only as long as the hub changes these objects in place; one that the hub replaces
   * needs a getter, like those below.
   */
  readonly connectionsArr = this.hub.connectionsArr;
  readonly deviceInfo = this.hub.deviceInfo;
  readonly usage = this.hub.usage;

  /** The local or the cloud connection is authenticated. */
  get connected(): boolean {
    // Read from the hub at each access. A field here would keep the value from the moment of
    // construction.
    return this.hub.connected;
  }

  get connectedLocal(): boolean {
    return this.hub.connectedLocal;
  }

  get connectedCloud(): boolean {
    return this.hub.connectedCloud;
  }

  /** The hub has been out of reach for more than a moment. */
  get away(): boolean {
    return this.hub.reach.away;
  }

  get lastSeen(): Date | null {
    return this.hub.reach.lastSeen;
  }

  /** The local transport is up, authenticated or not. */
  get protoLocal(): boolean {
    return this.hub.protoLocal;
  }

  /** The socket in use; its id serves pages as a session id. */
  get socket() {
    // The return type is inferred from the hub, so a change of type there reaches the users of
    // this getter without an edit here.
    return this.hub.socket;
  }

  get authenticatedUserId(): number | null {
    return this.hub.authenticatedUserId;
  }

  get serverId(): string {
    return this.hub.serverId;
  }

  get serverUrl(): string {
    return this.hub.serverUrl;
  }

  get serverName(): string {
    return this.hub.serverName;
  }

  get serverCloudAutoConnect(): boolean {
    return this.hub.serverCloudAutoConnect;
  }

  get serverNotification(): boolean {
    return this.hub.serverNotification;
  }

  get cloudCryptoEx(): boolean {
    return this.hub.cloudCryptoEx;
  }

  get cloudCryptoKey(): string {
    return this.hub.cloudCryptoKey;
  }

  /** The hub's address from outside, or an empty text. */
  get externalUrl(): string {
    return this.hub.externalUrl;
  }

  /** Takes this phone's battery reports. */
  get virtualBatteryDevice() {
    return this.hub.virtualBatteryDevice;
  }

  // Connection: operations
  connect(
    serverId: string,
    url: string,
    cloudAutoConnect?: boolean,
    notification?: boolean,
    name?: string,
    cloudCryptoEx?: boolean,
    cloudCryptoKey?: string,
  ): void {
    // All seven go on by position, and what the caller leaves out goes on as undefined.
    // cloudAutoConnect and notification are both optional booleans side by side, so the compiler
    // accepts them swapped; keep the order equal in both signatures.
    this.hub.connect(serverId, url, cloudAutoConnect, notification, name, cloudCryptoEx, cloudCryptoKey);
  }

  disconnect(): void {
    this.hub.disconnect();
  }

  authenticate(connection?: HubConnection | null): void {
    this.hub.authenticate(connection);
  }

  /** Seals and sends an event on the connection in use. */
  send(event: string, payload?: unknown): void {
    this.hub.send(event, payload);
  }

  sendEx(connection: HubConnection | null | undefined, event: string, payload?: unknown): void {
    // Unlike send, the caller names the connection. Null and undefined are accepted by the type,
    // so a caller can pass on a lookup that found nothing.
    this.hub.sendEx(connection, event, payload);
  }

  /** Throws when the command has no command, after it has gone out. */
  postData(command: PostDataCommand, notSent?: () => void): void {
    this.hub.postData(command, notSent);
  }

  /** Shows an error; a hub error may also end the session. */
  onException(connection: HubConnection | null | undefined, exception: HubException): void {
    this.hub.onException(connection, exception);
  }

  /**
   * Adds to the counter, whatever the name says: pass the bytes of one transfer, not a total. Two
   * calls with 500 count 1000.
   */
  setUsage(counter: 'bytes_in' | 'bytes_out', bytes: number): void {
    this.usage.add(counter, bytes);
  }

  /**
   * The function itself is copied, so a call through this service runs with this service as its
   * "this". A function shared this way must be an arrow-function field or bound, as requestSub is
   * in RequestTunnel; a plain method that uses "this" would look for its fields on the wrong
   * object. The same holds for the other copied functions below.
   */
  readonly getData = this.hub.getData;
  readonly getSummary = this.hub.getSummary;
  readonly getChannels = this.hub.getChannels;
  readonly getRoomSensors = this.hub.getRoomSensors;

  readonly authSub = this.hub.authSub;
  readonly errorSub = this.hub.errorSub;
  readonly postDataSub = this.hub.postDataSub;
  readonly leaveSub = this.hub.leaveSub;
  readonly disconnectSub = this.hub.disconnectSub;

  // Live state: fields
  /** Screens bind to it: its objects are changed in place. A hub switch puts in new lists. */
  readonly data: LiveData = Object.assign(this.live.data, { clock: this.hub.clock });

  get unassignedDevices() {
    return this.live.unassignedDevices;
  }

  /**
   * The setter matters as much as the getter: assigning a new list here has to reach LiveState,
   * which holds the state. A plain field would leave the two with different lists after the first
   * assignment.
   */
  set unassignedDevices(devices) {
    this.live.unassignedDevices = devices;
  }

  get skipUnassignedDevices() {
    return this.live.skipUnassignedDevices;
  }

  set skipUnassignedDevices(devices) {
    this.live.skipUnassignedDevices = devices;
  }

  /** A page is in edit mode: notices of changed devices wait. */
  get changeModeValue(): boolean {
    return this.live.changeModeValue;
  }

  set changeModeValue(on: boolean) {
    this.live.changeModeValue = on;
  }

  get statsDevices() {
    return this.live.statsDevices;
  }

  // Live state: operations
  refreshNext(): void {
    this.live.refreshNext();
  }

  askForRoom(device: UnassignedDevice): void {
    this.live.askForRoom(device);
  }

  forgetDevices(idents: ReadonlySet<string>): void {
    this.live.forgetDevices(idents);
  }

  setStatsDevices(device: Pick<RoomDevice, 'device_id' | 'functions'>, on: boolean): void {
    this.live.setStatsDevices(device, on);
  }

  updateStatsDevices(
    device: Pick<RoomDevice, 'device_id'>,
    chart: Pick<DeviceFunction, 'device_function_id' | 'kind' | 'device'>,
    period: number,
    start?: Date | string | null,
    finish?: Date | string | null,
  ): void {
    this.live.updateStatsDevices(device, chart, period, start, finish);
  }

  statsPeriod(
    device: Pick<RoomDevice, 'device_id'>,
    chart: Pick<DeviceFunction, 'device_function_id' | 'kind' | 'device'>,
  ): StatsPeriodEntry | undefined {
    // Undefined is a possible result, so callers need a fallback for a chart without an entry.
    return this.live.statsPeriod(device, chart);
  }

  getStats(): void {
    this.live.getStats();
  }

  /**
   * These streams belong to LiveState. They are picked up once, so a function put in its place
   * there later would not be noticed here.
   */
  readonly refreshSub = this.live.refreshSub;
  readonly refreshExSub = this.live.refreshExSub;
  readonly sunSub = this.live.sunSub;
  readonly summarySub = this.live.summarySub;
  readonly roomSensorsSub = this.live.roomSensorsSub;
  readonly statsSub = this.live.statsSub;
  readonly logsSub = this.live.logsSub;
  readonly eventsSub = this.live.eventsSub;
  readonly deviceHealthSub = this.live.deviceHealthSub;
  readonly findDeviceSub = this.live.findDeviceSub;
  readonly findWifiSub = this.live.findWifiSub;
  readonly videoSub = this.live.videoSub;
  readonly deviceUpdateSub = this.live.deviceUpdateSub;
  readonly settingsUpdateSub = this.live.settingsUpdateSub;
  readonly customSettingsUpdateSub = this.live.customSettingsUpdateSub;
  readonly customDataUpdateSub = this.live.customDataUpdateSub;
  readonly dashboardCameraSub = this.live.dashboardCameraSub;
  readonly streamStartedSub = this.live.streamStartedSub;
  readonly downloadProgressSub = this.live.downloadProgressSub;

  // Request tunnel
  readonly pendingRequests = this.tunnel.pendingRequests;
  /**
   * Passes on each reply before it is matched to a request, so subscribers also see progress
   * reports and replies whose request is gone. An empty reply arrives as an empty object. It is a
   * plain Subject underneath: late subscribers get nothing that came earlier.
   */
  readonly requestSub = this.tunnel.requestSub;

  /**
   * With no authenticated connection the tunnel tries again every 250 ms until the limit, 60
   * seconds unless options.timeout says otherwise: about 240 tries, with the missing connection
   * logged at most every 5 seconds per request. When onPluginProgress is given, each progress
   * report starts the limit afresh. T is the caller's claim; the reply's body is not checked
   * against it.
   */
  sendRequest<T = unknown>(
    method: TunnelRequest['method'],
    path: string,
    body?: unknown,
    options?: RequestOptions | null,
  ): Promise<T> {
    // The tunnel's own promise must go back as it is. isSent and withdraw look requests up by that
    // very object, so making this method async or adding a then would hand out a promise they do
    // not know.
    return this.tunnel.sendRequest<T>(method, path, body, options);
  }

  /**
   * A promise the tunnel does not know counts as sent, the careful answer. A read counts as unsent
   * even after it went out. A change counts as sent once it was emitted, and still does after it
   * lost its connection, because its retryCount is then above zero.
   */
  isSent(answer: Promise<unknown>): boolean {
    return this.tunnel.isSent(answer);
  }

  /**
   * Does nothing for a change that has gone out. A read can be withdrawn while its reply is under
   * way; the late reply then finds no entry and is dropped. On a promise that has settled already
   * the rejection has no effect.
   */
  withdraw(answer: Promise<unknown>): void {
    this.tunnel.withdraw(answer);
  }

  /**
   * The connection that a send would take right now, or null when none is authenticated. A request
   * already sent keeps the connection it went out on.
   */
  requestConnection(): HubConnection | null {
    return this.tunnel.requestConnection();
  }

  /**
   * Compares by identity, and a request that still waits to be sent has no connection. Such a
   * request therefore counts for neither the local nor the cloud connection.
   */
  hasPendingRequests(connection: HubConnection): boolean {
    return this.tunnel.hasPendingRequests(connection);
  }

  /**
   * Stops both timers and drops the entry but settles nothing: the caller's promise stays open
   * unless resolve or reject is called on the request as well. Deleting from the map directly
   * would leave the timers running. When the local connection is up and no request waits on the
   * cloud one, this also schedules the cloud unsubscribe.
   */
  clearPendingRequest(id: string): void {
    this.tunnel.clearPendingRequest(id);
  }

  /**
   * Reads and requests marked repeatable are detached from the lost connection and sent again
   * after 250 ms. Others stay tied to it, waiting for a reply or their limit, since repeating them
   * could do the work twice. The limit is not renewed: a read sent at 0 s and detached at 40 s has
   * 20 of its 60 seconds left.
   */
  retryPendingRequests(connection: HubConnection, reason: 'disconnect' | 'unsubscribe'): void {
    this.tunnel.retryPendingRequests(connection, reason);
  }

  // Hub calls
  get supportsEmbeddedScriptsApi(): boolean {
    return this.calls.supportsEmbeddedScriptsApi;
  }

  /**
   * From here on each call is the function HubCalls defines, with its parameters and result type
   * inferred from there. A new call must be added there first and then copied here to be reachable
   * through this service.
   */
  readonly getZoneDevices = this.calls.getZoneDevices;
  readonly getZones = this.calls.getZones;
  readonly addZone = this.calls.addZone;
  readonly saveZone = this.calls.saveZone;
  readonly deleteZone = this.calls.deleteZone;
  readonly changeZonePosition = this.calls.changeZonePosition;
  readonly changePosition = this.calls.changePosition;
  readonly getRefDeviceGroups = this.calls.getRefDeviceGroups;
  readonly getRefMeasure = this.calls.getRefMeasure;
  readonly getRefPowerPurpose = this.calls.getRefPowerPurpose;
  readonly getUsers = this.calls.getUsers;
  readonly saveUser = this.calls.saveUser;
  readonly deleteUser = this.calls.deleteUser;
  readonly getUserRoles = this.calls.getUserRoles;
  readonly saveRole = this.calls.saveRole;
  readonly deleteRole = this.calls.deleteRole;
  readonly getUserSessions = this.calls.getUserSessions;
  readonly activateUserSession = this.calls.activateUserSession;
  readonly deleteUserSession = this.calls.deleteUserSession;
  readonly getScripts = this.calls.getScripts;
  readonly getScript = this.calls.getScript;
  readonly getScriptCatalog = this.calls.getScriptCatalog;
  readonly saveScript = this.calls.saveScript;
  readonly deleteScript = this.calls.deleteScript;
  readonly runScript = this.calls.runScript;
  readonly getActions = this.calls.getActions;
  readonly saveAction = this.calls.saveAction;
  readonly deleteAction = this.calls.deleteAction;
  readonly setActionActive = this.calls.setActionActive;
  readonly getEvents = this.calls.getEvents;
  readonly getEventsUnreadCount = this.calls.getEventsUnreadCount;
  readonly readEvents = this.calls.readEvents;
  readonly requestEventAction = this.calls.requestEventAction;
  readonly getStatsNew = this.calls.getStatsNew;
  readonly getDevicesEx = this.calls.getDevicesEx;
  readonly getDevicesList = this.calls.getDevicesList;
  readonly getDeviceDetails = this.calls.getDeviceDetails;
  readonly addDevice = this.calls.addDevice;
  readonly saveDevice = this.calls.saveDevice;
  readonly deleteDevice = this.calls.deleteDevice;
  readonly saveUnassignedDevice = this.calls.saveUnassignedDevice;
  readonly deviceCommand = this.calls.deviceCommand;
  readonly previewDeviceSettings = this.calls.previewDeviceSettings;
  readonly getDeviceMerge = this.calls.getDeviceMerge;
  readonly findDevice = this.calls.findDevice;
  readonly scanWifi = this.calls.scanWifi;
  readonly getCustomData = this.calls.getCustomData;
  readonly addCustomData = this.calls.addCustomData;
  readonly updateCustomData = this.calls.updateCustomData;
  readonly deleteCustomData = this.calls.deleteCustomData;
  readonly getVersion = this.calls.getVersion;
  readonly getCustomSettings = this.calls.getCustomSettings;
  readonly saveSettings = this.calls.saveSettings;
  readonly saveCloud = this.calls.saveCloud;
  readonly updateHomeKitURI = this.calls.updateHomeKitURI;
  readonly restartHomeKit = this.calls.restartHomeKit;
  readonly homeKitCommand = this.calls.homeKitCommand;
  readonly restart = this.calls.restart;
  readonly reboot = this.calls.reboot;
  readonly forceUpdate = this.calls.forceUpdate;
  readonly getNetwork = this.calls.getNetwork;
  readonly saveNetwork = this.calls.saveNetwork;
  readonly getIntercom = this.calls.getIntercom;
  readonly getAssistant = this.calls.getAssistant;
  readonly getPlugins = this.calls.getPlugins;
  readonly savePlugins = this.calls.savePlugins;
  readonly getSettings = this.calls.getSettings;
  readonly getAssistantEx = this.calls.getAssistantEx;
  readonly getDevices = this.calls.getDevices;
  readonly updateDevices = this.calls.updateDevices;
}
