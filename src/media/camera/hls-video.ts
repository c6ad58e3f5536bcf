import type Hls from 'hls.js/light';

export interface HlsOptions {
  /** Asked anew for each start: the token in it, or the road to the hub, may be another one by then. */
  address(): string;
  /** Go with every request; asked anew for each. */
  headers(): Record<string, string>;
  /** Told of every answer, good or not. */
  onResponse?(address: string, status: number): void;
  /**
   * For a recording, which people may pause: told when it cannot go on. Without it the stream is live; it never rests,
   * and begins anew by itself.
   */
  onFailure?(): void;
}

/** The least time between two reloads after an error. */
const RELOAD_PAUSE = 3000;
/** Behind the camera by more than this, the picture jumps forward when somebody comes back to it. */
const TOO_LATE = 6;

/** Plays an HLS stream in a video element. The code that does it loads with the first one. */
export class HlsVideo {
  private hls?: Hls;
  private reload?: ReturnType<typeof setTimeout>;
  private startedAt = -Infinity;
  private over = false;

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly options: HlsOptions,
  ) {
    video.addEventListener('pause', this.onPause);
    void this.start();
  }

  /** Goes on, at what happens now. */
  resume(): void {
    const now = this.hls?.liveSyncPosition;
    if (now && now - this.video.currentTime > TOO_LATE) this.video.currentTime = now;
    void this.play();
  }

  destroy(): void {
    this.over = true;
    this.video.removeEventListener('pause', this.onPause);
    clearTimeout(this.reload);
    this.hls?.destroy();
    this.video.removeAttribute('src');
    this.video.load();
  }

  /** Nobody can pause it: it has been moved in the page. */
  private readonly onPause = (): void => {
    if (!document.hidden && !this.options.onFailure) void this.play();
  };

  private async start(): Promise<void> {
    const { default: Player } = await import('hls.js/light');
    if (this.over) return;
    this.startedAt = performance.now();
    if (!Player.isSupported()) {
      // Old iPhones have only a player of their own. It sends no headers: the token stands in the address, too.
      this.video.src = this.options.address();
      void this.play();
      return;
    }
    const hls = new Player({
      enableWorker: false,
      backBufferLength: 30,
      xhrSetup: (request, address) => {
        request.open('GET', address, true);
        for (const [name, value] of Object.entries(this.options.headers())) {
          request.setRequestHeader(name, value);
        }
        request.addEventListener('load', () => this.options.onResponse?.(address, request.status));
      },
    });
    this.hls = hls;
    hls.on(Player.Events.ERROR, (_, { fatal }) => {
      if (!fatal) return;
      if (this.options.onFailure) this.options.onFailure();
      else this.restart();
    });
    hls.on(Player.Events.MANIFEST_PARSED, () => void this.play());
    hls.loadSource(this.options.address());
    hls.attachMedia(this.video);
  }

  private restart(): void {
    this.hls?.destroy();
    this.hls = undefined;
    clearTimeout(this.reload);
    const wait = this.startedAt + RELOAD_PAUSE - performance.now();
    this.reload = setTimeout(() => void this.start(), Math.max(0, wait));
  }

  private async play(): Promise<void> {
    try {
      await this.video.play();
    } catch (error) {
      // Browsers play no sound on a page that nobody has touched yet: the picture counts.
      if ((error as Error).name !== 'NotAllowedError' || this.video.muted || this.over) return;
      this.video.muted = true;
      await this.video.play().catch(() => {});
    }
  }
}
