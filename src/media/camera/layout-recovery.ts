const LEFT_FULL_SCREEN = ['fullscreenchange', 'webkitfullscreenchange'];
const RECOVERIES = [0, 120];

const fullScreenElement = (): Element | null =>
  document.fullscreenElement ??
  (document as { webkitFullscreenElement?: Element | null }).webkitFullscreenElement ??
  null;

/** Some phones leave a video in the wrong place after full screen, or after they were turned: lays it out anew. */
export class LayoutRecovery {
  private readonly over = new AbortController();
  private timers: ReturnType<typeof setTimeout>[] = [];

  constructor(private readonly video: HTMLVideoElement) {
    const options = { signal: this.over.signal };
    const left = () => {
      if (!this.isFullScreen) this.recover();
    };
    for (const event of LEFT_FULL_SCREEN) document.addEventListener(event, left, options);
    // The player that iPhones put over the page.
    video.addEventListener('webkitendfullscreen', left, options);
    window.addEventListener('orientationchange', () => this.recover(), options);
  }

  end(): void {
    this.over.abort();
    this.timers.forEach(clearTimeout);
  }

  private get isFullScreen(): boolean {
    const { webkitDisplayingFullscreen } = this.video as { webkitDisplayingFullscreen?: boolean };
    return webkitDisplayingFullscreen || Boolean(fullScreenElement()?.contains(this.video));
  }

  private recover(): void {
    this.timers.forEach(clearTimeout);
    this.timers = RECOVERIES.map((delay) =>
      setTimeout(() => {
        // Reading a size is what makes the browser lay it out.
        const page = document.querySelector('app-content');
        for (const part of [this.video.parentElement, this.video, page, document.querySelector('app-root')]) {
          part?.getBoundingClientRect();
        }
        window.dispatchEvent(new Event('resize'));
      }, delay),
    );
  }
}
