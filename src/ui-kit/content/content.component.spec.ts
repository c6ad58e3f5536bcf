/*
 * Sends scroll and pointer events on a fake clock to check when the content area keeps a touch
 * from the button under it.
 */
import { TestBed } from '@angular/core/testing';
import { ContentComponent } from './content.component';

it('lets a finger that stops the rolling page press nothing; a mouse may, and so may a finger on what stands still', () => {
  vi.useFakeTimers();
  const fixture = TestBed.createComponent(ContentComponent);
  fixture.detectChanges();
  const area: HTMLElement = fixture.nativeElement.firstElementChild;
  area.innerHTML = '<div><button></button></div><button></button>';
  const [rolling, still] = [area.firstElementChild!, area.lastElementChild!];
  const press = (on: Element, pointerType: string) => {
    // Each press counts with a mock of its own, so a listener left behind by a blocked press
    // cannot change a later result.
    const heard = vi.fn();
    on.addEventListener('pointerdown', heard, { once: true });
    on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType }));
    return heard.mock.calls.length;
  };
  const button = rolling.firstElementChild!;
  const scroll = () => rolling.dispatchEvent(new Event('scroll'));
  vi.advanceTimersByTime(100);
  scroll();
  expect(press(button, 'touch')).toBe(1);
  // A second scroll with no time in between counts as rolling; after 100 ms without one, a touch
  // gets through again.
  scroll();
  expect([press(button, 'touch'), press(button, 'mouse'), press(still, 'touch')]).toEqual([0, 1, 1]);
  vi.advanceTimersByTime(100);
  expect(press(button, 'touch')).toBe(1);
  vi.useRealTimers();
});
