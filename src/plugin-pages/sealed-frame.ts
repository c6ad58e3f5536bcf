export interface FrameEvents {
  /** The document has led itself away, or begun anew: whatever is there now was not put there. */
  onLeave(): void;
  /** The key was pressed in the document, which has no use for it. */
  onEscape(): void;
  /** The frame came into sight, or went out of it. */
  onSight(visible: boolean): void;
}

/** What the document has said, and whether somebody has just touched it. */
export interface FrameMessage {
  data: unknown;
  touched: boolean;
}

/** A page without a colour scheme of its own keeps a clear ground only where its frame has none either. */
const STYLE = 'position: absolute; inset: 0; width: 100%; height: 100%; border: 0; color-scheme: normal';

/** A page around a frame does not hear its keys. At the very end, the document's own listeners come first. */
const KEYS = `<script>
  addEventListener('keydown', ({ key, defaultPrevented }) => {
    if (key === 'Escape' && !defaultPrevented) parent.postMessage('escape', '*');
  });
</script>`;

const inAttribute = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/**
 * The document stands in a frame of its own within ours. That one hands on what both sides say, and knows what no page
 * around a frame can tell by itself: whether a touch was meant for the document or for something beside it.
 */
const around = (html: string, title: string): string => `<!doctype html><script>
  let isLoaded = false;
  const loaded = () => { if (isLoaded) parent.postMessage('left', '*'); isLoaded = true; };
  addEventListener('message', ({ source, data }) => {
    if (source === parent) frames[0].postMessage(data, '*');
    if (source !== frames[0]) return;
    // Older browsers do not tell.
    const touched = navigator.userActivation?.isActive ?? true;
    parent.postMessage({ data, touched }, '*');
  });
  // Whoever has touched nothing yet in the document has the keyboard here.
  addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') parent.postMessage({ data: 'escape' }, '*');
  });
</script>
<iframe sandbox="allow-scripts" referrerpolicy="no-referrer" title="${inAttribute(title)}" style="${STYLE}"
  onload="loaded()" srcdoc="${inAttribute(html + KEYS)}"></iframe>`;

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
    title: string,
    private readonly events: FrameEvents,
  ) {
    const { element } = this;
    element.title = title;
    element.setAttribute('sandbox', 'allow-scripts');
    element.referrerPolicy = 'no-referrer';
    element.style.cssText = STYLE;
    element.srcdoc = around(html, title);
    element.addEventListener('load', () => this.frameLoaded());
    place.append(element);
  }

  /** The document has no origin that could be named. */
  send(message: unknown): void {
    this.element.contentWindow?.postMessage(message, '*');
  }

  /** Nothing for what comes from elsewhere. */
  read({ source, origin, data }: MessageEvent<FrameMessage | 'left'>): FrameMessage | null {
    if (!source || source !== this.element.contentWindow || origin !== 'null') return null;
    if (data === 'left') this.events.onLeave();
    else if (data?.data === 'escape') this.events.onEscape();
    else return data;
    return null;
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
