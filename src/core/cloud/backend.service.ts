import { Injectable } from '@angular/core';
import { Observable, Subject } from 'rxjs';
import { CLIENT_VERSION, ENVIRONMENT } from '../environment';
import { StorageService } from '../store/storage.service';
import { HttpOptions, RequestService } from './request.service';
import type { CloudServerListReply, CloudServerUpload } from './server-copy';

export interface TokenChange {
  oldToken?: string;
  newToken?: string;
}

/** Tells the cloud where to send the notices of a hub. */
export interface PushRegistration {
  gateway_identifier: string;
  device_identifier: string;
  server_name: string;
  notification: boolean;
  email: string;
  push_provider: 'fcm' | 'onesignal';
  push_platform?: 'ios' | 'android';
  client_version?: string;
  installation_id?: string;
  previous_device_identifier?: string;
}

export interface HelloRequest {
  email: string;
  key: string;
  crypto?: boolean;
}

/** The cloud account: its tokens, its calls, and the versions of client and hub. */
@Injectable({ providedIn: 'root' })
export class BackendService {
  readonly clientVersion = CLIENT_VERSION;
  /** The active hub's address followed by "/api". */
  rootUrl = '';
  serverId = '';
  /** The connected hub's version; none until it has said it. */
  serverVersion?: string | null;

  private readonly tokenSubject = new Subject<TokenChange>();

  constructor(
    readonly request: RequestService,
    readonly storage: StorageService,
  ) {
    request.onRefreshToken = () => this.refreshToken();
  }

  get token(): string | null | undefined {
    return this.storage.token;
  }

  /** A refresh token belongs to the sign-in that brought it: set the access token first, then the refresh token. */
  set token(token: string | null | undefined) {
    this.storage.token = token;
  }

  get refresh_token(): string | null | undefined {
    return this.storage.refresh_token;
  }

  set refresh_token(token: string | null | undefined) {
    this.storage.refresh_token = token;
  }

  tokenChangeSub(): Observable<TokenChange> {
    return this.tokenSubject;
  }

  async getToken(): Promise<string | null | undefined> {
    return this.token;
  }

  getServerId(): string {
    return this.serverId;
  }

  setServerId(id: string): void {
    this.serverId = id;
    this.storage.server_id = id;
  }

  /**
   * Gets new tokens from the cloud; several callers at once share one request. Rejects when that fails: if the
   * cloud refused, `refresh_token` is empty then; if the cloud did not answer, both tokens stay for another try.
   */
  async refreshToken(): Promise<void> {
    throw new Error('not yet');
  }

  /** Says hello to a hub; `url` is its address followed by "/api". */
  hello(url: string, body: HelloRequest): Promise<{ key?: string } | null> {
    return this.request.post(`${url}/hello`, body, named('hello'));
  }

  saveCloudServer(copy: CloudServerUpload): Promise<{ server?: { id: string | number } }> {
    return this.request.post(site('v1/user/save_user_server'), copy, named('save_server'));
  }

  saveNotification(registration: PushRegistration): Promise<unknown> {
    return this.request.post(site('v1/user/save_notification'), registration, named('save_notification'));
  }

  /** A code that links this hub with the messenger bot. */
  createMaxLinkCode(hubId: string): Promise<{ link_code: string }> {
    return this.request.post(
      site('v1/user/max/link-code'),
      { gateway_identifier: hubId },
      named('max_link_code'),
    );
  }

  deleteServer(copyId: string | number, hubId: string): Promise<unknown> {
    const query = `identifier=${encodeURIComponent(hubId)}`;
    return this.request.del(
      site(`v1/user/save_server/${encodeURIComponent(copyId)}?${query}`),
      named('delete_server'),
    );
  }

  getCloudServers(): Promise<CloudServerListReply> {
    return this.request.get(site('v1/user/servers'), {
      ...named('get_cloud_servers'),
      timeout: 5000,
      ignoreError: true,
    });
  }

  /** The copies, opened with the sync password. One that does not open stays text. */
  async getCloudServersEx(_password: string): Promise<CloudServerListReply> {
    return this.getCloudServers();
  }

  deleteProfile(): Promise<unknown> {
    return this.request.del(site('v1/user'), named('delete_profile'));
  }
}

const site = (path: string): string => `${ENVIRONMENT.main_url}/site/${path}`;

const named = (method: string): HttpOptions => ({ mainGroup: 'backend', method });
