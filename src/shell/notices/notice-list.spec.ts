/*
 * Plays the life of notices with explicit times in milliseconds instead of a clock. A notice is
 * added, ages through tick or is closed, and may come back when it is repeated; visible() and
 * waiting show the result. Ticks must be called by the test, as the list has no timer.
 */
import { NoticeList } from './notice-list';

const error = (message: unknown, more = {}) => ({ type: 'error', message, ...more });

describe('NoticeList', () => {
  it('shows two notices one after the other, each for three seconds of its own', () => {
    const list = new NoticeList();
    list.add(error('first'), 0);
    list.add(error('second'), 0);
    // At 3000 the first notice is hidden and the second one's time is set to 3000, so that one
    // lasts until 6000.
    const shown = [0, 1000, 2000, 3000, 4000, 5000, 6000].map((now) => {
      list.tick(false, now);
      return list.visible(false)[0]?.text;
    });
    expect(shown).toEqual(['first', 'first', 'first', 'second', 'second', 'second', undefined]);
    expect(list.waiting).toBe(true);
    expect(list.visible(true)).toHaveLength(2);
  });

  it('gives the next one its time also when the user closes the one before', () => {
    const list = new NoticeList();
    list.add(error('first'), 0);
    list.add(error('second'), 0);
    // Closing restarts the second notice at 2900. Had it kept its time of 0, the tick at 3000
    // would hide it at once.
    list.close(list.visible(false)[0], false, 2900);
    list.tick(false, 3000);
    expect(list.visible(false)[0]?.text).toBe('second');
  });

  it('takes a repeat as the same notice', () => {
    const list = new NoticeList();
    list.add(error('lost'), 0);
    // A repeat of an unread notice leaves its time at 0, so it still goes at 3000.
    list.add(error('lost'), 1000);
    list.tick(false, 3000);
    expect(list.visible(false)).toEqual([]);
    // It comes again when it was hidden by itself, and not soon after the user closed it.
    list.add(error('lost'), 5000);
    list.close(list.visible(false)[0], false, 5500);
    list.add(error('lost'), 6000);
    expect(list.visible(false)).toEqual([]);
    // Closed at 5500, it has rested for 694,500 ms, more than the 600,000 that silence a repeat.
    list.add(error('lost'), 700_000);
    expect(list.visible(false)).toHaveLength(1);
    expect(list.all).toHaveLength(1);
  });

  it('tells notices of one code apart by their id, where they have one', () => {
    const list = new NoticeList();
    list.add(error('a', { code: 'C', id: 1 }), 0);
    list.add(error('b', { code: 'C', id: 2 }), 0);
    // Without an id the code alone decides, so this one counts as a repeat of the first.
    list.add(error('c', { code: 'C' }), 0);
    expect(list.all.map(({ text }) => text)).toEqual(['a', 'b']);
  });

  it('lets a notice with a time limit go, and keeps the others until they are deleted', () => {
    const list = new NoticeList();
    list.add(error({ errors: { message: 'short' } }, { timeout: 5000 }), 0);
    list.tick(false, 3000);
    // The limit runs from the hiding at 3000, not from the arrival: 4000 ms have passed here, and
    // the full 5000 only at 8000.
    list.tick(true, 7000);
    expect(list.visible(true).map(({ text }) => text)).toEqual(['short']);
    list.tick(true, 8000);
    expect(list.visible(true)).toEqual([]);
    expect(list.waiting).toBe(false);
  });
});
