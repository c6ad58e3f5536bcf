/*
 * Drives a Carousel with pointer events on the window and fake timers, and checks when it turns,
 * what the players are told and which clicks are swallowed. start() has already pressed at x =
 * 200, so each test begins with a pointer that is down.
 */
import type { DashboardItem } from '../core/records/dashboards';
import type { RoomDevice } from '../core/records/home';
import { Carousel } from './carousel';

const zone = { run: <T>(work: () => T) => work(), runOutsideAngular: <T>(work: () => T) => work() };

function start(fields: object = {}) {
  const told: object[] = [];
  const ui = {
    blockSwipe: false,
    storage: { animationTimeout: 500 },
    findDevice: (ident: string) => (ident === 'none' ? null : ({ ident } as RoomDevice)),
    cameraChangeNext: (change: object) => void told.push(change),
  };
  const item = { ident: ['a', 'b', 'none'], selected: 0, selected2: 0, ...fields } as DashboardItem;
  const carousel = new Carousel(ui, zone as never);
  const pointer = (type: string, clientX: number) =>
    new PointerEvent(type, { pointerId: 1, clientX, button: 0 });
  carousel.press(pointer('pointerdown', 200), item);
  const move = (x: number) => window.dispatchEvent(pointer('pointermove', x));
  const release = () => window.dispatchEvent(pointer('pointerup', 0));
  return { ui, item, told, move, release };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('turns one device for each 50 px, and tells the players', () => {
  const { ui, item, told, move, release } = start();
  // The first turn comes at 148, the first x below 200 - 50, and the second at 96, the first below
  // 148 - 50.
  for (let x = 200; x >= 80; x -= 4) move(x);
  expect([item.selected, item.selected2, item.animation]).toEqual([2, 0, 'fadeOut']);
  // The third ident finds no device, so the second turn tells only that 'b' was current.
  expect(told).toEqual([
    { ident: 'a', current: true },
    { ident: 'b', next: true },
    { ident: 'b', current: true },
  ]);
  // Half of the animationTimeout of 500: selected2 follows only now.
  vi.advanceTimersByTime(250);
  expect([item.selected2, item.animation]).toEqual([2, 'fadeIn']);

  // Nothing lies behind the last device, so this neither turns nor moves the reference from 96.
  // That is why 150, 54 px to the right of it, turns back by one.
  move(-100);
  expect(item.selected).toBe(2);
  move(150);
  release();
  // The page hears of the end of this touch after us.
  expect([item.selected, ui.blockSwipe]).toEqual([1, true]);
  vi.runAllTimers();
  expect(ui.blockSwipe).toBe(false);
  move(400);
  expect(item.selected).toBe(1);
});

it.each([{ scrollX: true }, { type: 'thermostat' }, { ident: ['a'] }])('leaves %j alone', (fields) => {
  const { item, move, release } = start(fields);
  move(0);
  release();
  expect(item.selected).toBe(0);
});

it('swallows the click that a mouse makes at the end of a swipe, and no other', () => {
  const clicks: string[] = [];
  const button = document.createElement('button');
  button.addEventListener('click', () => clicks.push('click'));
  document.body.append(button);
  const { move, release } = start();
  move(0);
  release();
  button.click();
  vi.runAllTimers();
  expect(clicks).toEqual([]);
  button.click();
  expect(clicks).toEqual(['click']);
  button.remove();
});
