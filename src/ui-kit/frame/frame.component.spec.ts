import { Component, inject, type OnDestroy } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { animationClasses } from '../../core/ui/animation-classes';
import { FramesService, type FramesUi } from '../../core/ui/frames.service';
import { kitProviders } from '../../testing/kit';
import { ContentComponent, type ContentScroll } from '../content/content.component';
import { FrameComponent, FrameContentDirective } from './frame.component';

/**
 * Grows when a users page is made and shrinks when it is destroyed, so it tells whether the page's
 * content lives at all, not just whether it can be seen.
 */
const living: string[] = [];

/**
 * Taller than the 400px of the content area, so that there is something to scroll.
 */
@Component({ selector: 'app-users', template: '<div style="height: 2000px">Users</div>' })
class UsersComponent implements OnDestroy {
  constructor() {
    living.push('users');
  }

  ngOnDestroy(): void {
    living.pop();
  }
}

/**
 * One frame with plain content and one with content that is made only when its page opens.
 */
@Component({
  imports: [ContentComponent, FrameComponent, FrameContentDirective, UsersComponent],
  template: `
    <app-content (onScroll)="scrolls.push($event)">
      <app-frame id="settings" class="extension">Settings</app-frame>
      <app-frame id="users"><app-users *appFrameContent /></app-frame>
    </app-content>
  `,
  styles: 'app-content { width: 300px; height: 400px }',
})
class HostComponent {
  readonly frames = inject(FramesService);
  readonly scrolls: ContentScroll[] = [];
}

let fixture: ComponentFixture<HostComponent>;
let frames: FramesService;
let animation: boolean;

beforeEach(() => {
  animation = true;
  frames = new FramesService();
  frames.ui = {
    storage: { animationTimeout: 500 },
    error: { log: () => {} },
    lcl: { settings_types: {} },
  } as unknown as FramesUi;
  // Reads `animation` at each call, so a test can switch the movement off while a page is leaving.
  const getAnimationClasses = (name: string, extra: string, enabled: boolean) =>
    animationClasses(animation && enabled, name, extra);
  // One service under both providers: the page that a test sets is the page that the frames draw.
  TestBed.configureTestingModule({
    providers: [kitProviders({ frames, getAnimationClasses }), { provide: FramesService, useValue: frames }],
  });
  vi.useFakeTimers();
  fixture = TestBed.createComponent(HostComponent);
});

afterEach(() => vi.useRealTimers());

const boxes = (): HTMLElement[] => {
  fixture.detectChanges();
  return [...fixture.nativeElement.querySelectorAll('.frame')];
};

function open(page: string): void {
  frames.setCurrent('settings', page);
  boxes();
  // Longer than the 500 ms of the movement, so the page that leaves is given up by then. It is
  // still in the DOM until the next drawing.
  vi.advanceTimersByTime(600);
}

it('holds a page only while it is open or leaves, with the movement it has then', () => {
  expect(boxes()).toEqual([]);
  frames.setCurrent('settings');
  expect(boxes()).toHaveLength(1);
  open('settings');
  expect([boxes().length, boxes()[0].clientHeight, living]).toEqual([1, 359, []]);

  // No time passes after this, so the old page and the new one are both drawn, in the order of the
  // template.
  frames.setCurrent('settings', 'users');
  const [leaving, coming] = boxes();
  expect([...leaving.classList]).toEqual(
    expect.arrayContaining(['extension', 'animate__animated', 'animate__fadeOutLeft']),
  );
  expect([...coming.classList]).toContain('animate__fadeInRight');
  animation = false;
  // The movement is worked out at each drawing: the leaving page loses its animation classes at
  // once but keeps its own class.
  expect(boxes()[0].className).toMatch(/^(?!.*animate).*extension/);
  vi.advanceTimersByTime(600);
  expect([boxes().map((box) => box.textContent.trim()), living]).toEqual([['Users'], ['users']]);

  open('settings');
  // `open` draws before the time runs; only this second drawing destroys the users page.
  boxes();
  expect(living).toEqual([]);
});

it('scrolls within the content area, which tells where the open page stands', async () => {
  open('users');
  const [box] = boxes();
  const { scrolls } = fixture.componentInstance;
  const content: ContentComponent = fixture.debugElement.children[0].componentInstance;
  // The open page scrolls, not the content area around it.
  expect(content.scrollElement).toBe(box);
  // The browser sends the scroll event on its own, in real time.
  vi.useRealTimers();
  box.scrollTop = 100;
  await vi.waitFor(() =>
    expect(scrolls).toEqual([{ target: box, detail: { scrollLeft: 0, scrollTop: 100 } }]),
  );
  content.scrollToPoint(0, 0);
  // Read in the same turn, so `scrollToPoint` has to report the new place without waiting for the
  // browser's event.
  expect([box.scrollTop, scrolls.at(-1)!.detail.scrollTop]).toEqual([0, 0]);
});
