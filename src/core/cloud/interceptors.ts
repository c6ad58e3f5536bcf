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
import { BackendService } from './backend.service';
import { BesidePageInterceptor } from './beside-page';

/** Milliseconds that a request may take. */
export const defaultTimeout = new InjectionToken<number>('defaultTimeout', {
  providedIn: 'root',
  factory: () => 30_000,
});

/** Says who asks, and for which hub. */
@Injectable()
export class AuthHeaderInterceptor implements HttpInterceptor {
  /** The service is fetched at the first request: it needs the HTTP client, which needs this. */
  constructor(private readonly injector: Injector) {}

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const backend = this.injector.get(BackendService);
    const headers: Record<string, string> = {};
    const token = /\?token=([^&]*)/.exec(request.url)?.[1] ?? (needsToken(request) ? backend.token : '');
    // A header that cannot be written would keep the browser from sending the request at all.
    if (token && !strangeLetter(token) && !request.headers.has('Authorization'))
      headers['Authorization'] = `Bearer ${token}`;
    const hubId = backend.getServerId();
    if (hubId && !strangeLetter(hubId) && !request.headers.has('ServerID')) headers['ServerID'] = hubId;
    if (request.method !== 'GET' && !request.headers.has('Content-Type')) {
      headers['Content-Type'] = 'application/json';
    }
    if (!request.url.endsWith('.jpeg')) headers['Accept'] = 'application/json';
    return next.handle(request.clone({ setHeaders: headers }));
  }
}

const originOf = (url: string): string => new URL(url, document.baseURI).origin;

/**
 * The token is the cloud's. Hubs want it for their pictures alone: over the home's network, and on a new hub's open
 * set-up Wi-Fi, anybody can listen.
 */
function needsToken({ url, method }: HttpRequest<unknown>): boolean {
  const origin = originOf(url);
  if (origin === originOf(ENVIRONMENT.main_url)) return true;
  return method === 'GET' && origin !== originOf(ENVIRONMENT.hub_url);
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
