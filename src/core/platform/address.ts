import { Injectable } from '@angular/core';
import { BehaviorSubject, type Observable } from 'rxjs';

export type Params = Readonly<Record<string, string | undefined>>;

/**
 * The query of the page's address: connection links come in it. Screens are no addresses, so this is all that is needed
 * of a router, under the names that Angular's has.
 */
@Injectable({ providedIn: 'root' })
export class Address {
  private readonly params = new BehaviorSubject<Params>(
    Object.fromEntries(new URLSearchParams(location.search)),
  );
  readonly queryParams: Observable<Params> = this.params.asObservable();

  /** Exchanges the query; `replaceUrl` leaves no way back to the old one. */
  navigate(
    _path: readonly [],
    { queryParams, replaceUrl = false }: { queryParams: Record<string, string>; replaceUrl?: boolean },
  ): Promise<boolean> {
    const query = new URLSearchParams(queryParams).toString();
    const address = location.pathname + (query && `?${query}`);
    if (replaceUrl) history.replaceState(history.state, '', address);
    else history.pushState(history.state, '', address);
    this.params.next(queryParams);
    return Promise.resolve(true);
  }
}
