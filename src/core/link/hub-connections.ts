import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { Socket } from 'socket.io-client';
import { BackendService } from '../cloud/backend.service';
import { ENVIRONMENT } from '../environment';
import { ErrorService } from '../log/error.service';
import { Platform } from '../platform/platform';
import { AuthenticateReply, HubException, PostDataCommand, PostDataReply } from '../records/hub';
import { StorageService } from '../store/storage.service';
import { introduction, TOKEN_ERRORS, userId } from './authenticate-request';
import { describeDevice } from './describe-device';
import { describeError, dialHub, endIfDead, HubConnection, newConnection } from './hub-connection';
import { HubMessages } from './hub-messages';
import { HubReach } from './hub-reach';
import { Message, Outbox } from './outbox';
import { Timer } from './timer';

/** Requests that wait for a reply hold their connection open, and move on when it is lost. */
export interface WaitingRequests {
  hasPendingRequests(connection: HubConnection): boolean;
  retryPendingRequests(connection: HubConnection, reason: 'disconnect' | 'unsubscribe'): void;
}

const CHECK = 10_000;
const CHECK_AFTER_DISCONNECT = 1000;
const CLOUD_CLOSE = 250;
const TOKEN_QUIET = 250;

/**
 * The two ways to the hub: its own address, and the cloud relay while that one is down. All of it runs outside
 * Angular's zone, which a handler enters when there is something to see.
 */
export class HubConnections {
  readonly connections = {
    local: newConnection('local', this.zone),
    cloud: newConnection('cloud', this.zone),
  };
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
  private readonly outbox = new Outbox(
    this.zone,
    (message) => this.emitOnAuthenticated(message),
    (message) => this.tellNotSent(message),
  );

  /** The request tunnel, once it is there. */
  waitingRequests?: WaitingRequests;

  private readonly messages = new HubMessages(this.storage, this.zone);
  readonly usage = this.messages.usage;
  readonly clock = this.messages.clock;
  readonly on = this.messages.on;
  readonly onOutside = this.messages.onOutside;

  private readonly authSubject = new Subject<AuthenticateReply>();
  private readonly errorSubject = new Subject<HubException>();
  private readonly postDataSubject = new Subject<PostDataReply>();
  private readonly connectSubject = new Subject<{ otherHome: boolean }>();
  private readonly leaveSubject = new Subject<void>();
  private readonly disconnectSubject = new Subject<void>();
  private readonly cloudCloseTimer = new Timer(this.zone);
  private readonly tokenTimer = new Timer(this.zone);
  /** The hub that the link was last made to, and the user there. */
  private home?: string;

  readonly authSub = () => this.authSubject.asObservable();
  readonly errorSub = () => this.errorSubject.asObservable();
  readonly postDataSub = () => this.postDataSubject.asObservable();
  /** Before the link to a hub is made anew. */
  readonly connectSub = () => this.connectSubject.asObservable();
  /** The hub is about to be left on purpose: the last chance to tell it something. */
  readonly leaveSub = () => this.leaveSubject.asObservable();
  /** The hub was left on purpose: for another one, or by signing out. Lost connections are not told. */
  readonly disconnectSub = () => this.disconnectSubject.asObservable();

