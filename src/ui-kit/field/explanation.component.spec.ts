/*
 * Drives the explanation mark by taps and a fake clock, and reads the note from the DOM. `open`
 * sets the animation before it creates the component and returns with the note already opened by
 * one tap; `text` draws first and gives undefined once the note is gone.
 */
import { TestBed } from '@angular/core/testing';
import { StorageService } from '../../core/store/storage.service';
import { ExplanationComponent } from './explanation.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});
afterEach(() => void vi.useRealTimers());

function open(animation: boolean) {
  TestBed.inject(StorageService).settings.animation = animation;
  const fixture = TestBed.createComponent(ExplanationComponent);
  fixture.componentRef.setInput('text', 'Why');
  const tap = () => fixture.nativeElement.querySelector('button').click();
  const text = () => {
    fixture.detectChanges();
    return fixture.nativeElement.querySelector('[role=note]')?.textContent?.trim();
  };
  // The first drawing makes the button; without it there would be nothing to tap.
  text();
  tap();
  return { tap, text };
}

it('closes with a second tap, when the animation is over', () => {
  const { tap, text } = open(true);
  expect(text()).toBe('Why');
  tap();
  // The note stays drawn while it fades, 500 ms here: still there at 499, gone one later.
  vi.advanceTimersByTime(499);
  expect(text()).toBe('Why');
  vi.advanceTimersByTime(1);
  expect(text()).toBeUndefined();
});

it('closes by itself after half a minute, at once without animations', () => {
  const { text } = open(false);
  vi.advanceTimersByTime(29_999);
  expect(text()).toBe('Why');
  vi.advanceTimersByTime(1);
  expect(text()).toBeUndefined();
});
