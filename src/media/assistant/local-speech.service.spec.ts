/*
 * Plays scripted speech to the service under fake timers and compares what it does with a list of
 * beeps and sent commands. `phone` joins a fake recogniser, a fake assistant and a silent log
 * around one service. The table covers whole turns; the tests after it cover switching off during
 * a start and a recogniser that is unavailable. The service starts asynchronously, so each test
 * lets pending promises run before it speaks or looks.
 */
import type { PluginListenerHandle } from '@capacitor/core';
import { BehaviorSubject } from 'rxjs';
import type { AudioService } from '../../core/sound/audio.service';
import type { ErrorService } from '../../core/log/error.service';
import { LocalSpeechService } from './local-speech.service';
import type { AssistantCommandResult, AssistantConfirmation, WsVoskService } from './ws-vosk.service';

type Words = (event: { text: string }) => void;

/** A phone that recognises what the test says, and the assistant at the other end. */
function phone() {
  // Beeps and commands share one list, so their order is checked too.
  const events: string[] = [];
  const heard = new Map<string, Words>();
  const confirmation$ = new BehaviorSubject<AssistantConfirmation | null>(null);
  const commandResult$ = new BehaviorSubject<AssistantCommandResult | null>(null);
  const assistant = {
    confirmation$,
    commandResult$,
    emitCommand: (command: string) => events.push(`send ${command}`),
  };
  const service = new LocalSpeechService(
    assistant as unknown as WsVoskService,
    { playBeep: (type: string) => events.push(type) } as unknown as AudioService,
    { log: () => {} } as unknown as ErrorService,
  );
  const speech = {
    addListener: async (event: string, listener: Words): Promise<PluginListenerHandle> => {
      heard.set(event, listener);
      // Removes only its own listener: a late removal from an earlier start must not take away the
      // one that a newer start has set under the same event.
      return { remove: async () => void (heard.get(event) === listener && heard.delete(event)) };
    },
    start: vi.fn(async (): Promise<{ available?: boolean; reason?: string }> => ({ available: true })),
    stop: vi.fn(async () => {}),
  };
  service.speech = speech as unknown as typeof service.speech;
  const say = {
    partial: (text: string) => heard.get('partial')?.({ text }),
    final: (text: string) => heard.get('final')?.({ text }),
    // The options are split at spaces, so "Да! нет" offers two answers. The default life of 20,000
    // ms is what the late answer in the table exceeds by one.
    asked: (options: string, life = 20_000) =>
      confirmation$.next({ options: options.split(' '), expiresAt: Date.now() + life }),
    result: (devices: string) =>
      commandResult$.next({
        result: devices ? 'matched' : 'no_match',
        devices: devices.split(' '),
        ts: Date.now(),
      }),
  };
  return { service, speech, events, heard, say };
}

type Step = [pause: number, what: 'partial' | 'final' | 'asked' | 'result', text: string];

