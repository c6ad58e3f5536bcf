/*
 * Takes one panel through its states by changing the record it draws: shown at a given width,
 * hidden at `0px`, then faded out after a click on the start button.
 */
import { TestBed } from '@angular/core/testing';
import { kitProviders } from '../../testing/kit';
import { ListActionsComponent } from './list-actions.component';
import type { ListLine } from './list-records';

it('draws the wanted buttons in their order, as wide as the finger has them, and closes after a start', () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: kitProviders({ getAnimationClasses: (name: string) => [name] }),
  });
  const fixture = TestBed.createComponent(ListActionsComponent);
  const item: ListLine & { running: boolean } = { visible: false, width: '130px', running: true };
  Object.assign(fixture.componentInstance, { item, itemActive: 'running', delete: true, setActive: true });
  const element: HTMLElement = fixture.nativeElement;
  const icons = (): (string | null)[] => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return [...element.querySelectorAll('use')].map((use) => use.getAttribute('href'));
  };
  expect([icons(), element.style.width]).toEqual([['#pause', '#delete'], '130px']);
  item.width = '0px';
  item.visible = true;
  // The buttons are still drawn here, since the string `0px` is truthy; the host's `hidden`
  // binding takes them away.
  icons();
  expect(element.hidden).toBe(true);

  item.width = null;
  fixture.componentInstance.onSetActive.subscribe(() => (item.running = false));
  icons();
  element.querySelector<HTMLElement>('.button')!.click();
  // The fade lasts 100 ms. At 99 the icon has already turned to play while the record is still
  // visible; one more clears both.
  vi.advanceTimersByTime(99);
  expect([icons(), element.className]).toEqual([['#play', '#delete'], expect.stringContaining('fadeOut')]);
  vi.advanceTimersByTime(1);
  expect([icons(), item.visible]).toEqual([[], false]);
  vi.useRealTimers();
});
