/*
 * Shows the bridge's state, pairing code and camera switch from two sources: the settings record
 * that the parent passes in, which is changed in place, and a `Bridge` that is created here. The
 * bridge gets this component as its page and reads `settings` and `setupAvailable` back from it,
 * so values that come with a restart or a new code count at once. Texts and the set-up's button
 * are worked out from the state each time. The first status read starts on init, and destroying
 * the component ends the reading.
 */
import { Component, Input } from '@angular/core';
import { copyFields } from '../../core/helpers/copy-fields';
import { isHomeKitRoomsAvailable } from '../../core/platform/homekit-rooms';
import type { HubSettings } from '../../core/records/hub';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { ExposureComponent } from '../exposure/exposure.component';
import { PairingCodeComponent } from '../users/pairing-code.component';
import { AppleRoomsComponent } from './apple-rooms.component';
import { AppleRooms, type Text } from './apple-rooms';
import { Bridge } from './bridge';
import { HomeSelectComponent } from './home-select.component';

const CAMERA = 'HOMEKIT_CAMERA_VAAPI';
/**
 * Values set by the code raise no change event, so they do not look like a choice of the user.
 */
const SILENT = { emitEvent: false };
/** How long a notice of this page waits to be read again, once it has been shown. */
const FORGOTTEN = 1;

/** The hub as a bridge of Apple Home: what it shows there, its set-up and its pairing code. */
@Component({
  selector: 'app-homekit',
  imports: [
    AppleRoomsComponent,
    ButtonComponent,
    CheckboxComponent,
    ExposureComponent,
    HomeSelectComponent,
    PairingCodeComponent,
  ],
  templateUrl: './homekit.component.html',
  styleUrls: ['./section.css', './homekit.component.css'],
})
export class HomekitComponent extends BaseComponent {
  /** The hub's own record: what changes here is written into it. */
  @Input({ required: true })
  set settings(settings: HubSettings) {
    this.hubSettings = settings;
    // The form is disabled while a save runs. A record that arrives then leaves the switch alone,
    // and `saveCamera` shows the right value at its end.
    if (this.cameraForm.enabled) this.showCamera();
  }
  get settings(): HubSettings {
    return this.hubSettings;
  }

  readonly nativeRooms = isHomeKitRoomsAvailable(this.platform);
  /**
   * Passes `this` before the fields below are set. That works because the constructor of `Bridge`
   * only stores it; reading `settings` there would give undefined.
   */
  readonly bridge = new Bridge(this.socket, new AppleRooms(this.socket, this.ui), this.nativeRooms, this);
  protected readonly cameraForm = this.createForm([{ name: 'vaapi', defaultValue: false }]);
  protected cameraSaveFailed = false;
  protected generating = false;
  private hubSettings: HubSettings = {};

  override onInit(): void {
    // Not earlier: before the input is set the record is empty, so `setupAvailable` would be false
    // and nothing would be read.
    void this.bridge.readStatus();
  }

  override onDestroy(): void {
    this.bridge.dispose();
  }

  get setupAvailable(): boolean {
    return this.settings['HOMEKIT_SETUP_AVAILABLE'] === true && this.ui.checkServerVersion('>=1.1.265');
  }

  protected get pairingUri(): string {
    const uri = this.settings['HOMEKIT_URI'];
    return typeof uri === 'string' ? uri : '';
  }

  protected get setupText(): Text | null {
    const { bridgeSetup, inProgress } = this.bridge;
    // Comes before the test of `inProgress`, since a set-up that can start has no identity yet.
    if (bridgeSetup?.state === 'can-start') return 'setup_intro';
    if (!inProgress) return null;
    const texts: Partial<Record<string, Text>> = {
      'waiting-for-pairing': 'setup_pair',
      'ready-to-publish': 'setup_after_pair',
      published: this.nativeRooms ? 'setup_published' : 'setup_published_web',
    };
    // A state that is not in the table, such as a newer one, gets no text.
    return texts[bridgeSetup!.state] ?? null;
  }

  /**
   * While waiting for pairing there is no button, as the next step happens on the phone. After
   * publishing there is one only with native rooms: without them `publishAndArrange` would have
   * nothing left to do.
   */
  protected get setupButton(): Text | null {
    const { bridgeSetup, inProgress } = this.bridge;
    const state = bridgeSetup?.state;
    if (state === 'can-start') return 'setup_begin';
    if (state === 'ready-to-publish' && inProgress)
      return this.nativeRooms ? 'setup_publish' : 'setup_publish_web';
    return state === 'published' && inProgress && this.nativeRooms ? 'setup_arrange' : null;
  }

  // ——— cameras

  protected get hasCameraSwitch(): boolean {
    // The key alone decides: a hub that sends false has the switch, one that does not send the key
    // has none.
    return Object.hasOwn(this.settings, CAMERA);
  }

  protected async saveCamera(): Promise<void> {
    const enabled = Boolean(this.cameraForm.controls['vaapi'].value);
    this.cameraSaveFailed = false;
    this.cameraForm.disable(SILENT);
    try {
      if (this.takesCommands) await this.socket.homeKitCommand('camera-vaapi', { enabled });
      else await this.socket.saveSettings({ [CAMERA]: enabled });
      // Written only after the hub has accepted it. After a failure the record still has the old
      // value, and `showCamera` below puts the switch back to it.
      this.settings[CAMERA] = enabled;
    } catch {
      this.cameraSaveFailed = true;
    } finally {
      this.showCamera();
      this.cameraForm.enable(SILENT);
    }
  }

  private showCamera(): void {
    this.cameraForm.controls['vaapi'].setValue(this.settings[CAMERA] === true, SILENT);
  }

  // ——— the service

  private get takesCommands(): boolean {
    return this.settings['HOMEKIT_COMMAND_AVAILABLE'] === true;
  }

  /**
   * Commands are used where the hub takes them, otherwise the older call of the socket. Only a
   * rejection without a value is reported here, as a missing answer.
   */
  protected async generateCode(): Promise<void> {
    this.generating = true;
    try {
      const reply = this.takesCommands
        ? await this.socket.homeKitCommand<HubSettings>('regenerate-code')
        : await this.socket.updateHomeKitURI();
      copyFields(this.settings, reply);
      this.showCamera();
      // With a new code the bridge can be set up anew.
      void this.bridge.readStatus();
    } catch (error) {
      // The old code stays.
      if (!error) this.ui.tellUnanswered();
    } finally {
      this.generating = false;
    }
  }

  protected async restart(): Promise<void> {
    const isBack = await this.bridge.restart();
    // Nothing was restarted because something else was busy, so there is no notice; false, in
    // contrast, is shown as an error.
    if (isBack === undefined) return;
    const { restart_error, restart_success } = this.ui.lcl.homekit;
    const [type, text] = isBack ? ['notify', restart_success] : ['error', restart_error];
    this.error.onException(type, text, 'homekit-restart', Date.now(), FORGOTTEN);
  }
}
