import type { NativeAudio } from '../platform/native-audio';

/** Where sounds come from at the moment: the phone's own player, or the page's media elements. */
export interface SoundMode {
  readonly useNativeAudio: boolean;
  readonly native: NativeAudio;
  readonly log: (...values: unknown[]) => void;
}

/** One short sound from a file. A failure is logged and otherwise ignored. */
export class SoundFile {
  private element?: HTMLAudioElement;
  /** The phone's player gets one order after another: a stop must not overtake the play that still waits for the file. */
  private lastOrder = Promise.resolve();

  constructor(
    private readonly mode: SoundMode,
    private readonly id: string,
    private readonly path: string,
    /** Names the sound in the log. */
    private readonly tag: string,
  ) {}

  load(loop = false): void {
    if (this.mode.useNativeAudio) {
      void this.order((native) => native.preload(this.id, this.path), 'audio->preload', this.id, 'error');
      return;
    }
    this.element = new Audio(`./${this.path}`);
    this.element.preload = 'auto';
    this.element.loop = loop;
  }

  unload(): void {
    if (this.mode.useNativeAudio) {
      void this.order((native) => native.unload(this.id), 'audio->unload', this.id, 'error');
    }
    // An element that plays on would never end: nobody could reach it any more.
    this.element?.pause();
    this.element = undefined;
  }

  /** From the beginning. Resolves when the player has taken the order, or refused it. */
  async play(loop = false): Promise<void> {
    if (this.mode.useNativeAudio) {
      await this.order(
        (native) => (loop ? native.loop(this.id) : native.play(this.id)),
        this.tag,
        'play error',
      );
    } else if (this.element) {
      this.element.loop = loop;
      this.element.currentTime = 0;
      await this.element.play().catch((failure: unknown) => this.mode.log(this.tag, 'play error', failure));
    }
  }

  stop(): void {
    if (this.mode.useNativeAudio) void this.order((native) => native.stop(this.id), this.tag, 'stop error');
    if (!this.element) return;
    this.element.pause();
    this.element.currentTime = 0;
  }

  private order(action: (native: NativeAudio) => Promise<void>, ...told: string[]): Promise<void> {
    this.lastOrder = this.lastOrder
      .then(() => action(this.mode.native))
      .catch((failure: unknown) => this.mode.log(...told, failure));
    return this.lastOrder;
  }
}
