export interface FrameEvents {
  /** The document has led itself away, or begun anew: whatever is there now was not put there. */
  onLeave(): void;
  /** The frame came into sight, or went out of it. */
  onSight(visible: boolean): void;
}

/** A page without a colour scheme of its own keeps a clear ground only where its frame has none either. */
const STYLE = 'position: absolute; inset: 0; width: 100%; height: 100%; border: 0; color-scheme: normal';

/**
 * A plugin's document where it can do nothing but run its scripts and send messages: it has no origin, and so no store,
 * no cookies and no way to the page around it. The frame is complete before it enters the page, and is never drawn anew
 * or moved: all of these would start the document again.
 */
export class SealedFrame {
  private readonly element = document.createElement('iframe');
  private observer?: IntersectionObserver;
  private isLoaded = false;

  constructor(
    place: HTMLElement,
    html: string,
    private readonly events: FrameEvents,
  ) {
    const { element } = this;
    element.title = 'Интерфейс плагина';
    element.setAttribute('sandbox', 'allow-scripts');
    element.referrerPolicy = 'no-referrer';
    element.style.cssText = STYLE;
    element.srcdoc = html;
    element.addEventListener('load', () => this.frameLoaded());
    place.append(element);
  }

  get window(): Window | null {
    return this.element.contentWindow;
  }

  remove(): void {
    this.observer?.disconnect();
    this.element.remove();
  }

  private frameLoaded(): void {
    if (this.isLoaded) {
      this.events.onLeave();
      return;
    }
    this.isLoaded = true;
    if (typeof IntersectionObserver === 'undefined') return;
    this.observer = new IntersectionObserver((entries) =>
      this.events.onSight(entries.some(({ isIntersecting }) => isIntersecting)),
    );
    this.observer.observe(this.element);
  }
}
