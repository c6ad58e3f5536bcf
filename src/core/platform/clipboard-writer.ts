/*
 * Writes text through Capacitor's clipboard plugin in the phone shell and through
 * navigator.clipboard elsewhere.
 */
import { Injectable } from '@angular/core';
import { NotAvailable } from './native-plugin';
import { Platform } from './platform';

@Injectable({ providedIn: 'root' })
export class ClipboardWriter {
  constructor(private readonly platform: Platform) {}

  /** Browsers offer their clipboard to secure pages only. */
  get available(): boolean {
    return this.platform.native || !!navigator.clipboard;
  }

  async write(text: string): Promise<void> {
    // In an async method this becomes a rejected promise, so callers need not expect a synchronous
    // throw.
    if (!this.available) throw new NotAvailable('The clipboard');
    if (!this.platform.native) return navigator.clipboard.writeText(text);
    const { Clipboard } = await import('@capacitor/clipboard');
    await Clipboard.write({ string: text });
  }
}
