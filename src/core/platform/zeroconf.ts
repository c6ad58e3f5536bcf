import { Injectable, NgZone } from '@angular/core';

export interface ZeroconfReport {
  /** "added", "resolved" or "removed": addresses come with "resolved". */
  action: string;
  service: { name: string; ipv4Addresses?: string[] };
}

/** The phones' zeroconf plugin puts this on the page. */
interface ZeroconfPlugin {
  watch(type: string, domain: string, report: (report: ZeroconfReport) => void): void;
  unwatch(type: string, domain: string): void;
}

/** Finds services of the home network. Phones only, once the device is ready. */
@Injectable({ providedIn: 'root' })
export class Zeroconf {
  constructor(private readonly zone: NgZone) {}

  private get plugin(): ZeroconfPlugin | undefined {
    return (window as { cordova?: { plugins?: { zeroconf?: ZeroconfPlugin } } }).cordova?.plugins?.zeroconf;
  }

  get available(): boolean {
    return !!this.plugin;
  }

  /** Tells whether the search has begun; where it can't, there will be no reports. */
  watch(type: string, domain: string, listener: (report: ZeroconfReport) => void): boolean {
    this.plugin?.watch(type, domain, (report) => this.zone.run(() => listener(report)));
    return this.available;
  }

  unwatch(type: string, domain: string): void {
    this.plugin?.unwatch(type, domain);
  }
}
