import {
  Component,
  type ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';

/** A scroll of the content: `detail` says where it stands, `target` is the element that scrolls. */
export interface ContentScroll {
  target: HTMLElement;
  detail: { scrollLeft: number; scrollTop: number };
}

/** So long (ms) after its last step a page may still be rolling. */
const ROLLING = 100;

/**
 * The one scrolling area of the product. A page in a frame scrolls inside it, so that what stands above the page stays;
 * the area speaks for the open one, whichever of the two it is that moves.
 */
@Component({
  selector: 'app-content',
  template: `<div #area class="area" [class.still]="!scrollY"><ng-content /></div>`,
  styles: `
    :host {
      display: block;
      min-height: 0;
    }

    .area {
      position: relative;
      display: flex;
      flex-direction: column;
      height: 100%;
      overflow: hidden auto;
      /* What the keyboard reaches keeps clear of the footer's raised circle. */
      scroll-padding-bottom: 32px;
      scrollbar-width: none;
    }

    .still {
      overflow: hidden;
    }
  `,
})
export class ContentComponent implements OnInit {
  private readonly zone = inject(NgZone);

  /** False keeps the area itself still; pages in frames go on scrolling. */
  @Input() scrollY = true;
  @Output() onScroll = new EventEmitter<ContentScroll>();

  @ViewChild('area', { static: true }) private area!: ElementRef<HTMLElement>;

  private scrolledAt = 0;
  /** When each area on the page has rolled last; a single scroll is a jump. */
  private readonly rolled = new WeakMap<EventTarget, number>();

  ngOnInit(): void {
    const options = { capture: true, passive: true };
    this.zone.runOutsideAngular(() => {
      this.area.nativeElement.addEventListener('scroll', this.scrolled, options);
      for (const type of ['pointerdown', 'touchstart'])
        this.area.nativeElement.addEventListener(type, this.stopRolling, options);
    });
  }

  get scrollElement(): HTMLElement {
    const area = this.area.nativeElement;
    const page = area.querySelector<HTMLElement>('.frame.current') ?? area;
    return page.querySelector<HTMLElement>('.swipe-page:not([aria-hidden])') ?? page;
  }

  scrollToPoint(x: number, y: number, heightBefore = 0): void {
    const element = this.scrollElement;
    element.scrollTo(x, y);
    const { scrollTop, scrollHeight } = element;
    // A long list comes in pieces, one with every frame.
    if (scrollTop < y - 1 && scrollHeight > heightBefore)
      requestAnimationFrame(() => this.scrollToPoint(x, y, scrollHeight));
    else this.report(element);
  }

  /** A finger that stops a rolling page presses nothing. Browsers keep back its click, but not its touch. */
  private readonly stopRolling = (event: Event): void => {
    const isRolling = (area: EventTarget) => performance.now() - this.rolled.get(area)! < ROLLING;
    if ((event as PointerEvent).pointerType !== 'mouse' && event.composedPath().some(isRolling))
      event.stopPropagation();
  };

  private readonly scrolled = (event: Event): void => {
    const now = performance.now();
    if (now - this.scrolledAt < ROLLING) this.rolled.set(event.target!, now);
    this.scrolledAt = now;
    const element = this.scrollElement;
    if (event.target === element) this.report(element);
  };

  private report(target: HTMLElement): void {
    const { scrollLeft, scrollTop, scrollHeight, clientHeight } = target;
    const tell = (): void => this.onScroll.emit({ target, detail: { scrollLeft, scrollTop } });
    // Where the end comes near, a page may load more; elsewhere nothing on the screen changes.
    if (scrollTop + 2 * clientHeight >= scrollHeight) this.zone.run(tell);
    else tell();
  }
}
