import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, mock, test } from 'node:test';
import { answer } from '../src/files.js';
import { start } from '../src/start.js';
import { electronStandIn } from './electron-stand-in.js';

const POLICY =
  "default-src vesk://* 'unsafe-inline' data:; connect-src 'self' http: https: ws: wss: blob:; " +
  "img-src 'self' http: https: data: blob:; media-src 'self' http: https: data: blob:; worker-src 'self' blob:";

const config = { appId: 'com.example.vesk', appName: 'Vesk', webDir: 'www' };
const settings = { config, system: 'linux' };
let root: string;

before(() => {
  root = mkdtempSync(join(tmpdir(), 'vesk-desktop-'));
  for (const folder of ['shell/app/assets', 'www', 'data'])
    mkdirSync(join(root, folder), { recursive: true });
  writeFileSync(join(root, 'shell/app/index.html'), '<title>Vesk</title>');
  writeFileSync(join(root, 'shell/app/assets/beep ü.mp3'), 'beep');
  // It exists just outside the served folder, so a 404 for it comes from the check of the path and
  // not from a missing file.
  writeFileSync(join(root, 'shell/package.json'), '{"secret":true}');
  writeFileSync(join(root, 'www/index.html'), '<title>Being built</title>');
});

after(() => rmSync(root, { recursive: true }));

async function begin(changes: Partial<Parameters<typeof start>[1]> = {}, options = {}) {
  const userData = mkdtempSync(join(root, 'data/'));
  const shell = electronStandIn({ root: join(root, 'shell'), userData, ...options });
  await start(shell.electron, { ...settings, ...changes });
  const [window] = shell.windows();
  // `start` does not wait for the page to load, so the window may still be hidden here. After an
  // update check it may already be shown, and waiting for an event that has passed would never
  // end.
  if (window && !window.visible) await new Promise((resolve) => window.once('shown', resolve));
  return { ...shell, window: window! };
}

test('one window opens and shows the interface under the policy', async () => {
  const { window, menus } = await begin();
  assert.deepEqual(window.options, { width: 1000, height: 800, title: 'Vesk', show: false });
  assert.equal(window.page?.status, 200);
  assert.equal(window.page.text, '<title>Vesk</title>');
  // This spelling of the name comes from the listener on responses; the handler's own header is
  // listed in lower case.
  assert.deepEqual(window.page.headers['Content-Security-Policy'], [POLICY]);
  assert.deepEqual(menus, [[{ role: 'fileMenu' }, { role: 'viewMenu' }]]);
});

test('only files of the interface are served', async () => {
  const { load } = await begin();
  // A query does not count, a folder is no file, and `..%2F` survives address parsing but leads
  // out of the folder once decoded. A lone `%` cannot be decoded, and a null byte makes the read
  // fail.
  for (const [address, status] of [
    ['vesk://app/assets/beep%20%C3%BC.mp3?v=2', 200],
    ['vesk://app/missing.js', 404],
    ['vesk://app/assets', 404],
    ['vesk://app/../package.json', 404],
    ['vesk://app/..%2Fpackage.json', 404],
    ['vesk://app/assets/%2e%2e/..%2f..%2fpackage.json', 404],
    ['vesk://app/%', 404],
    ['vesk://app/index.html%00', 404],
  ] as const)
    assert.equal((await load(address)).status, status, address);
});

test('sounds can be rewound: a part of a file is served as asked for', async () => {
  // `bytes=1-2` includes both ends, so bytes 1 and 2 of `beep` give `ee`. An open end runs to the
  // last byte, 3. A start of 4 is past the end, and the whole file comes with status 200.
  for (const [range, status, text, where] of [
    ['bytes=1-2', 206, 'ee', 'bytes 1-2/4'],
    ['bytes=0-', 206, 'beep', 'bytes 0-3/4'],
    ['bytes=4-', 200, 'beep', null],
  ] as const) {
    const reply = await answer(join(root, 'shell/app'), 'vesk://app/assets/beep%20%C3%BC.mp3', range);
    assert.deepEqual(
      [reply.status, await reply.text(), reply.headers.get('Content-Range')],
      [status, text, where],
    );
  }
});