  constructor(
    private readonly storage: Pick<
      StorageService,
      | 'email'
      | 'encrypt'
      | 'decrypt'
      | 'seals'
      | 'device_id'
      | 'push_token'
      | 'deviceIdOrRandomId'
      | 'settings'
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
    zone.runOutsideAngular(() => {
      addEventListener('online', () => this.dialNow());
      addEventListener('visibilitychange', () => this.connectionsArr.forEach(endIfDead));
    });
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

  /** The hub's own address is in use, or about to be. */
  get protoLocal(): boolean {
    return this.current === this.connections.local;
  }

  get socket(): Socket | null {
    return this.current?.socket ?? null;
  }

  private get current(): HubConnection | undefined {
    return this.authenticated ?? this.connectionsArr.find(({ proto }) => proto);
  }

  /** Where all goes out: fully up, the hub's own address first. */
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
    const home = `${serverId} ${this.storage.email}`;
    this.connectSubject.next({ otherHome: this.home !== undefined && this.home !== home });
    this.home = home;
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
    this.leaveSubject.next();
    this.authenticatedUserId = null;
    this.errors.log('disconnect-all');
    this.connectionsArr.forEach((connection) => this.disconnectSocket(connection));
    this.outbox.clear();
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

  /** What the hub and the relay complain of: the program hears of it, and people unless it passes by itself. */
  onException(connection: HubConnection | null | undefined, exception: HubException): void {
    const { name, message, code, server_id, timeout } = exception;
    if (code === 'GATEWAY_NOT_CONNECTED_CLOUD' && connection?.type === 'cloud') return;
    this.errorSubject.next(exception);
    if (TOKEN_ERRORS.includes(name ?? '')) return;
    // In a friend's house somebody else's hub may have the home's address: while the relay serves, its refusal is no news.
    if (connection && !connection.connected && this.connected) return;
    this.errors.onException('error', message, code, server_id, timeout);
  }

  send(event: string, payload?: unknown): void {
    this.sendEx(null, event, payload);
  }

  /** Seals and emits; all events but "authenticate" wait up to 5 s for the hub to let the client in. */
  sendEx(connection: HubConnection | null | undefined, event: string, payload?: unknown): void {
    const target = connection ?? this.current;
    if (!target) console.error('Connection not found');
    // A line that turns out to be dead is no loss: the next one begins with a sign-in of its own.
    else if (event === 'authenticate') this.emit(target, event, payload);
    else this.outbox.add({ event, payload, connection });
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

  /**
   * Waits also for a line: a phone that wakes up finds its own cut, and is tapped before the next one stands. The command
   * goes out first: hubs and pages live with an answer to a command that has none.
   */
  postData(command: PostDataCommand, notSent?: () => void): void {
    this.outbox.add({ event: 'post-data', payload: command, notSent });
    if (command.data && !command.data['command']) throw new Error('Command not defined');
  }

  private emitOnAuthenticated({ event, payload, connection }: Message): boolean {
    const line = connection ?? this.authenticated;
    return !!line?.proto && line.connected && this.emit(line, event, payload);
  }

  private tellNotSent({ event, payload, notSent }: Message): void {
    if (event !== 'post-data') return;
    const id = (payload as PostDataCommand).data?.['id'];
    this.zone.run(() => {
      this.postDataSubject.next({ id, error: 'Not connected' });
      notSent?.();
    });
  }

  readonly getData = (connection?: HubConnection | null) => this.sendEx(connection, 'get-data');
  readonly getSummary = (connection?: HubConnection | null) => this.sendEx(connection, 'get-summary');
  readonly getChannels = (connection?: HubConnection | null) => this.sendEx(connection, 'get-channels');
  readonly getRoomSensors = (connection?: HubConnection | null) =>
    this.sendEx(connection, 'get-room-sensors');

  /** Closes the relay soon, unless requests still wait on it. */
  scheduleCloudUnsubscribe(): void {
    const { cloud } = this.connections;
    this.cloudCloseTimer.start(CLOUD_CLOSE, () => {
      if (!cloud.socket || !this.connectedLocal || !(cloud.subscribe || cloud.connected || cloud.proto))
        return;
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
    this.errors.log(type, 'connect');
    this.usage.add('bytes_in', 'connect'.length);
    void this.backend.getToken().finally(() => {
      if (connection.socket === socket && connection.proto) this.authenticate(connection);
    });
  }

  private onDisconnect(connection: HubConnection, reason: string): void {
    this.errors.log(connection.type, 'disconnect', reason);
    this.usage.add('bytes_in', 'disconnect'.length);
    const wasThere = this.connected;
    this.zone.run(() => {
      connection.connected = false;
      connection.proto = false;
    });
    if (wasThere && !this.connected) this.reach.watch(new Date());
    this.waitingRequests?.retryPendingRequests(connection, 'disconnect');
    // Both: where the hub's own address has gone, the relay is there to take over.
    for (const line of this.connectionsArr) this.autoConnect(line, CHECK_AFTER_DISCONNECT);
  }

  /** The network is back. */
  private dialNow(): void {
    for (const connection of this.connectionsArr) {
      if (!connection.socket || connection.proto) continue;
      // A dial from before may still wait for its answer.
      connection.socket.disconnect();
      this.autoConnect(connection, 0);
    }
  }

  /** Looks at a connection until it is fully up; the relay is only dialled while the hub's own address does not serve. */
  private autoConnect(connection: HubConnection, delay = CHECK): void {
    connection.timeout.start(delay, () => {
      const { socket, type, proto, connected } = connection;
      if (!socket || (proto && connected)) return;
      if (proto) {
        this.authenticate(connection);
      } else if (type === 'local' || !this.connectedLocal) {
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
    if (connection.type === 'local') this.unsubscribe(this.connections.cloud);
    this.virtualBatteryDevice = reply.virtual_battery ?? null;
    this.externalUrl = typeof reply.external_url === 'string' ? reply.external_url : '';
    if (reply.version) this.backend.serverVersion = reply.version;
    this.outbox.flush();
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
