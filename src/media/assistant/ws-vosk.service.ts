/*
 * Keeps one socket to the assistant and turns its events into beeps, speech, notices, camera
 * popups and the values of two subjects. `connectToAssistant` ends the former line, dials and
 * registers the listeners; each `connect` event, also after a drop, loads the beeps and starts or
 * stops the recorder. `leave` undoes this on a drop and on `disconnectAssistant`. Listeners run
 * outside the Angular zone, and notices and cameras go back in through `zone.run`. A camera action
 * also requires that socket, hub and user are those of the moment of dialling.
 */
import { Injectable, NgZone } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { io, type Socket } from 'socket.io-client';
import { parseDashboardUiAction } from '../../core/link/dashboard-action';
import { SocketService } from '../../core/link/socket.service';
import { ErrorService } from '../../core/log/error.service';
import { NativeMicrophone } from '../../core/platform/native-microphone';
import { Platform } from '../../core/platform/platform';
import type { NotifyMessage } from '../../core/records/hub';
import { AudioService, type BeepType } from '../../core/sound/audio.service';
import { StorageService } from '../../core/store/storage.service';
import { CameraPopupService } from '../../core/ui/camera-popup.service';
import { UiService } from '../../core/ui/ui.service';
import { ChunkLine } from './chunk-line';
import { wavFormat } from './pcm';
import { Recorder } from './recorder';
import { VoiceTiming, type BeepEvent } from './voice-timing';

/** The assistant asks back; the next words may be one of the answers. */
export interface AssistantConfirmation {
  options: string[];
  /** Milliseconds since 1970. */
  expiresAt: number;
}

/**
 * Made from the `devices` of a `log` event: an empty list gives `no_match`, a longer one
 * `matched`. `ts` is the time of arrival by the local clock.
 */
export interface AssistantCommandResult {
  result: 'matched' | 'no_match';
  devices: unknown[];
  ts: number;
}

export interface AssistantLogMessage {
  /** "confirmation" asks a question. */
  code?: string;
  message?: string;
  /**
   * Milliseconds. It is handed on with the notice, and also limits the question when `details` has
   * no numeric `expiresAt`.
   */
  timeout?: number;
  details?: { options?: unknown; expiresAt?: unknown; devices?: unknown } | null;
}

const BEEPS: Record<BeepEvent, BeepType> = {
  'beep-start': 'start',
  'beep-end': 'finish',
  'beep-success': 'success',
  'beep-error': 'error',
};
const ANSWER_LIMIT = 60_000;
const CAMERA_NOTICE = 10_000;

/**
 * `forceNew` gives the line a manager of its own, so the listeners put on `socket.io`, and their
 * removal on disconnecting, touch no other connection. A null or empty path is left out, and
 * socket.io uses its default.
 */
const dialAssistant = (url: string, path: string | null): Socket =>
  io(url, {
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
    forceNew: true,
    ...(path && { path }),
  });

/**
 * The line to the voice assistant, of which there is one at most. Sound or recognised words go out; beeps, speech,
 * notices, questions and cameras come in.
 */
@Injectable({ providedIn: 'root' })
export class WsVoskService {
  socket: Socket | null = null;
  /** Whether the microphone is streamed; else only words are sent. */
  audioEnabled = true;

  /**
   * Null while nothing is asked and after the line is gone. Nothing here clears it when
   * `expiresAt` passes, so readers must compare the time themselves. Values from the socket are
   * emitted outside the Angular zone.
   */
  readonly confirmation$ = new BehaviorSubject<AssistantConfirmation | null>(null);
  readonly commandResult$ = new BehaviorSubject<AssistantCommandResult | null>(null);

  /** Tests put a line of their own here. */
  dial = dialAssistant;

  private notices = 0;
  /**
   * Set at the first refused start and cleared only by `stopRecording`; a reconnect or a new line
   * leaves it as it is.
   */
  private isRefusalTold = false;
  private readonly timing = new VoiceTiming((...values) => this.errors.log(...values));
  private readonly recorder: Recorder;

