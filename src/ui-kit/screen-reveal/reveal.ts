/** The whole reveal, in ms; its parts are fractions of it. */
const DURATION = 620;
const SVG = 'http://www.w3.org/2000/svg';
const MEDIA = 'app-camera, video';
/** These draw themselves, and not always in time. */
const PLUGINS = 'app-plugin-web, iframe';

interface Point {
  x: number;
  y: number;
}

interface Box extends Point {
  width: number;
  height: number;
}

/** One run of the reveal over the tiles of `host`. */
export class Reveal {
  private readonly animations: Animation[] = [];
  private readonly listening = new AbortController();
  private timer?: ReturnType<typeof setTimeout>;
  private overlay?: SVGElement;
  private ownPosition = false;

  constructor(private readonly host: HTMLElement) {}

  play(itemSelector: string, contentSelector: string, withMedia: boolean): void {
    const view = visibleBox(this.host);
    if (view.width <= 0 || view.height <= 0) return;
    const tiles = [...this.host.querySelectorAll<HTMLElement>(itemSelector)].filter(
      (tile) => takesPart(tile, withMedia) && overlap(boxOf(tile), view),
    );
    if (!tiles.length) return;

    const origin = originIn(view);
    const reach = Math.hypot(
      Math.max(origin.x, view.width - origin.x),
      Math.max(origin.y, view.height - origin.y),
    );
    try {
      const overlay = this.addOverlay(view);
      for (const tile of tiles) {
        const { x, y, width, height } = boxOf(tile);
        const box = { x: x - view.x, y: y - view.y, width, height };
        const way = Math.hypot(box.x + width / 2 - origin.x, box.y + height / 2 - origin.y);
        const delay = Math.min(1, way / reach) * 0.24 * DURATION;
        if (tile.querySelector(MEDIA)) this.uncover(overlay, box, delay);
        else this.open(tile, box, origin, delay, contentSelector);
      }
      this.spreadRings(overlay, origin, reach);
      this.stopLater();
    } catch (failure) {
      this.stop();
      throw failure;
    }
  }

  /** The tiles look as always at once. */
  stop(): void {
    this.listening.abort();
    clearTimeout(this.timer);
    for (const animation of this.animations) animation.cancel();
    this.overlay?.remove();
    if (this.ownPosition) this.host.style.position = '';
  }

  private addOverlay({ x, y, width, height }: Box): SVGElement {
    const { host } = this;
    if (getComputedStyle(host).position === 'static') {
      host.style.position = 'relative';
      this.ownPosition = true;
    }
    const rect = host.getBoundingClientRect();
    const overlay = draw('svg', {
      class: 'screen-pulse-overlay',
      'aria-hidden': 'true',
      focusable: 'false',
      viewBox: `0 0 ${width} ${height}`,
    });
    Object.assign(overlay.style, {
      position: 'absolute',
      left: `${x - rect.left - host.clientLeft + host.scrollLeft}px`,
      top: `${y - rect.top - host.clientTop + host.scrollTop}px`,
      width: `${width}px`,
      height: `${height}px`,
      overflow: 'hidden',
      pointerEvents: 'none',
      zIndex: '2',
    });
    this.overlay = overlay;
    host.append(overlay);
    return overlay;
  }

  private spreadRings(overlay: SVGElement, origin: Point, reach: number): void {
    const place = draw('g', { transform: `translate(${origin.x} ${origin.y})` });
    const rings = draw('g', { fill: 'none', stroke: 'var(--primary-icon-color)' });
    rings.style.transformOrigin = '0 0';
    for (const [width, opacity] of [
      [28, 0.035],
      [10, 0.11],
      [1.5, 1],
    ]) {
      rings.append(
        draw('circle', { r: 1, 'stroke-width': width, opacity, 'vector-effect': 'non-scaling-stroke' }),
      );
    }
    place.append(rings);
    overlay.append(place);
    this.animate(
      rings,
      [
        { transform: 'scale(0)', opacity: 0.7 },
        { opacity: 0.22, offset: 0.55 },
        { transform: `scale(${reach + 40})`, opacity: 0 },
      ],
      { duration: 0.92 * DURATION, easing: 'cubic-bezier(.15,.65,.2,1)' },
    );
  }

