/*
 * Renders the weather component with a given entry and compares the text of its current values and
 * forecast columns, in page order.
 */
import { TestBed } from '@angular/core/testing';
import type { SummaryItem } from '../core/records/live';
import { kitProviders } from '../testing/kit';
import { WeatherComponent } from './weather.component';

function draw(entry: object): string[] {
  // Dates come back as given, so the expected times do not depend on a format or a time zone.
  const date = (value: unknown) => value;
  TestBed.configureTestingModule({ providers: [kitProviders({ date })] });
  const fixture = TestBed.createComponent(WeatherComponent);
  fixture.componentRef.setInput('data', { id: 1, ...entry } as SummaryItem);
  fixture.detectChanges();
  const host = fixture.nativeElement as HTMLElement;
  return [...host.querySelectorAll<HTMLElement>('.values, .forecast > div')].map((part) =>
    part.textContent.replace(/\s+/g, ''),
  );
}

it('shows a place and its forecast once its device has been heard', () => {
  const forecast = [
    { date: '06:00', temperature: 0, humidity: 70 },
    null,
    { date: '07:12', descr: 'main.sunrise' },
    { date: '09:00', descr: 'Fog', humidity: 90 },
  ];
  expect(draw({ temperature: 3, forecast })).toEqual([]);
  // `draw` configures the test module each time, which Angular refuses once a component has been
  // created; hence the reset between calls.
  TestBed.resetTestingModule();
  // The null entry is dropped, while a temperature of 0 is still drawn.
  expect(draw({ visible: true, temperature: 0, humidity: 80, forecast })).toEqual([
    '0°80%',
    '06:000°70%',
    '07:12Sunrise',
    '09:00Fog90%',
  ]);
  TestBed.resetTestingModule();
  expect(draw({ visible: true, temperature: 1, humidity: 2 })).toHaveLength(1);
});
