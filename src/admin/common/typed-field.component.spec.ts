/*
 * Drives a real input under fake timers through each way a typed text is committed: leaving the
 * field, resting, and destruction.
 */
import { TestBed } from '@angular/core/testing';
import { kitProviders } from '../../testing/kit';
import { TypedFieldComponent } from './typed-field.component';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('takes what is typed once, and keeps it from answers that come meanwhile', () => {
  TestBed.configureTestingModule({ providers: kitProviders() });
  const fixture = TestBed.createComponent(TypedFieldComponent);
  const committed: string[] = [];
  fixture.componentInstance.onCommit.subscribe((text) => committed.push(text));
  fixture.componentInstance.saved = 'old';
  fixture.detectChanges();
  const field = fixture.nativeElement.querySelector('input') as HTMLInputElement;
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };

  type('s');
  type('se');
  fixture.componentInstance.saved = 'from the hub';
  // One millisecond short of the 600 that count as rest, so nothing is out yet.
  vi.advanceTimersByTime(599);
  expect(committed).toEqual([]);
  type('secret');
  // It must bubble: the listener sits on the element around this input.
  field.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  vi.advanceTimersByTime(5000);
  expect(committed).toEqual(['secret']);

  type('secret 2');
  vi.advanceTimersByTime(600);
  // Has no time to rest; destroying the component commits it.
  type('left');
  fixture.destroy();
  expect(committed).toEqual(['secret', 'secret 2', 'left']);
});