  /** Pictures that move are not cut: a cover over them fades. */
  private uncover(overlay: SVGElement, box: Box, delay: number): void {
    const cover = draw('rect', { ...box, rx: 12, fill: 'var(--primary-background)' });
    overlay.append(cover);
    this.animate(cover, [{ opacity: 1 }, { opacity: 0 }], { delay, duration: 0.52 * DURATION });
  }

  private open(tile: HTMLElement, box: Box, origin: Point, delay: number, contentSelector: string): void {
    const x = clamp(origin.x - box.x, box.width);
    const y = clamp(origin.y - box.y, box.height);
    const radius = Math.hypot(box.width, box.height) + 8;
    this.animate(
      tile,
      [{ clipPath: `circle(0px at ${x}px ${y}px)` }, { clipPath: `circle(${radius}px at ${x}px ${y}px)` }],
      { delay, duration: 0.64 * DURATION, easing: 'cubic-bezier(.16,1,.3,1)' },
    );
    const content = contentSelector && tile.querySelector(contentSelector);
    if (!content) return;
    this.animate(
      content,
      [
        { opacity: 0, transform: 'translateY(5px)' },
        { opacity: 1, transform: 'translateY(0)' },
      ],
      { delay: delay + 0.11 * DURATION, duration: 0.48 * DURATION, easing: 'cubic-bezier(.2,.8,.2,1)' },
    );
  }

  private animate(element: Element, frames: Keyframe[], timing: KeyframeAnimationOptions): void {
    this.animations.push(element.animate(frames, { ...timing, fill: 'both' }));
  }

  private stopLater(): void {
    const stop = (): void => this.stop();
    const options = { capture: true, passive: true, signal: this.listening.signal };
    for (const type of ['pointerdown', 'keydown', 'focusin']) this.host.addEventListener(type, stop, options);
    for (const type of ['wheel', 'touchmove', 'visibilitychange'])
      document.addEventListener(type, stop, options);
    window.addEventListener('resize', stop, options);
    matchMedia('(prefers-reduced-motion: reduce)').addEventListener('change', stop, options);
    this.timer = setTimeout(stop, DURATION + 40);
  }
}

function draw(name: string, attributes: Record<string, string | number>): SVGElement {
  const element = document.createElementNS(SVG, name) as SVGElement;
  for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, String(value));
  return element;
}

function takesPart(tile: HTMLElement, withMedia: boolean): boolean {
  const isHidden = tile.closest('[inert], [aria-hidden="true"]') !== null;
  return (
    !tile.classList.contains('border') &&
    !isHidden &&
    !tile.querySelector(PLUGINS) &&
    (withMedia || !tile.querySelector(MEDIA))
  );
}

/** The part of the screen that can be seen, in the window. */
function visibleBox(host: HTMLElement): Box {
  const { left, top } = host.getBoundingClientRect();
  const frame = (host.closest('.frame, .dashboard-screen') ?? host).getBoundingClientRect();
  const x = Math.max(0, left, frame.left);
  const y = Math.max(0, top, frame.top);
  return {
    x,
    y,
    width: Math.min(innerWidth, left + host.clientWidth, frame.right) - x,
    height: Math.min(innerHeight, top + host.clientHeight, frame.bottom) - y,
  };
}

/** The footer button that led here, else the middle of the lower edge. */
function originIn(view: Box): Point {
  const button = document.querySelector('.navigation-main .footer-button-container.footer-active');
  const { left, top, width, height } = button?.getBoundingClientRect() ?? new DOMRect();
  if (!width || !height) return { x: view.width / 2, y: view.height };
  return {
    x: clamp(left + width / 2 - view.x, view.width),
    y: clamp(top + height / 2 - view.y, view.height),
  };
}

function boxOf(element: Element): Box {
  return element.getBoundingClientRect();
}

function overlap(a: Box, b: Box): boolean {
  const isDrawn = a.width > 0 && a.height > 0;
  return (
    isDrawn && a.x < b.x + b.width && a.x + a.width > b.x && a.y < b.y + b.height && a.y + a.height > b.y
  );
}

function clamp(value: number, size: number): number {
  return Math.max(0, Math.min(size, value));
}
