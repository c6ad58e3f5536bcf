import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { firstValueFrom, fromEvent, NEVER, takeUntil } from 'rxjs';
import { languageOf, LOCALIZATIONS } from '../../assets/texts';
import { strangeLetter } from '../helpers/latin';
import { redactAddress } from '../helpers/redact';
import { ErrorService } from '../log/error.service';

export interface HttpOptions {
  /** Names for the log. */
  mainGroup?: string;
  method?: string;
  /** No notice: the caller shows the failure itself. */
  ignoreError?: boolean;
  /** Milliseconds; 30 s unless given. */
  timeout?: number;
  responseType?: 'json' | 'text' | 'blob' | 'arraybuffer';
  /** The hub that it is about, when that is not the one in use. */
  hubId?: string;
  /** Calls the request off. It rejects then, and nobody is told. */
  signal?: AbortSignal;
}

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** What a failed request rejects with: the answer's body. `errors.message` is always there to be shown. */
export interface HttpFailure {
  name?: string;
  message?: string;
  errors?: { message?: string; [field: string]: unknown };
  [field: string]: unknown;
}

/** Plain HTTP: the cloud account, a hub's hello, the set-up access point, previews. Hub calls go by the socket. */
@Injectable({ providedIn: 'root' })
export class RequestService {
  /** Brings a new access token; rejects when there is none to be had. */
  onRefreshToken?: () => Promise<void>;

  constructor(
    readonly http: HttpClient,
    readonly errors: ErrorService,
  ) {}

  get<T = unknown>(url: string, options?: HttpOptions): Promise<T> {
    return this.request('GET', url, undefined, options);
  }

  del<T = unknown>(url: string, options?: HttpOptions): Promise<T> {
    return this.request('DELETE', url, undefined, options);
  }

  post<T = unknown>(url: string, body: object, options?: HttpOptions): Promise<T> {
    return this.request('POST', url, { ...body }, options);
  }

  put<T = unknown>(url: string, body: object, options?: HttpOptions): Promise<T> {
    return this.request('PUT', url, { ...body }, options);
  }

  /** Resolves with the answer's body. An expired access token is renewed, and the request sent once more. */
  request<T = unknown>(
    method: HttpMethod,
    url: string,
    body?: unknown,
    options: HttpOptions = {},
  ): Promise<T> {
    return this.send(method, url, body, options, true);
  }

  private async send<T>(
    method: HttpMethod,
    url: string,
    body: unknown,
    options: HttpOptions,
    mayRefresh: boolean,
  ): Promise<T> {
    const started = Date.now();
    const log = (answer: unknown, error?: HttpFailure) =>
      this.errors.logEx(
        `${method} ${url}`,
        options.mainGroup,
        'response',
        options.method,
        answer,
        Date.now() - started,
        error,
      );
    try {
      options.signal?.throwIfAborted();
      const response = await firstValueFrom(
        this.http
          .request<T>(method, url, {
            body,
            observe: 'response',
            responseType: (options.responseType ?? 'json') as 'json',
            headers: {
              ...(options.timeout && { timeout: String(options.timeout) }),
              ...(options.hubId && !strangeLetter(options.hubId) && { ServerID: options.hubId }),
            },
          })
          .pipe(takeUntil(options.signal ? fromEvent(options.signal, 'abort') : NEVER)),
      );
      log(response.body ?? response);
      return response.body as T;
    } catch (error) {
      if (options.signal?.aborted) throw error;
      const failure = toFailure(error as HttpErrorResponse);
      if (mayRefresh && this.onRefreshToken && (await isExpired(error as HttpErrorResponse))) {
        // Without a new token the connection to the hub leads back to the sign-in: no notice here.
        await this.onRefreshToken().catch(() => Promise.reject(failure));
        // The new token may be that of somebody else.
        if (options.signal?.aborted) throw failure;
        return this.send(method, url, body, options, false);
      }
      this.report(method, url, options, error as HttpErrorResponse);
      log(undefined, failure);
      throw failure;
    }
  }

  private report(method: string, url: string, options: HttpOptions, error: HttpErrorResponse): void {
    const address = redactAddress(url);
    console.log(method, address);
    if (options.ignoreError) return;
    console.log(`${error.status ?? ''} ${error.statusText ?? ''} (${address})`);
    this.errors.onException('error', messageOf(error));
  }
}

/** A refusal comes in the form in which the answer was wanted: that of a stream's address is no object. */
async function isExpired({ status, error }: HttpErrorResponse): Promise<boolean> {
  if (status !== 401) return false;
  const isRaw = error instanceof Blob || error instanceof ArrayBuffer || typeof error === 'string';
  const body: unknown = isRaw ? await new Response(error).json().catch(() => null) : error;
  return (body as HttpFailure | null)?.name === 'TokenExpiredError';
}

/** Where nobody answered there is no status, and what the browser says then is not for people. */
const noAnswer = (): string =>
  LOCALIZATIONS[languageOf(document.documentElement.lang)].errors.server_unavailable;

/** What went wrong, in the best words there are. */
const messageOf = ({ error, message, status, statusText }: HttpErrorResponse): string =>
  redactAddress(
    String(
      error?.message ||
        error?.errors?.message ||
        (status ? message || [status, statusText].filter(Boolean).join(' ') : noAnswer()),
    ),
  );

function toFailure(error: HttpErrorResponse): HttpFailure {
  const message = messageOf(error);
  // Without a status nobody answered: what the browser gives then is no body.
  const body = error.status ? error.error : undefined;
  if (!body || typeof body !== 'object') return { errors: { message } };
  // The cloud may have named only the fields that it refused.
  return Object.assign(body, { errors: { message, ...body.errors } });
}