  constructor(
    private readonly hub: SocketService,
    private readonly storage: StorageService,
    private readonly audio: AudioService,
    private readonly cameras: CameraPopupService,
    private readonly errors: ErrorService,
    private readonly ui: UiService,
    private readonly zone: NgZone,
    platform: Platform,
    microphone: NativeMicrophone,
  ) {
    const log = (...values: unknown[]) => errors.log('assistant->recording', ...values);
    // A function rather than the socket: none exists yet, and later ones replace each other while
    // the recorder stays the same.
    const line = new ChunkLine(() => this.socket, log);
    this.recorder = new Recorder(line, microphone, platform, log, () => void this.record());
  }

  /** Each notice has another one, so that none hides an earlier one. */
  private get id(): string {
    return String(++this.notices);
  }

  connectToAssistant(address: string, path: string | null, { audio = true } = {}): void {
    this.errors.log('assistant->connectToAssistant', 'addr', address, 'path', path);
    this.disconnectAssistant();
    this.audioEnabled = audio;
    // Nothing of it is on the screen, but for notices and cameras: those enter the zone by themselves.
    this.zone.runOutsideAngular(() => {
      // The field is set before `contextOf` and `listen`, because `isCurrent` compares it with
      // this socket.
      const socket = (this.socket = this.dial(address, path));
      this.listen(socket, this.contextOf(socket));
    });
  }

  disconnectAssistant(): void {
    const { socket } = this;
    if (!socket) return;
    // Called by hand, since `off` below removes the `disconnect` listener that would have done it.
    this.leave();
    socket.off();
    socket.io.off();
    socket.disconnect();
    this.socket = null;
  }

  /** Lost while there is no connection: a command that comes later would surprise. */
  emitCommand(command: string): void {
    if (this.socket?.connected) this.socket.emit('command', { command });
  }

  /**
   * Unlike `record`, this leaves a failure to the caller: no notice is shown.
   */
  startRecording(): Promise<void> {
    return this.zone.runOutsideAngular(() => this.recorder.start());
  }

  stopRecording(): void {
    this.isRefusalTold = false;
    this.recorder.stop();
  }

  /** Whether the line still is what it was when it was opened: the same one, to the same hub, of the same user. */
  private contextOf(socket: Socket): () => boolean {
    // Read once, at dialling; the function returned compares these copies with the values of the
    // moment it is called.
    const [hub, user] = [this.storage.server_id, this.hub.authenticatedUserId];
    return () =>
      this.socket === socket &&
      socket.connected &&
      this.storage.server_id === hub &&
      this.hub.authenticatedUserId === user;
  }

  private listen(socket: Socket, isCurrent: () => boolean): void {
    const log = (event: string, ...details: unknown[]) =>
      this.errors.log('assistant->socket', event, ...details);
    socket.on('connect', () => {
      log('connect');
      this.audio.loadBeepSet();
      if (this.audioEnabled) void this.record();
      else this.recorder.stop();
    });
    socket.on('disconnect', (reason) => {
      log('disconnect', reason);
      this.leave();
    });
    for (const event of ['connect_error', 'error'])
      socket.on(event, (error?: Error) => log(event, error?.message));
    socket.io.on('reconnect_attempt', (attempt) => log('reconnect_attempt', attempt));
    socket.io.on('reconnect_error', (error) => log('reconnect_error', error.message));
    socket.io.on('reconnect_failed', () => log('reconnect_failed'));

    socket.on('recognized', (result?: { isFinal?: boolean }) => {
      log('recognized', result);
      this.timing.recognized(Boolean(result?.isFinal));
    });
    socket.on('llm_response', (response: unknown) => log('llm_response', response));
    for (const [event, beep] of Object.entries(BEEPS))
      socket.on(event, () => {
        // Measured before the sound is started, so that starting it does not count.
        this.timing.beep(event as BeepEvent);
        this.audio.playBeep(beep);
      });
    socket.on('log', (message?: AssistantLogMessage) => this.onLog(message ?? {}));
    socket.on('tts-audio', (data?: ArrayBuffer | null) => this.speak(data ?? new ArrayBuffer(0)));
    socket.on('ui-action', (message?: NotifyMessage) => {
      if (message && isCurrent()) this.zone.run(() => void this.act(message, isCurrent));
    });
  }

