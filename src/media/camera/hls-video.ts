import type Hls from 'hls.js/light';

export interface HlsOptions {
  address: string;
  /** Asked for every request: a playlist may name any address in the world. */
  headers(address: string): Record<string, string>;
  /** It never rests. People may pause a recording. */
  isLive?: boolean;
  /** Told of every answer, good or not. */
  onResponse?(address: string, status: number): void;
  /** It cannot go on. */
  onFailure(): void;
}

/** Behind the camera by more than this, the picture jumps forward when somebody comes back to it. */
const TOO_LATE = 6;

/** Plays an HLS stream in a video element. The code that does it loads with the first one. */
export class HlsVideo {
  private hls?: Hls;
  private readonly over = new AbortController();

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly options: HlsOptions,
  ) {
    const { signal } = this.over;
    // Nobody can pause a live picture: it has been moved in the page.
    video.addEventListener('pause', () => void (options.isLive && !document.hidden && this.play()), {
      signal,
    });
    void this.start();
  }

  /** Goes on, at what happens now. */
  resume(): void {
    const now = this.hls?.liveSyncPosition;
    if (now && now - this.video.currentTime > TOO_LATE) this.video.currentTime = now;
    void this.play();
  }

  destroy(): void {
    this.over.abort();
    this.hls?.destroy();
    this.video.removeAttribute('src');
    this.video.load();
  }

  private async start(): Promise<void> {
    const { address, headers, onResponse, onFailure } = this.options;
    const { default: Player } = await import('hls.js/light');
    const { signal } = this.over;
    if (signal.aborted) return;
    if (!Player.isSupported()) {
      // Old iPhones have only a player of their own. It sends no headers: the token stands in the address, too.
      this.video.addEventListener('error', onFailure, { signal });
      this.video.src = address;
      void this.play();
      return;
    }
    const hls = new Player({
      enableWorker: false,
      backBufferLength: 30,
      xhrSetup: (request, asked) => {
        request.open('GET', asked, true);
        for (const [name, value] of Object.entries(headers(asked))) request.setRequestHeader(name, value);
        request.addEventListener('load', () => {
          const { status, response } = request as { status: number; response: string | ArrayBuffer | null };
          onResponse?.(asked, status);
          // The player would ask for an empty piece again at once, and again, hundreds of times a second.
          const size = typeof response === 'string' ? response.length : response?.byteLength;
          if (status < 400 && !size) onFailure();
        });
      },
    });
    this.hls = hls;
    hls.on(Player.Events.ERROR, (_, { fatal }) => {
      if (fatal) onFailure();
    });
    hls.on(Player.Events.MANIFEST_PARSED, () => void this.play());
    hls.loadSource(address);
    hls.attachMedia(this.video);
  }

  private async play(): Promise<void> {
    try {
      await this.video.play();
    } catch (error) {
      // Browsers play no sound on a page that nobody has touched yet: the picture counts.
      if ((error as Error).name !== 'NotAllowedError' || this.video.muted || this.over.signal.aborted) return;
      this.video.muted = true;
      await this.video.play().catch(() => {});
    }
  }
}
