import { Component, type ElementRef, inject, ViewChild } from '@angular/core';
import { hubMatches } from '../../core/helpers/version';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { LiveDevice, RefreshItem } from '../../core/records/live';
import type { IntercomReference, IntercomSettings } from '../../core/settings/intercom';
import { AudioService } from '../../core/sound/audio.service';
import { Layers } from '../../core/ui/layers';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { CameraComponent } from '../camera/camera.component';
import { cameraFunction } from '../camera/camera.model';
import { SipAgent, sipAccount, type SipAccount } from './sip-agent';

/** A device that plays a part at the door. */
interface IntercomDeviceRef extends IntercomReference {
  device?: RoomDevice;
  func?: DeviceFunction;
}

/** After the last report that somebody rings. */
const RING_LIMIT = 60_000;
/** The rooms come in several steps: the hub is asked about its door once for all of them. */
const ROOMS_SETTLE = 500;

/**
 * The door rings, wherever one is: by telephone, or because the door station's status says so. The header opens the
 * same screen to look who is there.
 */
@Component({
  selector: 'app-sip-call',
  imports: [CameraComponent, LayerDirective, SvgIconComponent],
  templateUrl: './sip-call.component.html',
  styleUrl: './sip-call.component.css',
})
export class SipCallComponent extends BaseComponent {
  private readonly audio = inject(AudioService);
  private readonly layers = inject(Layers);

  protected ringing = false;
  /** A call was answered, or the door station reports one. */
  protected active = false;
  protected camera: RoomDevice | null = null;
  /** What went wrong since the screen is open: it covers the notices. */
  protected failure = '';
  protected ua: SipAgent | null = null;

  private auth = false;
  /** Another one with every hub that is left: an answer of an earlier one comes too late. */
  private visit = 0;
  private isOpen = false;
  private intercom_open?: IntercomDeviceRef;
  private intercom_accept?: IntercomDeviceRef;
  private intercom_reject?: IntercomDeviceRef;
  private intercom_call?: IntercomDeviceRef;
  private stopLimit = (): void => {};
  private cancelReading = (): void => {};
  /** Where the keyboard was before the door rang. */
  private focused: HTMLElement | null = null;
  private screen?: HTMLDialogElement;

  @ViewChild('dialog')
  protected set dialog(dialog: ElementRef<HTMLDialogElement> | undefined) {
    this.screen = dialog?.nativeElement;
    if (this.screen && !this.screen.open) {
      this.layers.first = () => this.dismiss();
      this.rise();
    } else if (!this.screen) {
      this.layers.first = undefined;
      this.focused?.focus({ preventScroll: true });
      this.focused = null;
      this.failure = '';
    }
  }

  override onInit(): void {
    this.error.log('sip->ngOnInit');
    this.auth = this.socket.connected;
    void this.readSettings();
    // What opens is not on the screen yet.
    this.listen(this.layers.opened, () => void (this.screen && this.after(0, () => this.rise())));
    this.listen(this.socket.authSub(), () => {
      this.auth = true;
      this.failure = '';
      void this.readSettings();
    });
    this.listen(this.ui.roomsSub(), () => {
      this.cancelReading();
      this.cancelReading = this.after(ROOMS_SETTLE, () => void (this.auth && this.readSettings()));
    });
    this.listen(this.socket.refreshSub(), (change) => this.followDevice(change));
    this.listen(this.ui.changeServerSub(), () => {
      this.error.log('sip->changeServerSub');
      this.leaveHub();
    });
    // Whoever has signed out, or has no hub any more, opens nobody's door.
    this.listen(this.backend.tokenChangeSub(), ({ newToken }) => {
      if (!newToken) this.leaveHub();
    });
    this.listen(this.socket.disconnectSub(), () => {
      if (!this.ui.servers.default) this.leaveHub();
    });
    this.listen(this.error.exceptionSub(), ({ type, message }) => {
      if (this.isVisible && type === 'error') this.failure = String(message);
    });
  }

