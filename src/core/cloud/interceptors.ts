import {
  HTTP_INTERCEPTORS,
  HttpEvent,
  HttpHandler,
  HttpInterceptor,
  HttpRequest,
  provideHttpClient,
  withInterceptorsFromDi,
} from '@angular/common/http';
import { Inject, Injectable, InjectionToken, Injector } from '@angular/core';
import { Observable, timeout } from 'rxjs';
import { ENVIRONMENT } from '../environment';
import { strangeLetter } from '../helpers/latin';
import { parseUrl } from '../helpers/url';
import { BackendService } from './backend.service';
import { BesidePageInterceptor } from './beside-page';

/** Milliseconds that a request may take. */
export const defaultTimeout = new InjectionToken<number>('defaultTimeout', {
  providedIn: 'root',
  factory: () => 30_000,
});

/**
 * Who asks, and for which hub. The cloud hears that, and the hub in use at its own addresses; nobody else does, whoever
 * names the address. For requests that don't come by the HTTP client, too.
 */
export function credentialsFor(url: string, backend: BackendService): Record<string, string> {
  const isKnown = [ENVIRONMENT.main_url, ...backend.hubAddresses()].some(
    (address) => address && originOf(address) === originOf(url),
  );
  const { token } = backend;
  const hubId = backend.getServerId();
  return {
    // A header that cannot be written would keep the browser from sending the request at all.
    ...(isKnown && token && !strangeLetter(token) && { Authorization: `Bearer ${token}` }),
    ...(isKnown && hubId && !strangeLetter(hubId) && { ServerID: hubId }),
  };
}

const originOf = (url: string): string | undefined => parseUrl(url, document.baseURI)?.origin;

@Injectable()
export class AuthHeaderInterceptor implements HttpInterceptor {
  /** The service is fetched at the first request: it needs the HTTP client, which needs this. */
  constructor(private readonly injector: Injector) {}

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const { url, method } = request;
    const headers = credentialsFor(url, this.injector.get(BackendService));
    // An address that brings a token is asked with that one.
    const token = /\?token=([^&]*)/.exec(url)?.[1];
    if (token && !strangeLetter(token)) headers['Authorization'] = `Bearer ${token}`;
    if (method !== 'GET') headers['Content-Type'] = 'application/json';
    if (!url.endsWith('.jpeg')) headers['Accept'] = 'application/json';
    // What the caller says counts more.
    const missing = Object.entries(headers).filter(([name]) => !request.headers.has(name));
    return next.handle(request.clone({ setHeaders: Object.fromEntries(missing) }));
  }
}

@Injectable()
export class TimeoutInterceptor implements HttpInterceptor {
  constructor(@Inject(defaultTimeout) private readonly defaultTimeout: number) {}

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    return next.handle(request).pipe(timeout(Number(request.headers.get('timeout')) || this.defaultTimeout));
  }
}

/** The HTTP client with everything that it needs: the application registers this once. */
export const HTTP_PROVIDERS = [
  provideHttpClient(withInterceptorsFromDi()),
  { provide: HTTP_INTERCEPTORS, useClass: AuthHeaderInterceptor, multi: true },
  { provide: HTTP_INTERCEPTORS, useClass: TimeoutInterceptor, multi: true },
  // Last: it sends what the others have made.
  { provide: HTTP_INTERCEPTORS, useClass: BesidePageInterceptor, multi: true },
];
