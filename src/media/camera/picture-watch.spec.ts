import type { SocketService } from '../../core/link/socket.service';
import { PictureWatch } from './picture-watch';

test.each([
  ['a film', 40, [5]],
  // Its first pause might as well be the end.
  ['a recorder that sends a picture every ten seconds', 10_000, [6, 21]],
])('the last picture of %s counts as such after a pause that is longer than usual', (_, pause, expected) => {
  vi.useFakeTimers();
  const stills: number[] = [];
  let last = performance.now();
  const socket = { data: { device: [] } } as unknown as SocketService;
  const watch = new PictureWatch(
    socket,
    'gate',
    (isStill) => isStill && stills.push(Math.round((performance.now() - last) / 1000)),
  );
  for (let at = 0; at < 60_000; at += pause) {
    watch.see();
    last = performance.now();
    vi.advanceTimersByTime(pause);
  }
  vi.advanceTimersByTime(60_000);
  watch.end();
  vi.useRealTimers();
  expect(stills).toEqual(expected);
});
