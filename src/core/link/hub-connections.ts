import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { Socket } from 'socket.io-client';
import { BackendService } from '../cloud/backend.service';
import { ENVIRONMENT } from '../environment';
import { ErrorService } from '../log/error.service';
import { Platform } from '../platform/platform';
import { AuthenticateReply, HubException, PostDataCommand, PostDataReply } from '../records/hub';
import { StorageService } from '../store/storage.service';
import { introduction } from './authenticate-request';
import { describeDevice } from './describe-device';
import { describeError, dialHub, HubConnection } from './hub-connection';
import { HubMessages } from './hub-messages';
import { HubReach } from './hub-reach';
import { Timer } from './timer';

/** Requests that wait for a reply hold their connection open, and move on when it is lost. */
export interface WaitingRequests {
  hasPendingRequests(connection: HubConnection): boolean;
  retryPendingRequests(connection: HubConnection, reason: 'disconnect' | 'unsubscribe'): void;
}

const CHECK = 10_000;
const CHECK_AFTER_DISCONNECT = 1000;
const SEND_AGAIN = 500;
const SEND_RETRIES = 10;
const CLOUD_CLOSE = 250;
const TOKEN_QUIET = 250;

/**
 * The two ways to the hub: its own address, and the cloud relay while that one is down. All of it runs outside
 * Angular's zone, which a handler enters when there is something to see.
 */
export class HubConnections {
  readonly connections = { local: this.newConnection('local'), cloud: this.newConnection('cloud') };
  readonly connectionsArr = [this.connections.local, this.connections.cloud];

  serverId = '';
  serverUrl = '';
  serverName = '';
  serverCloudAutoConnect = false;
  serverNotification = true;
  cloudCryptoEx = false;
  cloudCryptoKey = '';

  authenticatedUserId: number | null = null;
  externalUrl = '';
  virtualBatteryDevice: { ident: string; path: string } | null = null;
  readonly deviceInfo = describeDevice(navigator.userAgent);

  readonly reach = new HubReach(this.zone, () => this.connected);

  /** The request tunnel, once it is there. */
  waitingRequests?: WaitingRequests;

  private readonly messages = new HubMessages(this.storage, this.zone);
  readonly usage = this.messages.usage;
  readonly on = this.messages.on;
  readonly onOutside = this.messages.onOutside;

  private readonly authSubject = new Subject<AuthenticateReply>();
  private readonly errorSubject = new Subject<HubException>();
  private readonly postDataSubject = new Subject<PostDataReply>();
  private readonly connectSubject = new Subject<{ otherHub: boolean }>();
  private readonly disconnectSubject = new Subject<void>();
  private readonly cloudCloseTimer = new Timer(this.zone);
  private readonly tokenTimer = new Timer(this.zone);

  readonly authSub = () => this.authSubject.asObservable();
  readonly errorSub = () => this.errorSubject.asObservable();
  readonly postDataSub = () => this.postDataSubject.asObservable();
  /** Before the link to a hub is made anew. */
  readonly connectSub = () => this.connectSubject.asObservable();
  /** The hub was left on purpose: for another one, or by signing out. Lost connections are not told. */
  readonly disconnectSub = () => this.disconnectSubject.asObservable();

  constructor(
    private readonly storage: Pick<
      StorageService,
      'encrypt' | 'decrypt' | 'device_id' | 'push_token' | 'deviceIdOrRandomId' | 'settings'
    >,
    private readonly backend: Pick<
      BackendService,
      'token' | 'getToken' | 'tokenChangeSub' | 'clientVersion' | 'serverVersion'
    >,
    private readonly errors: Pick<ErrorService, 'log' | 'onException'>,
    private readonly zone: NgZone,
    private readonly platform: Pick<Platform, 'name'>,
    private readonly dial = dialHub,
  ) {
    this.on<AuthenticateReply | null>('authenticate', (reply, connection) =>
      this.onAuthenticate(connection, reply ?? {}),
    );
    this.on<HubException | null>('exception', (exception, connection) =>
      this.onException(connection, exception ?? {}),
    );
    this.on<PostDataReply>('post-data', (reply) => this.postDataSubject.next(reply));
    this.onOutside('channels', (channels, connection) =>
      this.sendEx(connection, 'subscribe-to-channel', channels),
    );
    backend.tokenChangeSub().subscribe(({ oldToken, newToken }) => this.onTokenChange(oldToken, newToken));
  }

