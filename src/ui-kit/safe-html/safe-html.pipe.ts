import { Pipe, PipeTransform, SecurityContext } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { parseUrl } from '../../core/helpers/url';

/** Whatever stands in these is fetched as soon as it is drawn. */
const FETCHED = ['src', 'poster', 'background'];

function isOwn(address: string): boolean {
  const url = parseUrl(address, document.baseURI);
  return url?.protocol === 'data:' || (url?.protocol === location.protocol && url.host === location.host);
}

/**
 * Shows a text that holds markup from outside: `[innerHTML]="text | safeHtml"`. Scripts and styles go, and so do pictures
 * from elsewhere: whoever writes them would have each reader's device ask any address. Our classes are not for them: one
 * covers the whole page. Links open apart.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  constructor(private readonly sanitizer: DomSanitizer) {}

  transform(value: string | number | null | undefined): string {
    const text = String(value ?? '');
    if (!text.includes('<')) return text;
    const html = this.sanitizer.sanitize(SecurityContext.HTML, text) ?? '';
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    for (const element of body.querySelectorAll('*')) {
      element.removeAttribute('class');
      element.removeAttribute('srcset');
      for (const name of FETCHED) {
        if (!isOwn(element.getAttribute(name) ?? '')) element.removeAttribute(name);
      }
    }
    for (const link of body.querySelectorAll<HTMLAnchorElement>('[href]')) {
      link.target = '_blank';
      link.rel = 'noopener noreferrer';
    }
    return body.innerHTML;
  }
}
