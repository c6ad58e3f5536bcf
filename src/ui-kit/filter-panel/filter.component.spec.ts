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
  ]);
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
  const period = (): string => fixture.nativeElement.querySelector('.current').textContent;
  expect(period()).toBe('01.02.20 - 29.02.20');
  press('Apply');
  press('Reset filter');
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  expect(period()).not.toContain('.20 ');
  expect(applied).toEqual([
    { reset: true, form: { text: 'lamp', room: 7, period: expect.objectContaining({ period: 2 }) } },
    { reset: true, form: { text: null, room: null, period: null } },
  ]);
});
