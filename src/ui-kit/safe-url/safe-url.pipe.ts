import { Pipe, PipeTransform } from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';

/** What may run a script, or hold a whole page, is no address of a picture. */
const SAFE = /^(https?:|blob:|data:(image|video|audio)\/|[^:]*$|[^:/?#]*[/?#])/i;

/** Binds an address from outside as it is: `[src]="address | safeUrl"`. */
@Pipe({ name: 'safeUrl' })
export class SafeUrlPipe implements PipeTransform {
  constructor(private readonly sanitizer: DomSanitizer) {}

  transform(address: string | null | undefined): SafeResourceUrl {
    const text = (address ?? '').trim();
    return this.sanitizer.bypassSecurityTrustResourceUrl(SAFE.test(text) ? text : '');
  }
}
