import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';

/** A scroll of the content: `detail` says where it stands, `target` is the element that scrolls. */
export interface ContentScroll {
  target: HTMLElement;
  detail: { scrollLeft: number; scrollTop: number };
}

/** The one scrolling area of a screen. */
@Component({
  selector: 'app-content',
  template: `<div #area class="area" [class.still]="!scrollY"><ng-content /></div>`,
  styles: `
    :host {
      display: block;
      min-height: 0;
    }

    .area {
      height: 100%;
      overflow: hidden auto;
      overscroll-behavior: contain;
      scrollbar-width: none;
    }

    .still {
      overflow: hidden;
    }
  `,
})
export class ContentComponent implements OnInit, OnDestroy {
  private readonly zone = inject(NgZone);

  @ViewChild('area', { static: true }) private area!: ElementRef<HTMLElement>;

  @Input() scrollY = true;
  @Output() onScroll = new EventEmitter<ContentScroll>();

  private frame = 0;

  private readonly listener = (): void => {
    const target = this.area.nativeElement;
    this.onScroll.emit({ target, detail: { scrollLeft: target.scrollLeft, scrollTop: target.scrollTop } });
  };

  ngOnInit(): void {
    this.zone.runOutsideAngular(() =>
      this.area.nativeElement.addEventListener('scroll', this.listener, { passive: true }),
    );
  }

  ngOnDestroy(): void {
    cancelAnimationFrame(this.frame);
    this.area.nativeElement.removeEventListener('scroll', this.listener);
  }

  /** The element that scrolls. */
  get scrollElement(): HTMLElement {
    return this.area.nativeElement;
  }

  /** Scrolls to a point within some milliseconds, 0 is at once. */
  scrollToPoint(x: number, y: number, duration = 0): void {
    cancelAnimationFrame(this.frame);
    const element = this.area.nativeElement;
    if (duration <= 0) {
      element.scrollTo(x, y);
      return;
    }
    const [fromX, fromY, start] = [element.scrollLeft, element.scrollTop, performance.now()];
    const step = (now: number): void => {
      const progress = Math.min(1, (now - start) / duration);
      const eased = 1 - (1 - progress) ** 3;
      element.scrollTo(fromX + (x - fromX) * eased, fromY + (y - fromY) * eased);
      if (progress < 1) this.frame = requestAnimationFrame(step);
    };
    this.zone.runOutsideAngular(() => (this.frame = requestAnimationFrame(step)));
  }
}
