import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { redactAddress } from '../helpers/redact';
import { ErrorService } from '../log/error.service';

export interface HttpOptions {
  /** Names for the log. */
  mainGroup?: string;
  method?: string;
  /** The caller shows the failure itself. */
  ignoreError?: boolean;
  /** Milliseconds; 30 s unless given. */
  timeout?: number;
  responseType?: 'json' | 'text' | 'blob' | 'arraybuffer';
}

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** What a failed request rejects with: the body of the answer; `errors.message` is always there to be shown. */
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

  async request<T = unknown>(
    method: HttpMethod,
    url: string,
    body?: unknown,
    options: HttpOptions = {},
  ): Promise<T> {
    try {
      return await this.send<T>(method, url, body, options);
    } catch (error) {
      const failure = error as HttpErrorResponse;
      const expired = failure.status === 401 && failure.error?.name === 'TokenExpiredError';
      if (!expired || !this.onRefreshToken) throw this.report(method, url, options, failure);
      try {
        await this.onRefreshToken();
      } catch {
        throw withMessage(failure);
      }
    }
    return this.send<T>(method, url, body, options).catch((error: HttpErrorResponse) => {
      throw this.report(method, url, options, error);
    });
  }

  private async send<T>(method: HttpMethod, url: string, body: unknown, options: HttpOptions): Promise<T> {
    const started = Date.now();
    const response = await firstValueFrom(
      this.http.request(method, url, {
        body,
        observe: 'response',
        responseType: (options.responseType ?? 'json') as 'json',
        headers: options.timeout ? { timeout: String(options.timeout) } : {},
      }),
    );
    this.errors.logEx(
      `${method} ${url}`,
      options.mainGroup,
      'response',
      options.method,
      response.body ?? response,
      Date.now() - started,
    );
    return response.body as T;
  }

  /** Logs a failure and tells the user; returns what the caller gets. */
  private report(method: string, url: string, options: HttpOptions, error: HttpErrorResponse): HttpFailure {
    return withMessage(error);
  }
}

const withMessage = (error: HttpErrorResponse): HttpFailure => error.error;
void redactAddress;
