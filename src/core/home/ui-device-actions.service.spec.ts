/*
 * Drives the device actions through a hand-made socket and checks what they send, mark on the tile
 * and write into the live state. The harness records commands instead of sending them, and the
 * tests play the hub by pushing replies, status reports and sign-ins through subjects. Commands
 * are matched to replies by the number in their data, so replies take it from the sent list or
 * rely on counting from 1. Time is faked, and many expectations lie on a boundary: 500 ms for the
 * shortest sign of running, 5000 ms for holding a value, 60,000 ms for giving up. Live records are
 * shared by reference between the socket and the tests.
 */
import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { SocketService } from '../link/socket.service';
import type { ErrorService } from '../log/error.service';
import type { Platform } from '../platform/platform';
import { SystemBrowser } from '../platform/system-browser';
import type { DeviceFunction, RoomDevice } from '../records/home';
import type { PostDataCommand, PostDataReply } from '../records/hub';
import type { LiveDevice, RefreshItem } from '../records/live';
import { UiCapabilitiesService } from '../ui/ui-capabilities.service';
import { foldDevices } from './device-folding';
import { LongClickService } from './long-click.service';
import { UiDeviceActionsService } from './ui-device-actions.service';

/**
 * The placeholders follow the type: `brightness` reads `device.:ident.status.brightness` and sends
 * `set_brightness` with `:brightness` as its value. Later fields replace whole entries, so a given
 * `data` takes the place of the template.
 */
const func = (type: string, fields: Partial<DeviceFunction> = {}): DeviceFunction => ({
  type,
  view: 'slider',
  model: `device.:ident.status.${type}`,
  data: { command: `set_${type}`, ident: ':ident', value: `:${type}` },
  ...fields,
});

/**
 * Each call makes new functions, so a mark left on one tile does not show on another. The ident
 * matches the first live record, which is why placeholders find brightness 40 and speed 20.
 */
const lamp = (fields: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id: 7,
  ident: 'lamp',
  title: 'Lamp',
  path: 'light',
  valueOn: 'on',
  valueOff: 'off',
  value: 0,
  data: { command: 'power', ident: ':ident', value: ':value' },
  functions: [func('brightness'), func('speed')],
  ...fields,
});

/**
 * The version decides whether commands carry a number: the default one gets them, while the tests
 * for an old hub pass 1.1.222 and get none.
 */
function start(version: string | null = '1.1.264') {
  const replies = new Subject<PostDataReply>();
  const reports = new Subject<RefreshItem>();
  const signIns = new Subject<void>();
  const sent: PostDataCommand[] = [];
  /** Give up the commands that were sent. */
  const unsent: (() => void)[] = [];
  const notices: unknown[] = [];
  // These are the very objects that the service reads and writes through the socket's data. A test
  // that changes `lampStatus` or `spotStatus` therefore changes the live state without any report.
  const device = [
    {
      ident: 'lamp',
      status: { brightness: 40, speed: 20, power: true, off: true } as Record<string, unknown>,
    },
    { ident: 'spot', status: { brightness: 5 } as Record<string, unknown> },
  ];
  const socket = {
    away: false,
    data: { device },
    // Nothing goes out and nothing fails by itself. The give-up callback is stored at the same
    // index as its command, so `unsent[0]()` plays a lost line for `sent[0]`.
    postData: (command: PostDataCommand, notSent = () => {}) => {
      sent.push(command);
      unsent.push(notSent);
    },
    postDataSub: () => replies,
    refreshSub: () => reports,
    authSub: () => signIns,
    refreshNext: vi.fn(),
    // Takes the text from the exception object, whereas the error service gets it as its second
    // argument. Both end in the same list, so tests need not know which way a notice came.
    onException: (_: unknown, exception: { message: string }) => notices.push(exception.message),
  };
  const errors = { log: () => undefined, onException: (_: string, message: string) => notices.push(message) };
  const actions = new UiDeviceActionsService(
    socket as unknown as SocketService,
    errors as unknown as ErrorService,
    new UiCapabilitiesService({ serverVersion: version } as never),
    new SystemBrowser({ native: false } as Platform),
  );
  // Drops the number and lifts the path beside the data, so that expectations need not follow the
  // numbering. Tests that care about numbers look at `sent` instead.
  const commands = () =>
    sent.map(({ path, data: { id: _, ...data } }): Record<string, unknown> => ({ path, ...data }));
  return {
    actions,
    replies,
    sent,
    unsent,
    signIns,
    notices,
    socket,
    commands,
    lampStatus: device[0].status,
    /** The hub says how the lamp is. */
    report(status: Record<string, unknown>) {
      // The live state has to change before the report is announced: a listener that reads the
      // state rather than the report must find the new values there.
      Object.assign(device[0].status, status);
      // Index 0 is the lamp's place in the device list above and has to stay in step with it.
      reports.next({ item: { ident: 'lamp', status } as LiveDevice, index: 0 });
    },
    spotStatus: device[1].status,
  };
}

