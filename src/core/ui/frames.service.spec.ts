/*
 * Drives the frames service through page switches on fake timers and a stubbed window width, then
 * reads back which pages are visible, how they animate and where the service says it is. Time
 * moves only when a test advances it, so the state halfway through an animation can be checked as
 * exactly as the state after it. The helpers build a service with a minimal facade and bring a
 * page to rest; the hooks undo the clock and the width after each test.
 */
import { LOCALIZATION_EN } from '../../assets/texts/en';
import type { RoomDevice } from '../records/home';
import { FramesService, type FramesUi } from './frames.service';

const ANIMATION = 500;

function windowWidth(width: number): void {
  // Stubbed on the prototype, so whatever element is measured reports this width. The event comes
  // second, so that a listener already reads the new value.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(width);
  window.dispatchEvent(new Event('resize'));
}

/**
 * Passing 0 turns animations off: the service then settles inside `setCurrent` instead of on a
 * timer.
 */
function create(animationTimeout = ANIMATION): FramesService {
  const frames = new FramesService();
  // The cast hides that `scrollTop` is absent; the scroll test sets it itself.
  frames.ui = { lcl: LOCALIZATION_EN, storage: { animationTimeout }, error: { log: () => {} } } as FramesUi;
  return frames;
}

/** Opens a page and lets everything come to rest. */
function open(frames: FramesService, view: string, subFrame?: string): void {
  frames.setCurrent(view, subFrame, 'Title');
  // One animation is not enough: the tabs start to leave on a timer of their own, and their
  // removal waits a full animation after that.
  vi.advanceTimersByTime(2 * ANIMATION);
}

beforeEach(() => {
  vi.useFakeTimers();
  // Below 900, so no menu columns stand beside a page unless a test widens the window.
  windowWidth(400);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the frames table', () => {
  it('leads back only to pages that exist', () => {
    const { table } = new FramesService();
    for (const pages of Object.values<Record<string, { back?: string | boolean }>>(table)) {
      const links = Object.values(pages).map((page) => page.back);
      // `back` may also be a boolean, so only strings count as page names, and they must exist
      // within the same view.
      expect(Object.keys(pages)).toEqual(
        expect.arrayContaining(links.filter((back) => typeof back === 'string')),
      );
    }
  });

  it('names the tabs in the language of the moment', () => {
    const frames = create();
    const tabs = frames.entry('settings', 'devices')!.headerItems!;
    expect(tabs.map((tab) => tab.title())[0]).toBe(LOCALIZATION_EN.devices.by_rooms);
    // Changed after the tabs were fetched: the same tab objects must read the facade at each call,
    // not keep what they saw at creation.
    frames.ui!.devices = { group: 'visibleIcons', editGroup: '' };
    expect(tabs.filter((tab) => tab.active()).map((tab) => tab.ident)).toEqual(['visibleIcons']);
  });
});

