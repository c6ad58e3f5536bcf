/*
 * Drives `AudioService` with `Audio` and `AudioContext` replaced by fakes, and the clock by one
 * that starts at 0. The fakes record what was made in static lists, and `played` pairs each start
 * of a media element with its time in milliseconds. Nothing ends by itself: a test fires the media
 * events by hand, or moves the clock until the service's own timers act. Lists and switches are
 * shared by the whole file, so they are set anew before each test.
 */
import type { ErrorService } from '../log/error.service';
import type { NativeAudio } from '../platform/native-audio';
import type { Platform } from '../platform/platform';
import { AudioService, type BeepType } from './audio.service';

/** Stands in for the page's media elements: headless browsers play nothing without a click. */
class FakeAudio extends EventTarget {
  static made: FakeAudio[] = [];
  static refuse = false;

  currentTime = 0;
  paused = true;
  loop = false;
  error = null;

  constructor(public src = '') {
    super();
    FakeAudio.made.push(this);
  }

  play(): Promise<void> {
    if (FakeAudio.refuse) return Promise.reject(new DOMException('Click first', 'NotAllowedError'));
    this.paused = false;
    // Keeps the bare name: `./assets/ringtones/start-beep.mp3` becomes `start`. Speech plays from
    // a blob address and lands here too, under whatever follows its last slash.
    played.push([this.src.replace(/.*\/|-beep.*/g, ''), Date.now()]);
    return Promise.resolve();
  }

  pause(): void {
    this.paused = true;
  }

  canPlayType = () => 'maybe';
  setAttribute = () => {};
  removeAttribute = () => {};
  load = () => {};
}

class FakeContext {
  static sources: (EventTarget & { playing: boolean })[] = [];
  static decode: () => Promise<object> = async () => ({ duration: 2.3 });

  state = 'running';
  decodeAudioData = () => FakeContext.decode();
  createBufferSource() {
    const source = Object.assign(new EventTarget(), {
      playing: false,
      connect: () => {},
      start: () => (source.playing = true),
      stop: () => (source.playing = false),
    });
    FakeContext.sources.push(source);
    return source;
  }
}

let played: [string, number][] = [];
let logged: unknown[][] = [];

function create(platform: Partial<Platform> = {}, href = 'https://home.example/', native = {}): AudioService {
  return new AudioService(
    { log: (...values: unknown[]) => logged.push(values) } as unknown as ErrorService,
    { native: false, name: 'web', ...platform } as Platform,
    native as NativeAudio,
    { location: { href } as Location },
  );
}

/**
 * The newest element is the speech's own: the player makes another just before it to ask
 * `canPlayType`. This holds while no beep is loaded after the speech.
 */
const speech = () => FakeAudio.made.at(-1)!;
const events = () => logged.filter(([tag]) => tag === 'audio->tts').map(([, event]) => event);
const SPEECH = new ArrayBuffer(8);

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.stubGlobal('Audio', FakeAudio);
  vi.stubGlobal('AudioContext', FakeContext);
  played = [];
  logged = [];
  FakeAudio.made = [];
  FakeAudio.refuse = false;
  FakeContext.sources = [];
  FakeContext.decode = async () => ({ duration: 2.3 });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('beeps', () => {
  it('come one after another', () => {
    const audio = create();
    // `constructor` is no beep, but a plain lookup would find it on any ordinary object; it must
    // sound as `error`.
    for (const type of ['start', 'finish', 'success', 'constructor'] as BeepType[]) audio.playBeep(type);
    vi.advanceTimersByTime(2000);
    expect(played).toEqual([
      ['start', 0],
      ['finish', 250],
      ['success', 500],
      ['error', 750],
    ]);
  });

  it('wait for speech that plays, and are dropped by speech that begins', () => {
    const audio = create();
    audio.playBeep('start');
    audio.playBeep('finish');
    audio.playTts(SPEECH);
    audio.playBeep('success');
    // The beep spacing ends at 250, but speech is active and `success` stays queued. `finish` was
    // dropped when the speech began, so the end at 300 lets `success` out at once.
    vi.advanceTimersByTime(300);
    speech().dispatchEvent(new Event('ended'));
    vi.advanceTimersByTime(2000);
    const beeps = played.filter(([name]) => ['start', 'finish', 'success'].includes(name));
    expect(beeps).toEqual([
      ['start', 0],
      ['success', 300],
    ]);
  });
});

