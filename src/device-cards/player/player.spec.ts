/*
 * Checks how the player writes times, how it estimates the position in the music, and how long a
 * press of play is shown before the device follows. The last part runs on fake timers, with a
 * subject for the hub's replies and a plain variable for the live state.
 */
import { Subject } from 'rxjs';
import type { PostDataReply } from '../../core/records/hub';
import { seconds } from './media-functions';
import { PlaybackRequest } from './pending-playback';
import { estimateMediaPosition, type StationPlayback } from './station-playback';

it.each([
  [0, '0:00'],
  [187, '3:07'],
  [3600, '60:00'],
  [725.9, '12:05'],
  [-4, '0:00'],
  ['x', '0:00'],
])('writes %j seconds as %s', (value, text) => expect(seconds(value)).toBe(text));

it.each<[Partial<StationPlayback>, number]>([
  [{}, 40],
  [{ disconnected: true }, 30],
  [{ playing: false }, 30],
  [{ updatedAt: 30_000 }, 30],
  [{ position: 95 }, 100],
  [{ duration: NaN }, 0],
])('music with %j is ten seconds later at %d', (fields, position) => {
  // Ten seconds pass between updatedAt and now, so 30 becomes 40. An update from the future adds
  // nothing, and 95 stops at the duration of 100.
  const playback = { playing: true, position: 30, duration: 100, updatedAt: 10_000, disconnected: false };
  expect(estimateMediaPosition({ ...playback, ...fields }, 20_000)).toBe(position);
});

describe('play, shown before the device plays', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it.each<[string, { error?: unknown; silent?: boolean; plays?: boolean }, number, boolean]>([
    ['is done when the device follows', { plays: true }, 0, false],
    ['is taken back with a word when it is refused', { error: 'no' }, 1, false],
    ['stands while an accepted one is not followed yet', {}, 0, true],
    ['stands without an answer, though the device plays', { silent: true, plays: true }, 0, true],
  ])('%s', (_, { error, silent, plays }, notices, stands) => {
    const replies = new Subject<PostDataReply>();
    let [live, failures] = [false, 0];
    const request = new PlaybackRequest({
      replies: () => replies,
      live: () => live,
      ident: () => 'tv',
      failed: () => failures++,
    });
    let id = '';
    request.start('tv', 'playing', true, (given) => (id = given));
    // An error under a foreign id must not end the wish.
    replies.next({ id: 'other', error: 'theirs' });
    expect(request.wish('tv', 'playing')).toBe(true);
    if (!silent) replies.next({ id, error });
    // The device follows only after the reply, so it is reconcile() that ends the accepted wish.
    live = Boolean(plays);
    request.reconcile();
    expect([failures, request.wish('tv', 'playing') === true]).toEqual([notices, stands]);

    vi.advanceTimersByTime(10_000);
    expect(request.wish('tv', 'playing')).toBeUndefined();
    // At the limit every wish is gone. A device that plays by then causes no notice even if no
    // reply came, and a refused wish stays at one because its timer was cleared.
    expect(failures).toBe(plays ? 0 : 1);
  });
});