  override onDestroy(): void {
    this.error.log('sip->ngOnDestroy');
    this.layers.first = undefined;
    this.ui.intercomData({ enabled: false, active: false });
    this.ua?.stop();
    this.audio.unloadRingtone();
  }

  // ——— what the screen shows

  protected get isVisible(): boolean {
    return this.ringing || this.active || this.ui.uiInteraction.intercomVisible;
  }

  protected get canAnswer(): boolean {
    return this.ringing && this.ua !== null;
  }

  /** By a device, or by the tones that somebody has set for this hub. */
  protected get canOpen(): boolean {
    const isWanted = this.active || this.ui.uiInteraction.intercomVisible;
    return isWanted && Boolean(this.intercom_open || this.intercom_accept || this.code);
  }

  // ——— what people do

  protected answer(): void {
    void this.ua?.answer();
  }

  /** The screen stays until the hub says that the door is open. */
  protected open(): void {
    const reference = this.intercom_open ?? this.intercom_accept;
    if (reference) this.command(reference);
    else if (!this.ua?.sendTones(this.code)) this.reportMissing();
  }

  protected cancel(): void {
    if (this.intercom_reject) {
      this.command(this.intercom_reject);
      // Whatever becomes of the command, it is silent here.
      this.stopRing();
    } else if (this.ua) {
      this.ua.hangUp();
    } else {
      this.close();
    }
  }

  /** Ends the call, too: nobody could do so any more. */
  protected close(): void {
    this.stopRing();
    this.ua?.hangUp();
    this.ui.showIntercom(false);
  }

  /** Back and Escape close what was opened to have a look; a call is refused by its button. */
  protected dismiss(): void {
    if (!this.ringing && !this.active) this.close();
  }

  /** Above everything: the camera pop-up, a page on the whole screen. What was shown last lies on top. */
  private rise(): void {
    if (!this.screen) return;
    const focused = document.activeElement as HTMLElement;
    if (!this.screen.contains(focused)) this.focused = focused;
    this.screen.close();
    this.screen.showModal();
  }

  // ——— the hub's settings

  private async readSettings(): Promise<void> {
    this.error.log('sip->update');
    const { visit } = this;
    let settings: IntercomSettings;
    try {
      const reply = await this.socket.getVersion();
      if (!hubMatches(reply?.version, '>=1.1.140')) return;
      settings = (await this.socket.getIntercom<IntercomSettings>()) ?? {};
    } catch {
      // The next authentication asks again.
      return;
    }
    if (visit !== this.visit) return;

    const { open_device } = settings;
    this.intercom_open = open_device ? { ident: open_device, capability: 'power' } : undefined;
    this.isOpen = this.reported(open_device)?.status?.['power_1'] === true;
    const account = sipAccount(settings);
    if (this.ua && !this.ua.isFor(account)) this.endTelephone();
    if (account) this.ringByTelephone(account);
    else this.ringByDevice(settings);
    this.findCamera(settings);
  }

  private ringByTelephone(account: SipAccount): void {
    // The hub may have had no account before.
    this.intercom_accept = this.intercom_reject = this.intercom_call = undefined;
    this.ui.intercomData({ enabled: true, ...(this.ua && { active: this.ua.isLive }) });
    this.findDevices();
    this.ua ??= this.startAgent(account);
  }

  private ringByDevice({ intercom_accept, intercom_reject, intercom_call }: IntercomSettings): void {
    const isNew = !this.intercom_call;
    this.intercom_accept = intercom_accept && { ...intercom_accept };
    this.intercom_reject = intercom_reject && { ...intercom_reject };
    this.intercom_call = intercom_call && { ...intercom_call };
    this.findDevices();
    this.ui.intercomData({ enabled: Boolean(intercom_call) });
    // Somebody may be ringing already: that is why people open the program.
    const item = this.reported(intercom_call?.ident);
    if (isNew && item) this.followDevice({ item });
  }

