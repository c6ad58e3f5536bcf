/*
 * Checks that power is counted by players that have played, grouped by the device's ident.
 * Commands sent while starting are cleared first, so that only those of leaving count.
 */
import type { RoomDevice } from '../../core/records/home';
import { CameraPower, type CameraPlayer } from './camera-power';

test('a camera goes off with the last player that has played, and other cameras stay as they are', () => {
  const sent: string[] = [];
  const player = (ident: string): CameraPlayer => ({
    device: { ident } as RoomDevice,
    send: ({ value }) => sent.push(`${ident} ${value}`),
  });
  const power = new CameraPower();
  const [one, two, passing, yard] = ['gate', 'gate', 'gate', 'yard'].map(player);
  for (const playing of [one, two, yard]) power.play(playing);
  sent.length = 0;
  power.leave(passing);
  power.leave(one);
  expect(sent).toEqual([]);
  power.leave(two);
  // Leaving twice sends nothing more: the player is no longer in the set.
  power.leave(two);
  expect(sent).toEqual(['gate false']);
});
