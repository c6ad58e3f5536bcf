/*
 * Plays mouse and finger presses on a range's buttons against a fake clock and checks the values
 * that come out. `start` gives each test its own service with a stubbed `changeSlider`, and
 * `follow` ties real touch events to the touch handlers. Two things are watched: `fixedValue`,
 * which shows a step at once, and `sent()`, which fills when the stepping has rested for 500 ms.
 */
import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { touch } from '../../testing/touch';
import type { DeviceFunction, RoomDevice } from '../records/home';
import { LongClickService } from './long-click.service';
import type { UiDeviceActionsService } from './ui-device-actions.service';

const device = { device_id: 1, ident: 'lamp', title: 'Lamp' } as RoomDevice;
/**
 * Without further fields a range has no bounds, steps by 1 and starts from 0.
 */
const range = (fields: Partial<DeviceFunction>): DeviceFunction => ({
  type: 'level',
  view: 'slider_buttons',
  ...fields,
});

function start() {
  // Returns a copy of the fields at the time of the call. The recorded arguments hold the function
  // object itself, which later steps change, so `sent` reads the results instead.
  const changeSlider = vi.fn((_: RoomDevice, { type, value }: DeviceFunction, direction: unknown) => [
    type,
    value,
    direction,
  ]);
  const buttons = new LongClickService(
    { changeSlider, commands: new Subject() } as unknown as UiDeviceActionsService,
    { runOutsideAngular: (work: () => void) => work() } as NgZone,
  );
  // Has no `button` field, which the service takes for the main mouse button.
  const event = () => ({ stopPropagation: vi.fn() }) as unknown as Event;
  const press = (func: DeviceFunction, direction: number) =>
    buttons.buttonOnMouseDownEvent(event(), device, func, direction);
  const release = (func: DeviceFunction, direction: number) =>
    buttons.buttonOnMouseUpEvent(event(), device, func, direction);
  const tap = (func: DeviceFunction, direction: number) => {
    press(func, direction);
    release(func, direction);
  };
  const sent = () => changeSlider.mock.results.map(({ value }) => value as unknown);
  return { buttons, event, press, release, tap, sent };
}

/** Lets a finger act on a plus button. */
function follow(buttons: LongClickService, func: DeviceFunction) {
  const button = document.createElement('button');
  button.addEventListener('touchstart', (event) => buttons.buttonOnTouchStartEvent(event, device, func, 1));
  button.addEventListener('touchend', (event) => buttons.buttonOnTouchEndEvent(event, device, func, 1));
  return (type: 'touchstart' | 'touchmove' | 'touchend', y: number) => touch(type, button, 0, y);
}

// The fake clock has to drive `performance.now` too, as the service measures the time since a
// touch with it.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

