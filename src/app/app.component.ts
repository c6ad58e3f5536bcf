import { Component, inject, ViewChild } from '@angular/core';
import { SvgDefinitionsComponent } from '../assets/sprite/svg-definitions.component';
import { ClientLogService } from '../core/log/client-log.service';
import { ErrorService } from '../core/log/error.service';
import { partLoader } from '../core/platform/part-loader';
import { StorageService } from '../core/store/storage.service';
import { UiService } from '../core/ui/ui.service';
import { AssistantComponent } from '../media/assistant/assistant.component';
import { SipCallComponent } from '../media/intercom/sip-call.component';
import { WelcomeComponent } from '../onboarding/welcome/welcome.component';
import { MainComponent } from '../shell/main/main.component';
import { ErrorInfoComponent } from '../shell/notices/error-info.component';
import { QuestionBackComponent } from '../shell/question/question-back.component';
import { BrowserBack } from './browser-back';
import { DeviceStart, type RootScreen } from './device-start';

const NEXT_LOG = 10_000;

/** The root: the welcome screen until there is a home, then the main screen. */
@Component({
  selector: 'app-root',
  imports: [
    AssistantComponent,
    ErrorInfoComponent,
    MainComponent,
    QuestionBackComponent,
    SipCallComponent,
    SvgDefinitionsComponent,
    WelcomeComponent,
  ],
  template: `
    <svg-definitions />
    <app-error-info />
    @if (visible && ui.view) {
      @if (ui.view.view === 'welcome') {
        <app-welcome />
      } @else {
        <app-main />
      }
    }
    @if (visible && ui.uiInteraction.questionVisible) {
      <app-question-back />
    }
    @if (visible && deviceReady && ui.headerReady) {
      @defer (when areCallsLoaded()) {
        <app-sip-call />
        <app-assistant />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class AppComponent implements RootScreen {
  @ViewChild(MainComponent) main?: MainComponent;

  protected readonly ui = inject(UiService);
  private readonly error = inject(ErrorService);
  private readonly storage = inject(StorageService);
  private readonly device = inject(DeviceStart);
  protected readonly areCallsLoaded = partLoader(async () => {
    await import('../media/intercom/sip-call.component');
    await import('../media/assistant/assistant.component');
  });
  /** The client's settings have been read: language and look are known. */
  protected visible = false;
  private nextLog?: ReturnType<typeof setTimeout>;

  constructor() {
    // Starts to listen: what was written before is not sent to the hub.
    inject(ClientLogService);
    inject(BrowserBack);
    this.error.log('app.ready');
    this.device.start(this);
    this.log();
    this.storage.settingsSub().subscribe(() => void this.show());
  }

  /** Not before the texts of the chosen language have come: nobody should read another one first. */
  private async show(): Promise<void> {
    await this.ui.setLocalization(this.storage.settings.localization).catch(() => undefined);
    this.visible = true;
    document.querySelector('.start-mark')?.remove();
    this.log();
  }

  get deviceReady(): boolean {
    return this.device.deviceReady;
  }

  /** Unsaved changes, or a call with the door. */
  get busy(): boolean {
    const { uiInteraction, frames } = this.ui;
    return uiInteraction.hasUnsavedChanges(frames) || document.querySelector('app-sip-call dialog') !== null;
  }

  /** For reading why a screen stayed empty: again and again until the header has started. */
  log(count = 0): void {
    const { visible, deviceReady, ui } = this;
    this.error.log(
      'app->visible',
      'timer',
      count,
      'visible',
      visible,
      'deviceReady',
      deviceReady,
      'headerReady',
      ui.headerReady,
    );
    clearTimeout(this.nextLog);
    if (!ui.headerReady) this.nextLog = setTimeout(() => this.log(count + 1), NEXT_LOG);
  }
}
