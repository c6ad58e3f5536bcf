/*
 * Takes one filter panel through its whole life: filled, hidden, shown again, applied and reset.
 * The values live in the form group, not in the fields, which is why they outlast the fields that
 * hiding removes. The steps build on each other, so their order matters.
 */
import { TestBed } from '@angular/core/testing';
import { periodRange } from '../../core/helpers/period';
import { kitProviders } from '../../testing/kit';
import { FilterComponent, type FilterApplyEvent } from './filter.component';

it('keeps what was chosen while it is hidden, hands it over by name, and empties it at one tap', () => {
  TestBed.configureTestingModule({ providers: kitProviders() });
  const fixture = TestBed.createComponent(FilterComponent);
  const applied: FilterApplyEvent[] = [];
  fixture.componentInstance.onApply.subscribe((event) => applied.push(event));
  fixture.componentRef.setInput('inputs', [
    { name: 'text' },
    { name: 'room', type: 'select', defaultValue: 7 },
    { name: 'period', type: 'calendar', defaultValue: periodRange(2, new Date(2020, 1, 5)) },
    {
      name: 'days',
      type: 'calendar',
      defaultValue: periodRange(4, new Date(2020, 1, 5), new Date(2020, 1, 9)),
    },
  ]);
  // Finds a button by its title, which is also its accessible name.
  const press = (title: string): void =>
    fixture.nativeElement.querySelector(`[aria-label="${title}"]`).click();
  const show = (visible: boolean): void => {
    fixture.componentRef.setInput('visible', visible);
    fixture.detectChanges();
  };

  show(true);
  const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
  input.value = 'lamp';
  input.dispatchEvent(new Event('input'));
  show(false);
  expect(fixture.nativeElement.querySelector('input')).toBeNull();
  show(true);
  const period = (): string =>
    [...fixture.nativeElement.querySelectorAll('.current')].map((field) => field.textContent).join(', ');
  // Kind 2 widens 5 February to the whole month, 29 days in 2020; kind 4 keeps the two days it was
  // given.
  const chosen = '01.02.20 - 29.02.20, 05.02.20 - 09.02.20';
  expect(period()).toBe(chosen);
  window.dispatchEvent(new Event('resize'));
  fixture.detectChanges();
  expect(period()).toBe(chosen);
  press('Apply');
  press('Reset filter');
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  // A range reads "01.02.20 - 29.02.20", so a year followed by a space would mean that a calendar
  // still shows one.
  expect(period()).not.toContain('.20 ');
  const kind = (of: number): unknown => expect.objectContaining({ period: of });
  // Two events for two taps: the reset applies the emptied form by itself, and every input is
  // there by name, with null for no value.
  expect(applied).toEqual([
    { reset: true, form: { text: 'lamp', room: 7, period: kind(2), days: kind(4) } },
    { reset: true, form: { text: null, room: null, period: null, days: null } },
  ]);
});
