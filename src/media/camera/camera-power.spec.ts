import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import type { RoomDevice } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';
import { CameraPower } from './camera-power';

const camera = { ident: 'gate', path: 'camera', model: 'device.:ident.status.power', valueOn: true };

/** A hub with one camera, the line to it, and what this client last heard of it. */
function start(isOn: boolean) {
  const [news, auth, left] = [new Subject<object>(), new Subject<void>(), new Subject<void>()];
  const sent: boolean[] = [];
  const hub = { isOn, known: isOn, isTold: true, isDead: false, sleeps: false };
  const socket = {
    serverId: 'H',
    connected: true,
    refreshSub: () => news,
    authSub: () => auth,
    leaveSub: () => left,
    isCurrent: () => hub.isTold,
    postNow: ({ data }: { data: { value: boolean } }) => {
      // Who wakes up learns that the line has died; on one that is dying, everything seems to go out.
      if (hub.sleeps) return false;
      sent.push(data.value);
      if (!hub.isDead) hub.isOn = data.value;
      return true;
    },
  };
  const ui = { socket, getModel: () => hub.known };
  TestBed.configureTestingModule({ providers: [{ provide: UiService, useValue: ui }] });
  const power = TestBed.inject(CameraPower);
  const report = () => {
    Object.assign(hub, { known: hub.isOn, isTold: true });
    news.next({});
  };
  return {
    hub,
    sent,
    report,
    watch: (viewer: object, isForCall?: boolean) =>
      power.watch(viewer, camera as unknown as RoomDevice, isForCall),
    leave: (viewer: object) => power.leave(viewer),
    breakLine: () => (hub.isTold = false),
    signIn: () => {
      Object.assign(hub, { isTold: false, isDead: false, sleeps: false });
      auth.next();
    },
    changeHub: () => {
      left.next();
      socket.serverId = 'other';
    },
  };
}

type Home = ReturnType<typeof start>;
const [one, two, ofAnother] = [{}, {}, {}];

test.each<[string, boolean, (home: Home) => void, boolean[]]>([
  ['goes off with its last player', false, ({ leave }) => (leave(one), leave(two)), [true, true, false]],
  ['stays on that was on before', true, ({ leave }) => (leave(one), leave(two)), [true, true]],
  [
    'is ours again when somebody comes back at once',
    false,
    ({ leave, watch, report }) => {
      report();
      leave(one);
      leave(two);
      watch(one);
      report();
      leave(one);
    },
    [true, true, false, true, false],
  ],
  [
    'goes off later when it was left without a line',
    false,
    ({ report, breakLine, leave, signIn }) => {
      report();
      breakLine();
      leave(one);
      leave(two);
      signIn();
    },
    [true, true, false],
  ],
  [
    'is told again when the line was dying',
    false,
    ({ hub, report, leave, signIn }) => {
      report();
      hub.isDead = true;
      leave(one);
      leave(two);
      signIn();
    },
    [true, true, false, false],
  ],
  [
    'is told again when the line had died before the hub could say that it is on',
    false,
    ({ hub, leave, signIn }) => {
      hub.isDead = true;
      leave(one);
      leave(two);
      leave(ofAnother);
      signIn();
    },
    [true, true, false, false],
  ],
  [
    'goes off before another hub comes',
    false,
    ({ changeHub, leave }) => {
      changeHub();
      leave(one);
      leave(two);
    },
    [true, true, false],
  ],
])('a camera %s', (_, isOn, act, expected) => {
  const home = start(isOn);
  home.watch(one);
  home.watch(two);
  act(home);
  home.report();
  home.report();
  expect([home.sent, home.hub.isOn]).toEqual([expected, isOn]);
});

test('what was known before the line broke does not say whether a camera was on', () => {
  const home = start(true);
  home.breakLine();
  home.hub.isOn = false;
  home.watch(one);
  home.signIn();
  expect(home.sent).toEqual([]);
  home.report();
  home.leave(one);
  home.report();
  expect([home.sent, home.hub.isOn]).toEqual([[true, false], false]);
});

test('one that the hub says nothing of goes on and off all the same', () => {
  vi.useFakeTimers();
  const home = start(false);
  home.breakLine();
  home.watch(one);
  vi.advanceTimersByTime(2999);
  expect(home.sent).toEqual([]);
  vi.advanceTimersByTime(1);
  home.leave(one);
  vi.advanceTimersByTime(3000);
  // By the next line it may be on for others.
  home.signIn();
  vi.advanceTimersByTime(3000);
  expect(home.sent).toEqual([true, false]);
  vi.useRealTimers();
});

test('one that never came on for this client is not switched off later, when another phone watches it', () => {
  vi.useFakeTimers();
  const home = start(false);
  home.hub.isDead = true;
  home.watch(one);
  home.leave(one);
  home.signIn();
  home.report();
  // It was off already: the hub has no news of it.
  vi.advanceTimersByTime(3000);
  home.hub.isOn = true;
  home.report();
  home.signIn();
  home.report();
  expect(home.hub.isOn).toBe(true);
  vi.useRealTimers();
});

test.each([
  ['before the hub has said so', ({ breakLine, watch }: Home) => (breakLine(), watch(one))],
  ['while this one slept', ({ hub, watch }: Home) => ((hub.sleeps = true), watch(one))],
])('one that another phone has switched on %s stays on', (_, act) => {
  vi.useFakeTimers();
  const home = start(false);
  act(home);
  home.hub.isOn = true;
  home.signIn();
  vi.advanceTimersByTime(3000);
  home.report();
  home.leave(one);
  home.report();
  vi.advanceTimersByTime(3000);
  expect(home.hub.isOn).toBe(true);
  vi.useRealTimers();
});

test('one that was wanted on a dying line comes on with the next', () => {
  const home = start(false);
  home.hub.isDead = true;
  home.watch(one);
  home.signIn();
  home.report();
  expect(home.hub.isOn).toBe(true);
  home.report();
  home.leave(one);
  expect(home.hub.isOn).toBe(false);
});

test('one that the next line found on, because it was told so a moment before, goes off again', () => {
  const home = start(false);
  home.watch(one);
  home.signIn();
  home.report();
  home.leave(one);
  expect(home.hub.isOn).toBe(false);
});

test('one that another phone leaves in the moment of Play goes off with its last player', () => {
  const home = start(true);
  home.watch(one);
  for (const isOn of [false, true]) {
    home.hub.isOn = isOn;
    home.report();
  }
  home.leave(one);
  expect(home.hub.isOn).toBe(false);
});

test.each([
  [true, false],
  [true, true],
  [false, false],
])(
  'who talks to the door keeps the picture that another phone leaves: %s, on before: %s',
  (isForCall, isOn) => {
    const home = start(isOn);
    home.watch(one, isForCall);
    home.report();
    home.hub.isOn = false;
    home.report();
    home.report();
    expect(home.hub.isOn).toBe(isForCall);
    home.leave(one);
    expect(home.hub.isOn).toBe(false);
  },
);
