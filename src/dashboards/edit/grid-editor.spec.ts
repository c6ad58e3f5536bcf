/*
 * Runs the editor against a simulated hub on fake timers, to show which side wins when their
 * positions differ. A press changes the item at once and posts its lines; the hub stores them
 * after one delay and answers after another with a copy that may be outdated by then. Each answer
 * is first written over the item, then followHub puts the held lines back, until end lets the
 * hub's state stand.
 */
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';
import { Dice } from '../../testing/dice';
import { MOVE } from './grid-drag';
import { GridEditor } from './grid-editor';

const zone = { run: <T>(work: () => T) => work(), runOutsideAngular: <T>(work: () => T) => work() };

/** A hub that needs its time to take a move, and again to send the dashboard anew, as it was when it was asked. */
function start() {
  // Two columns wide, so with twelve columns colStart can run from 1 to 11.
  const item = { type: 'logo', ownIdent: [], colStart: 5, colEnd: 7, rowStart: 1, rowEnd: 2 } as never;
  const lamp = item as DashboardItem;
  const dashboard = { ident: 'hall', items: [{}, lamp] } as unknown as DashboardDefinition;
  const hub: Record<string, unknown> = { colStart: 5, colEnd: 7 };
  const delay = { command: 300, reload: 600 };
  const refusals: string[] = [];
  const reload = () => {
    // Copied when asked, not when delivered: presses that the hub stores in between are missing
    // from this answer, which is what makes it outdated.
    const answer = { ...hub };
    setTimeout(() => {
      Object.assign(lamp, answer);
      editor.followHub();
    }, delay.reload);
  };
  const socket = {
    away: false,
    postData: ({ data }: { data: Record<string, unknown> }) => {
      const { index, colStart, colEnd } = data['value'] as Record<string, unknown>;
      // The item is second in the list, behind an empty one, so its index must be 1.
      expect(index).toBe(1);
      setTimeout(() => {
        Object.assign(hub, { colStart, colEnd });
        reload();
      }, delay.command);
    },
  };
  const ui = { names: { notConnected: 'away' } };
  const errors = { onException: (_: string, text: unknown) => void refusals.push(String(text)) };
  const editor = new GridEditor(ui as never, socket, errors as never, zone as never, () => ({
    dashboard,
    columns: 12,
    rows: 1,
  }));
  const press = (x: -1 | 1) => editor.nudge(lamp, { mode: MOVE, x, y: 0 });
  return { editor, lamp, hub, delay, socket, refusals, reload, press };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('each press is a step from what is seen, however late the hub tells of those before', () => {
  for (let seed = 1; seed <= 100; seed++) {
    const { lamp, hub, delay, press } = start();
    // From 20 ms up to 2000 ms, so that answers to several presses can be under way together.
    delay.reload = seed * 20;
    const dice = new Dice(seed);
    let wanted = 5;
    for (let step = 0; step < 20; step++) {
      const way = dice.oneOf([-1, 1] as const);
      // At either end the press changes nothing and sends nothing: from 11 a step right stays at
      // 11, as colEnd is already 13.
      wanted = Math.min(11, Math.max(1, wanted + way));
      press(way);
      vi.advanceTimersByTime(dice.roll(400));
      expect(lamp['colStart'], `seed ${seed}, step ${step}`).toBe(wanted);
    }
    // Commands share one delay and so arrive in order; once all timers have run, hub and item must
    // agree.
    vi.runAllTimers();
    expect([lamp['colStart'], lamp['colEnd'], hub['colStart']], `seed ${seed}`).toEqual([
      wanted,
      wanted + 2,
      wanted,
    ]);
  }
});

it('gives way to the hub when edit mode ends, and moves nothing while that is away', () => {
  const { editor, lamp, socket, refusals, reload, press } = start();
  // The hub never stores this move, so its answer still says 5 while the editor holds 6.
  socket.postData = () => {};
  press(1);
  reload();
  vi.runAllTimers();
  expect(lamp['colStart']).toBe(6);
  editor.end();
  reload();
  vi.runAllTimers();
  expect(lamp['colStart'], 'the move was refused').toBe(5);

  // The press is turned down before any line changes, and reported once.
  socket.away = true;
  press(1);
  expect([lamp['colStart'], refusals]).toEqual([5, ['away']]);
});
