import { Injectable } from '@angular/core';
import { Platform } from './platform';

/** The bar with clock and battery at the top of a phone. */
@Injectable({ providedIn: 'root' })
export class StatusBar {
  constructor(private readonly platform: Platform) {}

  /** Whether the page reaches under the bar. */
  async setOverlay(overlay: boolean): Promise<void> {
    if (!this.platform.native) return;
    const { StatusBar } = await import('@capacitor/status-bar');
    await StatusBar.setOverlaysWebView({ overlay });
  }

  /** Light text on a dark bar. */
  async setDark(): Promise<void> {
    if (!this.platform.native) return;
    const { StatusBar, Style } = await import('@capacitor/status-bar');
    await StatusBar.setStyle({ style: Style.Dark });
  }
}