  private findCamera({ camera_ident }: IntercomSettings): void {
    const camera = camera_ident && this.devices.find(({ ident }) => ident === camera_ident);
    if (!camera || !cameraFunction(camera) || camera === this.camera) return;
    this.camera = camera;
    this.error.log(`sip->Video Found ${camera.ident}`);
  }

  private startAgent(account: SipAccount): SipAgent {
    this.error.log('sip->sipSocket');
    this.audio.loadRingtone();
    return new SipAgent(account, {
      log: (...step) => this.error.log(...step),
      onRegistration: (active) => this.ui.intercomData({ active }),
      onRing: () => {
        this.ringing = true;
        this.audio.playRingtone(true);
      },
      onAnswered: () => {
        this.ringing = false;
        this.active = true;
        this.audio.stopRingtone();
      },
      onEnd: () => this.stopRing(),
      onSilence: () => this.error.onException('error', this.ui.names.noMicrophone, 'microphone'),
    });
  }

  /** Also where the door has been given another account, or none: it would ring here no more. */
  private endTelephone(): void {
    this.ua?.stop();
    this.ua = null;
    this.stopRing();
    this.ui.intercomData({ active: false });
  }

  private leaveHub(): void {
    this.visit++;
    this.endTelephone();
    this.auth = false;
    this.intercom_open = this.intercom_accept = this.intercom_reject = this.intercom_call = undefined;
    this.camera = null;
    this.close();
    this.ui.intercomData({ enabled: false, active: false });
  }

  // ——— devices at the door

  private get devices(): RoomDevice[] {
    return this.ui.rooms.flatMap((room) => room.devices);
  }

  /** What the hub has said of a device so far. */
  private reported(ident: string | null | undefined): LiveDevice | undefined {
    return this.socket.data.device.find((device) => device.ident === ident);
  }

  private get code(): string {
    return this.ui.servers.default?.doorCode ?? '';
  }

  /** The rooms may have come anew. */
  private findDevices(): void {
    for (const reference of [this.intercom_open, this.intercom_accept, this.intercom_reject]) {
      if (!reference) continue;
      reference.device = this.devices.find(({ ident }) => ident === reference.ident);
      reference.func = reference.device?.functions?.find(({ type }) => type === reference.capability);
    }
  }

  /** Not written into the live state, as other commands are: there a door is open once the hub has said so. */
  private command(reference: IntercomDeviceRef): void {
    this.findDevices();
    const { device, func } = reference;
    if (!device || !func) {
      this.reportMissing();
      return;
    }
    this.failure = '';
    this.ui.uiDeviceActions.clickSwitch(device, func, null, null, undefined, true, (failure) => {
      const { names, lcl } = this.ui;
      if (failure) this.failure = this.socket.connected ? lcl.deviceTile.commandError : names.notConnected;
    });
  }

  private reportMissing(): void {
    this.error.onException('error', 'Device not found!');
  }

  private followDevice(change: RefreshItem | null): void {
    const { ident, status } = change?.item ?? {};
    if (!ident || !status) return;
    if (this.hasOpened(ident, status) && (this.ringing || this.active)) {
      this.close();
      // The door station may still say that somebody rings.
      return;
    }

    const { intercom_call: call } = this;
    if (call?.ident !== ident || !(call.capability in status)) return;
    if (!status[call.capability]) {
      this.stopRing();
      return;
    }
    this.active = this.ringing = true;
    this.audio.loadRingtone();
    this.audio.playRingtone(true);
    this.stopLimit();
    this.stopLimit = this.after(RING_LIMIT, () => this.stopRing());
  }

  /** The moment in which the door opens: it may say so for a while, and somebody may ring again meanwhile. */
  private hasOpened(ident: string, status: Record<string, unknown>): boolean {
    if (this.intercom_open?.ident !== ident || !('power_1' in status)) return false;
    const wasOpen = this.isOpen;
    this.isOpen = status['power_1'] === true;
    return this.isOpen && !wasOpen;
  }

  private stopRing(): void {
    this.stopLimit();
    this.active = this.ringing = false;
    this.audio.stopRingtone();
  }
}
