/*
 * Checks how Platform recognises where the program runs, and how the native features act with and
 * without the phone shell. Tests put the shell or a plugin on the page as a global, or replace the
 * service's plugin, then call the class and look at what comes back. Globals and spies are undone
 * after each test, so that one test's phone does not turn the next test's browser into a phone.
 */
import { NgZone } from '@angular/core';
import { BiometricStore } from './biometric-store';
import { Platform, PlatformName } from './platform';
import { SshInstaller, SshInstallerPlugin } from './ssh-installer';
import { SshInstallerService } from './ssh-installer.service';
import { SystemBrowser } from './system-browser';
import { VeskSpeech } from './vesk-speech';
import { Zeroconf, ZeroconfReport } from './zeroconf';

/**
 * Runs the work at once, so what a plugin reports has reached the test's listener when the call
 * returns.
 */
const zone = { run: (work: () => unknown) => work() } as NgZone;
/**
 * These two carry just the members named here; anything else read from them is undefined.
 */
const phone = { native: true, name: 'ios' } as Platform;
const desk = { native: false, name: 'web' } as Platform;

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('Platform', () => {
  // The two questions that Capacitor's global answers. It can exist in a plain browser too, as the
  // last row below has it, so its presence alone does not mean a phone.
  const shell = (name: string, native: boolean) => ({
    getPlatform: () => name,
    isNativePlatform: () => native,
  });

  for (const [where, capacitor, agent, name, native] of [
    ['an iPhone', shell('ios', true), 'Mobile/15E148', 'ios', true],
    ['an Android phone', shell('android', true), 'Chrome/130', 'android', true],
    ['the desktop window', undefined, 'Vesk/1.1.264 Chrome/130 Electron/45.8.2', 'electron', false],
    ['a browser', undefined, 'Chrome/130', 'web', false],
    ['a browser with the phone library loaded', shell('web', false), 'Chrome/130', 'web', false],
  ] as [string, unknown, string, PlatformName, boolean][])
    it(`knows ${where}`, () => {
      // Set before the Platform is made, so the result does not depend on when it reads them. The
      // desktop's agent names Chrome as well, so that word cannot tell it from a browser.
      vi.stubGlobal('Capacitor', capacitor);
      vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
      const platform = new Platform();
      expect([platform.name, platform.native]).toEqual([name, native]);
    });

  it.each([
    ['a shell that does not say so', {}, false],
    ['an Android shell that answers every frame', { androidBridge: { postMessage() {} } }, false],
    ['an Android shell bound to our address', { androidBridge: { addEventListener() {} } }, true],
    ['an iPhone shell that answers our page alone', { veskSealsFrames: true }, true],
    ['a browser', { Capacitor: undefined }, true],
  ])('keeps frames from the native side: %s', (_, globals, sealed) => {
    // The iPhone shell comes first, so a row can replace it: the browser row sets Capacitor to
    // undefined. The Android rows keep it and differ only in their bridge, where addEventListener
    // in place of postMessage turns the answer to true.
    for (const [name, value] of Object.entries({ Capacitor: shell('ios', true), ...globals })) {
      vi.stubGlobal(name, value);
    }
    expect(new Platform().sealsFrames).toBe(sealed);
  });
});