describe('speech', () => {
  it('that does not move is ended, and what waited goes on', () => {
    const audio = create();
    audio.playTts(SPEECH);
    // The check at 400 sees the move to 0.5 and starts counting anew; those at 800 and 1200 are
    // strikes one and two, and the one at 1600 ends the speech.
    speech().currentTime = 0.5;
    vi.advanceTimersByTime(3 * 400);
    expect(audio.ttsActive).toBe(true);
    vi.advanceTimersByTime(400);
    expect(audio.ttsActive).toBe(false);
    expect(speech().paused).toBe(true);
  });

  it('that the browser refuses holds nobody up, and starts when it can', async () => {
    const audio = create();
    FakeAudio.refuse = true;
    audio.playTts(SPEECH);
    await vi.advanceTimersByTimeAsync(1);
    expect(audio.ttsActive).toBe(false);
    FakeAudio.refuse = false;
    speech().dispatchEvent(new Event('canplaythrough'));
    expect(speech().paused).toBe(false);
  });

  it('gives way to newer speech, whatever it still reports', () => {
    const audio = create();
    audio.playTts(SPEECH);
    const first = speech();
    audio.playTts(new Blob(['wav']));
    expect([first.paused, speech().paused]).toEqual([true, false]);
    // The listeners went with the first speech; were these events still heard, they would end the
    // second.
    first.dispatchEvent(new Event('ended'));
    first.dispatchEvent(new Event('error'));
    expect(audio.ttsActive).toBe(true);
  });

  it('that is still being decoded does not start after newer speech', async () => {
    const audio = create({ name: 'ios' });
    audio.playTts(SPEECH);
    audio.playTts(SPEECH);
    await vi.advanceTimersByTimeAsync(1);
    // A single source: the first speech saw after decoding that it was replaced, and made none.
    expect(FakeContext.sources.map((source) => source.playing)).toEqual([true]);
  });

  // `after` is the millisecond of the change: the decoder rejects at 10, and a buffer of 2.3 s
  // gets 2300 + 500 = 2800 before it counts as hung.
  it.each([
    {
      case: 'cannot be decoded',
      decode: () => new Promise<never>((_, reject) => setTimeout(reject, 10, new Error('no'))),
      sign: 'decode-error',
      after: 10,
    },
    { case: 'does not end in time', decode: FakeContext.decode, sign: 'play-timeout', after: 2800 },
  ])('on iOS goes to a media element when it $case', async ({ decode, sign, after }) => {
    FakeContext.decode = decode;
    const audio = create({ name: 'ios' });
    audio.playTts(SPEECH);
    await vi.advanceTimersByTimeAsync(after - 1);
    expect(events()).not.toContain('fallback-html');
    await vi.advanceTimersByTimeAsync(1);
    expect(events()).toEqual(expect.arrayContaining([sign, 'fallback-html']));
    // The element has taken over, and the source must be silent, or the speech would be heard
    // twice.
    expect([audio.ttsActive, speech().paused, FakeContext.sources.some((source) => source.playing)]).toEqual([
      true,
      false,
      false,
    ]);
  });
});

describe('on a phone', () => {
  it.each([
    { href: 'https://home.example/', native: true },
    { href: 'https://localhost/', native: false },
    { href: 'vesk://app/', native: false },
    { href: 'https://home.example/', configuredServer: 'http://10.0.0.2', native: false },
  ])('$href plays natively: $native', ({ href, configuredServer, native }) => {
    expect(create({ native: true, configuredServer }, href).useNativeAudio).toBe(native);
  });

  // In a row the orders end at 100, 110 and 111 ms; sent side by side, the stop would be done at 1
  // ms and the ring would go on.
  it('a stop does not overtake the ring that waits for its file', async () => {
    const orders: string[] = [];
    const order = (name: string, time: number) => async () => {
      await new Promise((resolve) => setTimeout(resolve, time));
      orders.push(name);
    };
    const audio = create({ native: true }, undefined, {
      preload: order('preload', 100),
      loop: order('loop', 10),
      stop: order('stop', 1),
    });
    audio.playRingtone();
    audio.stopRingtone();
    await vi.advanceTimersByTimeAsync(200);
    expect(orders).toEqual(['preload', 'loop', 'stop']);
  });
});