// In order: a plain half step; a text value that is made a number; 12.4 rounded to 12, as only
// `valueStep` keeps decimals; a mark of 0 that wins over the value 5; 10.3 held at the maximum;
// and a missing value that goes from 0 to -1 and back up to the minimum.
it.each<[Partial<DeviceFunction>, number, number]>([
  [{ value: 20, valueStep: 0.5 }, 1, 20.5],
  [{ value: '20', valueStep: 0.1 }, -1, 19.9],
  [{ value: 10.4, valueStep2: 2 }, 1, 12],
  [{ value: 5, fixedValue: 0 }, 1, 1],
  [{ value: 9.8, valueStep: 0.5, valueMax: 10 }, 1, 10],
  [{ value: undefined, valueMin: 0 }, -1, 0],
])('A tap on %j steps by %d to %d', (fields, direction, expected) => {
  const { tap, sent } = start();
  const func = range(fields);
  tap(func, direction);
  expect(func.fixedValue).toBe(expected);
  // One millisecond short of the pause nothing may be sent yet.
  vi.advanceTimersByTime(499);
  expect(sent()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(sent()).toEqual([['level', expected, direction]]);
  expect(func.fixedValue).toBeNull();
});

it('Taps in a row send one value, each function its own', () => {
  const { tap, sent } = start();
  const [level, speed] = [range({ value: 2, valueMin: -5 }), range({ type: 'speed', value: 7 })];
  // Each tap comes 200 ms after the last and starts the pause anew, so 2 goes to 1, 0 and -1 with
  // nothing sent in between.
  for (let time = 0; time < 3; time++) {
    tap(level, -1);
    vi.advanceTimersByTime(200);
  }
  // A reload of the rooms takes the marks off.
  delete level.fixedValue;
  // The level still sends -1, as the waiting send holds its own value. It is due 500 ms after its
  // last tap, at 900 ms, and the speed at 1100 ms, which gives the order below.
  tap(speed, 1);
  vi.advanceTimersByTime(500);
  expect(sent()).toEqual([
    ['level', -1, -1],
    ['speed', 8, 1],
  ]);
});

// Holding starts at 500 ms and repeats every 300 ms. By 1500 ms there are steps at 800, 1100 and
// 1400 ms: 11, 12, and 12 again at the bound. At 700 ms holding has begun without a step, and
// letting go then adds none.
it.each([
  [1500, [12, 1]],
  [700, null],
])('Holding the button for %d ms', (time, expected) => {
  const { press, release, sent } = start();
  const func = range({ value: 10, valueMax: 12 });
  press(func, 1);
  vi.advanceTimersByTime(time);
  release(func, 1);
  vi.advanceTimersByTime(2000);
  expect(sent()).toEqual(expected ? [['level', ...expected]] : []);
});

it('A mouse that lets go of a button which has been disabled meanwhile ends the press', () => {
  const { press, sent } = start();
  const func = range({ value: 10, valueMax: 20 });
  press(func, 1);
  // The first event steps and removes its listener, so the second finds nothing to end.
  window.dispatchEvent(new PointerEvent('pointerup'));
  window.dispatchEvent(new PointerEvent('pointerup'));
  vi.advanceTimersByTime(5000);
  expect(sent()).toEqual([['level', 11, 1]]);
});

it.each(['contextmenu', 'blur'])(
  'A button that is held steps no further once %s has taken the mouse away',
  (type) => {
    const { press, sent } = start();
    press(range({ value: 10, valueMax: 20 }), 1);
    // Long enough for exactly one repeated step. Ending the press stops the repeats but leaves
    // that step waiting, so 11 is still sent.
    vi.advanceTimersByTime(800);
    window.dispatchEvent(new Event(type));
    vi.advanceTimersByTime(5000);
    expect(sent()).toEqual([['level', 11, 1]]);
  },
);

it('Leaving the button ends the press; a press that the screen gave up steps nothing', () => {
  const { buttons, press, release } = start();
  const func = range({ value: 10 });
  press(func, 1);
  // The first call releases the press and steps to 11; the second finds no press.
  buttons.clickOutsideEvent(device, func, 1);
  buttons.clickOutsideEvent(device, func, 1);
  expect(func.fixedValue).toBe(11);
  press(func, 1);
  // Ends the press by hand, so that the release below returns before it steps.
  buttons.buttonPressed = false;
  clearTimeout(buttons.buttonPressTimeout);
  release(func, 1);
  expect(func.fixedValue).toBe(11);
});

it('The mouse events that a browser sends after a touch are the same press; a mouse beside it works', () => {
  const { buttons, event, tap } = start();
  const func = range({ value: 10 });
  const stopped = event();
  const finger = follow(buttons, func);
  finger('touchstart', 0);
  finger('touchend', 0);
  // Comes within 1000 ms of the touch, so it is stopped and starts no press. The tap after it is
  // ignored likewise.
  buttons.buttonOnMouseDownEvent(stopped, device, func, 1);
  tap(func, 1);
  expect(stopped.stopPropagation).toHaveBeenCalled();
  expect(func.fixedValue).toBe(11);
  // Enough for both waits: the 11 has been sent and become the value, and the mouse counts again.
  vi.advanceTimersByTime(1000);
  tap(func, 1);
  expect(func.value).toBe(11);
  expect(func.fixedValue).toBe(12);
});

it('A finger that trembles steps on; one that scrolls the page ends the press', () => {
  const { buttons, sent } = start();
  const func = range({ value: 10 });
  const finger = follow(buttons, func);
  finger('touchstart', 0);
  // Moving by 4 keeps the press alive, while moving by 12 further down ends it before a step.
  finger('touchmove', 4);
  finger('touchend', 4);
  finger('touchstart', 0);
  finger('touchmove', 12);
  vi.advanceTimersByTime(3000);
  finger('touchend', 80);
  vi.advanceTimersByTime(1000);
  expect(sent()).toEqual([['level', 11, 1]]);
});

it('A value that is chosen otherwise takes the place of steps that wait', () => {
  const { buttons, tap, sent } = start();
  const func = range({ value: 10 });
  tap(func, 1);
  // Drops the timer and the mark, so the next tap counts from 40 and not from 11.
  buttons.forgetSteps(func);
  func.value = 40;
  vi.advanceTimersByTime(1000);
  expect(sent()).toEqual([]);
  tap(func, 1);
  expect(func.fixedValue).toBe(41);
});
