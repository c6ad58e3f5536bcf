import { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { BackendService } from '../cloud/backend.service';
import { jsonStringify } from '../helpers/json';
import { redactField } from '../helpers/redact';
import { ErrorService } from '../log/error.service';
import { RequestOptions, TunnelRequest, TunnelResponse } from '../records/hub';
import { randomHex } from './envelope';
import { HubConnection } from './hub-connection';
import { HubConnections, WaitingRequests } from './hub-connections';
import { Timer } from './timer';

export interface PendingRequest {
  id: string;
  payload: TunnelRequest;
  /** Where it was last sent; none while a send is due. */
  connection: HubConnection | null;
  timeout: Timer;
  /** The same by the clock: timers stand still while a device sleeps. */
  until: number;
  retryTimeout: Timer;
  /** How often it moved on from a lost connection. */
  retryCount: number;
  lastNoConnectionLogAt: number;
  /** Asking again changes nothing. */
  repeatable: boolean;
  progress(list: unknown[]): void;
  resolve(body: unknown): void;
  reject(error?: unknown): void;
}

const TIME_LIMIT = 60_000;
const SEND_AGAIN = 250;
const LOG_QUIET = 5000;
const LOG = '[socket-request-failover]';

/** The hub's REST calls, carried by "request" events and matched by id. */
export class RequestTunnel implements WaitingRequests {
  readonly pendingRequests = new Map<string, PendingRequest>();

  /** By the promise that the caller holds. */
  private readonly byAnswer = new WeakMap<Promise<unknown>, PendingRequest>();
  private readonly requestSubject = new Subject<TunnelResponse>();
  readonly requestSub = () => this.requestSubject.asObservable();

  constructor(
    private readonly hub: Pick<
      HubConnections,
      | 'on'
      | 'emit'
      | 'authenticated'
      | 'connections'
      | 'connectedLocal'
      | 'connectSub'
      | 'scheduleCloudUnsubscribe'
    > & { waitingRequests?: WaitingRequests },
    private readonly backend: Pick<BackendService, 'token'>,
    private readonly errors: Pick<ErrorService, 'log' | 'error' | 'onException'>,
    private readonly zone: NgZone,
  ) {
    hub.waitingRequests = this;
    hub.on<TunnelResponse | null>('request', (response) => this.onResponse(response ?? {}));
    hub.connectSub().subscribe(({ otherHome }) => {
      if (otherHome) this.pendingRequests.forEach((request) => this.giveUp(request));
    });
  }

  /**
   * Resolves with the reply's body. An error reply becomes a notice and rejects with the error; a request that
   * nobody answers in time rejects without a value.
   */
  sendRequest<T = unknown>(
    method: TunnelRequest['method'],
    path: string,
    body?: unknown,
    options?: RequestOptions | null,
  ): Promise<T> {
    const id = randomHex(8);
    const limit = options?.timeout ?? TIME_LIMIT;
    const onProgress = options?.onPluginProgress;
    const payload: TunnelRequest = {
      headers: this.headers,
      method,
      path,
      id,
      body,
      ...(onProgress && { reportPluginProgress: true }),
    };
    let request!: PendingRequest;
    const answer = new Promise<T>((resolve, reject) => {
      request = {
        id,
        payload,
        connection: null,
        timeout: new Timer(this.zone),
        until: Infinity,
        retryTimeout: new Timer(this.zone),
        retryCount: 0,
        lastNoConnectionLogAt: 0,
        repeatable: method === 'get' || options?.repeatable === true,
        progress: (list) => {
          if (!onProgress) return;
          this.startTimeLimit(request, limit);
          onProgress(list);
        },
        resolve: resolve as (body: unknown) => void,
        reject,
      };
      this.pendingRequests.set(id, request);
      this.startTimeLimit(request, limit);
      this.sendPendingRequest(request, 'send');
    });
    this.byAnswer.set(answer, request);
    return answer;
  }

  /** Whether the hub may know of a request; questions change nothing there. */
  isSent(answer: Promise<unknown>): boolean {
    const request = this.byAnswer.get(answer);
    if (!request) return true;
    return request.payload.method !== 'get' && (request.connection !== null || request.retryCount > 0);
  }

  /** Takes back what has not been sent: it rejects without a value. */
  withdraw(answer: Promise<unknown>): void {
    const request = this.byAnswer.get(answer);
    if (!request || this.isSent(answer)) return;
    this.giveUp(request);
  }

  private get headers(): TunnelRequest['headers'] {
    return { Authorization: `Bearer ${this.backend.token ?? ''}` };
  }

  requestConnection(): HubConnection | null {
    return this.hub.authenticated ?? null;
  }

  hasPendingRequests(connection: HubConnection): boolean {
    return [...this.pendingRequests.values()].some((request) => request.connection === connection);
  }

  clearPendingRequest(id: string): void {
    const request = this.pendingRequests.get(id);
    if (!request) return;
    request.timeout.stop();
    request.retryTimeout.stop();
    this.pendingRequests.delete(id);
    if (this.hub.connectedLocal && !this.hasPendingRequests(this.hub.connections.cloud)) {
      this.hub.scheduleCloudUnsubscribe();
    }
  }

  /** Only what may be done twice is asked again: any other request may have done its work already. */
  retryPendingRequests(connection: HubConnection, reason: 'disconnect' | 'unsubscribe'): void {
    for (const request of this.pendingRequests.values()) {
      if (request.connection !== connection) continue;
      const { method, path } = request.payload;
      if (!request.repeatable) {
        this.errors.log(`${LOG} ${reason}: keep non-get request pending ${method} ${path}`);
        continue;
      }
      request.connection = null;
      request.retryCount++;
      this.errors.log(`${LOG} ${reason}: retry ${method} ${path} count=${request.retryCount}`);
      this.sendLater(request, reason);
    }
  }

  private sendPendingRequest(request: PendingRequest, reason: string): void {
    // Changes that have waited for the line longer go first: the last one must be the one that stays.
    for (const other of this.pendingRequests.values()) {
      if (!other.connection && (other === request || other.payload.method !== 'get')) this.emitRequest(other);
    }
    if (request.connection || !this.pendingRequests.has(request.id)) return;
    const now = Date.now();
    if (now - request.lastNoConnectionLogAt >= LOG_QUIET) {
      request.lastNoConnectionLogAt = now;
      const { method, path } = request.payload;
      this.errors.log(`${LOG} ${reason}: no connection for ${method} ${path}`);
    }
    this.sendLater(request, 'no-connection');
  }

  private emitRequest(request: PendingRequest): void {
    const isChange = request.payload.method !== 'get';
    if (isChange && Date.now() > request.until) {
      this.giveUp(request);
      return;
    }
    const connection = this.requestConnection();
    // It may have waited while somebody signed in, or while the token was renewed.
    request.payload.headers = this.headers;
    if (!connection || !this.hub.emit(connection, 'request', request.payload)) return;
    request.connection = connection;
    request.retryTimeout.stop();
  }

  private sendLater(request: PendingRequest, reason: string): void {
    request.retryTimeout.start(SEND_AGAIN, () => this.sendPendingRequest(request, reason));
  }

  private startTimeLimit(request: PendingRequest, limit: number): void {
    request.until = Date.now() + limit;
    request.timeout.start(limit, () => {
      const { method, path } = request.payload;
      console.log(`${method} ${path} timeout`);
      this.giveUp(request);
    });
  }

  private giveUp(request: PendingRequest): void {
    this.clearPendingRequest(request.id);
    this.zone.run(() => request.reject());
  }

  private onResponse(response: TunnelResponse): void {
    this.requestSubject.next(response);
    const { id, body, error, pluginProgress } = response;
    const request = this.pendingRequests.get(id as string);
    if (!request) return;
    if (pluginProgress) {
      request.progress(pluginProgress);
      return;
    }
    this.clearPendingRequest(request.id);
    if (!error || body) {
      request.resolve(body);
      return;
    }
    this.errors.error(jsonStringify(response, redactField));
    const text = error.body?.message || error.body?.code || error.message || 'Unknown Error!';
    this.errors.onException('error', text);
    request.reject(error);
  }
}
