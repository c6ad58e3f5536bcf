/** A page without a colour scheme of its own keeps a clear ground only where its frame has none either. */
const STYLE = 'position: absolute; inset: 0; width: 100%; height: 100%; border: 0; color-scheme: normal';

/**
 * Written behind the document. Links to its own places would lead to ours, which the policy keeps out. And a page does not
 * hear the keys of its frame: Escape leaves the full screen, unless the document has a use for it.
 */
const ENDING = `<base href="about:srcdoc"><script>
  addEventListener('keydown', (event) => {
    const inDialog = event.composedPath().some((part) => part.matches?.('dialog, [role=dialog]'));
    if (event.key === 'Escape' && !event.defaultPrevented && !inDialog) parent.postMessage('escape', '*');
  });
</script>`;

/**
 * A plugin's document where it can do nothing but run its scripts and send messages: it has no origin, and so no store,
 * no cookies and no way to the page around it. Whatever it leads to is kept out of the frame by the policy in index.html.
 * The frame is complete before it enters the page, and is never drawn anew or moved: all of these would start the
 * document again.
 */
export class SealedFrame {
  /** The document has loaded, or one that has taken its place. */
  onLoad = (): void => {};
  private readonly element = document.createElement('iframe');
  private readonly observer: IntersectionObserver;

  /** @param onSight the frame came into sight, or went out of it */
  constructor(place: HTMLElement, html: string, title: string, onSight: (visible: boolean) => void) {
    const { element } = this;
    element.title = title;
    element.setAttribute('sandbox', 'allow-scripts');
    element.referrerPolicy = 'no-referrer';
    element.style.cssText = STYLE;
    element.srcdoc = html + ENDING;
    place.append(element);
    this.observer = new IntersectionObserver((entries) =>
      onSight(entries.some(({ isIntersecting }) => isIntersecting)),
    );
    // Whoever begins anew in the frame is told as well.
    element.addEventListener('load', () => {
      this.observer.disconnect();
      this.observer.observe(element);
      this.onLoad();
    });
  }

  /** The document has no origin that could be named. */
  send(message: unknown): void {
    this.element.contentWindow?.postMessage(message, '*');
  }

  /** Its frame speaks, and still without an origin. */
  hasSent({ source, origin }: MessageEvent): boolean {
    return source !== null && source === this.element.contentWindow && origin === 'null';
  }

  remove(): void {
    this.observer.disconnect();
    this.element.remove();
  }
}
