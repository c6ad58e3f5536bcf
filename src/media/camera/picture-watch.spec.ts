/*
 * Feeds a `PictureWatch` by a fake clock and records what it tells.
 */
import type { SocketService } from '../../core/link/socket.service';
import { PictureWatch } from './picture-watch';

test('the last picture of a film that has stopped counts as such after some seconds, until the next one', () => {
  vi.useFakeTimers();
  const told: boolean[] = [];
  const socket = { data: { device: [] } } as unknown as SocketService;
  const watch = new PictureWatch(socket, 'gate', (isStill) => told.push(isStill));
  for (let second = 0; second < 20; second++) {
    watch.see();
    vi.advanceTimersByTime(1000);
  }
  expect(told).toEqual([]);
  // The last picture came at 19 s: at 24 s exactly 5000 ms is not yet too long, at 25 s it is.
  vi.advanceTimersByTime(6000);
  watch.see();
  watch.end();
  vi.useRealTimers();
  expect(told).toEqual([true, false]);
});