// Has to come before a test builds its service, so that the timers started there run on the fake
// clock.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

describe('A command', () => {
  // The tile's value 0 becomes its `valueOff`, "off", while `:speed` and the nested `:brightness`
  // come from the live 20 and 40. A placeholder that finds nothing, like `:none`, stays as text,
  // and so does the nested `:value`.
  it('is filled from the tile and its live values, nested fields too; the template stays as it is', () => {
    const { actions, commands } = start();
    const options = { level: ':brightness', value: ':value' };
    const template = {
      command: 'mix',
      ident: ':ident',
      value: ':value',
      speed: ':speed',
      other: ':none',
      options,
    };
    actions.clickSwitch(lamp(), null, template);
    expect(commands()).toEqual([
      {
        path: 'light',
        command: 'mix',
        ident: 'lamp',
        value: 'off',
        speed: 20,
        other: ':none',
        options: { level: 40, value: ':value' },
      },
    ]);
    // The nested object is the one that a shallow copy would share, so a value filled in place
    // would show here and spoil the next press.
    expect(template.options.level).toBe(':brightness');
  });

  // An answer after 120 ms still leaves the mark until 500, one after 2000 ms ends it at once, and
  // with none it ends after 60,000 ms with an error.
  it.each([
    ['an answer that comes at once', 120, 500],
    ['a late answer', 2000, 2000],
    ['no answer', undefined, 60_000],
  ])('shows that it runs: %s', (_, answerAt, endsAt) => {
    const { actions, replies, sent } = start();
    const tile = lamp({ value: 0 });
    const ended = vi.fn();
    actions.clickIcon(tile, ended);
    expect(tile.loading).toBe(1);
    // Even with an error, a reply under another number must leave this command running.
    replies.next({ id: 99, error: 'of another command' });
    if (answerAt !== undefined)
      setTimeout(() => replies.next({ id: sent[0].data['id'] as number }), answerAt);
    // Stops one millisecond short of the end, so the next single step proves the exact moment and
    // not merely that it ended some time.
    vi.advanceTimersByTime(endsAt - 1);
    expect(tile.loading).toBe(1);
    expect(ended).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(tile.loading).toBeUndefined();
    expect(tile.error).toBe(answerAt === undefined ? 1 : undefined);
    // The callback runs once. It gets the reply's error, here undefined, or true when time ran
    // out.
    expect(ended.mock.calls).toEqual([[answerAt === undefined ? true : undefined]]);
  });

  it('whose answer is lost ends when the hub reports what it was to bring about', () => {
    const { actions, report } = start();
    const tile = lamp({ model: 'device.:ident.status.state' });
    const [brightness] = tile.functions!;
    const ended = vi.fn();
    actions.clickIcon(tile, ended);
    // `Object.assign` returns the same function object, so the marks checked below are those of
    // `brightness` itself.
    actions.clickButtons(tile, Object.assign(brightness, { value: 70 }));
    // None of these fits: speed was not asked for, "off" is the opposite of the requested "on",
    // and 50 is not the chosen 70. Both commands must go on waiting.
    for (const status of [{ speed: 1 }, { state: 'off' }, { brightness: 50 }]) report(status);
    vi.advanceTimersByTime(5000);
    // The tile's mark is a plain 1, but a function's mark is the value that was chosen, here 70.
    expect([tile.loading, brightness.loading]).toEqual([1, 70]);
    report({ state: 'on', brightness: 70 });
    vi.advanceTimersByTime(500);
    expect([tile.loading, tile.error, ended.mock.calls]).toEqual([undefined, undefined, [[undefined]]]);
    expect([brightness.loading, brightness.error]).toEqual([undefined, undefined]);
  });

  // Without a number no reply could be matched, so the callback must not run and no timer may end
  // in an error. Learning that the command never went out still marks the tile.
  it('carries no number to an old hub, and waits for nothing', () => {
    const { actions, sent, unsent } = start('1.1.222');
    const tile = lamp();
    actions.clickIcon(tile, () => expect.unreachable());
    expect(sent[0].data).not.toHaveProperty('id');
    expect(tile.loading).toBeUndefined();
    vi.runAllTimers();
    expect(tile.error).toBeUndefined();
    unsent[0]();
    expect(tile.error).toBe(1);
  });

  it('is refused at once while nobody would take it, and what was chosen goes back', () => {
    const { actions, sent, signIns, socket, lampStatus } = start();
    socket.away = true;
    const tile = lamp({ value: 0 });
    const ended = vi.fn();
    actions.clickIcon(tile, ended);
    const [brightness] = tile.functions!;
    brightness.value = 90;
    actions.clickButtons(tile, brightness);
    expect([tile.loading, tile.error, ended.mock.calls.length]).toEqual([undefined, 1, 1]);
    // The function's error holds the refused 90, while the live brightness is 40 again.
    expect([brightness.error, lampStatus['brightness']]).toEqual([90, 40]);
    socket.away = false;
    // Signing in again does not wipe the error marks. They are still there right after it and gone
    // 5000 ms later.
    signIns.next();
    expect([tile.error, brightness.error]).toEqual([1, 90]);
    vi.advanceTimersByTime(5000);
    expect([tile.error, brightness.error]).toEqual([undefined, undefined]);
    actions.clickIcon(tile);
    // One command in total, from the last press: the two refused ones were neither posted nor kept
    // for later.
    expect(sent.length).toBe(1);
  });

  // Both calls throw because no command name can be found. The missing loading mark shows that the
  // check comes first; otherwise the tile would wait for a command that was never sent.
  it('is refused without a name, before anything is marked', () => {
    const { actions, sent } = start();
    const tile = lamp({ data: undefined });
    expect(() => actions.clickSwitch(tile)).toThrow();
    expect(() => actions.clickButton(tile, {}, 0, '')).toThrow();
    expect(sent).toEqual([]);
    expect(tile.loading).toBeUndefined();
  });

  // For an address that may not be opened the notice names just its scheme, and an unknown name is
  // reported as it stands. In no row does anything reach the socket.
  it.each([
    ['$open_url', 'https://example.org/', 'https://example.org/', []],
    ['$open_url', 'javascript:alert(1)', null, ['Not an address to open: javascript:']],
    ['$dance', 'tango', null, ['Unknown command: $dance']],
  ])('that begins with "$" stays here: %s %s', async (command, value, opened, expected) => {
    const { actions, sent, notices } = start();
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    actions.clickSwitch(lamp(), null, { command, value });
    // Lets pending promise callbacks run before the results are looked at.
    await Promise.resolve();
    expect(open.mock.calls.map(([url]) => url)).toEqual(opened ? [opened] : []);
    expect(notices).toEqual(expected);
    expect(sent).toEqual([]);
    open.mockRestore();
  });
});

