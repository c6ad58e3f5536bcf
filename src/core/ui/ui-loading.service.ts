import { Injectable } from '@angular/core';

const SECOND = 1000;

/**
 * Counts the work in progress. The loader shows while the count is above 0, and always for whole seconds, so that it
 * never just flickers.
 */
@Injectable({ providedIn: 'root' })
export class UiLoadingService {
  loading = 0;
  loadingReason = '';
  /** When the count last left 0, in milliseconds. */
  loadingStart = 0;

  startLoadingEx(reason = ''): void {
    this.loadingStart = Date.now();
    this.loading = 1;
    console.log(`startLoadingEx ${this.loading} ${reason}`);
  }

  /**
   * One more piece of work. With `reset` the count starts anew at 1; with `autoStop` one piece ends by itself after
   * `delay`. So a plain call leaves 2: one for the time, one for the caller's `stopLoading`.
   */
  startLoading(reset = true, autoStop = true, delay = 500, reason = ''): void {
    if (reset) this.startLoadingEx(reason);
    this.loadingReason = reason;
    this.add('startLoading', reason);
    if (autoStop) setTimeout(() => this.stopLoading(null, `timeout-${reason}`), delay);
  }

  incLoading(reason = ''): void {
    this.add('incLoading', reason);
  }

  /** One piece of work has ended; the last one ends with the second. `callback` does not wait for that. */
  stopLoading(callback: (() => void) | null = null, reason = ''): void {
    setTimeout(() => {
      if (this.loading === 0) return;
      if (this.loading > 1) this.lower(reason);
      else setTimeout(() => this.lower(reason), SECOND - ((Date.now() - this.loadingStart) % SECOND));
      if (callback) setTimeout(callback);
    });
  }

  private add(operation: string, reason: string): void {
    if (this.loading === 0) this.loadingStart = Date.now();
    this.loading++;
    console.log(`${operation} ${this.loading} ${reason}`);
  }

  private lower(reason: string): void {
    if (this.loading === 0) return;
    this.loading--;
    console.log(`stopLoading ${this.loading}${reason && ` ${reason}`}`);
  }
}