describe('a switch of pages', () => {
  it('moves the old page out and the new one in, and settles after the animation', () => {
    const frames = create();
    open(frames, 'settings');
    const done = vi.fn();
    frames.setCurrent('settings', 'servers', 'Hubs', false, done);

    expect([frames.getAnimation('settings'), frames.getAnimation('servers')]).toEqual([
      'fadeOutLeft',
      'fadeInRight',
    ]);
    // Both pages are drawn during the animation. `frame` and `subFrame` still name the old one
    // until the switch settles.
    expect(frames.getVisibleEx(['settings']) && frames.getVisibleEx(['servers'])).toBe(true);
    expect([frames.subFrame, frames.subFrameCurrent]).toEqual(['settings', 'servers']);

    vi.advanceTimersByTime(ANIMATION);
    expect([frames.getVisible('settings'), frames.getVisible('servers')]).toEqual([false, true]);
    expect(frames.title).toBe('Hubs');
    expect(done).toHaveBeenCalledOnce();

    frames.goBack('Settings');
    expect([frames.getAnimation('servers'), frames.getAnimation('settings')]).toEqual([
      'fadeOutRight',
      'fadeInLeft',
    ]);
  });

  it('opens pages of the rooms also when the clock was set back by an hour', () => {
    const frames = create();
    open(frames, 'rooms');
    // The service must measure elapsed time, not wall time. By the wall clock the second switch
    // would come about -3,599,000 ms after the first, which is less than 500, and would be
    // ignored.
    vi.setSystemTime(Date.now() - 3_600_000);
    open(frames, 'rooms', 'room');
    expect(frames.subFrameCurrent).toBe('room');
  });

  it('goes one page back, also while the page is still moving in, and no further at a second tap', () => {
    const frames = create();
    open(frames, 'settings', 'zones');
    frames.setCurrent('settings', 'zoneEdit');
    vi.advanceTimersByTime(100);
    // `subFrame` is still `zones` here, and `zoneEdit` links back to it, so the way back is the
    // page being replaced rather than the back link of `zones`.
    frames.goBack();
    expect(frames.subFrameCurrent).toBe('zones');
    vi.advanceTimersByTime(100);
    // Now `zoneEdit` is the page on its way out, so its link gives `zones` again, which is already
    // current, and the call ends there.
    frames.goBack();
    expect(frames.subFrameCurrent).toBe('zones');

    open(frames, 'settings', 'zoneEdit');
    frames.goBack();
    frames.goBack();
    expect(frames.subFrameCurrent).toBe('zones');
  });

  it('is over before the call returns when animations are off', () => {
    const frames = create(0);
    const done = vi.fn();
    frames.setCurrent('rooms');
    // Follows another rooms switch with no time between: with an animation time of 0 the guard
    // against double taps never holds it back.
    frames.setCurrent('rooms', 'room', null, false, done);
    expect([frames.subFrame, frames.getVisible('room'), frames.getVisible('rooms')]).toEqual([
      'room',
      true,
      false,
    ]);
    expect(done).toHaveBeenCalledOnce();
  });

  it('is finished at once by the next one, without its callback', () => {
    const frames = create();
    open(frames, 'rooms');
    const [first, second] = [vi.fn(), vi.fn()];
    frames.setCurrent('events', null, null, false, first);
    vi.advanceTimersByTime(100);
    // Clears the pending timer, and the first callback with it, then settles: `rooms` is hidden
    // and `events` becomes the page that leaves.
    frames.setCurrent('cameras', null, null, false, second);
    // The view is named because `getVisible` otherwise looks in the current `frame`, which is
    // `events` by now.
    expect([frames.getVisible('rooms', 'rooms'), frames.getVisible('events', 'events')]).toEqual([
      false,
      true,
    ]);
    vi.advanceTimersByTime(ANIMATION);
    expect([first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1]);
    expect(frames.getVisible('events', 'events')).toBe(false);
  });

  it.each([
    { case: 'is ignored within the rooms while one is moving', to: 'rooms', force: false, opened: 'room' },
    { case: 'is carried out when forced', to: 'rooms', force: true, opened: 'rooms' },
    { case: 'is carried out into another view', to: 'events', force: false, opened: 'events' },
  ])('$case', ({ to, force, opened }) => {
    const frames = create();
    open(frames, 'rooms');
    frames.setCurrent('rooms', 'room');
    // 300 of 500 ms have passed, so the first switch is still moving.
    vi.advanceTimersByTime(300);
    frames.setCurrent(to, to, null, false, null, force);
    expect(frames.subFrameCurrent).toBe(opened);
  });

  it('leaves a page that stands beside the others where it is, unless the statistics filled the window', () => {
    windowWidth(1000);
    const frames = create();
    open(frames, 'settings', 'servers');
    frames.setCurrent('settings', 'settings', null, true);
    // `settings` is wide enough to stay in place, so only `servers` moves.
    expect([frames.getAnimation('servers'), frames.getAnimation('settings')]).toEqual(['fadeOutRight', '']);
    expect(frames.getVisible('settings')).toBe(true);

    open(frames, 'stats');
    frames.setCurrent('settings');
    // Coming from `stats`, it has to fade in although it fits beside others. The view is named
    // since `frame` is still `stats`.
    expect(frames.getAnimation('settings', 'settings')).toBe('fadeIn');
  });

  it('shows the rooms and devices menus beside an open room and device on wide windows only', () => {
    const menus = (width: number) => {
      windowWidth(width);
      const frames = create(0);
      return ['room', 'device1', 'device2', 'rooms'].map((page) => {
        frames.setCurrent('rooms', page);
        return [frames.roomsMenu.visible, frames.devicesMenu.visible];
      });
    };
    // 899 and 900 are the two sides of the limit.
    expect(menus(899).flat()).not.toContain(true);
    expect(menus(900)).toEqual([
      [true, false],
      [false, true],
      [false, true],
      [false, false],
    ]);
  });

  it('does nothing for a page that is current or unknown', () => {
    const frames = create();
    open(frames, 'rooms');
    const published = vi.fn();
    frames.frameSub().subscribe(published);
    open(frames, 'rooms', 'rooms');
    open(frames, 'nowhere');
    // Every object inherits `constructor`, so a plain lookup would find something; only the
    // table's own keys may count as pages.
    open(frames, 'rooms', 'constructor');
    expect(published).not.toHaveBeenCalled();
    expect(frames.getVisible('rooms')).toBe(true);
  });

  it('gives way to the page that a listener opens', () => {
    const frames = create(0);
    // The listener is called again for `about` itself; that call ends the recursion, because the
    // page is already current. The outer switch then sees it was overtaken and starts no settling
    // of its own.
    frames.frameSub().subscribe(() => frames.setCurrent('about'));
    frames.setCurrent('events');
    expect([frames.frame, frames.getVisible('about'), frames.getVisible('events', 'events')]).toEqual([
      'about',
      true,
      false,
    ]);
  });
});