describe('The power toggle', () => {
  it('sends each command of a list, and tells the end of each', () => {
    const { actions, replies, report, sent } = start();
    const datas = ['a', 'b', 'c'].map((command) => ({ data: { command }, path: `to ${command}` }));
    const ended = vi.fn();
    // Both directions use the same list, so the result does not depend on which way the toggle
    // goes.
    const scene = lamp({ datasOn: datas, datasOff: datas, model: 'device.:ident.status.state' });
    actions.clickIcon(scene, ended);
    expect(sent).toEqual(
      ['a', 'b', 'c'].map((command, index) => ({ path: `to ${command}`, data: { command, id: index + 1 } })),
    );
    const errors = [null, 'no', null];
    // The second command is refused and the others succeed, so the callback gets null, "no" and
    // null in that order.
    sent.forEach(({ data }, index) => replies.next({ id: data['id'] as number, error: errors[index] }));
    vi.advanceTimersByTime(500);
    // The wanted state arrives after the refusal. It must neither wipe the error nor call the
    // callback a fourth time.
    report({ state: 'on' });
    expect([ended.mock.calls, scene.error]).toEqual([[[null], ['no'], [null]], 1]);

    // The next press has a mark of its own.
    actions.clickIcon(scene);
    expect(scene.error).toBeUndefined();
  });

  // `valueIconState` starts as true in both rows, yet the "off" row sends `heat_on`: the live
  // value under `modelIconSwitch` picks the command. The tile's own field is simply turned round,
  // to 0 in both.
  it.each([
    ['on', 'heat_off'],
    ['off', 'heat_on'],
  ])('sends what the icon stands for while it is %s', (state, command) => {
    const { actions, commands, lampStatus } = start();
    lampStatus['heat'] = state;
    const tile = lamp({
      valueIconState: true,
      modelIconSwitch: 'device.:ident.status.heat',
      valueIconOff: 'off',
      dataIconOn: { command: 'heat_on' },
      dataIconOff: { command: 'heat_off' },
    });
    actions.clickIcon(tile);
    expect(tile.valueIconState).toBe(0);
    expect(commands()).toEqual([{ path: 'light', command }]);
  });
});

