import { Component, inject } from '@angular/core';
import { Latest } from '../../core/helpers/latest';
import {
  assistantAddress,
  type AssistantAddress,
  type AssistantSettings,
} from '../../core/settings/assistant';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { isSavedHubAddress } from '../camera/hub-road';
import { LocalSpeechService } from './local-speech.service';
import { WsVoskService } from './ws-vosk.service';

/** The rooms come in several steps: the microphone opens once for all of them. */
const ROOMS_SETTLE = 500;

/** Connects the voice assistant while it is wanted, and says where speech is recognised. Draws nothing. */
@Component({ selector: 'app-assistant', template: '' })
export class AssistantComponent extends BaseComponent {
  private readonly assistant = inject(WsVoskService);
  private readonly speech = inject(LocalSpeechService);

  private auth = false;
  private assistantActive = false;
  /** This phone recognises no speech: it is streamed, as elsewhere. */
  private localSpeechFallback = false;
  private lastAssistant: AssistantAddress | null = null;
  /** The number of the last try to connect: an answer to an earlier one comes too late. */
  private readonly attempts = new Latest();
  private cancelReconnect = () => {};

  override onInit(): void {
    this.error.log('assistant->init');
    this.auth = this.socket.connected;
    this.assistantActive = this.storage.record;
    this.listen(this.socket.authSub(), () => {
      this.error.log('assistant->auth');
      this.auth = true;
      void this.connect();
    });
    this.listen(this.ui.roomsSub(), () => {
      this.error.log('assistant->roomsSub');
      this.cancelReconnect();
      this.cancelReconnect = this.after(ROOMS_SETTLE, () => void this.connect());
    });
    this.listen(this.ui.changeServerSub(), () => {
      this.error.log('assistant->changeServerSub');
      this.leaveHub();
    });
    // The hub was removed, or the user has signed out, which leaves the line to the hub as it is: nobody would see why the
    // microphone is still open.
    this.listen(this.socket.disconnectSub(), () => this.leaveHub());
    this.listen(this.backend.tokenChangeSub(), ({ newToken }) => {
      if (!newToken) this.leaveHub();
    });
    this.listen(this.storage.recordSub(), ({ value }) => this.wish(value));
    this.listen(this.ui.visibilityChangeSub(), () => this.syncSpeech());
    this.listen(this.speech.availabilityChanges$, (availability) => {
      if (availability?.available === false) this.fallBack();
    });
    void this.connect();
  }

  override onDestroy(): void {
    this.disconnect();
    this.recognize(false);
  }

  private get isLocalSpeech(): boolean {
    return this.ui.useLocalVosk && !this.localSpeechFallback && this.platform.name === 'ios';
  }

  /** Where the hub is at home; a connection may be saved with the cloud's address, and no sound goes there. */
  private get hubAddress(): string | undefined {
    const address = this.socket.serverUrl || dialled(this.socket.socket);
    return this.socket.connectedLocal && isSavedHubAddress(address) ? address : undefined;
  }

  private get isWanted(): boolean {
    return this.auth && this.assistantActive && this.hubAddress !== undefined;
  }

  private wish(on: boolean): void {
    this.assistantActive = on;
    if (on) {
      void this.connect();
    } else {
      this.disconnect();
      this.assistant.stopRecording();
    }
    this.syncSpeech();
  }

  private async connect(): Promise<void> {
    const { auth, assistantActive } = this;
    const { connectedLocal, serverId } = this.socket;
    this.error.log('assistant->getAssistant', { auth, connectedLocal, assistantActive });
    if (!this.isWanted) return;
    const isLatest = this.attempts.next();
    let settings: AssistantSettings | null;
    try {
      settings = await this.socket.getAssistantEx<AssistantSettings>();
    } catch {
      // The next event tries again.
      return;
    }
    // Switched off meanwhile, or another hub's.
    if (!isLatest() || !this.isWanted || serverId !== this.socket.serverId) return;
    this.error.log('assistant->settings', settings);
    const address = assistantAddress(settings, this.hubAddress);
    if (!address) return;
    this.lastAssistant = address;
    this.open(address, !this.isLocalSpeech);
    this.syncSpeech();
  }

  private open({ baseUrl, path }: AssistantAddress, audio: boolean): void {
    this.error.log('assistant->connect', { baseUrl, path });
    this.assistant.connectToAssistant(baseUrl, path, { audio });
  }

  private disconnect(): void {
    this.attempts.drop();
    this.assistant.disconnectAssistant();
  }

  private leaveHub(): void {
    this.disconnect();
    this.recognize(false);
    this.auth = false;
    this.localSpeechFallback = false;
    this.lastAssistant = null;
  }

  private syncSpeech(): void {
    if (!this.ui.useLocalVosk) this.localSpeechFallback = false;
    this.recognize(
      this.isLocalSpeech && this.assistantActive && this.socket.connectedLocal && !document.hidden,
    );
  }

  /** Each word that is heard is an event, and no screen follows it. */
  private recognize(on: boolean): void {
    this.zone.runOutsideAngular(() => this.speech.setActive(on));
  }

  private fallBack(): void {
    if (!this.ui.useLocalVosk || this.localSpeechFallback) return;
    this.error.log('assistant->localSpeech unavailable');
    this.localSpeechFallback = true;
    this.recognize(false);
    if (this.lastAssistant && this.isWanted) this.open(this.lastAssistant, true);
  }
}

/** Where the line to the hub leads: the library keeps it to itself. */
const dialled = (socket: object | null): string | undefined =>
  (socket as { io?: { uri?: string } } | null)?.io?.uri;
