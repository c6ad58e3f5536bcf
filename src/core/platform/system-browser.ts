import { Injectable } from '@angular/core';
import { Platform } from './platform';

/** Addresses that would run as a script of this page or pose as one of its documents. */
const REFUSED = ['javascript:', 'vbscript:', 'data:', 'blob:', 'file:', 'about:'];

/** Opens addresses outside the application: in the phone's browser, the computer's browser or a new tab. */
@Injectable({ providedIn: 'root' })
export class SystemBrowser {
  constructor(private readonly platform: Platform) {}

  async open(address: string): Promise<void> {
    const url = new URL(address, document.baseURI);
    if (REFUSED.includes(url.protocol)) throw new Error(`Not an address to open: ${url.protocol}`);
    if (this.platform.native && !/^https?:$/.test(url.protocol)) {
      // The phone's browser knows only the web. What a page links to beyond that, the shell hands to the system.
      Object.assign(document.createElement('a'), { href: url.href }).click();
    } else if (this.platform.native) {
      const { Browser } = await import('@capacitor/browser');
      await Browser.open({ url: url.href });
    } else {
      window.open(url.href, '_blank', 'noopener');
    }
  }
}
