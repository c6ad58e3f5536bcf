/*
 * Draws one switcher for each entry of `looks`, all bound to the same value, device and state, and
 * checks which buttons are pressed and which picks are told. What the hub reports is played by
 * setting `value`, the passing of time by fake timers. Buttons are counted through the whole page,
 * so an index depends on the looks drawn before it.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormsModule } from '@angular/forms';
import type { RoomDevice } from '../../core/records/home';
import { kitProviders } from '../../testing/kit';
import { SwitcherComponent, type SwitcherButton } from './switcher.component';

@Component({
  imports: [FormsModule, SwitcherComponent],
  template: `
    @for (look of looks; track $index) {
      <app-switcher
        [presentation]="look"
        [buttons]="buttons"
        [device]="device"
        [loading]="loading"
        [error]="error"
        [(ngModel)]="value"
        (onClick)="picked.push($event)"
      />
    }
  `,
})
class HostComponent {
  looks = ['segments'];
  buttons: SwitcherButton[] = [
    { value: 0, title: 'Off' },
    { value: 1, title: 'On' },
  ];
  device: RoomDevice | null = null;
  value: unknown = 0;
  loading: unknown = null;
  error: unknown = null;
  readonly picked: unknown[] = [];
}

let fixture: ComponentFixture<HostComponent>;
let host: HostComponent;

/**
 * Stands for one round of the app: new inputs, drawing, the model's turn, drawing again. Called
 * without changes it just lets what has happened since reach the page.
 */
async function show(changes: Partial<HostComponent> = {}): Promise<void> {
  Object.assign(host, changes);
  fixture.detectChanges();
  // A model reaches its control one turn later.
  await Promise.resolve();
  fixture.detectChanges();
}

/**
 * One text per pressed button in page order, so two switchers that agree give ['On', 'On'].
 */
const pressed = (): string[] =>
  [...fixture.nativeElement.querySelectorAll('[aria-pressed=true]')].map((button) =>
    button.textContent.trim(),
  );
const press = (index: number): void => fixture.nativeElement.querySelectorAll('button')[index].click();

beforeEach(() => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: kitProviders() });
  fixture = TestBed.createComponent(HostComponent);
  host = fixture.componentInstance;
});

afterEach(() => vi.useRealTimers());

it('holds a pick for three seconds on every switcher of the device, whatever the hub says', async () => {
  const device = { title: 'Lamp' } as RoomDevice;
  await show({ looks: ['segments', 'power-actions'], device });
  press(1);
  await show();
  vi.advanceTimersByTime(1000);
  // The pick had set the value to 1. This puts it back to 0, like a hub that still reports the old
  // state.
  await show({ value: 0 });
  expect(pressed()).toEqual(['On', 'On']);

  // One that comes into view meanwhile holds it too.
  await show({ looks: ['segments', 'power-actions', 'segments'] });
  expect(pressed()).toEqual(['On', 'On', 'On']);

  // 1000 + 1999 = 2999 ms since the pick, the last moment at which it is held. One more ms and the
  // reported 0 shows.
  vi.advanceTimersByTime(1999);
  await show();
  expect(pressed()).toEqual(['On', 'On', 'On']);
  vi.advanceTimersByTime(1);
  await show();
  expect(pressed()).toEqual(['Off', 'Off', 'Off']);
  await show({ value: 1 });
  expect(pressed()).toEqual(['On', 'On', 'On']);

  // Nor is it held for an hour when the clock is set back by one.
  press(0);
  // Moves the date but not the timers, so a hold that compared dates would outlast the 3000 ms
  // below by an hour.
  vi.setSystemTime(Date.now() - 3_600_000);
  // First 0, then 1, so that the 1 is a change for all the switchers and reaches each of them.
  await show({ value: 0 });
  await show({ value: 1 });
  vi.advanceTimersByTime(3000);
  await show();
  expect(pressed()).toEqual(['On', 'On', 'On']);
});

it('tells every pick, also of what is chosen already', async () => {
  await show();
  press(0);
  press(1);
  expect([host.picked, host.value]).toEqual([[0, 1], 1]);
});

it('takes no picks while the hub has not answered, except in the sliding look', async () => {
  // 0 is the value being waited for, not a no: only null means that nothing is loading.
  await show({ looks: ['segments', 'power-actions', 'toggle', 'legacy'], loading: 0 });
  // Segments have the buttons 0 and 1, power actions 2 and 3, the toggle 4 alone, the sliding look
  // 5 and 6.
  for (const index of [1, 3, 4]) press(index);
  expect(host.picked).toEqual([]);
  press(6);
  expect(host.picked).toEqual([1]);
});

it('marks the value whose command failed, and only that', async () => {
  // Here too 0 is a value, that of 'Off', and must not pass for no error.
  await show({ error: 0 });
  const marked = fixture.nativeElement.querySelector('.error').closest('button');
  expect(marked.textContent).toContain('Off');
  expect(fixture.nativeElement.querySelectorAll('.error')).toHaveLength(1);
});

it('draws segments for a toggle with three choices', async () => {
  const buttons = [...host.buttons, { value: 2, title: 'Auto' }];
  await show({ looks: ['toggle'], buttons, value: 2 });
  expect(pressed()).toEqual(['Auto']);
});

it('moves the sliding look over the choices it started with', async () => {
  const buttons = ['a', 'b', 'c', 'd'].map((value) => ({ value, title: value }));
  await show({ looks: ['legacy'], buttons, value: 'c' });
  const indicator: HTMLElement = fixture.nativeElement.querySelector('.indicator');
  // Four choices make the indicator a quarter wide. 'c' has index 2, so it moves by two of its own
  // widths.
  expect([indicator.style.width, indicator.style.transform]).toEqual(['25%', 'translateX(200%)']);
  // Neither fewer choices nor a value that none of them has may move it: four buttons stay, and
  // the indicator keeps its place.
  await show({ buttons: buttons.slice(0, 2), value: 'unknown' });
  expect(fixture.nativeElement.querySelectorAll('button')).toHaveLength(4);
  expect(indicator.style.transform).toBe('translateX(200%)');
});