test('links are judged by the scheme of their target', async () => {
  const { window, opened } = await begin();
  for (const [address, follows, opens] of [
    ['vesk://app/?login=anna', true, 'allow'],
    ['https://example.com/?from=vesk://app/', false, 'deny'],
    ['javascript:open("vesk://app/")', false, 'deny'],
    ['vesk-other://app/', false, 'deny'],
    ['file:///etc/passwd#vesk://', false, 'deny'],
  ] as const) {
    assert.equal(window.webContents.follows(address), follows, address);
    assert.equal(window.webContents.judge({ url: address }).action, opens, address);
  }
  const web = 'https://example.com/?from=vesk://app/';
  assert.deepEqual(opened, [web, web], 'the web opens in the browser, by a link with a target and without');
});

test('the window comes back where it stood, as far as there is a screen', async () => {
  const { app, window, windows, screens } = await begin({ system: 'darwin' });
  window.bounds = { x: 2000, y: 40, width: 700, height: 600 };
  // The window at x 2000 stands on this second screen, which spans 1920 to 3200.
  screens.push({ x: 1920, y: 0, width: 1280, height: 1024 });
  window.close();

  app.emit('activate');
  assert.deepEqual({ ...windows()[0]?.options }, { ...window.bounds, title: 'Vesk', show: false });
  app.emit('activate');
  assert.equal(windows().length, 1);
  windows()[0]!.bounds = window.bounds;
  windows()[0]!.close();

  // Without the second screen x 2000 lies beyond 1920, so the position is dropped and only the
  // size is kept.
  screens.pop();
  app.emit('activate');
  assert.deepEqual(windows()[0]?.options, { width: 700, height: 600, title: 'Vesk', show: false });
});

test('closing the last window ends the application, except on a Mac', async () => {
  for (const [system, quit] of [
    ['linux', true],
    ['win32', true],
    ['darwin', false],
  ] as const) {
    const { window, state } = await begin({ system });
    window.close();
    assert.equal(state.quit, quit, system);
  }
});

test('a second copy leaves the field to the first', async () => {
  const shell = electronStandIn({ root });
  shell.state.alone = false;
  await start(shell.electron, settings);
  assert.equal(shell.state.quit, true);
  assert.equal(shell.windows().length, 0);
});

test('while it is being developed, the window follows the build', { timeout: 5000 }, async () => {
  const { window } = await begin({}, { packaged: false });
  assert.equal(window.page?.text, '<title>Being built</title>');
  assert.match(window.page.headers['Content-Security-Policy']![0]!, /'unsafe-eval'/);
  assert.equal(window.webContents.tools, true);
  // Subscribed before the write, so that the reload cannot be missed; it follows about 300 ms
  // after the last change.
  const reloaded = new Promise((resolve) => window.webContents.once('reloaded', resolve));
  writeFileSync(join(root, 'www/main.js'), '');
  // Watching alone does not keep the process alive.
  const waiting = setInterval(() => {}, 1000);
  await reloaded;
  clearInterval(waiting);
});

test('a newer version is announced, and a failed check only written down', async () => {
  const errors = mock.method(console, 'error', () => {});
  const lists = mock.method(globalThis, 'fetch', async (address: URL) => {
    // The first part of the path serves as the published version: `/1.2/latest-linux.yml` gives
    // `1.2`.
    const version = address.pathname.split('/')[1];
    return new Response(`version: ${version}\npath: Vesk-${version}.AppImage\n`);
  });
  const look = async (version: string) =>
    (await begin({ updates: `https://example.com/${version}/` }, { locale: 'ru' })).notices.map(
      ({ title }) => title,
    );

  assert.deepEqual(await look('1.1.264'), []);
  assert.deepEqual(await look('1.1.99'), []);
  assert.deepEqual(await look('1.2'), ['Vesk 1.2']);
  // Without a closing slash `findUpdate` adds one; otherwise the list's name would replace the
  // last folder.
  const { notices, opened } = await begin({ updates: 'https://example.com/1.1.1000' });
  notices[0]!.emit('click');
  assert.deepEqual(opened, ['https://example.com/1.1.1000/Vesk-1.1.1000.AppImage']);
  assert.equal(errors.mock.callCount(), 0);

  // In the address this becomes `%3Chtml%3E`, which is not a version number.
  assert.deepEqual(await look('<html>'), []);
  lists.mock.mockImplementation(async () => {
    throw new Error('offline');
  });
  assert.deepEqual(await look('1.2'), []);
  assert.deepEqual(
    errors.mock.calls.map(({ arguments: [text, error] }) => [text, error.message]),
    [
      ['Update check failed', 'The list of versions cannot be read'],
      ['Update check failed', 'offline'],
    ],
  );
  mock.restoreAll();
});
