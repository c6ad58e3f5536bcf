import type JSMpeg from '@cycjimmy/jsmpeg-player';
import { keepDecoding, skipToNow } from './mpeg-decoder';

export interface MpegEvents {
  onBytes(count: number): void;
  /** Before each picture that is drawn: the first may come a second after the first bytes. */
  onPicture(): void;
  /** Several connections in a row have brought nothing. */
  onVainTries(): void;
  onFailure(error: unknown): void;
}

/** Several cameras play at once on modest devices. */
const BUFFER = 4 * 1024 * 1024;
/** A line that has broken without a word stays silent for ever. */
const SILENCE = 30_000;
/** This try in a row is told as being in vain, and then one every ten minutes. */
const VAIN_TRY = 3;
const TOLD_AGAIN = 120;

/** Draws MPEG-1 video from a WebSocket. A connection that is lost is opened again every five seconds. */
export class MpegCanvas {
  private player?: InstanceType<typeof JSMpeg.Player>;
  private over = false;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private address: string,
    private readonly events: MpegEvents,
  ) {
    this.start().catch((error: unknown) => events.onFailure(error));
  }

  /** The connection that stands goes on; the next one is made to the new address. */
  follow(address: string): void {
    this.address = address;
    if (this.player) this.player.source.url = address;
  }

  /** Goes on, at what happens now. */
  play(): void {
    if (!this.player) return;
    skipToNow(this.player.video);
    this.player.play();
  }

  stop(): void {
    this.player?.stop();
  }

  destroy(): void {
    this.over = true;
    this.player?.destroy();
  }

  private async start(): Promise<void> {
    const { Player, Source } = (await import('@cycjimmy/jsmpeg-player')).default;
    if (this.over) return;
    const { canvas, events } = this;
    class CountedSource extends Source.WebSocket {
      private silence?: ReturnType<typeof setTimeout>;
      private tries = 0;

      override start(): void {
        if (++this.tries % TOLD_AGAIN === VAIN_TRY) events.onVainTries();
        super.start();
      }
      override onMessage(event: MessageEvent<ArrayBuffer>): void {
        // Recorders tell in words what is wrong.
        if (!(event.data instanceof ArrayBuffer)) return;
        this.tries = 0;
        clearTimeout(this.silence);
        this.silence = setTimeout(() => this.socket.close(), SILENCE);
        events.onBytes(event.data.byteLength);
        super.onMessage(event);
      }
      override onClose(event: Event): void {
        clearTimeout(this.silence);
        super.onClose(event);
      }
    }
    this.player = new Player(this.address, {
      canvas,
      source: CountedSource,
      audio: false,
      videoBufferSize: BUFFER,
      disableGl: true,
      // The window's content policy lets nothing be compiled.
      disableWebAssembly: true,
      preserveDrawingBuffer: true,
      // It would go on listening to the page after its end.
      pauseWhenHidden: false,
    });
    keepDecoding(this.player.video);
    const { renderer } = this.player;
    const render = renderer.render.bind(renderer);
    renderer.render = (...planes) => {
      events.onPicture();
      render(...planes);
    };
    // While it connects anew the last picture stays, in place of a grey bar.
    renderer.renderProgress = () => {};
    if (document.hidden) this.player.stop();
  }
}
