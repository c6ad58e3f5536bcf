import type { Platform } from '../../core/platform/platform';
import type { NativeMicrophone } from '../../core/platform/native-microphone';
import type { AudioClock, ChunkLine } from './chunk-line';
import { sampleProcessor } from './sample-processor';

const SAMPLE_RATE = 16_000;
/** Samples of one chunk: 128 ms. */
const processorBufferSize = 2048;
const STATS = 1000;
const AUDIO_CHECK = 1500;

type Log = (...values: unknown[]) => void;

/** Streams the microphone while it is wanted. Run it outside Angular's zone: no screen follows it. */
export class Recorder {
  recordingActive = false;
  /** Another one with every start and stop: whatever comes late knows that it is not meant any more. */
  recordingToken = 0;

  private clock?: AudioClock & { context: AudioContext };
  /** Everything that the current recording has opened. */
  private opened: (() => void)[] = [];

  constructor(
    private readonly line: ChunkLine,
    private readonly microphone: NativeMicrophone,
    private readonly platform: Pick<Platform, 'name'>,
    private readonly log: Log,
    /** The microphone was taken away: a headset that goes, a right that is taken back. */
    private readonly onLost: () => void,
  ) {}

  /** Rejects when there is no microphone to be had. A start that was overtaken ends without a word. */
  async start(): Promise<void> {
    if (this.recordingActive) return;
    const token = ++this.recordingToken;
    this.recordingActive = true;
    this.line.reset();
    this.log('start', token);
    try {
      await this.open(token);
    } catch (error) {
      this.log('start failed', messageOf(error));
      if (token !== this.recordingToken) return;
      this.stop();
      throw error;
    }
  }

  stop(): void {
    if (!this.recordingActive) return;
    this.recordingActive = false;
    this.recordingToken++;
    this.log('stop');
    for (const close of this.opened.splice(0).reverse()) {
      try {
        close();
      } catch (error) {
        this.log('stop error', messageOf(error));
      }
    }
    this.clock = undefined;
    this.line.reset();
  }

  /** Audio may stand still without a word, most of all after a phone woke up: one new start helps. */
  checkAudio(): void {
    if (!this.recordingActive || this.isRunning) return;
    this.resume();
    const check = setTimeout(() => {
      if (!this.recordingActive || this.isRunning) return;
      this.log('audioCtx not running, restart', this.clock?.context.state);
      this.stop();
      this.start().catch((error: unknown) => this.log('restart failed', messageOf(error)));
    }, AUDIO_CHECK);
    this.opened.push(() => clearTimeout(check));
  }

  private get isRunning(): boolean {
    return this.clock?.context.state === 'running';
  }

  private async open(token: number): Promise<void> {
    const isOver = () => token !== this.recordingToken;
    const context = new AudioContext({ sampleRate: SAMPLE_RATE });
    this.opened.push(() => void context.close());
    const clock = (this.clock = { context, audioCtxBaseWallMs: 0 });
    this.setClock();
    if (!this.isRunning) this.resumeByTouch();

    const source = await (this.platform.name === 'ios'
      ? this.openNative(context, isOver)
      : this.openWeb(context, isOver));
    if (isOver() || !source) return;
    const processor = await sampleProcessor(context, processorBufferSize, (samples) => {
      if (isOver()) this.line.drop();
      else this.line.send(samples, token, clock);
    });
    if (isOver()) {
      processor.end();
      return;
    }
    this.opened.push(processor.end);
    source.connect(processor.node);
    // It runs only on the way to the loudspeaker, which it leaves silent.
    processor.node.connect(context.destination);

    const stats = setInterval(() => this.logStats(), STATS);
    this.opened.push(() => clearInterval(stats));
  }

  private async openWeb(context: AudioContext, isOver: () => boolean): Promise<AudioNode | null> {
    // Browsers give no microphone to pages that came unencrypted.
    if (!navigator.mediaDevices) throw new Error('permission denied');
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    const close = () => stream.getTracks().forEach((track) => track.stop());
    if (isOver()) {
      close();
      return null;
    }
    for (const track of stream.getTracks()) {
      track.addEventListener('ended', () => {
        if (isOver()) return;
        this.stop();
        this.onLost();
      });
    }
    const source = context.createMediaStreamSource(stream);
    this.opened.push(close, () => source.disconnect());
    return source;
  }

  private async openNative(context: AudioContext, isOver: () => boolean): Promise<AudioNode | null> {
    const { microphone } = this;
    await microphone.initialize(context);
    if (isOver()) return null;
    const isPermitted = await microphone.permitted();
    if (isOver()) return null;
    if (!isPermitted) throw new Error('permission denied');
    const destination = context.createMediaStreamDestination();
    this.opened.push(() => microphone.stop());
    microphone.start(context, destination);
    const source = context.createMediaStreamSource(destination.stream);
    this.opened.push(() => source.disconnect());
    return source;
  }

  private resume(): void {
    const { context } = this.clock!;
    // Not waited for: browsers keep the answer back until somebody touches the page.
    context.resume().then(
      () => this.setClock(),
      (error: unknown) => this.log('audioCtx.resume error', messageOf(error)),
    );
  }

  /** At the start of the program nobody has touched the page yet, and until then browsers let no audio run. */
  private resumeByTouch(): void {
    this.resume();
    const end = new AbortController();
    const again = () => {
      if (this.isRunning) end.abort();
      else this.resume();
    };
    for (const event of ['pointerup', 'keyup'])
      document.addEventListener(event, again, { signal: end.signal, capture: true });
    this.opened.push(() => end.abort());
  }

  private setClock(): void {
    if (this.clock) this.clock.audioCtxBaseWallMs = Date.now() - this.clock.context.currentTime * 1000;
  }

  private logStats(): void {
    try {
      this.line.logStats(this.clock!);
    } catch (error) {
      this.log('stats error', messageOf(error));
    }
  }
}

const messageOf = (error: unknown): unknown => (error as Error | undefined)?.message ?? error;
