/*
 * Checks which downloads the queue starts, refuses and cancels, with an image class that loads
 * nothing by itself. The tests fire `onload` and `onerror` by hand and move a fake clock, on which
 * both the time limit and the refilling of free places depend.
 */
import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { PreviewLoadQueueService } from './preview-load-queue.service';

/** Pictures that load when the test says so. */
class SlowImage {
  static readonly all: SlowImage[] = [];
  onload?: () => void;
  onerror?: () => void;
  src = '';
  constructor() {
    SlowImage.all.push(this);
  }
  /**
   * An abandoned image has its source emptied and drops out of this list; one that has finished
   * stays in it.
   */
  static get loading(): string[] {
    return SlowImage.all.map(({ src }) => src).filter(Boolean);
  }
}

describe('the downloads of all cameras', () => {
  let queue: PreviewLoadQueueService;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('Image', SlowImage);
    vi.spyOn(console, 'log').mockImplementation(() => {});
    // The list is shared by all tests, while each gets a queue of its own with no places taken.
    SlowImage.all.length = 0;
    queue = new PreviewLoadQueueService(TestBed.inject(NgZone));
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('runs three, large players first; one that takes too long gives its place away', async () => {
    const first = queue.load('a', 'a');
    for (const ident of ['b', 'c', 'tile']) void queue.load(ident, ident);
    void queue.load('page', 'page', 1);
    expect(SlowImage.loading).toEqual(['a', 'b', 'c']);
    // Frees the place of `b`, but the refill runs from a timer, hence the 1 ms. `page` has
    // priority 1 and overtakes `tile`, which was asked for earlier.
    SlowImage.all[1].onload!();
    vi.advanceTimersByTime(1);
    expect(SlowImage.loading).toContain('page');
    expect(SlowImage.loading).not.toContain('tile');
    // `a` and `c` have run since 0 and reach their 15 seconds, so `tile` gets a place.
    vi.advanceTimersByTime(15_000);
    expect(await first).toEqual({ loaded: false, cancelled: false, reason: 'timeout' });
    expect(SlowImage.loading).toContain('tile');
  });

  it('has a picture for each tile of a camera', async () => {
    const [one, other] = [{}, {}];
    // Same camera and priority but different owners: neither is the other's rival.
    const first = queue.load('a', 'one', 0, one);
    const second = queue.load('a', 'other', 0, other);
    expect(SlowImage.loading).toEqual(['one', 'other']);
    SlowImage.all.forEach((image) => image.onload!());
    expect([(await first).loaded, (await second).loaded]).toEqual([true, true]);
  });

  it('never loads two for one player', async () => {
    // No owner is given, so all these calls count as one player.
    const tile = queue.load('a', 'tile');
    expect((await queue.load('a', 'again')).reason).toBe('active-in-progress');
    const page = queue.load('a', 'page', 1);
    expect((await tile).reason).toBe('cancel-active');
    expect((await queue.load('a', 'tile')).reason).toBe('lower-priority-active');
    // The newest image is that of `page`, because a refused request creates none.
    SlowImage.all.at(-1)!.onload!();
    expect((await page).loaded).toBe(true);
    expect((await queue.load('a', '')).reason).toBe('empty-input');
    const broken = queue.load('a', 'broken');
    SlowImage.all.at(-1)!.onerror!();
    await expect(broken).rejects.toThrow();
  });

  it('drops what a page wanted that is gone: the next one has the same cameras', async () => {
    const page = {};
    const first = queue.load('a', 'old', 1, page);
    // `a`, `b` and `c` now hold the three places and `d` waits.
    for (const ident of ['b', 'c', 'd']) void queue.load(ident, 'old', 1, page);
    queue.forget(page);
    expect((await first).cancelled).toBe(true);
    void queue.load('a', 'new', 1);
    // Lets the refill timers run: had `d` stayed in the queue, it would show up here.
    vi.advanceTimersByTime(1);
    expect(SlowImage.loading).toEqual(['new']);
  });
});
