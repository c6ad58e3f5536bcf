/*
 * Plays 180 messages, one a second, to a single clock on a phone that is wrong or right, and
 * bounds how far its hub time strays.
 */
import { currentIvDate } from './envelope';
import { HubClock, hubNow } from './hub-clock';

const DAY = 86_400_000;

afterEach(() => void vi.useRealTimers());

it.each([DAY, -DAY, 0])('knows the time at the hub on a phone that is %i ms ahead', (ahead) => {
  const clock = new HubClock();
  /** How wrong it is with a message that the hub sends so many seconds later. */
  const error = (seconds: number): number => {
    const hub = Date.UTC(2026, 4, 1, 18, 0, 20 + seconds);
    vi.useFakeTimers({ now: hub });
    const span = Number(currentIvDate());
    vi.setSystemTime(hub + ahead);
    clock.hear(span);
    return Math.abs(hubNow({ clock }) - hub);
  };
  const errors = Array.from({ length: 180 }, (_, seconds) => error(seconds));
  expect(Math.max(...errors)).toBeLessThanOrEqual(180_000);
  // Spans turn at 18:01:30, second 70 here, and from then on the estimate is exact.
  expect(errors.at(-1)).toBeLessThanOrEqual(1000);
});
