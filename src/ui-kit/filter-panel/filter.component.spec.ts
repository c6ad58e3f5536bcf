import { TestBed } from '@angular/core/testing';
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
  press('Apply');
  press('Reset filter');
  expect(applied).toEqual([
    { reset: true, form: { text: 'lamp', room: 7 } },
    { reset: true, form: { text: null, room: null } },
  ]);
});
