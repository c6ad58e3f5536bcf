/*
 * Drives the two pickers through their fields and buttons and records what they emit.
 */
import { TestBed } from '@angular/core/testing';
import { kitProviders } from '../../testing/kit';
import { SelectTimeComponent, type TimeChoice } from './select-time.component';
import { SelectWeekdayComponent } from './select-weekday.component';

beforeEach(() => TestBed.configureTestingModule({ providers: kitProviders({ names: {} }) }));

it('hands on only what is a time, and says when it is none', () => {
  const fixture = TestBed.createComponent(SelectTimeComponent);
  const picker = fixture.componentInstance;
  const times: TimeChoice[] = [];
  const validity: boolean[] = [];
  picker.onChange.subscribe((time) => times.push(time));
  picker.onValidityChange.subscribe((valid) => validity.push(valid));
  // Type 8 is no known type and becomes 0, the null minute shows as 00, and without an initial
  // value only the validity is emitted.
  Object.assign(picker, { currentHour: 20, currentMinute: null, currentType: 8, emitInitialValue: false });
  fixture.detectChanges();
  const [hour, minute] = (fixture.nativeElement as HTMLElement).querySelectorAll('input');
  const type = (field: HTMLInputElement, text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    fixture.detectChanges();
  };
  expect([hour.value, minute.value, times, validity]).toEqual(['20', '00', [], [true]]);

  type(hour, '7');
  // Leaving the field pads 7 to 07 but emits nothing more.
  hour.dispatchEvent(new Event('blur'));
  fixture.detectChanges();
  expect([hour.value, times]).toEqual(['07', [{ type: 0, hour: 7, minute: 0 }]]);
  // 60 is too large; the other three are not one or two digits, although Number would read '+5' as
  // 5. The first two validities came from the start and from the hour.
  for (const text of ['60', '', 'x', '+5']) type(minute, text);
  expect([times.length, validity.slice(2)]).toEqual([1, [false, false, false, false]]);
  expect(fixture.nativeElement.querySelector('[role=alert]').textContent).toContain('00:00 to 23:59');
});

it('sorts the days, and counts Sunday last', () => {
  const fixture = TestBed.createComponent(SelectWeekdayComponent);
  const chosen: number[][] = [];
  fixture.componentInstance.onChange.subscribe(({ weekday }) => chosen.push(weekday));
  fixture.detectChanges();
  const days = (fixture.nativeElement as HTMLElement).querySelectorAll('button');
  // Buttons 6 and 0 are Sunday (7) and Monday (1). The first, empty list is the initial value.
  for (const day of [6, 0, 6, 0]) days[day].click();
  expect(chosen).toEqual([[], [7], [1, 7], [1], []]);
});