const choices = [0, 1, 2].map((value) => ({ value }));
// What is sent and what the tile keeps may differ: the lamp sends "off" and keeps 0, or sends "on"
// and keeps 1. A fan with choices keeps the number it sent, so turning on from 0 gives 2, not 1.
it.each<[string, Partial<RoomDevice>, unknown, unknown]>([
  ['a lit lamp with a state of its own', { valueIconState: true, value: 1 }, 'off', 0],
  ['a dark one', { valueIconState: 0, value: 0 }, 'on', 1],
  ['a fan that turns fast', { value: 2, buttons: choices, valueOn: undefined, valueOff: undefined }, 0, 0],
  ['a fan that stands', { value: 0, buttons: choices, valueOn: 2, valueOff: 0 }, 2, 2],
])('A tap on %s turns it round', (_, fields, sent, value) => {
  const { actions, commands } = start();
  const tile = lamp(fields);
  actions.clickIcon(tile);
  expect(commands().map((command) => command['value'])).toEqual([sent]);
  expect(tile.value).toBe(value);
});

it('Steps that wait go out before their device is switched off, those of others in their time', () => {
  const { actions, commands } = start();
  const buttons = new LongClickService(actions, {} as NgZone);
  const [tile, other] = [lamp({ value: 1 }), lamp({ ident: 'other' })];
  // The other device takes its step first, yet its command is expected last. That shows the tap
  // sends the waiting step of its own device, 40 − 1 = 39, ahead of the power command, and leaves
  // the other to its timer.
  for (const device of [other, tile]) {
    device.functions![0].value = 40;
    buttons.changeSlider(device, device.functions![0], -1);
  }
  actions.clickIcon(tile);
  vi.advanceTimersByTime(1000);
  expect(commands().map(({ command, ident, value }) => [command, ident, value])).toEqual([
    ['set_brightness', 'lamp', 39],
    ['power', 'lamp', 'off'],
    ['set_brightness', 'other', 39],
  ]);
});

describe('A slider', () => {
  it('sends its new value and holds it until the hub has had its time', () => {
    const { actions, commands } = start();
    const tile = lamp();
    const [brightness] = tile.functions!;
    brightness.value = 70;
    // The third argument does not alter the value: 70 is sent as it is, and -1 turns up as the
    // loading mark. With no report by 5000 ms, the slider returns to the live 40.
    actions.changeSlider(tile, brightness, -1);
    expect(commands()).toEqual([{ path: 'light', command: 'set_brightness', ident: 'lamp', value: 70 }]);
    expect(brightness).toMatchObject({ pendingValue: 70, loading: -1 });
    vi.advanceTimersByTime(5000);
    expect(brightness).toMatchObject({ pendingValue: undefined, value: 40 });
  });

  // Refusing number 1 marks error 70 but leaves the newer 80 in place. Refusing number 2 brings
  // back the live 40. That one needs no further wait, since the 500 ms of its mark have already
  // passed.
  it('goes back when the hub refuses, but not from a newer value', () => {
    const { actions, replies } = start();
    const tile = lamp();
    const [brightness] = tile.functions!;
    for (const value of [70, 80]) {
      brightness.value = value;
      actions.changeSlider(tile, brightness);
    }
    replies.next({ id: 1, error: 'busy' });
    vi.advanceTimersByTime(500);
    expect(brightness).toMatchObject({ value: 80, pendingValue: 80, error: 70 });
    replies.next({ id: 2, error: 'busy' });
    expect(brightness).toMatchObject({ value: 40, pendingValue: undefined, error: 80 });
  });

  it('sends nothing when the value is the live one, unless it must', () => {
    const { actions, sent } = start();
    const tile = lamp();
    const [brightness] = tile.functions!;
    // Differs from the live 40 by less than a millionth, which counts as unchanged.
    // `sendUnchanged` lets the same value through.
    brightness.value = 40.0000004;
    actions.changeSlider(tile, brightness);
    expect(sent).toEqual([]);
    brightness.sendUnchanged = true;
    actions.changeSlider(tile, brightness);
    expect(sent.length).toBe(1);
  });

  it('takes back a value that the device has not reported yet, however slow it is', () => {
    const { actions, commands } = start();
    const tile = lamp();
    const [brightness] = tile.functions!;
    for (const value of [70, 40, 70, 40]) {
      brightness.value = value;
      actions.changeSlider(tile, brightness);
      // The first 40 follows 70 at once, the last one after 8000 ms, when the 5000 ms hold is
      // over. Both equal the live value and must still be sent, because the device may yet carry
      // out the 70.
      if (commands().length > 1) vi.advanceTimersByTime(8000);
    }
    expect(commands().map(({ value }) => value)).toEqual([70, 40, 70, 40]);
  });

  // The live `off` is true, so `set_off` with false goes ahead of the speed. The service also
  // writes that false into the live state itself, as no report comes here.
  it('first takes the device out of its off state', () => {
    const { actions, commands, lampStatus } = start();
    const speed = func('speed', {
      offPowerModel: 'device.:ident.status.off',
      offPowerCommand: 'set_off',
      value: 30,
    });
    actions.changeSlider(lamp({ functions: [speed] }), speed);
    expect(commands().map(({ command, value }) => [command, value])).toEqual([
      ['set_off', false],
      ['set_speed', 30],
    ]);
    expect(lampStatus['off']).toBe(false);
  });
});