describe('native features', () => {
  it('say in a browser that they are not available', async () => {
    await expect(VeskSpeech.start({ locale: 'ru-RU' })).rejects.toThrow(
      'VeskSpeech is not available on web.',
    );
    // Unlike start, stop succeeds without the feature, so a caller may stop in a browser without
    // catching an error.
    await expect(VeskSpeech.stop()).resolves.toBeUndefined();
    await expect(SshInstaller.install({} as never)).rejects.toThrow('SSH is not available in browser');
    // The question itself resolves to false where there is no plugin, while load rejects with
    // NotAvailable; the text compared is a part of its message.
    expect(await new BiometricStore().available()).toBe(false);
    await expect(new BiometricStore().load()).rejects.toThrow('not available');
    expect(new Zeroconf(zone).watch('_http._tcp.', 'local.', () => {})).toBe(false);
  });

  it('keep a secret behind finger or face', async () => {
    let kept = '';
    vi.stubGlobal('Fingerprint', {
      isAvailable: (done: () => void) => done(),
      registerBiometricSecret: (options: { secret: string }, done: () => void) => {
        kept = options.secret;
        done();
      },
      loadBiometricSecret: (_: object, done: (secret: string) => void, failed: (error: string) => void) =>
        kept ? done(kept) : failed('nothing stored'),
    });
    const store = new BiometricStore();
    expect(await store.available()).toBe(true);
    // The plugin's own error comes through unwrapped, a plain string here, so callers cannot count
    // on an Error.
    await expect(store.load()).rejects.toBe('nothing stored');
    await store.save('{"email":"anna@example.com"}');
    expect(await store.load()).toBe('{"email":"anna@example.com"}');
  });

  it('pass on what is found in the home network', () => {
    // Will hold the callback that the plugin is given, so that the test can play the network and
    // report a service itself.
    let tell: (report: ZeroconfReport) => void = () => {};
    vi.stubGlobal('cordova', {
      plugins: { zeroconf: { watch: (_: string, __: string, report: typeof tell) => (tell = report) } },
    });
    const found: string[] = [];
    expect(
      new Zeroconf(zone).watch('_http._tcp.', 'local.', (report) => found.push(report.service.name)),
    ).toBe(true);
    tell({ action: 'resolved', service: { name: 'vesk-1', ipv4Addresses: ['192.168.1.5'] } });
    expect(found).toEqual(['vesk-1']);
  });

  it('open only addresses that are no scripts of this page', async () => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const browser = new SystemBrowser(desk);
    // Browsers skip leading spaces and line breaks inside an address, so this still counts as a
    // javascript: one. A comparison with the start of the raw text would miss it.
    await expect(browser.open(' java\nscript:alert(1)')).rejects.toThrow('Not an address');
    await browser.open('https://example.com/terms-of-use');
    // Comparing the whole list of calls also shows that the refused address never reached
    // window.open.
    expect(open.mock.calls).toEqual([['https://example.com/terms-of-use', '_blank', 'noopener']]);
  });

  it('leave calls and links to other applications to the phone', async () => {
    const followed: string[] = [];
    // Following a link is replaced by noting its address, so the test page goes nowhere. It has to
    // be a function and not an arrow, because the clicked anchor arrives as this.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      followed.push(this.href);
    });
    for (const address of ['tel:+74950000000', 'bank://pay?sum=5'])
      await new SystemBrowser(phone).open(address);
    expect(followed).toEqual(['tel:+74950000000', 'bank://pay?sum=5']);
  });
});

describe('SshInstallerService', () => {
  const request = { host: '192.168.1.151', username: 'root', command: 'bash' };

  it('refuses what cannot work', async () => {
    // The host is missing on a phone, then the request is complete on a desk, so each refusal has
    // one possible cause. Both reject with a plain object that has a message, not with an Error.
    await expect(new SshInstallerService(phone, zone).install({ ...request, host: '' })).rejects.toEqual({
      message: 'Missing SSH parameters',
    });
    await expect(new SshInstallerService(desk, zone).install(request)).rejects.toEqual({
      message: 'SSH installation is only available in the mobile app',
    });
  });

  it('passes the output on, and never to the console', async () => {
    const service = new SshInstallerService(phone, zone);
    const told: string[] = [];
    const removed = vi.fn();
    // Replaced once the service registers its listener. The install below writes through it, so
    // addListener has to be awaited first or the output would go nowhere.
    let write: (event: { data: string }) => void = () => {};
    service.plugin = {
      install: async (options) => {
        write({ data: 'Encryption key: 5ec2e7' });
        // Sends the received options back as stdout, which lets the test see what the service
        // filled in, such as port 22.
        return { code: 0, stdout: JSON.stringify(options), stderr: '' };
      },
      addListener: async (_, listener) => {
        write = listener;
        return { remove: removed };
      },
    } satisfies SshInstallerPlugin;
    const console = vi.spyOn(globalThis.console, 'log').mockImplementation(() => {});

    await service.addListener(({ data }) => told.push(data));
    const { stdout } = await service.install(request);
    await service.removeListeners();

    expect(JSON.parse(stdout)).toEqual({ ...request, port: 22, password: '', privateKey: '' });
    expect(told).toEqual(['Encryption key: 5ec2e7']);
    // The line with the key must have reached the listener, yet be absent from everything given to
    // console.log.
    expect(JSON.stringify(console.mock.calls)).not.toContain('5ec2e7');
    expect(removed).toHaveBeenCalledOnce();
  });
});
