import { HttpContext, type HttpErrorResponse } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { firstValueFrom, Observable, Subject } from 'rxjs';
import { CLIENT_VERSION, ENVIRONMENT } from '../environment';
import { Visit } from '../helpers/visit';
import type { ServerFields } from '../servers/server-list';
import { StorageService } from '../store/storage.service';
import { OUTLIVES_PAGE } from './beside-page';
import { oneWindowAtATime } from './one-window';
import { HttpOptions, RequestService } from './request.service';
import type { CloudServerListReply, CloudServerUpload } from './server-copy';

/** What a sign-in brings. */
export interface Tokens {
  token?: string | null;
  refresh_token?: string | null;
}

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
  /** Where the hub in use is, at home and from outside: the line to it knows. */
  hubAddresses = (): string[] => [];
  /** The connected hub's version; none until it has said it. */
  serverVersion?: string | null;

  /** Ends when somebody else signs in, here or in another window. */
  readonly account = new Visit();

  private readonly tokenSubject = new Subject<TokenChange>();
  private refreshing?: Promise<void>;
  /** Whether the store has taken the last ones. */
  private kept = Promise.resolve(true);

  constructor(
    readonly request: RequestService,
    readonly storage: StorageService,
  ) {
    request.onRefreshToken = () => this.refreshToken();
  }

  get token(): string | null | undefined {
    return this.storage.token;
  }

  /**
   * The empty text signs out. A refresh token belongs to the sign-in that brought it, so another access token drops it: set the access
   * token first, then the refresh token.
   */
  set token(token: string | null | undefined) {
    const isOther = (token || '') !== (this.token || '');
    this.takeTokens({ token, refresh_token: isOther ? '' : this.refresh_token });
  }

  get refresh_token(): string | null | undefined {
    return this.storage.refresh_token;
  }

  set refresh_token(token: string | null | undefined) {
    this.takeTokens({ token: this.token, refresh_token: token });
  }

  tokenChangeSub(): Observable<TokenChange> {
    return this.tokenSubject;
  }

  /** The access token, also right after the start, when it has not been read yet. */
  async getToken(): Promise<string | null | undefined> {
    if (this.token === undefined) {
      const stored = await this.storage.getString('token');
      this.storage.token ??= stored;
    }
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
  refreshToken(): Promise<void> {
    const { token } = this;
    // Without locks the store is looked into once more after a refusal.
    this.refreshing ??= oneWindowAtATime('vesk-tokens', () => this.refresh(token)).finally(
      () => (this.refreshing = undefined),
    );
    return this.refreshing;
  }

  /** Both are stored in one step, here or by the caller: whoever finds the one finds the other, too. */
  takeTokens(tokens: Tokens, stored = this.storage.updateAll(TOKENS, () => ({ ...tokens }))): void {
    this.kept = stored.then(
      () => true,
      () => false,
    );
    if (!tokens.token) void this.kept.then((isKept) => isKept || this.forgetTokens());
    this.use(tokens);
  }

  /** Another window has signed in or out, or has renewed the tokens. */
  async followTokens(): Promise<void> {
    // What the store did not take from here is older than what it has now.
    if (!(await this.kept)) this.kept = Promise.resolve(true);
    const stored = await this.readTokens();
    if (stored.token !== undefined) this.use(stored);
  }

  /** Says hello to a hub; `url` is its address followed by "/api". */
  hello(url: string, body: HelloRequest, hubId?: string): Promise<{ key?: string } | null> {
    return this.request.post(`${url}/hello`, body, { mainGroup: 'backend', method: 'hello', hubId });
  }

  saveCloudServer(
    copy: CloudServerUpload,
    hubId?: string,
  ): Promise<{ server?: { id: string | number } } | null> {
    return this.request.post(site('v1/user/save_user_server'), copy, {
      ...this.named('save_server'),
      hubId,
    });
  }

  saveNotification(registration: PushRegistration): Promise<unknown> {
    const hubId = registration.gateway_identifier;
    return this.request.post(site('v1/user/save_notification'), registration, {
      ...this.named('save_notification'),
      hubId,
    });
  }

  /** A code that links this hub with the messenger bot. */
  createMaxLinkCode(hubId: string): Promise<{ link_code: string }> {
    return this.request.post(
      site('v1/user/max/link-code'),
      { gateway_identifier: hubId },
      this.named('max_link_code'),
    );
  }

  deleteServer(copyId: string | number, hubId: string): Promise<unknown> {
    const query = `identifier=${encodeURIComponent(hubId)}`;
    return this.request.del(
      site(`v1/user/save_server/${encodeURIComponent(copyId)}?${query}`),
      this.named('delete_server'),
    );
  }

  async getCloudServers(): Promise<CloudServerListReply> {
    const reply = await this.request.get<CloudServerListReply | null>(site('v1/user/servers'), {
      ...this.named('get_cloud_servers'),
      timeout: 5000,
      ignoreError: true,
    });
    // Whoever takes that for "no copies" makes each of them once more.
    if (!reply) throw new Error('The cloud has said nothing');
    return reply;
  }

  /**
   * The copies, opened with the sync password. Those from before there was one, or under the former one, are sealed anew.
   * One that does not open stays text.
   */
  async getCloudServersEx(password: string, former = password): Promise<CloudServerListReply> {
    const { signal } = this.account;
    // What opens them comes meanwhile: most homes start without.
    const [reply, { openServerCopies, serverCopyKey, writeServerCopy }] = await Promise.all([
      this.getCloudServers(),
      import('./server-copy'),
    ]);
    const { outdated, isWrong } = openServerCopies(reply.servers ?? [], password, former);
    const isSealing = password && !isWrong && !signal.aborted;
    for (const { id, serverData, deletedAt } of isSealing ? outdated : []) {
      if (deletedAt) continue;
      const sealed = writeServerCopy(serverData as ServerFields, serverCopyKey(password));
      this.saveCloudServer({ serverData: sealed, serverId: id }).catch(() => undefined);
    }
    return { ...reply, isWrong };
  }

  deleteProfile(): Promise<unknown> {
    return this.request.del(site('v1/user'), this.named('delete_profile'));
  }

  /** A request of this account's, by its name in the log. */
  private named(method: string): HttpOptions {
    return { mainGroup: 'backend', method, signal: this.account.signal };
  }

  private async refresh(old: string | null | undefined): Promise<void> {
    // Another window may have been faster.
    if ((await this.takeStoredTokens()) || (this.token && this.token !== old)) return;
    const refreshToken = this.refresh_token;
    const { signal } = this.account;
    if (!refreshToken) throw new Error('No refresh token');
    let user: Tokens | undefined;
    try {
      // The refresh token goes nowhere but into this request.
      const headers = { Authorization: `Bearer ${refreshToken}` };
      const context = new HttpContext().set(OUTLIVES_PAGE, true);
      const reply = this.request.http.get<{ user?: typeof user }>(site('v2/user/refresh'), {
        headers,
        context,
      });
      user = (await firstValueFrom(reply))?.user;
    } catch (error) {
      const { status, error: body } = error as HttpErrorResponse;
      this.request.errors.log('The token was not refreshed:', status ?? 'no answer');
      // A page for people is not from the cloud, but from what stands before it.
      const isPage = typeof body === 'string' && body.trim().startsWith('<');
      if (isPage || !REFUSED.includes(status)) throw error;
      if (!navigator.locks) await new Promise((over) => setTimeout(over, OTHER_WINDOW));
      if (await this.takeStoredTokens()) return;
      if (this.refresh_token === refreshToken) this.refresh_token = '';
      throw error;
    }
    if (!user?.token) throw new Error('No token in the answer');
    const tokens = { token: user.token, refresh_token: user.refresh_token || refreshToken };
    const wasKept = await this.kept;
    let isReplaced = false;
    const isMine = () => !isReplaced && !signal.aborted && this.refresh_token === refreshToken;
    const stored = this.storage.updateAll(TOKENS, ({ refresh_token = refreshToken }) => {
      // Where a worker has asked, it has stored the answer already.
      isReplaced = wasKept && ![refreshToken, tokens.refresh_token].includes(refresh_token as string);
      return isMine() ? tokens : {};
    });
    await stored.catch(() => undefined);
    if (!isMine()) throw new Error('Signed out, or in anew, in the meantime');
    this.takeTokens(tokens, stored);
  }

  /**
   * Follows another window, which has renewed the tokens or signed out since: the cloud takes each refresh token once.
   * True when that has brought another access token.
   */
  private async takeStoredTokens(): Promise<boolean> {
    if (!(await this.kept)) return false;
    const { token, refresh_token } = await this.readTokens();
    if (refresh_token !== undefined) this.storage.refresh_token = refresh_token;
    if (!token || token === this.token) return false;
    this.use({ token, refresh_token });
    return true;
  }

  private async readTokens(): Promise<Tokens> {
    const { kept } = this;
    let tokens: Tokens = {};
    const read = this.storage.updateAll(TOKENS, (stored) => {
      tokens = stored;
      return {};
    });
    await read.catch(() => undefined);
    // What has come here meanwhile is newer.
    return kept === this.kept ? tokens : {};
  }

  /** A full store takes nothing, but it lets go: who has left must not be back after a restart. */
  private forgetTokens(): Promise<unknown> {
    return Promise.allSettled(TOKENS.map((key) => this.storage.delete(key)));
  }

  private use({ token, refresh_token }: Tokens): void {
    const oldToken = this.storage.token || undefined;
    const newToken = token || undefined;
    Object.assign(this.storage, { token, refresh_token });
    if (oldToken !== newToken) this.tokenSubject.next({ oldToken, newToken });
  }
}

const TOKENS = ['token', 'refresh_token'];

/** How long another window may take to store what it got. */
const OTHER_WINDOW = 1000;

/** Statuses that say that the refresh token is no good; any other failure may pass. */
const REFUSED = [400, 401, 403];

const site = (path: string): string => `${ENVIRONMENT.main_url}/site/${path}`;