  get connected(): boolean {
    return this.connectedLocal || this.connectedCloud;
  }

  get connectedLocal(): boolean {
    return this.connections.local.connected;
  }

  get connectedCloud(): boolean {
    return this.connections.cloud.connected;
  }

  get protoLocal(): boolean {
    return this.connections.local.proto;
  }

  get socket(): Socket | null {
    return this.current?.socket ?? null;
  }

  /** Where events go out: by transport, so that a command waits for an authentication that is under way. */
  private get current(): HubConnection | undefined {
    return this.connectionsArr.find(({ proto }) => proto);
  }

  /** Where requests go out: fully up, the hub's own address first. */
  get authenticated(): HubConnection | undefined {
    return this.connectionsArr.find(({ proto, connected }) => proto && connected);
  }

  connect(
    serverId: string,
    url: string,
    cloudAutoConnect = false,
    notification = true,
    name = '',
    cloudCryptoEx = false,
    cloudCryptoKey = '',
  ): void {
    this.connectSubject.next({ otherHub: serverId !== this.serverId });
    this.externalUrl = '';
    this.virtualBatteryDevice = null;
    this.serverId = serverId;
    this.serverUrl = url;
    this.serverCloudAutoConnect = cloudAutoConnect;
    this.serverNotification = notification;
    this.serverName = name;
    this.cloudCryptoEx = cloudCryptoEx;
    this.cloudCryptoKey = cloudCryptoKey;
    this.disconnect();
    this.reach.watch();

    const { local, cloud } = this.connections;
    local.url = url;
    cloud.url = ENVIRONMENT.main_url;
    this.open(local);
    if (cloudAutoConnect) this.open(cloud);
  }

  disconnect(): void {
    this.authenticatedUserId = null;
    this.errors.log('disconnect-all');
    this.connectionsArr.forEach((connection) => this.disconnectSocket(connection));
    this.reach.forget();
    this.disconnectSubject.next();
  }

  authenticate(connection: HubConnection | null = this.current ?? null): void {
    if (connection) connection.token = this.backend.token;
    this.sendEx(connection, 'authenticate', {
      device_id: this.storage.deviceIdOrRandomId,
      device_info: this.deviceInfo,
      token: this.backend.token,
      ...(this.cloudCryptoEx && { key: this.cloudCryptoKey }),
    });
  }

  send(event: string, payload?: unknown): void {
    this.sendEx(null, event, payload);
  }

  /** Seals and emits; all events but "authenticate" wait up to 5 s for the connection to be authenticated. */
  sendEx(connection: HubConnection | null | undefined, event: string, payload?: unknown, attempt = 0): void {
    const target = connection ?? this.current;
    if (!target) {
      console.error('Connection not found');
      return;
    }
    const { socket } = target;
    const isSignIn = event === 'authenticate';
    const isUp = target.connected && target.proto;
    if ((isSignIn || isUp) && this.emit(target, event, payload)) return;
    // The next line begins with a sign-in of its own.
    if (isSignIn || attempt >= SEND_RETRIES) return;
    // Another socket is another hub: what was meant for the first one must not reach it.
    const again = () => target.socket === socket && this.sendEx(target, event, payload, attempt + 1);
    this.zone.runOutsideAngular(() => setTimeout(again, SEND_AGAIN));
  }

