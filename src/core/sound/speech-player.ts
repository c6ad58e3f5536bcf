/**
 * Plays WAV speech either through an `AudioContext`, which decodes it, or through a media element,
 * and falls back from the first to the second when decoding fails or the end does not come in
 * time. Each attempt gets an abort signal of its own from `begin`; timers, listeners and the
 * source or element hang on it, so `stop` clears them with one call. `onStart` is called when an
 * attempt begins to decode or load, `onIdle` when the owner may go on: at the end, on an element's
 * error, when stuck, or when the browser refuses.
 */
type Mode = 'primary' | 'fallback';

const WAV = 'audio/wav';

const STATES = {
  loadedmetadata: 'html-metadata',
  canplay: 'html-canplay',
  canplaythrough: 'html-canplaythrough',
  playing: 'html-playing',
  pause: 'html-pause',
  stalled: 'html-stalled',
  waiting: 'html-waiting',
};

/** How late the end of a speech may come before it is played another way. */
const GRACE = 500;
/** The watchdog: so many checks without progress end a speech. */
const CHECK_EVERY = 400;
const STUCK_CHECKS = 3;
/**
 * In seconds of `currentTime`: a move of this much or less counts as none.
 */
const PROGRESS = 0.01;

/**
 * Plays one speech at a time, from WAV data. A new one takes the place of the one before: whatever the old one still
 * reports, or has still to decode, changes nothing any more.
 */
export class SpeechPlayer {
  active = false;

  private context?: AudioContext;
  /** Ends the current speech and all that belongs to it. */
  private current = new AbortController();

  constructor(
    private readonly log: (event: string, details?: object) => void,
    private readonly onStart: () => void,
    private readonly onIdle: () => void,
  ) {}

  play(data: ArrayBuffer | Blob, useContext: boolean): void {
    this.log('play-start', { bytes: data instanceof Blob ? data.size : data.byteLength });
    this.log('canPlayType', { canPlay: new Audio().canPlayType(WAV) });
    this.stop();
    if (data instanceof Blob) this.playElement(data, 'primary');
    else if (useContext) void this.playBuffer(data);
    else this.playElement(new Blob([data], { type: WAV }), 'primary');
  }

  private stop(): void {
    this.current.abort();
    this.active = false;
  }

  /** The speech is over: what waited for it may go on. */
  private finish(): void {
    this.stop();
    this.onIdle();
  }

  private begin(): AbortSignal {
    this.stop();
    this.current = new AbortController();
    return this.current.signal;
  }

  private start(): void {
    this.active = true;
    this.onStart();
  }

  private async playBuffer(data: ArrayBuffer): Promise<void> {
    const speech = this.begin();
    // `playElement` calls `begin`, whose abort also stops the source and its time limit.
    const fallBack = () => this.playElement(new Blob([data], { type: WAV }), 'fallback');
    try {
      const context = (this.context ??= new AudioContext());
      this.log('ctx-state', { state: context.state });
      if (context.state !== 'running') {
        await context.resume();
        this.log('ctx-resume', { state: context.state });
        // A newer speech may have begun during the wait; going on would play both.
        if (speech.aborted) return;
      }

      // Before decoding, so that the owner holds its beeps back during that time too.
      this.start();
      // A copy: decoding takes the data away.
      const buffer = await context.decodeAudioData(data.slice(0));
      if (speech.aborted) return;
      const { duration, sampleRate, numberOfChannels: channels } = buffer;
      this.log('buffer', { duration, sampleRate, channels });

      const source = context.createBufferSource();
      source.buffer = buffer;
      source.connect(context.destination);
      const timeoutMs = Math.ceil(duration * 1000) + GRACE;
      const limit = setTimeout(() => {
        this.log('play-timeout', { timeoutMs });
        fallBack();
      }, timeoutMs);
      source.addEventListener(
        'ended',
        () => {
          this.log('play-ended');
          this.finish();
        },
        { signal: speech },
      );
      // Stopping a source makes it fire `ended` as well. By then the abort has removed that
      // listener, so a replaced speech cannot finish the new one.
      speech.addEventListener('abort', () => {
        clearTimeout(limit);
        source.stop();
      });
      source.start();
    } catch (error) {
      // The failure of a replaced speech must not bring it back through the fallback.
      if (speech.aborted) return;
      this.log('decode-error', describe(error));
      fallBack();
    }
  }

  private playElement(blob: Blob, mode: Mode): void {
    this.log(mode === 'primary' ? 'play-html' : 'fallback-html', { bytes: blob.size });
    const speech = this.begin();
    const address = URL.createObjectURL(blob);
    this.start();

    const audio = new Audio();
    audio.preload = 'auto';
    audio.setAttribute('playsinline', 'true');
    audio.src = address;
    const on = (event: string, action: () => void) =>
      audio.addEventListener(event, action, { signal: speech });
    const logState = (event: string) => this.log(event, { mode, ...stateOf(audio) });

    for (const [event, name] of Object.entries(STATES)) on(event, () => logState(name));
    on('canplaythrough', () => {
      // Asks again only where playback has not begun. The owner heard `onIdle` at the first
      // refusal, so a second one is just logged.
      if (audio.paused && audio.currentTime === 0) this.ask(audio, speech, 'play-retry-reject', mode);
    });
    on('ended', () => {
      this.log('play-ended');
      this.finish();
    });
    on('error', () => {
      this.log('play-error', { code: audio.error?.code, mode });
      this.finish();
    });

    const stateTimer = setTimeout(() => logState('html-state'), 2500);
    const watchdog = this.watch(audio, () => {
      logState('html-stuck');
      this.finish();
    });
    // The blob stays in memory until its address is revoked. The pause made here is not logged, as
    // the listeners are gone with the signal.
    speech.addEventListener('abort', () => {
      clearTimeout(stateTimer);
      clearInterval(watchdog);
      audio.pause();
      audio.removeAttribute('src');
      URL.revokeObjectURL(address);
    });

    audio.load();
    this.ask(audio, speech, 'play-reject', mode, () => {
      // The element stays: it asks once more when it can play through.
      this.active = false;
      this.onIdle();
    });
  }

  private ask(
    audio: HTMLAudioElement,
    speech: AbortSignal,
    refusal: string,
    mode: Mode,
    onRefused?: () => void,
  ): void {
    // `play` also rejects when a pause interrupts it, as the cleanup can; the check keeps that
    // from marking a newer speech as refused.
    audio.play().catch((error: unknown) => {
      if (speech.aborted) return;
      this.log(refusal, { ...describe(error), mode });
      onRefused?.();
    });
  }

  /** Players get stuck without a word, most of all on phones. */
  private watch(audio: HTMLAudioElement, onStuck: () => void): ReturnType<typeof setInterval> {
    let reached = 0;
    let checks = 0;
    return setInterval(() => {
      if (!this.active || audio.paused) return;
      if (audio.currentTime - reached > PROGRESS) {
        reached = audio.currentTime;
        // Strikes must follow one another: without progress from the start the third falls at 1200
        // ms, after a move seen at 400 it falls at 1600.
        checks = 0;
      } else if (++checks === STUCK_CHECKS) onStuck();
    }, CHECK_EVERY);
  }
}

function stateOf(audio: HTMLAudioElement) {
  return {
    ct: audio.currentTime,
    dur: audio.duration,
    ready: audio.readyState,
    net: audio.networkState,
    paused: audio.paused,
    err: audio.error?.code,
  };
}

/**
 * Both fields are named because spreading an error into the log entry would leave them out.
 */
function describe(error: unknown): { name?: string; message?: string } {
  const { name, message } = error as Error;
  return { name, message };
}