it('A switch writes what it does into the live state before it sends it', () => {
  const { actions, commands, lampStatus } = start();
  const power = func('power', { view: 'switcher', valueOn: 1, valueOff: 2, value: false });
  const tile = lamp({ functions: [power] });
  actions.changeSwitch(tile, power);
  // False is translated to `valueOff`, 2, and the live state has it without a report. The colour
  // object and the text below are sent untranslated.
  expect(lampStatus['power']).toBe(2);
  power.value = { red: 1 };
  actions.changeRgb(tile, power);
  power.value = 'cool';
  actions.clickButtons(tile, power);
  expect(commands().map(({ value }) => value)).toEqual([2, { red: 1 }, 'cool']);
});

describe('What was chosen shows before the hub reports it', () => {
  // Each choice uses a new tile and function, so whatever undoes it later cannot depend on those
  // objects being kept.
  const choose = (hub: ReturnType<typeof start>, ...values: unknown[]) => {
    for (const value of values) hub.actions.clickButtons(lamp(), func('mode', { value }));
  };

  // "fan" is command 1 and "dry" command 2. Going back leads to the hub's own "cool", not to the
  // earlier choice "fan". After an answer the value is held for 500 + 5000 ms, so it still stands
  // at 5000 and is gone at 5500.
  it.each<[string, (hub: ReturnType<typeof start>) => void, number, unknown]>([
    ['stays when the hub reports it', (hub) => hub.report({ mode: 'dry' }), 60_000, 'dry'],
    ['gives way to what others have chosen', (hub) => hub.report({ mode: 'heat' }), 60_000, 'heat'],
    ['stays while the answer is awaited', () => undefined, 59_000, 'dry'],
    ['goes back without an answer', () => undefined, 60_000, 'cool'],
    ['goes back when the hub refuses', ({ replies }) => replies.next({ id: 2, error: 'No' }), 500, 'cool'],
    ['is held a while after the answer', ({ replies }) => replies.next({ id: 2 }), 5000, 'dry'],
    ['goes back when the hub changes nothing', ({ replies }) => replies.next({ id: 2 }), 5500, 'cool'],
  ])('%s', (_, answer, wait, expected) => {
    const hub = start();
    hub.lampStatus['mode'] = 'cool';
    choose(hub, 'fan', 'dry');
    expect(hub.lampStatus['mode']).toBe('dry');
    answer(hub);
    vi.advanceTimersByTime(wait);
    expect(hub.lampStatus['mode']).toBe(expected);
  });

  // With no answer to wait for, the value is held for 5000 ms instead of 60,000. The hub never
  // reported a mode, so going back leaves it undefined.
  it('goes back at an old hub, which never answers', () => {
    const hub = start('1.1.222');
    choose(hub, 'dry');
    vi.advanceTimersByTime(5000);
    expect(hub.lampStatus['mode']).toBeUndefined();
  });
});