  /** Sends at once. False when the line has turned out to be dead: then nothing has gone out. */
  emit({ socket }: HubConnection, event: string, payload?: unknown): boolean {
    const inPlain =
      event === 'authenticate'
        ? introduction(this, this.storage, this.backend, this.platform.name)
        : undefined;
    return this.zone.runOutsideAngular(
      () => socket !== null && this.messages.emit(socket, event, payload, inPlain),
    );
  }

  /** The command goes out first: hubs and pages live with an answer to a command that has none. */
  postData(command: PostDataCommand): void {
    const isComing = !this.current && !this.reach.away && this.connections.local.socket;
    if (isComing) this.postLater(command);
    else this.send('post-data', command);
    if (command.data && !command.data['command']) throw new Error('Command not defined');
  }

  /** A phone that wakes up finds its line cut, and is tapped before the next one stands. */
  private postLater(command: PostDataCommand): void {
    const { socket } = this.connections.local;
    const tryAgain = () => {
      if (this.connections.local.socket !== socket) return;
      if (this.current) this.send('post-data', command);
      else if (!this.reach.away) this.postLater(command);
      else this.zone.run(() => this.postDataSubject.next({ id: command.data['id'], error: 'Not connected' }));
    };
    this.zone.runOutsideAngular(() => setTimeout(tryAgain, SEND_AGAIN));
  }

  readonly getData = (connection?: HubConnection | null) => this.sendEx(connection, 'get-data');
  readonly getSummary = (connection?: HubConnection | null) => this.sendEx(connection, 'get-summary');
  readonly getChannels = (connection?: HubConnection | null) => this.sendEx(connection, 'get-channels');
  readonly getRoomSensors = (connection?: HubConnection | null) =>
    this.sendEx(connection, 'get-room-sensors');

  onException(connection: HubConnection | null | undefined, exception: HubException): void {
    if (exception.code === 'GATEWAY_NOT_CONNECTED_CLOUD' && connection?.type === 'cloud') return;
    this.errorSubject.next(exception);
    if (exception.name === 'TokenExpiredError') return;
    const { message, code, server_id, timeout } = exception;
    this.errors.onException('error', message, code, server_id, timeout);
  }

  /** Closes the relay soon, unless requests still wait on it. */
  scheduleCloudUnsubscribe(): void {
    const { cloud } = this.connections;
    this.cloudCloseTimer.start(CLOUD_CLOSE, () => {
      if (!cloud.socket || !this.protoLocal || !(cloud.subscribe || cloud.connected || cloud.proto)) return;
      if (this.waitingRequests?.hasPendingRequests(cloud)) this.scheduleCloudUnsubscribe();
      else this.unsubscribe(cloud, true);
    });
  }

  private open(connection: HubConnection): void {
    connection.socket = this.zone.runOutsideAngular(() => this.dial(connection.url));
    this.subscribe(connection);
    this.autoConnect(connection);
  }

  private subscribe(connection: HubConnection): void {
    const { socket, type } = connection;
    if (!socket) return;
    this.errors.log(type, 'subscribe');
    connection.subscribe = true;

    // A socket that was dropped while it still dialled must not speak for the hub that came after it.
    const listen = (event: string, work: (payload: unknown) => void) =>
      socket.on(event, (payload: unknown) => {
        if (connection.socket === socket) this.guard(() => work(payload));
      });
    listen('connect', () => this.onConnect(connection));
    listen('disconnect', (reason) => this.onDisconnect(connection, String(reason)));
    listen('connect_error', (error) => this.errors.log(describeError(error as Error | undefined)));
    for (const event of this.messages.events) {
      listen(event, (payload) => this.messages.receive(connection, event, payload));
    }
  }

  private onConnect(connection: HubConnection): void {
    const { socket, type } = connection;
    connection.connected = false;
    connection.proto = true;
    if (type === 'local') this.unsubscribe(this.connections.cloud);
    this.errors.log(type, 'connect');
    this.messages.receive(connection, 'connect');
    void this.backend.getToken().finally(() => {
      if (connection.socket === socket && connection.proto) this.authenticate(connection);
    });
  }

