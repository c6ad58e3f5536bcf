/*
 * Runs DeviceStart against fakes of its partners and checks what reaches them: log lines, stored
 * tokens, back clicks, reloads. A factory builds the fakes, the service and a root screen, and
 * hands back triggers for what a device would send, such as a new token or the back button. Tests
 * change the fakes first, then call begin, which starts the service and lets its promises settle.
 * Timers are faked throughout, so twelve hours pass at once.
 */
import type { NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import type { Platform, PlatformName } from '../core/platform/platform';
import { Layers } from '../core/ui/layers';
import { DeviceStart, type RootScreen } from './device-start';
import { PhonePush } from './phone-push';

/** The root screen's partners, each only as far as the start uses it. */
function create(name: PlatformName, { deviceReady = false } = {}) {
  const lines: string[] = [];
  const deviceReadySubject = new Subject<null>();
  const native = name === 'ios' || name === 'android';
  let pressBack = () => {};
  const fakes = {
    platform: {
      native,
      name,
      ready: Promise.resolve(),
      // The listener arrives only when onDeviceReady runs; until then pressBack does nothing.
      onBackButton: (listener: () => void) => (pressBack = listener),
    } as unknown as Platform,
    statusBar: {
      setOverlay: vi.fn(async () => Promise.reject('too new')),
      setDark: vi.fn(async () => {}),
    },
    browser: { open: vi.fn(async (_: string) => {}) },
    errors: { log: (...values: unknown[]) => lines.push(values.map(String).join(' ')) },
    storage: { setPushToken: vi.fn(async () => {}), setDeviceId: vi.fn(async () => {}) },
    socket: { authenticate: vi.fn() },
    ui: { deviceReady, deviceReadySub: () => deviceReadySubject, clickBack: vi.fn() },
    battery: { logCurrentBattery: vi.fn(async () => {}), startVirtualBatteryUpdates: vi.fn() },
    zone: { run: (work: () => void) => work(), runOutsideAngular: (work: () => void) => work() } as NgZone,
    layers: new Layers(),
  };
  // The values are spread in the order they are written above, so the keys of the fakes must keep
  // the order of DeviceStart's constructor parameters. The cast hides a mix-up from the compiler.
  const start = new DeviceStart(
    ...(Object.values(fakes) as unknown as ConstructorParameters<typeof DeviceStart>),
  );
  start.reload = vi.fn();
  start.programAnswers = vi.fn(async () => true);
  const channels: { id: string }[] = [];
  let newToken: (event: { token?: string }) => void = () => {};
  // One object answers both requests, so a test can change the permission or the token up to the
  // moment it is asked for.
  const answers = { receive: 'granted', token: 'token-1' };
  const messaging = {
    requestPermissions: async () => answers,
    getToken: async () => answers,
    createChannel: async (channel) => void channels.push(channel),
    addListener: async (event: string, listener: typeof newToken) => {
      if (event === 'tokenReceived') newToken = listener;
      return { remove: async () => {} };
    },
  } as PhonePush['messaging'];
  // The real PhonePush runs, with only its messaging replaced. It holds the same object that
  // create returns, so a test can still swap single methods before begin.
  start.loadPush = async () =>
    class extends PhonePush {
      override messaging = messaging;
    };
  // RootScreen's members are readonly; the added type makes main and busy writable, so that tests
  // can change them while the service holds the screen.
  const screen: RootScreen & { main?: { header?: { back: boolean } }; busy: boolean } = {
    busy: false,
    log: vi.fn(),
  };
  // Advancing by 0 ms settles the chain behind platform.ready, push included, but leaves the
  // timers of one second and twelve hours waiting.
  const begin = async () => {
    start.start(screen);
    await vi.advanceTimersByTimeAsync(0);
  };
  return {
    ...fakes,
    start,
    screen,
    begin,
    lines,
    channels,
    messaging,
    answers,
    deviceReadySubject,
    // Wrapped, not passed on directly, because the variable is reassigned after create has
    // returned.
    pressBack: () => pressBack(),
    newToken: (token: string) => newToken({ token }),
  };
}

describe('DeviceStart', () => {
  const { open } = window;

  beforeEach(() => vi.useFakeTimers());

  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    // On phones the start replaces window.open for good, which would reach into the following
    // tests.
    window.open = open;
  });

  it('has nothing to wait for in a browser or the desktop window', async () => {
    for (const name of ['web', 'electron'] as const) {
      const { begin, start, statusBar, battery, screen, lines } = create(name);
      await begin();
      expect(start.deviceReady).toBe(true);
      expect(battery.logCurrentBattery).toHaveBeenCalledWith('device-ready');
      expect(statusBar.setDark).not.toHaveBeenCalled();
      expect(screen.log).toHaveBeenCalledOnce();
      // The exact list holds because the footer's line comes only a second later.
      expect(lines).toEqual(['platform.ready', 'App.onDeviceReady']);
      expect(window.open).toBe(open);
    }
  });

  it('waits on a phone for the device, once', async () => {
    const { begin, start, battery, deviceReadySubject, lines, statusBar } = create('ios');
    await begin();
    expect(start.deviceReady).toBe(false);
    deviceReadySubject.next(null);
    // The second signal must find deviceReady set and return, or the battery updates and the back
    // listener would be started twice.
    deviceReadySubject.next(null);
    expect(battery.startVirtualBatteryUpdates).toHaveBeenCalledOnce();
    // setOverlay has rejected by now, yet setDark was called: the two calls don't wait for each
    // other.
    expect(statusBar.setDark).toHaveBeenCalledOnce();
    expect(lines).toContain('statusbar.error too new');

    // Here the device was ready before the platform was, so no signal follows and onPlatformReady
    // has to catch up by itself.
    const late = create('ios', { deviceReady: true });
    await late.begin();
    expect(late.start.deviceReady).toBe(true);
  });

  it('opens links outside on a phone', async () => {
    const { begin, browser, lines } = create('android');
    await begin();
    browser.open.mockRejectedValueOnce('no browser');
    expect(window.open('https://example.com/')).toBeNull();
    expect(browser.open).toHaveBeenCalledWith('https://example.com/');
    // The rejection is logged in a catch handler, which runs only after window.open has returned
    // null.
    await vi.advanceTimersByTimeAsync(0);
    expect(lines).toContain('browser.error no browser');
  });

  it('stores push tokens and tells the hub', async () => {
    const { begin, storage, socket, channels, newToken } = create('android');
    await begin();
    expect(channels.map(({ id }) => id)).toEqual(['vesk_default', 'vesk_critical']);
    newToken('token-2');
    newToken('');
    // The first token comes from getToken during begin, the second through the tokenReceived
    // listener. Each one stored is followed by one authenticate without arguments.
    expect(storage.setPushToken.mock.calls).toEqual([['token-1'], ['token-2']]);
    expect(socket.authenticate.mock.calls).toEqual([[], []]);
  });

  it('goes on without push when it is refused or fails', async () => {
    const refused = create('ios');
    refused.answers.receive = 'denied';
    await refused.begin();
    expect(refused.storage.setPushToken).not.toHaveBeenCalled();
    expect(refused.channels).toEqual([]);

    const failing = create('android');
    // Neither failure may end the start: after the channels fail the permission is still asked
    // for, and the failed token ends as a log line.
    failing.messaging.createChannel = async () => Promise.reject('no channels');
    failing.messaging.getToken = async () => Promise.reject('no token');
    await failing.begin();
    expect(failing.lines).toEqual(
      expect.arrayContaining([
        'FirebaseMessaging.createChannel.error no channels',
        'FirebaseMessaging permission: granted',
        'FirebaseMessaging.error no token',
      ]),
    );
  });

  it('takes the id of the newer OneSignal to the hub, and of the older one into the store', async () => {
    // The plugin has no id at first. Later the listener is called with an event that carries none,
    // so push-7 can only come from asking getIdAsync again.
    let changed = (_: unknown) => {};
    let id: string | null = null;
    vi.stubGlobal('plugins', {
      OneSignal: {
        Debug: { setLogLevel: () => {} },
        initialize: () => {},
        Notifications: { addEventListener: () => {}, requestPermission: async () => true },
        User: {
          pushSubscription: { getIdAsync: async () => id },
          addEventListener: (_: string, listener: typeof changed) => (changed = listener),
        },
      },
    });
    // A phone whose push does not go through Firebase; the name is all that the switches look at.
    const newer = create('web');
    await newer.begin();
    // With plugins present, the start waits for the device's own signal even though the platform
    // isn't native.
    expect(newer.start.deviceReady).toBe(false);
    expect(newer.storage.setDeviceId).not.toHaveBeenCalled();
    id = 'push-7';
    changed({ current: {} });
    await vi.advanceTimersByTimeAsync(0);
    expect(newer.storage.setDeviceId).toHaveBeenCalledWith('push-7');
    expect(newer.socket.authenticate).toHaveBeenCalledOnce();

    // The older plugin is a chain: each call returns the plugin itself until endInit. It has
    // neither User nor Notifications, and getIds answers through a callback.
    const plugin = {
      startInit: () => plugin,
      handleNotificationOpened: () => plugin,
      handleNotificationReceived: () => plugin,
      endInit: () => {},
      getIds: (done: (ids: { userId: string }) => void) => done({ userId: 'push-3' }),
    };
    vi.stubGlobal('plugins', { OneSignal: plugin });
    const older = create('web');
    await older.begin();
    expect(older.storage.setDeviceId).toHaveBeenCalledWith('push-3');
    expect(older.socket.authenticate).not.toHaveBeenCalled();
  });

  it('goes back by the hardware button only where the header does, and first closes what lies on top', async () => {
    const { begin, screen, ui, layers, pressBack, deviceReadySubject } = create('android');
    await begin();
    // The back listener is registered in onDeviceReady, so a press before this signal would go
    // nowhere.
    deviceReadySubject.next(null);
    pressBack();
    // Without a main screen there is no header to ask, and back counts as allowed.
    expect(ui.clickBack).toHaveBeenCalledTimes(1);
    screen.main = { header: { back: false } };
    const close = layers.add(() => close());
    pressBack();
    // The press was spent on the layer: clickBack stays at one call, and closeTop finds nothing
    // more to close.
    expect([ui.clickBack.mock.calls.length, layers.closeTop()]).toEqual([1, false]);
    screen.main = { header: { back: true } };
    pressBack();
    expect(ui.clickBack).toHaveBeenCalledTimes(2);
  });

  it('has the browser ask before the page goes with what somebody is in the middle of', async () => {
    const asks = async (name: PlatformName, busy: boolean) => {
      const { begin, screen } = create(name);
      await begin();
      screen.busy = busy;
      // dispatchEvent returns false once a listener has called preventDefault, which is how the
      // page asks to stay.
      const isLeft = dispatchEvent(new Event('beforeunload', { cancelable: true }));
      // The beforeunload listeners of earlier starts stay on the window. A screen left busy would
      // make the next case ask as well.
      screen.busy = false;
      return !isLeft;
    };
    expect([await asks('web', true), await asks('web', false), await asks('electron', true)]).toEqual([
      true,
      false,
      false,
    ]);
  });

  it('reloads the page after twelve hours, but neither under the hands of somebody nor into nothing', async () => {
    const { begin, start, lines, screen } = create('web');
    await begin();
    // One millisecond short of the first check, so busy is set just before it.
    await vi.advanceTimersByTimeAsync(12 * 60 * 60 * 1000 - 1);
    screen.busy = true;
    // Ten checks fall into this time, at twelve hours and at each of the nine minutes after, and
    // each finds somebody busy and tries again a minute later.
    await vi.advanceTimersByTimeAsync(10 * 60 * 1000);
    expect(start.reload).not.toHaveBeenCalled();
    screen.busy = false;
    // Nobody is busy at the eleventh check, but the program doesn't answer, so it too is put off;
    // the twelfth reloads.
    vi.mocked(start.programAnswers).mockResolvedValueOnce(false);
    await vi.advanceTimersByTimeAsync(60 * 1000);
    expect(start.reload).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(60 * 1000);
    expect(start.reload).toHaveBeenCalledOnce();
    // Written one second after the start. Only the beginning is compared, as the rest holds
    // measurements of the page.
    expect(lines.some((line) => line.startsWith('layout.safe-area-footer {"source":"platform.ready"'))).toBe(
      true,
    );
  });
});
