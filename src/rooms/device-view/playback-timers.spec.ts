/*
 * Checks how PlaybackTimers moves a media position on, and how positionText writes it. A fake
 * clock drives the intervals, so the tests can compare exact values both in the device and in the
 * live status that the timers write to.
 */
import type { RoomDevice } from '../../core/records/home';
import { PlaybackTimers, positionText } from './playback-timers';

describe('the position of playing media', () => {
  // Builds the least a timer needs: a reading that says whether it plays, and a seconds slider
  // that ends at 100.
  const player = (active: boolean, value: number, updated_at?: number) =>
    ({
      device_id: 1,
      ident: 'player',
      title: '',
      functions: [
        { type: 'info', view: 'info', types: ['active'], values: [active] },
        { type: 'position', view: 'slider', infoType: 'seconds', valueMax: 100, value, updated_at },
      ],
    }) as RoomDevice;

  beforeEach(() => {
    // The fixed start lets updated_at be given relative to it; the log is silenced because the
    // timers trace to it.
    vi.useFakeTimers({ now: 1_000_000 });
    vi.spyOn(console, 'log').mockReturnValue();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // Three seconds pass in each case. In the last one 20.5 seconds count as 20, so 10 + 20 + 3 =
  // 33.
  it.each([
    ['runs on', player(true, 10), 13],
    ['stops at the end', player(true, 99), 100],
    ['rests with the media', player(false, 10), 10],
    ['catches up with the time spent elsewhere', player(true, 10, 1_000_000 - 20_500), 33],
  ])('%s', (_, device, after) => {
    const live = [{ ident: 'player', status: { position: 0 } }];
    const timers = new PlaybackTimers(
      () => device,
      () => live,
    );
    timers.sync(device);
    // The second sync falls between two ticks. If it restarted the interval, only two ticks would
    // fit into the three seconds.
    vi.advanceTimersByTime(1500);
    timers.sync(device);
    vi.advanceTimersByTime(1500);
    expect(device.functions![1].value).toBe(after);
    expect(live[0].status.position).toBe(after);
    timers.stop();
    expect(vi.getTimerCount()).toBe(0);
  });

  it('counts no second twice when the screen is left and opened again', () => {
    const device = player(true, 10, 1_000_000);
    // Each opening makes new timers, so what is remembered between them must live outside the
    // instance.
    const open = (seconds: number) => {
      const timers = new PlaybackTimers(
        () => device,
        () => [],
      );
      timers.sync(device);
      vi.advanceTimersByTime(seconds * 1000);
      timers.stop();
      return device.functions![1].value;
    };
    // The first opening moves 10 to 30. The second must not add those 20 seconds again, although
    // updated_at still holds the starting time.
    expect([open(20), open(0)]).toEqual([30, 30]);
    vi.advanceTimersByTime(15_000);
    // The other values of the home were written anew meanwhile.
    device.functions![1].updated_at = Date.now();
    // The new updated_at would suggest that no time has passed; the timer's own record knows of 15
    // seconds, so 30 becomes 45.
    expect([open(0), open(0)]).toEqual([45, 45]);
  });

  it('waits for the hand that moves it: what is only wished is not where the media stands', () => {
    const device = player(true, 80);
    // Neither side may change: the wish stays at 80 and the live status at 10.
    device.functions![1].moving = true;
    const live = [{ ident: 'player', status: { position: 10 } }];
    const timers = new PlaybackTimers(
      () => device,
      () => live,
    );
    timers.sync(device);
    vi.advanceTimersByTime(2000);
    timers.stop();
    expect([device.functions![1].value, live[0].status.position]).toEqual([80, 10]);
  });

  it('is written in minutes, however many', () => expect(positionText(7507)).toBe('125:07'));
});