  private onDisconnect(connection: HubConnection, reason: string): void {
    this.errors.log(connection.type, 'disconnect', reason);
    this.messages.receive(connection, 'disconnect');
    if (this.connected) this.reach.lastSeen = new Date();
    this.zone.run(() => {
      connection.connected = false;
      connection.proto = false;
    });
    this.reach.watch();
    this.waitingRequests?.retryPendingRequests(connection, 'disconnect');
    this.autoConnect(connection, CHECK_AFTER_DISCONNECT);
  }

  /** Looks at a connection until it is fully up; the relay is only dialled while the hub's own address is down. */
  private autoConnect(connection: HubConnection, delay = CHECK): void {
    connection.timeout.start(delay, () => {
      const { socket, type, proto, connected } = connection;
      if (!socket || (proto && connected)) return;
      if (proto) {
        this.authenticate(connection);
      } else if (type === 'local' || !this.protoLocal) {
        console.log(`${type} autoConnect`);
        if (!connection.subscribe) this.subscribe(connection);
        socket.connect();
      }
      this.autoConnect(connection);
    });
  }

  /** Closes the transport. The socket stays, so that the reconnect check can open it again. */
  private unsubscribe(connection: HubConnection, force = false): void {
    const { socket, type } = connection;
    if (!socket) return;
    if (!force && type === 'cloud' && this.waitingRequests?.hasPendingRequests(connection)) {
      this.errors.log('[socket-request-failover] delay cloud unsubscribe: pending requests');
      this.scheduleCloudUnsubscribe();
      return;
    }
    this.errors.log(type, 'unsubscribe');
    this.close(connection);
    this.waitingRequests?.retryPendingRequests(connection, 'unsubscribe');
  }

  private disconnectSocket(connection: HubConnection): void {
    this.errors.log(connection.type, 'disconnectSocket');
    this.close(connection);
    connection.socket = null;
    // Closing has just started it.
    connection.timeout.stop();
  }

  /** Also ends a dial that is under way. The disconnect handler still runs: fail-over and reconnect check hang on it. */
  private close(connection: HubConnection): void {
    connection.socket?.disconnect();
    connection.socket?.off();
    connection.subscribe = false;
    connection.proto = false;
    connection.connected = false;
  }

  private onAuthenticate(connection: HubConnection, reply: AuthenticateReply): void {
    this.authenticatedUserId = userId(reply.user_id);
    connection.connected = true;
    this.reach.away = false;
    this.virtualBatteryDevice = reply.virtual_battery ?? null;
    this.externalUrl = typeof reply.external_url === 'string' ? reply.external_url : '';
    if (reply.version) this.backend.serverVersion = reply.version;
    this.getData(connection);
    this.getSummary(connection);
    this.getChannels(connection);
    this.getRoomSensors(connection);
    this.authSubject.next(reply);
  }

  private onTokenChange(oldToken: string | undefined, newToken: string | undefined): void {
    if (!newToken || newToken === oldToken) return;
    this.tokenTimer.start(TOKEN_QUIET, () => {
      const { token } = this.backend;
      if (!token) return;
      // One that has just come up has said it already: all that the hub tells would come twice.
      const due = this.connectionsArr.filter((connection) => connection.proto && connection.token !== token);
      due.forEach((connection) => this.authenticate(connection));
    });
  }

  private newConnection(type: HubConnection['type']): HubConnection {
    const timeout = new Timer(this.zone);
    return { type, url: '', socket: null, proto: false, connected: false, subscribe: false, timeout };
  }

  /** An error in one event must not cost the events behind it; the application's error handler gets to know. */
  private guard(work: () => void): void {
    try {
      work();
    } catch (error) {
      this.zone.runGuarded(() => {
        throw error;
      });
    }
  }
}

/** A whole number above 0, also as text. */
function userId(value: unknown): number | null {
  const id = typeof value === 'string' ? Number(value) : value;
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : null;
}
