/*
 * Checks when unsaved changes raise the question, when a save under way keeps it back, and which
 * shortcuts a device's context menu offers. The tests about changes work on real frames: a page is
 * opened, marked as changed, and then left by back or by a click out of the view, whose `action`
 * runs only if nothing is asked.
 */
import type { Room, RoomDevice } from '../records/home';
import { FramesService } from './frames.service';
import { UiInteractionService } from './ui-interaction.service';

function editing(view: string, subFrame: string) {
  const frames = new FramesService();
  // `needToSave` marks whatever page is current, so the page must be opened first.
  frames.setCurrent(view, subFrame);
  const ui = new UiInteractionService();
  ui.needToSave(true, frames);
  return { frames, ui };
}

describe('unsaved changes', () => {
  it('hold back a click out of the view until the user has answered', () => {
    const { frames, ui } = editing('scripts', 'edit');
    const [emitter, action] = [{ emit: vi.fn() }, vi.fn()];
    ui.clickOutside(frames, emitter, 'rooms', action);
    expect([ui.questionVisible, ui.backEvent, ui.backEventData]).toEqual([true, emitter, 'rooms']);

    // The question that back asks next has no click to go on with.
    ui.clickBack(frames, action);
    expect([ui.questionVisible, ui.backEvent, ui.backEventData]).toEqual([true, null, null]);
    expect(action).not.toHaveBeenCalled();
  });

  it('of another page matter to a click out of the view, not to back', () => {
    const { frames, ui } = editing('scripts', 'edit');
    frames.setCurrent('events');
    const action = vi.fn();
    // Back compares the marked page, scripts, with the open one, events, and goes on; the click
    // out of the view looks up the marked page itself and asks.
    ui.clickBack(frames, action);
    expect([ui.questionVisible, action.mock.calls.length]).toEqual([false, 1]);
    ui.clickOutside(frames, { emit: vi.fn() }, null, action);
    expect([ui.questionVisible, action.mock.calls.length]).toEqual([true, 1]);
  });

  it('are forgotten once saved', () => {
    const { frames, ui } = editing('scripts', 'edit');
    ui.needToSave(false, frames);
    const action = vi.fn();
    ui.clickOutside(frames, { emit: vi.fn() }, null, action);
    expect([ui.questionVisible, action.mock.calls.length]).toEqual([false, 1]);
  });

  it('are no longer asked about once saved; the questions of others stay', () => {
    const { frames, ui } = editing('scripts', 'edit');
    ui.clickBack(frames, vi.fn());
    ui.needToSave(false, frames);
    expect(ui.questionVisible).toBe(false);
    // Raised by hand, so it does not count as the question about leaving, and saving must not
    // close it.
    ui.questionVisible = true;
    ui.needToSave(false, frames);
    expect(ui.questionVisible).toBe(true);
  });
});

describe('a save that has no answer yet', () => {
  /** Of a page with unsaved changes. */
  function save() {
    const { frames, ui } = editing('scripts', 'edit');
    let fail: (error?: unknown) => void = () => {};
    const answer = new Promise((_, reject) => (fail = reject));
    const unanswered = vi.fn();
    const saving = ui.saving(answer, frames, unanswered).catch(() => 'failed');
    // Closes the question first, so that the result tells of this click alone.
    const back = () => {
      ui.questionVisible = false;
      ui.clickBack(frames, () => {});
      return ui.questionVisible;
    };
    return { frames, ui, fail, unanswered, saving, back };
  }

  it('raises no question, unless more has changed since', async () => {
    const { ui, frames, back, saving, unanswered, fail } = save();
    expect(ui.hasUnsavedChanges(frames)).toBe(false);
    ui.needToSave(true, frames);
    expect([back(), ui.hasUnsavedChanges(frames)]).toEqual([true, true]);
    // Failing without an error means that nobody has answered, which is what calls `unanswered`.
    fail();
    await saving;
    expect(unanswered).toHaveBeenCalledOnce();
    // A fresh save with no change after it: back goes on and takes the mark away.
    const other = save();
    expect([other.back(), other.ui.hasUnsavedChanges(other.frames)]).toEqual([false, false]);
  });

  it('leaves the page unsaved when it fails, and asks nothing of who has opened another view', async () => {
    for (const [view, asks] of [
      ['scripts', true],
      ['rooms', false],
    ] as const) {
      const { ui, frames, saving, fail } = save();
      // Leaving for rooms makes the failure drop the mark; on scripts the mark stays and counts
      // again once the save is over.
      if (view !== 'scripts') frames.setCurrent(view);
      fail({ message: 'No' });
      await saving;
      expect(ui.hasUnsavedChanges(frames)).toBe(asks);
    }
  });
});

it('offers the shortcuts of a device by their place among its functions', () => {
  const functions = ['brightness', 'power', 't_set'].map((type) => ({ type, title: `The ${type}` }));
  const device = { functions } as RoomDevice;
  // Ids are places in the full list: brightness, at 0, is no shortcut and falls out, yet power
  // keeps 1 and t_set 2.
  const menu = new UiInteractionService().getDeviceContextMenu(device, {} as Room, 'More…');
  expect(menu.map(({ id, title, type }) => [id, title, type])).toEqual([
    [1, 'The power', 'power'],
    [2, 'The t_set', 't_set'],
    [-1, 'More…', undefined],
  ]);
});
