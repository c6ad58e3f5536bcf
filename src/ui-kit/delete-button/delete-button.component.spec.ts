/*
 * Follows one delete button on a fake clock through cancelling, deleting, being busy and being
 * destroyed. The spy on `onClick` is never reset, so its count runs through the whole test and
 * must end at the single deletion in the middle.
 */
import { TestBed } from '@angular/core/testing';
import { FramesService } from '../../core/ui/frames.service';
import { kitProviders } from '../../testing/kit';
import { DeleteButtonComponent } from './delete-button.component';

it('deletes after five seconds unless anything is pressed before that, and is busy for ten more', () => {
  // The countdown takes its number from `performance.now()` and its ticks from `interval`, so both
  // must follow the same clock.
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: kitProviders() });
  const fixture = TestBed.createComponent(DeleteButtonComponent);
  const deleted = vi.fn();
  fixture.componentInstance.onClick.subscribe(deleted);
  const text = (): string => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return fixture.nativeElement.textContent.trim();
  };
  const press = (): void => fixture.nativeElement.querySelector('.button').click();

  expect(text()).toBe('Delete');
  press();
  expect(text()).toBe('Cancel (5)');
  // The last tick came at 4000 ms, which leaves 5 - 4 = 1.
  vi.advanceTimersByTime(4900);
  expect(text()).toBe('Cancel (1)');
  press();
  vi.advanceTimersByTime(10_000);
  expect([text(), deleted.mock.calls.length]).toEqual(['Delete', 0]);

  press();
  vi.advanceTimersByTime(5000);
  expect([text(), deleted.mock.calls.length]).toEqual(['', 1]);
  press();
  vi.advanceTimersByTime(9999);
  expect([text(), deleted.mock.calls.length]).toEqual(['', 1]);
  vi.advanceTimersByTime(1);
  expect(text()).toBe('Delete');

  for (const event of [new MouseEvent('click'), new KeyboardEvent('keydown', { key: 'Enter' })]) {
    press();
    expect(text()).toBe('Cancel (5)');
    // The body holds the button but is not inside it, so this counts as a press elsewhere.
    document.body.dispatchEvent(event);
    expect(text()).toBe('Delete');
  }

  const frames = TestBed.inject(FramesService);
  frames.setCurrent('settings', 'roomEdit');
  press();
  // Leaving stops the countdown at once, and coming back does not revive it.
  frames.setCurrent('settings', 'zones');
  // The next room's page is this one, when it comes before this one has gone.
  frames.setCurrent('settings', 'roomEdit');
  expect(text()).toBe('Delete');

  press();
  // Tells of the same page again, which is no reason to cancel.
  frames.frameSubUpdate();
  expect(text()).toBe('Cancel (5)');
  // A countdown is still running here; it has to end with the component.
  fixture.destroy();
  vi.advanceTimersByTime(10_000);
  expect(deleted).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});
