/*
 * Checks with faked time that the count falls to 0 only on a whole second from the start of the
 * work, that a stop's callback does not wait for that second, and that a stop with nothing in
 * progress has no effect. `stopLoading` acts in a timer of its own, so the clock must move before
 * its result can be seen.
 */
import { UiLoadingService } from './ui-loading.service';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the loader', () => {
  it('shows for whole seconds, although the work and its time limit end earlier', () => {
    const ui = new UiLoadingService();
    ui.startLoading();
    expect(ui.loading).toBe(2);
    vi.advanceTimersByTime(100);
    ui.stopLoading();
    vi.advanceTimersByTime(1);
    expect(ui.loading).toBe(1);
    // This makes 999 ms in all: the time limit at 500 found one piece left and set its end 500 ms
    // later.
    vi.advanceTimersByTime(898);
    expect(ui.loading).toBe(1);
    vi.advanceTimersByTime(1);
    expect(ui.loading).toBe(0);
  });

  it('ends with the next whole second of longer work', () => {
    const ui = new UiLoadingService();
    ui.incLoading();
    vi.advanceTimersByTime(2300);
    ui.stopLoading();
    vi.advanceTimersByTime(699);
    expect(ui.loading).toBe(1);
    vi.advanceTimersByTime(1);
    expect(ui.loading).toBe(0);
  });

  it('calls back without waiting for the second, but not when nothing was loading', () => {
    const ui = new UiLoadingService();
    const done = vi.fn();
    ui.stopLoading(done);
    vi.runAllTimers();
    expect(done).not.toHaveBeenCalled();
    ui.incLoading();
    ui.stopLoading(done);
    vi.advanceTimersByTime(1);
    expect(done).toHaveBeenCalledOnce();
  });
});
