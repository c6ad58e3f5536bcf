/*
 * Plays the client's sounds: short files through `SoundFile`, speech through `SpeechPlayer`. Beeps
 * go into a queue that `flush` empties one at a time; it is tried when a beep arrives, when the
 * spacing after a beep is over, and when speech ends, so a blocked attempt loses nothing. The
 * beginning of speech empties the queue. Sounds not loaded yet are loaded by their first play, and
 * the choice between the phone's player and media elements is made anew at each call.
 */
import { DOCUMENT, Inject, Injectable } from '@angular/core';
import { ErrorService } from '../log/error.service';
import { NativeAudio } from '../platform/native-audio';
import { IOS_SCHEME, Platform } from '../platform/platform';
import { SoundFile, type SoundMode } from './sound-file';
import { SpeechPlayer } from './speech-player';

export type BeepType = 'start' | 'finish' | 'success' | 'error';

type Timer = ReturnType<typeof setTimeout>;

const FOLDER = 'assets/ringtones';

/** Two beeps never start closer to each other, or they would sound like one. */
const BEEP_SPACING = 250;

/**
 * Every sound of the client: the assistant's beeps one after another, its speech, the alert of an access dashboard
 * and the ringtone of the intercom. Beeps wait for speech; alert and ringtone wait for nothing.
 */
@Injectable({ providedIn: 'root' })
export class AudioService implements SoundMode {
  beepSetLoaded = false;
  alertBeepLoaded = false;
  ringtoneLoaded = false;

  /** Oldest first. */
  readonly beepQueue: BeepType[] = [];
  /**
   * Stays true until the spacing is over, not until the sound ends.
   */
  beepPlaying = false;

  /**
   * The sounds only keep a reference to this service and read its mode and log when they are used,
   * so they can be built before the injected services are in place.
   */
  private readonly beeps = {
    start: this.sound('startBeep', 'start-beep.mp3', 'audio->beep'),
    finish: this.sound('finishBeep', 'finish-beep.mp3', 'audio->beep'),
    success: this.sound('successBeep', 'success-beep.mp3', 'audio->beep'),
    error: this.sound('errorBeep', 'error-beep.mp3', 'audio->beep'),
  };
  private readonly alertBeep = this.sound('alertBeep', 'beep.wav', 'audio->alertBeep');
  private readonly ringtone = this.sound('ringtone', 'ringtone.mp3', 'audio->ringtone');
  private spacing?: Timer;

  private readonly speech = new SpeechPlayer(
    (event, details) => this.log('audio->tts', event, ...(details ? [details] : [])),
    () => this.beepQueue.splice(0),
    () => this.flush(),
  );

  constructor(
    private readonly errors: ErrorService,
    private readonly platform: Platform,
    readonly native: NativeAudio,
    @Inject(DOCUMENT) private readonly page: Pick<Document, 'location'>,
  ) {}

  /** Speech is playing. */
  get ttsActive(): boolean {
    return this.speech.active;
  }

  /** The phone's player reads files of the application itself: not when the page comes from a server. */
  get useNativeAudio(): boolean {
    return this.platform.native && !this.isLiveReload;
  }

  /**
   * Any of three signs rules out the phone's player: the iOS scheme, `localhost` anywhere in the
   * address, or a configured server. Off the phone this is false, and `useNativeAudio` with it.
   */
  get isLiveReload(): boolean {
    const { native, configuredServer } = this.platform;
    const { href } = this.page.location;
    return (
      native && (href.startsWith(`${IOS_SCHEME}:`) || href.includes('localhost') || Boolean(configuredServer))
    );
  }

  readonly log = (...values: unknown[]): void => this.errors.log(...values);

  loadBeepSet(): void {
    if (this.beepSetLoaded) return;
    this.logMode('audio->beep');
    for (const beep of Object.values(this.beeps)) beep.load();
    this.beepSetLoaded = true;
  }

  unloadBeepSet(): void {
    for (const beep of Object.values(this.beeps)) beep.unload();
    this.beepSetLoaded = false;
    this.beepQueue.splice(0);
    this.beepPlaying = false;
    // Left running, it would clear `beepPlaying` too early for a beep played after the unload.
    clearTimeout(this.spacing);
  }

  playBeep(type: BeepType): void {
    this.loadBeepSet();
    this.beepQueue.push(type);
    this.log('audio->perf', { event: 'beep-queued', type, t: performance.now(), q: this.beepQueue.length });
    this.flush();
  }

  loadAlertBeep(): void {
    // Loading twice would replace an element that may be looping, and `stopAlertBeep` could no
    // longer reach it.
    if (this.alertBeepLoaded) return;
    this.logMode('audio->alertBeep');
    this.alertBeep.load();
    this.alertBeepLoaded = true;
  }

  unloadAlertBeep(): void {
    this.alertBeep.unload();
    this.alertBeepLoaded = false;
  }

  playAlertBeep(loop = true): void {
    this.loadAlertBeep();
    void this.alertBeep.play(loop);
  }

  stopAlertBeep(): void {
    this.alertBeep.stop();
  }

  loadRingtone(): void {
    if (this.ringtoneLoaded) return;
    this.logMode('audio->ringtone');
    this.ringtone.load(true);
    this.ringtoneLoaded = true;
  }

  unloadRingtone(): void {
    this.ringtone.unload();
    this.ringtoneLoaded = false;
  }

  playRingtone(loop = true): void {
    this.loadRingtone();
    void this.ringtone.play(loop);
  }

  stopRingtone(): void {
    this.ringtone.stop();
  }

  /** Says WAV data, in place of what is being said. */
  playTts(data: ArrayBuffer | Blob): void {
    // Only on iOS is an ArrayBuffer decoded by the player first; a Blob goes to a media element
    // everywhere.
    this.speech.play(data, this.platform.name === 'ios');
  }

  private sound(id: string, file: string, tag: string): SoundFile {
    return new SoundFile(this, id, `${FOLDER}/${file}`, tag);
  }

  private logMode(tag: string): void {
    this.log(tag, 'mode', this.useNativeAudio ? 'native' : 'html', 'href', this.page.location.href);
  }

  /** Starts the next beep, when nothing is in its way. */
  private flush(): void {
    if (this.beepPlaying || this.ttsActive || !this.beepQueue.length) return;
    const type = this.beepQueue.shift()!;
    this.beepPlaying = true;
    this.log('audio->perf', { event: 'beep-play-start', type, t: performance.now() });

    // Only own keys count: an unknown name, or one that objects inherit, such as `constructor`,
    // sounds as an error.
    const beep = Object.hasOwn(this.beeps, type) ? this.beeps[type] : this.beeps.error;
    const playing = beep.play();
    // The phone's player may first have to load the file, so the 250 ms count from when it took
    // the order. A refusal counts too: `play` logs it and resolves, so the queue goes on.
    if (this.useNativeAudio) void playing.then(() => this.release());
    else this.release();
  }

  private release(): void {
    this.spacing = setTimeout(() => {
      this.beepPlaying = false;
      this.flush();
    }, BEEP_SPACING);
  }
}