  /** The line is gone, or about to go: nothing that belongs to it stays open. */
  private leave(): void {
    // The same owner that `act` gives to `open`, which marks the camera as one of this line.
    this.zone.run(() => this.cameras.close(this));
    this.recorder.stop();
    this.audio.unloadBeepSet();
    this.confirmation$.next(null);
  }

  private async record(): Promise<void> {
    try {
      // Every `connect` with sound comes through here, so a refused microphone ends in a log entry
      // and at most one notice, not in an unhandled rejection.
      await this.recorder.start();
      this.recorder.checkAudio();
    } catch (error) {
      this.errors.log('assistant->recording', 'start error', (error as Error).message);
      // Once: the line may come and go many times.
      if (this.isRefusalTold) return;
      this.isRefusalTold = true;
      this.zone.run(() => this.errors.onException('error', this.ui.names.noMicrophone, 'microphone'));
    }
  }

  private async act(message: NotifyMessage, isCurrent: () => boolean): Promise<void> {
    const action = parseDashboardUiAction(message);
    if (action?.type === 'camera.close') this.cameras.close();
    if (action?.type !== 'camera.open') return;
    try {
      await this.cameras.open({ ident: action.ident }, { owner: this, current: isCurrent });
    } catch (error) {
      // Opening takes time, and the line or the user may have changed meanwhile; the failure is
      // then nobody's concern and stays silent.
      if (isCurrent()) {
        const text = (error as Error | undefined)?.message || 'Не удалось открыть камеру';
        this.errors.onException('notify', text, 'assistant_camera', this.id, CAMERA_NOTICE);
      }
    }
  }

  private onLog({ code, message, timeout, details }: AssistantLogMessage): void {
    this.errors.log('assistant->log_message', code, message, timeout);
    if (code === 'confirmation') {
      const { options, expiresAt } = details ?? {};
      // With `timeout` 5000 and no `expiresAt`, the question is open for 5 seconds from now; with
      // neither, for 60. Options that are not a list become an empty one, and single options
      // become strings.
      const confirmation = {
        options: Array.isArray(options) ? options.map(String) : [],
        expiresAt: typeof expiresAt === 'number' ? expiresAt : Date.now() + (timeout ?? ANSWER_LIMIT),
      };
      this.errors.log('assistant->confirmation', confirmation);
      this.confirmation$.next(confirmation);
    }
    // Independent of the code: a question with a `message` is shown as a notice as well.
    if (message) this.zone.run(() => this.errors.onException('notify', message, code, this.id, timeout));
    if (!details) return;
    this.errors.log('assistant->log_details', details);
    const { devices } = details;
    // Without a list of devices the message is no result, and the former value of `commandResult$`
    // stays.
    if (!Array.isArray(devices)) return;
    const result = devices.length ? 'matched' : 'no_match';
    this.errors.log('assistant->command_result', result, devices.length);
    this.commandResult$.next({ result, devices, ts: Date.now() });
  }

  private speak(data: ArrayBuffer): void {
    this.errors.log('assistant->tts_audio', data.byteLength);
    // `slice` stops at the end of shorter data, so an empty buffer just logs an empty text.
    this.errors.log('assistant->tts_audio_head', [...new Uint8Array(data.slice(0, 12))].join(' '));
    const format = wavFormat(data);
    // The format serves the log alone; the data is played whether or not one was found.
    if (format) this.errors.log('assistant->tts_audio_fmt', format);
    this.audio.playTts(data);
  }
}
