/*
 * Drives the thermostat's commands over a link built here: posted data lands in an array, replies
 * come from a Subject, and failures are kept in order. Timers are faked, so the five-second waits
 * pass at once. A case sends, answers or lets time go by, then looks at what is shown or reported.
 */
import { Subject } from 'rxjs';
import type { PostDataReply } from '../../core/records/hub';
import { ThermostatCommands } from './thermostat-commands';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start(acknowledges = true) {
  const replies = new Subject<PostDataReply>();
  const sent: Record<string, unknown>[] = [];
  const failures: (string | null)[] = [];
  const commands = new ThermostatCommands(
    {
      postData: ({ data }) => void sent.push(data),
      postDataSub: () => replies,
      acknowledges: () => acknowledges,
    },
    (text) => failures.push(text),
  );
  const send = (value: unknown) => commands.send({ ident: 'd' }, 'target', 'set', value, 'model');
  // Takes the id of the latest message, so it needs a `send` before it and cannot answer an older
  // one.
  const answer = (error?: unknown) => replies.next({ id: sent.at(-1)!['id'] as string, error });
  return { commands, replies, failures, send, answer };
}

it('holds what was accepted until the device says exactly that, for five seconds at most', () => {
  const { commands, replies, send, answer } = start();
  send(22);
  // A foreign id leaves the command waiting.
  replies.next({ id: 7 });
  expect(commands.sending).toBe(true);
  answer();
  expect(commands.sending).toBe(false);
  // The comparison is strict: the text '22' is not the number 22, so the value sent stays in view
  // until the hold runs out.
  commands.settle(() => '22');
  expect(commands.shown('target', '22')).toBe(22);
  vi.advanceTimersByTime(5000);
  expect(commands.shown('target', '22')).toBe('22');
  send(0);
  answer();
  commands.settle(() => 0);
  expect(commands.pending.size).toBe(0);
});

it('tells a refusal and a silence, but nothing of what nobody waits for any more', () => {
  const { commands, failures, send, answer } = start();
  send(1);
  answer({ code: 'STUCK' });
  send(2);
  vi.advanceTimersByTime(5000);
  send(3);
  commands.clear();
  answer('late');
  vi.advanceTimersByTime(10_000);
  expect(failures).toEqual(['STUCK', '']);
});

it('takes a failure back when the device does as it was told after all', () => {
  const { commands, failures, send } = start();
  send(22);
  vi.advanceTimersByTime(5000);
  // 21 does not match, the first 22 reports null and forgets the lost command, and the second 22
  // finds nothing to report.
  for (const live of [21, 22, 22]) commands.settle(() => live);
  expect(failures).toEqual(['', null]);
});

it('does not wait for hubs that answer nothing', () => {
  const { commands, send } = start(false);
  send(21);
  expect([commands.sending, commands.shown('target', 20)]).toEqual([false, 21]);
});