describe('the strip under the header', () => {
  it('follows the current page: tabs, room card, device card', () => {
    const frames = create();
    open(frames, 'settings', 'devices');
    expect([frames.headerVisible, frames.headerItems?.length]).toEqual([true, 5]);
    frames.updateHeaderItemsEx({ class: {}, items: [{ id: 1, title: 'kWh', class: '' }] });

    frames.setCurrent('rooms', 'room');
    expect(frames.headerItemsEx).toBeNull();
    vi.advanceTimersByTime(1);
    // The strip is told to hide first and keeps its five tabs while it leaves, so it does not go
    // blank in mid-animation.
    expect([frames.headerVisible, frames.headerItems?.length]).toEqual([false, 5]);
    expect([frames.roomVisible, frames.roomVisible2]).toEqual([true, true]);
    vi.advanceTimersByTime(ANIMATION);
    expect(frames.headerItems).toBeNull();

    frames.setCurrent('rooms', 'rooms', null, true, null, true);
    // The second flag drops at once to start the exit, while the first keeps the card drawn until
    // the animation ends.
    expect([frames.roomVisible, frames.roomVisible2]).toEqual([true, false]);
    vi.advanceTimersByTime(ANIMATION);
    expect(frames.roomVisible).toBe(false);
  });

  it('marks the tab that the hub reports, until somebody chooses one', () => {
    const frames = create();
    const header_items = [
      { ident: '1', title: 'A', value: 'a' },
      { ident: '2', title: 'B', value: 'b' },
    ];
    // `none` matches neither tab's value, so no tab is marked at first.
    const device = { header_items, header_value: 'none' } as unknown as RoomDevice;
    frames.setDeviceHeaderItems('device1', device);
    const tabs = frames.table.rooms.device1.headerItems!;
    expect(tabs.map((tab) => tab.title())).toEqual(['A', 'B']);
    const active = (fields: Partial<RoomDevice>) => {
      // Changes the same device object, so fields add up: in the last check `header_value` is
      // still `b`, and the chosen tab `1` wins over it.
      Object.assign(device, fields);
      return tabs.filter((tab) => tab.active()).map((tab) => tab.ident);
    };
    expect(active({})).toEqual([]);
    expect(active({ header_value: 'a' })).toEqual(['1']);
    expect(active({ header_value: 'b' })).toEqual(['2']);
    expect(active({ active_header: '1' })).toEqual(['1']);
  });
});

it('scrolls to the top of what opens, and back to where a page stood', () => {
  const frames = create();
  const scrolls = vi.fn();
  frames.scrollSubject.subscribe(scrolls);
  open(frames, 'settings', 'devices');
  // Saved with the `devices` page when the next switch leaves it, then returned as `y: 900` on the
  // way back.
  frames.ui!.scrollTop = 900;
  open(frames, 'settings', 'deviceEdit');
  frames.ui!.scrollTop = 0;
  frames.goBack();
  // Scrolling is announced on a timer, so nothing has arrived right after `goBack`.
  vi.runAllTimers();
  expect(scrolls.mock.calls).toEqual([[null], [null], [{ y: 900 }]]);
});
