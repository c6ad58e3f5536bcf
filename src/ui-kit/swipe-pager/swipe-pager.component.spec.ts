/*
 * Swipes a pager of four items, 200 px wide, under fake timers, and checks which pages are drawn,
 * how far they are moved and what is emitted. The touches carry their own time stamps, since the
 * speed of a throw is worked out from these and not from the clock. The 220 ms in which a page
 * settles pass only when a test advances the timers.
 */
import { Component, ViewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { touch } from '../../testing/touch';
import { SwipePagerComponent } from './swipe-pager.component';

interface Floor {
  id: number | null;
}

@Component({
  imports: [SwipePagerComponent],
  template: `
    <app-swipe-pager
      [items]="items"
      [selectedKey]="key"
      [pageTemplate]="page"
      [canSwipe]="canSwipe"
      (selected)="selected.push($event.id)"
    />
    <ng-template #page let-item let-active="active"
      ><i>{{ item.id }}{{ active ? '!' : '' }}</i></ng-template
    >
  `,
  styles: 'app-swipe-pager { width: 200px; height: 100px }',
})
class HostComponent {
  @ViewChild(SwipePagerComponent) pager!: SwipePagerComponent<Floor>;
  /**
   * The first id is null on purpose: null has to work as a key like any other.
   */
  items: Floor[] = [{ id: null }, { id: 1 }, { id: 2 }, { id: 3 }];
  key: unknown = 1;
  allowed = true;
  /**
   * Stays the same function while its answer changes, so switching `allowed` does not count as a
   * new input and resets nothing.
   */
  readonly canSwipe = (): boolean => this.allowed;
  readonly selected: unknown[] = [];
}

let fixture: ComponentFixture<HostComponent>;
let host: HostComponent;
let viewport: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  fixture = TestBed.createComponent(HostComponent);
  host = fixture.componentInstance;
  fixture.detectChanges();
  viewport = fixture.nativeElement.querySelector('.viewport');
});

afterEach(() => vi.useRealTimers());

/**
 * Draws before it reads, so a changed `key` reaches the pager here. Where a test reads both,
 * `pages()` has to come before `offset()`.
 */
const pages = (): string[] => {
  fixture.detectChanges();
  return [...viewport.querySelectorAll('.swipe-page')].map((page) => page.textContent.trim());
};
const offset = (): string => viewport.style.getPropertyValue('--swipe-offset');

/** Moves sideways in two steps, the second of 20 ms, and lets go after a rest. */
function swipe(dx: number, { rest = 0, dy = 0 } = {}): void {
  touch('touchstart', viewport, 100, 50, { at: 1000 });
  touch('touchmove', viewport, 100 + dx / 2, 50 + dy, { at: 1100 });
  // For dx = -25 this step is 12.5 px in 20 ms, or 0.625 px per ms: faster than the 0.45 a throw
  // needs. A rest of 100 ms makes that speed count as 0.
  touch('touchmove', viewport, 100 + dx, 50 + dy, { at: 1120 });
  touch('touchend', viewport, 100 + dx, 50 + dy, { at: 1120 + rest });
}

it.each([
  ['a quarter of the width, slowly', -50, { rest: 200 }, [2]],
  ['less than that, slowly', -49, { rest: 200 }, []],
  ['a short throw', -25, {}, [2]],
  ['a throw that came to rest', -25, { rest: 100 }, []],
  ['back to the top level', 60, {}, [null]],
  ['more down than sideways', -60, { dy: 60 }, []],
])('%s', (_name, dx, way, expected) => {
  swipe(dx, way);
  // One ms before the page has settled nothing may be emitted yet.
  vi.advanceTimersByTime(219);
  expect(host.selected).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(host.selected).toEqual(expected);
  expect(pages()).toEqual([`${expected.length ? (expected[0] ?? '') : 1}!`]);
});

it('follows the finger with the next page beside it, and only a little where there is none', () => {
  touch('touchstart', viewport, 100, 50);
  touch('touchmove', viewport, 60, 50);
  expect([pages(), offset()]).toEqual([['1!', '2'], '-40px']);
  // Another floor is chosen meanwhile: the finger has lost the page.
  host.key = 3;
  expect([pages(), offset()]).toEqual([['3!'], '0px']);
  touch('touchmove', viewport, 20, 50);
  expect(offset()).toBe('0px');

  touch('touchstart', viewport, 100, 50);
  touch('touchmove', viewport, 50, 50);
  // There is nothing after 3, so 50 px of finger move the page by 0.18 * 50 = 9 px.
  expect([pages(), offset()]).toEqual([['3!'], '-9px']);
});

it('brings a page far away in from the side, once, and only where it may', () => {
  host.pager.select(3);
  expect(pages()).toEqual(['1!', '3']);
  // Comes while the first move still settles, and is dropped, not queued.
  host.pager.select(2);
  vi.advanceTimersByTime(220);
  expect([pages(), host.selected]).toEqual([['3!'], [3]]);

  host.allowed = false;
  host.pager.select(1);
  swipe(60);
  vi.advanceTimersByTime(220);
  expect([pages(), host.selected]).toEqual([['3!'], [3]]);
});

it('turns the page also when what the finger began on is drawn anew', () => {
  const tile = viewport.querySelector('i')!;
  touch('touchstart', tile, 100, 50);
  // Events sent to a removed element no longer bubble to the viewport, so its own listeners would
  // miss the rest of this touch.
  tile.remove();
  touch('touchmove', tile, 40, 50);
  touch('touchend', tile, 40, 50);
  vi.advanceTimersByTime(220);
  expect([host.selected, offset()]).toEqual([[2], '0px']);
});

it('shows nothing for a key that no item has', () => {
  host.key = 7;
  expect(pages()).toEqual([]);
  // With no open page the search for a neighbour must not end up at the first item.
  swipe(-60);
  vi.advanceTimersByTime(220);
  expect([pages(), host.selected]).toEqual([[], []]);
});
