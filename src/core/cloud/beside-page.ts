import {
  HttpContextToken,
  HttpErrorResponse,
  HttpEvent,
  HttpHandler,
  HttpInterceptor,
  HttpRequest,
  HttpResponse,
} from '@angular/common/http';
import { Injectable } from '@angular/core';
import { defer, lastValueFrom, Observable } from 'rxjs';

/** The answer must not be lost when the page is reloaded while it waits. */
export const OUTLIVES_PAGE = new HttpContextToken(() => false);

const WORKER = './assets/workers/tokens.js';
/** A worker that does not start must not keep anybody waiting. */
const START = 3000;
/** Then an answer counts as lost, and is asked for once more. */
const LOST = 4000;

interface Reply {
  /** 0 when nobody answered. */
  status: number;
  statusText: string;
  body: unknown;
}

/** Has such requests sent by a worker, which goes on without the page. Where browsers have none, the page sends them. */
@Injectable()
export class BesidePageInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    if (!request.context.get(OUTLIVES_PAGE)) return next.handle(request);
    return defer(async () => {
      const worker = await startWorker();
      return askTwice((again) =>
        worker ? ask(worker, request, again).then(toResponse) : lastValueFrom(next.handle(request)),
      );
    });
  }
}

/** The first one may only be late, and then the second is refused: the one that brings something counts. */
async function askTwice<T>(ask: (again: boolean) => Promise<T>): Promise<T> {
  const first = ask(false);
  const late = new Promise<null>((over) => setTimeout(over, LOST, null));
  const answer = await Promise.race([first, late]);
  if (answer) return answer;
  return Promise.any([first, ask(true)]).catch(({ errors }: AggregateError) => {
    throw errors[1];
  });
}

/** Pages without encryption have no workers, and a content policy may forbid them. */
async function startWorker(): Promise<ServiceWorker | null> {
  try {
    const tooLong = new Promise<never>((_, reject) => setTimeout(reject, START));
    const registration = await Promise.race([navigator.serviceWorker.register(WORKER), tooLong]);
    const { active, waiting, installing } = registration;
    // A newer one takes its place once this has nothing to do.
    if (active) registration.update().catch(() => undefined);
    // It hears messages from the first moment on.
    return active ?? waiting ?? installing;
  } catch {
    return null;
  }
}

function ask(
  worker: ServiceWorker,
  { urlWithParams: address, headers }: HttpRequest<unknown>,
  again: boolean,
): Promise<Reply> {
  const { port1, port2 } = new MessageChannel();
  const names = headers.keys();
  const values = Object.fromEntries(names.map((name) => [name.toLowerCase(), headers.get(name)]));
  return new Promise((resolve) => {
    port1.onmessage = ({ data }: MessageEvent<Reply>) => {
      port1.close();
      resolve(data);
    };
    worker.postMessage({ address, headers: values, again }, [port2]);
  });
}

function toResponse({ status, statusText, body }: Reply): HttpResponse<unknown> {
  if (status >= 200 && status < 300) return new HttpResponse({ status, statusText, body });
  throw new HttpErrorResponse({ status, statusText, error: body });
}
