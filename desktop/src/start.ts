import { watch } from 'node:fs';
import { join } from 'node:path';
import { HOME, isOwn, isWeb, SCHEME } from './addresses.js';
import type { AppWindow, Contents, Electron, Notice } from './electron.js';
import { answer } from './files.js';
import { menuBar } from './menu.js';
import { contentSecurityPolicy } from './policy.js';
import { findUpdate } from './update.js';
import { readPlace, writePlace } from './window-place.js';

export interface Settings {
  /** The same record that the phones' shells are built with. */
  config: { appId?: string; appName?: string; webDir?: string };
  /** The address of the folder with the published versions; without one nothing is looked for. */
  updates?: string | null;
  /** "darwin", "win32", "linux", … */
  system: string;
}

/** The whole main process. */
export async function start(electron: Electron, { config, updates, system }: Settings): Promise<void> {
  const { app, BrowserWindow, Menu, protocol, screen, session, shell } = electron;
  const { appId = '', appName = '', webDir = '' } = config;
  const development = !app.isPackaged;
  const files = development ? join(app.getAppPath(), '..', webDir) : join(app.getAppPath(), 'app');

  app.setName(appName);
  if (system === 'win32') app.setAppUserModelId(appId);
  // Two running copies would lock each other out of the store with the saved hubs.
  if (!app.requestSingleInstanceLock()) return app.quit();
  const privileges = { standard: true, secure: true, supportFetchAPI: true, stream: true, codeCache: true };
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges }]);

  app.on('window-all-closed', () => {
    if (system !== 'darwin') app.quit();
  });
  app.on('second-instance', () => {
    const [window] = BrowserWindow.getAllWindows();
    if (window?.isMinimized()) window.restore();
    window?.focus();
  });
  app.on('web-contents-created', (_, contents) => keepInside(contents));

  await app.whenReady();

  const policy = contentSecurityPolicy(`${SCHEME}://*`, development);
  session.defaultSession.webRequest.onHeadersReceived(({ responseHeaders }, callback) =>
    callback({ responseHeaders: { ...responseHeaders, 'Content-Security-Policy': [policy] } }),
  );
  protocol.handle(SCHEME, async ({ url, headers }) => {
    const response = await answer(files, url, headers.get('Range'));
    // Not every version of Electron shows the listener above what a scheme of our own answers.
    response.headers.set('Content-Security-Policy', policy);
    return response;
  });
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuBar(system)));

  const window = openWindow();
  app.on('activate', () => {
    if (BrowserWindow.getAllWindows().length === 0) openWindow();
  });
  if (development) develop(window);
  await tellOfUpdate();

  function openWindow(): AppWindow {
    const file = join(app.getPath('userData'), 'window.json');
    const { maximized, ...place } = readPlace(
      file,
      screen.getAllDisplays().map(({ workArea }) => workArea),
    );
    const window = new BrowserWindow({ ...place, title: appName, show: false });
    window.on('close', () =>
      writePlace(file, { ...window.getNormalBounds(), maximized: window.isMaximized() }),
    );
    window
      .loadURL(HOME)
      .catch((error: unknown) => console.error('The interface was not loaded', error))
      .finally(() => {
        if (maximized) window.maximize();
        window.show();
      });
    return window;
  }

  /** Only the interface shows in the application's windows; links to the web open in the browser. */
  function keepInside(contents: Contents): void {
    contents.on('will-navigate', (event) => {
      if (isOwn(event.url)) return;
      event.preventDefault();
      openOutside(event.url);
    });
    contents.setWindowOpenHandler(({ url }) => {
      if (isOwn(url)) return { action: 'allow' };
      openOutside(url);
      return { action: 'deny' };
    });
  }

  function openOutside(url: string): void {
    if (isWeb(url)) shell.openExternal(url).catch((error: unknown) => console.error(error));
  }

  function develop({ webContents }: AppWindow): void {
    webContents.openDevTools();
    let timer: NodeJS.Timeout;
    watch(files, { recursive: true, persistent: false }, () => {
      clearTimeout(timer);
      timer = setTimeout(() => webContents.reload(), 300);
    });
  }

  async function tellOfUpdate(): Promise<void> {
    if (!updates) return;
    try {
      const update = await findUpdate(updates, app.getVersion(), system);
      if (!update) return;
      notice = new electron.Notification({
        title: `${appName} ${update.version}`,
        body: app.getLocale().startsWith('ru')
          ? 'Вышла новая версия. Нажмите, чтобы скачать её.'
          : 'A new version is available. Click to download it.',
      });
      notice.on('click', () => void shell.openExternal(update.address));
      notice.show();
    } catch (error) {
      console.error('Update check failed', error);
    }
  }
}

/** Held here: a notice that nothing refers to does not hear its click. */
let notice: Notice | undefined;