it('A folded device gets its own commands, and the parent its own', () => {
  const { actions, commands, lampStatus, spotStatus } = start();
  const spot = lamp({
    device_id: 9,
    ident: 'spot',
    path: 'spots',
    group_parent_device: 'lamp',
    functions: [func('brightness')],
  });
  const tile = lamp();
  foldDevices([tile, spot]);
  // After folding, the second function is the spot's brightness. Although it is pressed on the
  // lamp's tile, its command must carry the spot's path and ident.
  const [own, folded] = tile.functions!;
  for (const brightness of [own, folded]) {
    brightness.value = 90;
    actions.clickButtons(tile, brightness);
  }
  const read = { command: 'read', value: ':brightness' };
  // The presses above left 90 in both records; different numbers are needed to tell whose live
  // value fills the template.
  lampStatus['brightness'] = 1;
  spotStatus['brightness'] = 2;
  actions.clickSwitch(tile, null, read);
  actions.clickSwitch(spot, null, read);
  expect(commands()).toEqual([
    { path: 'light', command: 'set_brightness', ident: 'lamp', value: 90 },
    { path: 'spots', command: 'set_brightness', ident: 'spot', value: 90 },
    { path: 'light', command: 'read', value: 1 },
    { path: 'spots', command: 'read', value: 2 },
  ]);
});

// A number picks from the pad's list, so 2 gives "down", and `:keys`, for which the pad has no
// list, becomes null. An object fills the placeholders by its own fields first: "tv" wins over the
// tile's ident, and "lamp" is used when it has none.
it.each([
  [2, { command: ':commands', ident: 'tv', value: ':keys' }, { command: 'down', ident: 'tv', value: null }],
  [
    { command: 'play', ident: 'tv' },
    { command: ':command', ident: ':ident' },
    { command: 'play', ident: 'tv' },
  ],
  [{ command: 'play' }, { command: ':command', ident: ':ident' }, { command: 'play', ident: 'lamp' }],
])('A button press with %j is sent and forgotten, unless there was no line', (argument, data, expected) => {
  const { actions, sent, unsent, notices } = start();
  const pad = { data, commands: ['up', 'right', 'down', 'left', 'ok'] };
  actions.clickButton(lamp(), pad, argument, 'No line');
  // Compares the raw data, so a number in it would fail the test. The default hub could take one,
  // but this kind of press waits for no reply.
  expect(sent).toEqual([{ path: 'light', data: expected }]);
  expect(notices).toEqual([]);
  unsent[0]();
  expect(notices).toEqual(['No line']);
});

it('Live values are written only where there is a device to hold them', () => {
  const { actions, notices, lampStatus } = start();
  actions.setModel('device.:ident.status.power', 'new', 'lamp');
  // The ident can also stand in the path itself, after `=`, and then no third argument is needed.
  actions.setModel('device.:ident=lamp.status.speed', 'fixed');
  expect(lampStatus).toMatchObject({ power: 'new', speed: 'fixed' });
  // The first two paths stop short of a field and the third names `__proto__`. Such writes are
  // dropped without a notice, while a full path to an unknown device gives one.
  actions.setModel('device.:ident', 'lost', 'nobody');
  actions.setModel('device.:ident.status', 'lost', 'nobody');
  actions.setModel('device.0.status.__proto__', { broken: true });
  expect(notices).toEqual([]);
  actions.setModel('device.:ident.status.power', 'lost', 'nobody');
  expect(notices).toEqual(['Device not initialized!']);
  expect(actions.getModel('device.:ident.status.power', 'lamp')).toBe('new');
  // `in` also looks up the prototype chain, so it would notice if the object had become the
  // prototype of the lamp's status.
  expect('broken' in lampStatus).toBe(false);
});

it.each([
  ['is given up after a while when the line is down', false, false, 5000],
  ['is given up at once while the home is out of reach', true, false, 0],
  ['waits for its answer once it has gone out', false, true, 59_000],
])('A command with a result %s', async (_, away, isSent, wait) => {
  const { actions, socket, notices } = start();
  let withdraw = () => {};
  // The promise runs this function at once, so `withdraw` is already the rejecting one when it is
  // handed to the socket below. Once the command has gone out, withdrawing does nothing.
  const answer = new Promise<never>((_resolve, reject) => (withdraw = () => void (isSent || reject())));
  Object.assign(socket, { away, isSent: () => isSent, withdraw });
  const failed = vi.fn();
  actions.atOnce(answer, 'No line').catch(failed);
  // The async form lets promise callbacks run as well. Without it the rejection would not have
  // reached `failed` yet, even in the row that waits 0 ms.
  await vi.advanceTimersByTimeAsync(wait);
  expect([failed.mock.calls.length, notices]).toEqual(isSent ? [0, []] : [1, ['No line']]);
});
