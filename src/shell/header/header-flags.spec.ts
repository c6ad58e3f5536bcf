/*
 * Drives the flags through a frames service with fake timers, so a fade ends exactly when the test
 * moves the clock. Each `go` sets a page, and the subscription hands its entry to `follow`.
 */
import { FramesService } from '../../core/ui/frames.service';
import type { StorageService } from '../../core/store/storage.service';
import { HeaderFlags } from './header-flags';

const FADE = 500;

function open(width = 400) {
  const frames = new FramesService();
  // Gives back the timer's handle, which the flags need to cancel a running fade.
  const storage = { setAnimationTimeout: (work: () => void) => setTimeout(work, FADE) };
  const flags = new HeaderFlags(frames, storage as unknown as StorageService, () => width);
  frames.frameSub().subscribe((entry) => flags.follow(entry));
  const go = (view: string, page: string) => {
    frames.setCurrent(view, page);
    return flags;
  };
  return { flags, go };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('lets back and the menu take turns', () => {
  const { flags, go } = open();
  go('settings', 'settings');
  go('settings', 'users');
  // Both are true during the fade: back comes at once, the menu goes when its timer fires.
  expect([flags.on.back, flags.menu, flags.animation.menu]).toEqual([true, true, 'fadeOutLeft']);
  vi.advanceTimersByTime(FADE);
  expect(flags.menu).toBe(false);
  go('settings', 'settings');
  expect([flags.on.back, flags.menu, flags.animation.back]).toEqual([true, true, 'fadeOutLeft']);
  vi.advanceTimersByTime(FADE);
  expect(flags.on.back).toBe(false);
});

// The limit itself counts as wide: at 900 px back is off and the menu stays.
it.each([
  [899, true],
  [900, false],
])('in a window of %i px a section of the settings has a way back: %s', (width, back) => {
  const { flags, go } = open(width);
  go('settings', 'settings');
  go('settings', 'users');
  vi.advanceTimersByTime(FADE);
  expect([Boolean(flags.on.back), flags.menu]).toEqual([back, !back]);
});

it('shows edit when save has left its place, and not on a page that came meanwhile', () => {
  const { flags, go } = open();
  go('settings', 'userEdit');
  go('cameras', 'cameras');
  expect([flags.on.save, flags.on.edit]).toEqual([true, undefined]);
  vi.advanceTimersByTime(FADE);
  expect([flags.on.save, flags.on.edit]).toEqual([false, true]);

  const other = open();
  other.go('settings', 'userEdit');
  other.go('cameras', 'cameras');
  // One millisecond before edit would show; the second advance would bring it if the page change
  // had not cancelled the wait.
  vi.advanceTimersByTime(FADE - 1);
  other.go('about', 'about');
  vi.advanceTimersByTime(FADE);
  expect(Boolean(other.flags.on.edit)).toBe(false);
});

it('keeps a button that is wanted again while it leaves', () => {
  const { flags, go } = open();
  go('events', 'events');
  go('about', 'about');
  // The fade stands at 499 of 500 ms, so the old timer must not switch the filter off afterwards.
  vi.advanceTimersByTime(FADE - 1);
  go('events', 'events');
  vi.advanceTimersByTime(FADE);
  expect([flags.on.filter, flags.animation.filter]).toEqual([true, 'fadeInRight']);
});
