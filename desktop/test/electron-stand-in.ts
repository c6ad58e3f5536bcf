/*
 * Builds an object that `start` accepts as Electron and that records what the application does
 * with it. Calls from the application change the variables at the top of `electronStandIn`; the
 * tests read them through the returned object and play the user by emitting events, closing
 * windows or judging links. Pages really come from the application's scheme handler: `load` passes
 * a request to it and then the headers of its response through the registered listener. Each call
 * builds its own state, so tests do not disturb one another.
 */
import { EventEmitter } from 'node:events';
import type { Contents, Electron, HeadersListener } from '../src/electron.js';
import type { Place, Rectangle } from '../src/window-place.js';

export interface Page {
  status: number;
  headers: Record<string, string[]>;
  text: string;
}

/** As much of Electron as the application uses, without a screen: windows fetch their page as Electron would. */
export function electronStandIn({ root = '', userData = '', packaged = true, locale = 'en-US' } = {}) {
  const app = new EventEmitter();
  const opened: string[] = [];
  const notices: (EventEmitter & { title: string; body: string })[] = [];
  const menus: unknown[] = [];
  const schemes = new Map<string, (request: Request) => Promise<Response>>();
  const screens: Rectangle[] = [{ x: 0, y: 0, width: 1920, height: 1080 }];
  let windows: StandInWindow[] = [];
  // Until the application registers its own listener, headers pass unchanged.
  let rewrite: HeadersListener = (details, callback) => callback(details);
  let privileged: string[] = [];
  // `quit` is only recorded, and `alone` is read when the lock is requested, so a test can clear
  // it before `start`.
  const state = { quit: false, alone: true };

  async function load(address: string): Promise<Page> {
    const scheme = new URL(address).protocol.slice(0, -1);
    const handler = schemes.get(scheme);
    // A scheme has to be both registered as privileged and handled, so leaving out either call in
    // the application fails here.
    if (!handler || !privileged.includes(scheme)) throw new Error(`ERR_UNKNOWN_URL_SCHEME ${address}`);
    const response = await handler(new Request(address));
    // Names come out of Headers in lower case. The listener's `Content-Security-Policy` therefore
    // stands beside the handler's `content-security-policy` and does not replace it.
    const responseHeaders = Object.fromEntries([...response.headers].map(([name, value]) => [name, [value]]));
    const headers = await new Promise<Page['headers']>((resolve) =>
      rewrite({ responseHeaders }, (changed) => resolve(changed.responseHeaders ?? {})),
    );
    return { status: response.status, headers, text: await response.text() };
  }

  class StandInContents extends EventEmitter {
    tools = false;
    reloads = 0;
    judge: Parameters<Contents['setWindowOpenHandler']>[0] = () => ({ action: 'allow' });

    setWindowOpenHandler(handler: Parameters<Contents['setWindowOpenHandler']>[0]) {
      this.judge = handler;
    }

    openDevTools() {
      this.tools = true;
    }

    reload() {
      this.reloads++;
      this.emit('reloaded');
    }

    /** A click on a link in the page: whether the window follows it. */
    follows(url: string): boolean {
      let follows = true;
      // Listeners run within emit(), so `follows` is settled when it returns; it stays true if
      // none prevents the navigation.
      this.emit('will-navigate', { url, preventDefault: () => (follows = false) });
      return follows;
    }
  }

  class StandInWindow extends EventEmitter {
    /**
     * A function, because close() puts a new array in place of `windows`.
     */
    static getAllWindows = () => windows;
    webContents = new StandInContents();
    page?: Page;
    visible: boolean;
    maximized = false;
    bounds: Rectangle;

    constructor(readonly options: Place & { title: string; show: boolean }) {
      super();
      // x and y stay 100 only when the options bring none, as when no place was saved.
      this.bounds = { x: 100, y: 100, ...options };
      this.visible = options.show;
      windows.push(this);
      // Sent during construction, so the application's link rules are in place before loadURL is
      // called.
      app.emit('web-contents-created', {}, this.webContents);
    }

    async loadURL(address: string) {
      this.page = await load(address);
    }

    show() {
      this.visible = true;
      this.emit('shown');
    }

    focus() {}
    restore() {}
    maximize() {
      this.maximized = true;
    }
    isMaximized() {
      return this.maximized;
    }
    isMinimized() {
      return false;
    }

    getNormalBounds() {
      return this.bounds;
    }

    close() {
      // The window is still listed at this point, and the application saves its bounds in this
      // event.
      this.emit('close');
      windows = windows.filter((window) => window !== this);
      if (windows.length === 0) app.emit('window-all-closed');
    }
  }

  const electron = {
    app: Object.assign(app, {
      isPackaged: packaged,
      setName: () => {},
      setAppUserModelId: () => {},
      getAppPath: () => root,
      getPath: () => userData,
      getVersion: () => '1.1.264',
      getLocale: () => locale,
      requestSingleInstanceLock: () => state.alone,
      whenReady: async () => {},
      quit: () => void (state.quit = true),
    }),
    BrowserWindow: StandInWindow,
    Menu: { buildFromTemplate: (bar: unknown) => bar, setApplicationMenu: (bar: unknown) => menus.push(bar) },
    Notification: class extends EventEmitter {
      title: string;
      body: string;

      constructor({ title, body }: { title: string; body: string }) {
        super();
        this.title = title;
        this.body = body;
      }

      show() {
        notices.push(this);
      }
    },
    protocol: {
      registerSchemesAsPrivileged: (list: { scheme: string }[]) =>
        void (privileged = list.map(({ scheme }) => scheme)),
      handle: (scheme: string, handler: (request: Request) => Promise<Response>) =>
        void schemes.set(scheme, handler),
    },
    screen: { getAllDisplays: () => screens.map((workArea) => ({ workArea })) },
    session: {
      defaultSession: {
        webRequest: { onHeadersReceived: (listener: HeadersListener) => void (rewrite = listener) },
      },
    },
    shell: { openExternal: async (address: string) => void opened.push(address) },
  } satisfies Electron;

  return { electron, app, load, opened, notices, menus, screens, state, windows: () => windows };
}
