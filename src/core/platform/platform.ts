import { Injectable } from '@angular/core';

export type PlatformName = 'ios' | 'android' | 'electron' | 'web';

/** The scheme under which iPhones and iPads serve the interface; capacitor.config.ts names the same one. */
export const IOS_SCHEME = 'vesk';

/** What the phone shell puts on the page before our own code runs. */
interface PhoneShell {
  getPlatform(): string;
  isNativePlatform(): boolean;
  config?: { server?: { url?: string } };
  PluginHeaders?: { name: string }[];
}

/** What the shell gives the page to reach it, and what an iPhone's says of it. */
interface Bridges {
  androidBridge?: { addEventListener?: unknown };
  veskSealsFrames?: boolean;
}

const isSealed = ({ androidBridge, veskSealsFrames }: Bridges): boolean =>
  !!veskSealsFrames || !!androidBridge?.addEventListener;

/** Where the interface runs. Everything that only some places offer has a class of its own beside this one. */
@Injectable({ providedIn: 'root' })
export class Platform {
  private readonly shell = (window as { Capacitor?: PhoneShell }).Capacitor;

  /** On a phone, in the application's own shell: only there are native features to be had. */
  readonly native = this.shell?.isNativePlatform() ?? false;

  readonly name: PlatformName = this.native
    ? (this.shell?.getPlatform() as PlatformName)
    : navigator.userAgent.includes(' Electron/')
      ? 'electron'
      : 'web';

  /**
   * Nobody but our own page reaches the native side of the phone's shell: frames with other people's code can be shown.
   * Android's shell binds it to our address with an object that hears messages, else it gives every frame a plain one.
   * On iPhones the shell has to be told, and says so: see desktop/README.md.
   */
  readonly sealsFrames = !this.native || isSealed(window as Bridges);

  /** The page has been read, so that its parts can be reached. */
  readonly ready = new Promise<void>((resolve) => {
    if (document.readyState !== 'loading') resolve();
    else document.addEventListener('DOMContentLoaded', () => resolve(), { once: true });
  });

  /** The server that the phone shell was told to load the page from, where there is one. */
  readonly configuredServer = this.shell?.config?.server?.url;

  /** The phone shell was built with the plugin of this name. */
  hasPlugin(name: string): boolean {
    return this.native && !!this.shell?.PluginHeaders?.some((plugin) => plugin.name === name);
  }

  /** Phones only: the hardware back button. Whoever listens decides alone what it does. */
  onBackButton(listener: () => void): void {
    if (this.native) void import('@capacitor/app').then(({ App }) => App.addListener('backButton', listener));
  }
}
