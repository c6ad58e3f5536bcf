/*
 * Checks that a swipe is told to have ended once and no more, whichever way the finger's touch is
 * over. The rows differ only in what happens between touching down and the final lift.
 */
import { touch } from '../../testing/touch';
import { listenPanTilt } from './pan-tilt';

type Act = (surface: HTMLElement, over: AbortController) => void;

const twoFingers = (target: Element): TouchEvent =>
  new TouchEvent('touchstart', { touches: [1, 2].map((identifier) => new Touch({ identifier, target })) });

test.each<[string, Act, string[]]>([
  ['lifted', (surface) => touch('touchend', surface, 20, 50), ['start', 'left']],
  ['joined by another', (surface) => surface.dispatchEvent(twoFingers(surface)), ['start', 'none']],
  ['on a camera that goes', (_, over) => over.abort(), ['start', 'none']],
])('the page swipes again after a finger was %s', (_, act, expected) => {
  const surface = document.body.appendChild(document.createElement('div'));
  // The touch at 100 has to stay left of the 30-pixel strip at the right edge, where no swipe
  // begins.
  surface.style.width = '200px';
  const over = new AbortController();
  const told: string[] = [];
  const events = {
    canTurn: () => true,
    onStart: () => told.push('start'),
    onEnd: (direction: string) => told.push(direction),
  };
  listenPanTilt(surface, events, over.signal);
  touch('touchstart', surface, 100, 50);
  act(surface, over);
  // Has to add nothing to the list: the touch was already forgotten.
  touch('touchend', surface, 100, 50);
  expect(told).toEqual(expected);
  surface.remove();
});
