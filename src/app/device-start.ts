import { Injectable, NgZone } from '@angular/core';
import { cssVar } from '../core/helpers/css-vars';
import { jsonStringify } from '../core/helpers/json';
import { cloudPushPlatform } from '../core/link/authenticate-request';
import { SocketService } from '../core/link/socket.service';
import { ErrorService } from '../core/log/error.service';
import { BatteryService } from '../core/platform/battery.service';
import { Platform } from '../core/platform/platform';
import { phonePlugins } from '../core/platform/push-messaging';
import { programAnswers, reloadProgram } from '../core/platform/program-server';
import { StatusBar } from '../core/platform/status-bar';
import { SystemBrowser } from '../core/platform/system-browser';
import { StorageService } from '../core/store/storage.service';
import { Layers } from '../core/ui/layers';
import { UiService } from '../core/ui/ui.service';

const RELOAD_AFTER = 12 * 60 * 60 * 1000;
const RELOAD_LATER = 60 * 1000;

/** What the start asks of the root screen. */
export interface RootScreen {
  /** The main screen, while it is shown. */
  readonly main?: { readonly header?: { readonly back: boolean } };
  /** With the page, something would be lost that somebody is in the middle of. */
  readonly busy: boolean;
  log(): void;
}

/**
 * What happens once after the page has loaded, besides showing it: the phone's status bar, links, push messages, the
 * battery reports, the back button, and the reload after half a day. Whatever fails is written to the log, and the
 * start goes on.
 */
@Injectable({ providedIn: 'root' })
export class DeviceStart {
  deviceReady = false;
  /** Replaced in tests. Only phones have it: a browser's first load goes without. */
  loadPush = async () => (await import('./phone-push')).PhonePush;
  programAnswers = programAnswers;
  reload = reloadProgram;
  private screen?: RootScreen;

  constructor(
    private readonly platform: Platform,
    private readonly statusBar: StatusBar,
    private readonly browser: SystemBrowser,
    private readonly errors: ErrorService,
    private readonly storage: StorageService,
    private readonly socket: SocketService,
    private readonly ui: UiService,
    private readonly battery: BatteryService,
    private readonly zone: NgZone,
    private readonly layers: Layers,
  ) {}

  /** For the root screen's constructor. */
  start(screen: RootScreen): void {
    this.screen = screen;
    void this.platform.ready.then(() => this.onPlatformReady());
    this.ui.deviceReadySub().subscribe(() => this.onDeviceReady());
    // The browser asks whoever reloads or closes the page. The desktop's window would stay open without a word.
    addEventListener('beforeunload', (event) => {
      if (this.platform.name === 'web' && screen.busy) event.preventDefault();
    });
  }

  /** Push goes through Firebase Cloud Messaging; else through OneSignal, where its plugin exists. */
  useCloudPushFcm(): boolean {
    return this.platform.native && cloudPushPlatform(this.platform.name) !== null;
  }

  private onPlatformReady(): void {
    this.errors.log('platform.ready');
    if (this.platform.native) {
      this.setStatusBar();
      this.openLinksOutside();
    }
    const plugins = phonePlugins();
    if (this.useCloudPushFcm() || plugins?.OneSignal) void this.startPush();
    // Phones have their own word for being ready, and it may have come first.
    if (this.ui.deviceReady || !(this.useCloudPushFcm() || plugins)) this.onDeviceReady();

    this.zone.runOutsideAngular(() => {
      setTimeout(() => void this.reloadWhenIdle(), RELOAD_AFTER);
      setTimeout(() => this.logFooterSafeAreaDebug('platform.ready'), 1000);
    });
  }

  private async startPush(): Promise<void> {
    try {
      const PhonePush = await this.loadPush();
      new PhonePush(this.platform, this.errors, this.storage, this.socket).start(this.useCloudPushFcm());
    } catch (error) {
      this.errors.log('push.error', error);
    }
  }

  private async reloadWhenIdle(): Promise<void> {
    if (!(await this.programAnswers()) || this.screen?.busy) {
      setTimeout(() => void this.reloadWhenIdle(), RELOAD_LATER);
      return;
    }
    this.errors.log('reload');
    this.reload();
  }

  private setStatusBar(): void {
    const failed = (error: unknown) => this.errors.log('statusbar.error', error);
    this.statusBar.setOverlay(false).catch(failed);
    this.statusBar.setDark().catch(failed);
  }

  private openLinksOutside(): void {
    window.open = (address) => {
      this.browser
        .open(String(address ?? ''))
        .catch((error: unknown) => this.errors.log('browser.error', error));
      return null;
    };
  }

  /** Once, whoever calls first. */
  onDeviceReady(): void {
    if (this.deviceReady) return;
    this.errors.log('App.onDeviceReady');
    void this.battery.logCurrentBattery('device-ready');
    this.battery.startVirtualBatteryUpdates();
    this.platform.onBackButton(() => {
      if (this.zone.run(() => this.layers.closeTop())) return;
      const allowed = this.screen?.main?.header?.back ?? true;
      this.errors.log('backbutton.event', allowed);
      if (!allowed) return;
      this.zone.run(() => {
        this.errors.log('backbutton.click');
        this.ui.clickBack();
      });
    });
    this.deviceReady = true;
    this.screen?.log();
  }

  /** How much room the footer leaves for a phone's own controls: telling when someone sends a log. */
  logFooterSafeAreaDebug(source: string): void {
    try {
      const measure = (selector: string) => {
        const element = document.querySelector<HTMLElement>(selector);
        if (!element) return null;
        const { height, paddingTop, paddingBottom, minHeight } = getComputedStyle(element);
        return { height, paddingTop, paddingBottom, minHeight };
      };
      const layout = {
        source,
        properties: Object.fromEntries(
          ['--safe-area-top', '--safe-area-bottom', '--footer-background'].map((name) => [
            name,
            cssVar(name),
          ]),
        ),
        safeArea: CSS.supports('padding-bottom', 'env(safe-area-inset-bottom)') ? 'supported' : 'unsupported',
        windowHeight: window.innerHeight,
        viewportHeight: window.visualViewport?.height,
        footer: measure('app-footer'),
        toolbar: measure('app-navigation'),
      };
      this.errors.log(`layout.safe-area-footer ${jsonStringify(layout)}`);
    } catch (error) {
      this.errors.log('layout.safe-area-footer.error', error);
    }
  }
}