describe('LocalSpeechService', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  // Opens a turn with a question: the command goes out at 0 ms, and the question at 500 ms brings
  // the success beep. The steps that follow act on an open question.
  const ASKED: Step[] = [
    [0, 'final', 'Веск, разбуди меня'],
    [500, 'asked', 'Да! нет'],
  ];

  // Each pause counts from the step before. In the one-breath case the second partial comes at 300
  // ms and is sent after 900 ms of silence, at 1200. The final at 1500 carries the same command
  // and is dropped as a repeat, so "send" stands there once.
  it.each<[string, Step[], string[]]>([
    [
      'the name, then a command',
      [
        [0, 'partial', 'веск'],
        [100, 'final', 'Веск'],
        [5000, 'final', 'Включи  свет'],
        [300, 'result', 'lamp'],
      ],
      ['start', 'send Включи свет', 'success'],
    ],
    [
      'both in one breath, once, whoever ends it first',
      [
        [0, 'partial', 'веск включи'],
        [300, 'partial', 'веск, включи свет'],
        [1200, 'final', 'Веск, включи свет'],
        [100, 'result', ''],
      ],
      ['send включи свет', 'error'],
    ],
    [
      'a command that the recogniser never ends',
      [
        [0, 'final', 'весск'],
        [2000, 'partial', 'включи'],
        [800, 'partial', 'включи чайник'],
      ],
      ['start', 'send включи чайник', 'error'],
    ],
    ['talk that is not meant', [[0, 'final', 'Повесь занавески, вести машину'] as Step], []],
    [
      'a command after the silence is none',
      [
        [0, 'final', 'веск'],
        [7100, 'final', 'включи свет'],
      ],
      ['start', 'finish'],
    ],
    [
      'an answer to a question, without the name',
      [...ASKED, [1000, 'final', 'да конечно'], [300, 'result', 'station']],
      ['send разбуди меня', 'success', 'send да конечно'],
    ],
    [
      'another word that only begins like an answer',
      [...ASKED, [1000, 'final', 'данные']],
      ['send разбуди меня', 'success'],
    ],
    ['an answer that comes too late', [...ASKED, [20_001, 'final', 'да']], ['send разбуди меня', 'success']],
    [
      'a slip of the tongue after half an answer is no answer',
      [...ASKED, [500, 'partial', 'да'], [300, 'final', 'давно пора']],
      ['send разбуди меня', 'success'],
    ],
    [
      'half a word as no answer, also when the recogniser never ends it',
      [...ASKED, [500, 'partial', 'да'], [300, 'partial', 'данные']],
      ['send разбуди меня', 'success'],
    ],
  ])('hears %s', async (_, steps, expected) => {
    const { service, events, say } = phone();
    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    for (const [pause, what, text] of steps) {
      await vi.advanceTimersByTimeAsync(pause);
      say[what](text);
    }
    // Outlasts the 12-second wait for a result and the 20-second question, so that a beep or
    // command that comes late would show in the list.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(events).toEqual(expected);
  });

  it('falls silent at once when it is switched off, also while it starts', async () => {
    const { service, speech, events, heard, say } = phone();
    service.setActive(true);
    service.setActive(false);
    await vi.advanceTimersByTimeAsync(0);
    // The first start had already added its listeners when it was switched off. They are removed
    // again, and the recogniser itself is not started.
    expect([speech.start.mock.calls.length, heard.size]).toEqual([0, 0]);

    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    say.final('Веск, включи свет');
    service.setActive(false);
    // The command was still waiting for its result. Without the reset on switching off, the error
    // beep would come after 12 seconds.
    await vi.advanceTimersByTimeAsync(60_000);
    expect([events, heard.size]).toEqual([['send включи свет'], 0]);
  });

  it('stops what starts only after it was switched off: the phone had to ask its user first', async () => {
    const { service, speech } = phone();
    let agree = (_: object) => {};
    // Keeps the start pending until the test calls `agree`, as a permission dialog would.
    speech.start.mockReturnValueOnce(new Promise((resolve) => (agree = resolve)));
    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    service.setActive(false);
    // Switching off has already called `stop` once. Clearing that call leaves only the one that
    // must follow the late agreement.
    speech.stop.mockClear();
    agree({ available: true });
    await vi.advanceTimersByTimeAsync(0);
    expect(speech.stop).toHaveBeenCalledOnce();
  });

  it('says that the phone recognises nothing, and tries again when it is asked to', async () => {
    const { service, speech } = phone();
    const told: unknown[] = [];
    service.availabilityChanges$.subscribe((availability) => told.push(availability));
    speech.start.mockResolvedValueOnce({ available: false, reason: 'no model' });
    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    // A failed start leaves the wish as it was, so the same `setActive(true)` starts anew. A
    // rejection carries no reason of its own and is told as "error".
    speech.start.mockRejectedValueOnce(new Error('not implemented'));
    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    service.setActive(true);
    await vi.advanceTimersByTimeAsync(0);
    expect(told).toEqual([
      null,
      { available: false, reason: 'no model' },
      { available: false, reason: 'error' },
      { available: true },
    ]);
  });
});
