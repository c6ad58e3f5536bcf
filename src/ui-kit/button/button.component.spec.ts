/*
 * Mounts the button under fake timers and checks which events come out of clicks, keys and
 * touches. `open` collects the component's own clicks and those that bubble to its host in one
 * list, so a test can compare a single sequence. Time moves only when a test advances it.
 */
import { TestBed } from '@angular/core/testing';
import { kitProviders } from '../../testing/kit';
import { touch } from '../../testing/touch';
import { ButtonComponent } from './button.component';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open(inputs: Partial<ButtonComponent>) {
  TestBed.configureTestingModule({ providers: kitProviders() });
  const fixture = TestBed.createComponent(ButtonComponent);
  Object.assign(fixture.componentInstance, { title: 'Start', ...inputs });
  fixture.detectChanges();
  const events: string[] = [];
  const host: HTMLElement = fixture.nativeElement;
  fixture.componentInstance.onClick.subscribe(() => events.push('click'));
  host.addEventListener('click', () => events.push('outside'));
  return { ...fixture, events, button: host.querySelector<HTMLElement>('.button')! };
}

// An inactive button returns before it stops the event, so only the host hears the click. A
// loading one stops it first and then returns, so neither does.
it.each<[string, Partial<ButtonComponent>, string[]]>([
  ['at rest', {}, ['click']],
  ['inactive', { active: false }, ['outside']],
  ['loading', { loading: true }, []],
  ['that lets clicks through', { stopPropagation: false }, ['click', 'outside']],
])('a click on a button %s', (_, inputs, expected) => {
  const { button, events } = open(inputs);
  button.click();
  expect(events).toEqual(expected);
});

it('makes one click of several when it waits', () => {
  const { button, events } = open({ immediate: false });
  for (let click = 0; click < 3; click++) {
    button.click();
    vi.advanceTimersByTime(200);
  }
  // The clicks fall at 0, 200 and 400 ms and each restarts the 500 ms wait. The clock now stands
  // at 600, so the one click is due at 900.
  vi.advanceTimersByTime(299);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(events).toEqual(['click']);
});

it('takes a held key once, and none in the legacy look', () => {
  for (const [presentation, expected] of [
    ['settings', ['click']],
    ['legacy', []],
  ] as const) {
    const { button, events } = open({ presentation });
    for (const repeat of [false, true])
      button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', repeat }));
    expect(events).toEqual(expected);
    // `open` configures the module again on the next pass, which TestBed refuses once a component
    // has been created.
    TestBed.resetTestingModule();
  }
});

it('is held for a second; a finger that goes elsewhere holds nothing', () => {
  const { button, events, componentInstance } = open({ useLongClick: true });
  componentInstance.onLongClick.subscribe(() => events.push('hold'));
  const tap = (held: number, end: 'touchend' | 'touchcancel' = 'touchend') => {
    touch('touchstart', button, 5, 5);
    vi.advanceTimersByTime(held);
    touch(end, button, 5, 5);
    if (end === 'touchend') button.click();
    // Lets the hold be emitted 100 ms after the touch ends and its mark be cleared, or the next
    // tap's click would be swallowed.
    vi.advanceTimersByTime(1000);
  };
  tap(1000);
  tap(999);
  tap(1000, 'touchcancel');
  // A timer left running here would mark a long press within the following second, and the click
  // of the 10 ms tap would be lost.
  tap(0, 'touchcancel');
  tap(10);
  // Browsers go on telling of a finger that scrolls the page.
  touch('touchstart', button, 5, 5);
  touch('touchmove', button, 5, 20);
  vi.advanceTimersByTime(1000);
  touch('touchend', button, 5, 20);
  vi.advanceTimersByTime(1000);
  expect(events).toEqual(['hold', 'click', 'click']);
});
