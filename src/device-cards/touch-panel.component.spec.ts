/*
 * Plays touches and pointer events on a rendered panel and compares the names of the outputs that
 * fire, in order. The bare surface is tested with fingers, the "remote" pad with pointers. Timers
 * are faked, so held swipes repeat on demand.
 */
import { TestBed } from '@angular/core/testing';
import { kitProviders } from '../testing/kit';
import { touch } from '../testing/touch';
import { TouchPanelComponent } from './touch-panel.component';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open(inputs: Partial<TouchPanelComponent>) {
  TestBed.configureTestingModule({ providers: kitProviders() });
  const fixture = TestBed.createComponent(TouchPanelComponent);
  // Inputs go in before the first change detection, since the panel reads `presentation` when its
  // view is ready.
  const panel = Object.assign(fixture.componentInstance, inputs);
  fixture.detectChanges();
  const events: string[] = [];
  for (const name of ['onUp', 'onRight', 'onDown', 'onLeft', 'onClick', 'onTimeoutClick'] as const) {
    panel[name].subscribe(() => events.push(name.slice(2)));
  }
  return { events, host: fixture.nativeElement as HTMLElement };
}

// The limit of 50 is itself still a tap, and a tie such as -60, -60 counts as vertical.
it.each<[number, number, string]>([
  [0, 0, 'Click'],
  [0, -50, 'Click'],
  [0, -51, 'Up'],
  [-60, -60, 'Up'],
  [-61, 60, 'Left'],
  [10, 80, 'Down'],
])('a finger that goes %i, %i means %s', (x, y, meaning) => {
  const { events, host } = open({});
  touch('touchstart', host, 100, 100);
  touch('touchmove', host, 100 + x, 100 + y);
  touch('touchend', host, 100 + x, 100 + y);
  expect(events).toEqual([meaning]);
});

it('repeats a swipe that is held, pauses near its start, and selects when it is let go', () => {
  const { events, host } = open({ byTimeout: 300 });
  touch('touchstart', host, 100, 100);
  touch('touchmove', host, 40, 100);
  // Ticks at 300 and 600 give two Lefts. At x = 90 the finger is 10 from its start, so the next
  // tick is silent; back at 40 the third Left comes. Having repeated, the swipe ends as
  // TimeoutClick, not as a fourth Left.
  vi.advanceTimersByTime(600);
  touch('touchmove', host, 90, 100);
  vi.advanceTimersByTime(300);
  touch('touchmove', host, 40, 100);
  vi.advanceTimersByTime(300);
  touch('touchend', host, 40, 100);
  vi.advanceTimersByTime(1000);
  expect(events).toEqual(['Left', 'Left', 'Left', 'TimeoutClick']);
});

it('follows one pointer with its main button, and forgets one that the system takes away', () => {
  const { events, host } = open({ presentation: 'remote' });
  const up = host.querySelector('[data-direction="up"]')!;
  const point = (type: string, init: PointerEventInit = {}) =>
    up.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, ...init }));
  // A secondary button starts nothing, so its release has nothing to end.
  point('pointerdown', { button: 2 });
  point('pointerup', { button: 2 });
  point('pointerdown');
  point('pointerdown', { pointerId: 2, isPrimary: false });
  point('pointerup', { pointerId: 2 });
  point('pointerup');
  point('pointerdown');
  // The cancel forgets the pointer, and the release after it no longer matches.
  point('pointercancel');
  point('pointerup');
  expect(events).toEqual(['Up']);
});
