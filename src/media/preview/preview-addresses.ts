import { ENVIRONMENT } from '../../core/environment';
import { parseUrl } from '../../core/helpers/url';
import type { UiService } from '../../core/ui/ui.service';
import { isSavedHubAddress } from '../camera/hub-road';

const COUNTER = /([?&]_vesk_preview_counter=)[^&#]*/;

/** Every picture has an address of its own: no cache may answer with an older one. */
export function withCounter(address: string, counter: number): string {
  if (COUNTER.test(address)) return address.replace(COUNTER, `$1${counter}`);
  return `${address}${address.includes('?') ? '&' : '?'}_vesk_preview_counter=${counter}`;
}

/** The last part of an address's path. */
export const fileName = (address: string): string =>
  address
    .replace(/[?#].*$/s, '')
    .split('/')
    .pop() ?? '';

/** Where two addresses differ only in what they ask for, the picture is the same. */
function place(address: string): string {
  const url = parseUrl(address);
  return url ? url.origin + url.pathname : address;
}

/** A camera's picture under `base`; empty where there is no such place. */
export function pictureAt(
  base: string,
  ident: string,
  file: string,
  token: string | null | undefined,
  hubId: string | undefined,
): string {
  const path = `preview/${encodeURIComponent(ident)}/${encodeURIComponent(file)}`;
  const root = base.endsWith('/') ? base : `${base}/`;
  const url = base ? parseUrl(path, root) : null;
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') return '';
  url.searchParams.set('token', token ?? '');
  url.searchParams.set('server_id', hubId ?? '');
  return url.href;
}

/** Where a camera's pictures are: at the hub's own address, at the one from outside, and at the cloud. */
export class PreviewAddresses {
  constructor(
    private readonly ui: UiService,
    private readonly ident: string,
  ) {}

  /** The best address of a picture. */
  preferred(file: string, counter: number): string {
    return this.all(file, counter)[0] ?? '';
  }

  /** An address as the hub reported it. One that brings no token is asked for where ours may go. */
  normalised(reported: string, counter: number): string {
    const isComplete = /^https?:\/\//.test(reported) && /[?&]token=/.test(reported);
    return isComplete ? withCounter(reported, counter) : this.preferred(fileName(reported), counter);
  }

  /** Where else the picture may be had when `primary` fails. */
  fallbacks(file: string, counter: number, primary: string): string[] {
    const all = this.all(file, counter);
    const places = all.map(place);
    const others = all.filter((_, index) => places.indexOf(places[index]) === index);
    return others.slice(others.findIndex((address) => place(address) === place(primary)) + 1);
  }

  private all(file: string, counter: number): string[] {
    const { socket, servers, backend, storage } = this.ui;
    const isDirect = socket.connectedLocal && isSavedHubAddress(servers.defaultUrl);
    return [
      isDirect ? this.ui.getUrl(this.ident, 'preview', file, true, true) : '',
      ...[socket.externalUrl, ENVIRONMENT.main_url].map((base) =>
        pictureAt(base, this.ident, file, backend.token, storage.server_id),
      ),
    ]
      .filter(Boolean)
      .map((address) => withCounter(address, counter));
  }
}
