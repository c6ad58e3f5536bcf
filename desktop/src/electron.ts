import type { MenuEntry } from './menu.js';
import type { Place, Rectangle } from './window-place.js';

/**
 * The parts of Electron that the application uses. Its main process gets them as an argument, so that it also runs
 * on a stand-in, where Electron itself does not.
 */
export interface Electron {
  app: {
    readonly isPackaged: boolean;
    setName(name: string): void;
    setAppUserModelId(id: string): void;
    getAppPath(): string;
    getPath(name: 'userData'): string;
    getVersion(): string;
    getLocale(): string;
    requestSingleInstanceLock(): boolean;
    whenReady(): Promise<void>;
    quit(): void;
    on(event: 'window-all-closed', listener: () => void): unknown;
    on(event: 'activate', listener: () => void): unknown;
    on(event: 'second-instance', listener: () => void): unknown;
    on(event: 'web-contents-created', listener: (event: unknown, contents: Contents) => void): unknown;
  };
  BrowserWindow: {
    /**
     * `maximized` is left out because a window takes that state through maximize(), which start.ts
     * calls just before showing it.
     */
    new (options: Omit<Place, 'maximized'> & { title: string; show: boolean }): AppWindow;
    getAllWindows(): AppWindow[];
  };
  Menu: { buildFromTemplate(bar: MenuEntry[]): unknown; setApplicationMenu(menu: unknown): void };
  Notification: new (options: { title: string; body: string }) => Notice;
  protocol: {
    /**
     * Electron accepts this only before the application is ready, whereas handle() belongs after
     * it.
     */
    registerSchemesAsPrivileged(schemes: { scheme: string; privileges: Record<string, boolean> }[]): void;
    handle(scheme: string, handler: (request: Request) => Promise<Response>): void;
  };
  screen: { getAllDisplays(): { workArea: Rectangle }[] };
  session: { defaultSession: { webRequest: { onHeadersReceived(listener: HeadersListener): void } } };
  shell: { openExternal(address: string): Promise<void> };
}

type Headers = Record<string, string[]>;

/**
 * The answer goes through `callback`, not a return value; the response is held until it is called.
 */
export type HeadersListener = (
  details: { responseHeaders?: Headers },
  callback: (response: { responseHeaders?: Headers }) => void,
) => void;

export interface AppWindow {
  webContents: Contents;
  loadURL(address: string): Promise<void>;
  show(): void;
  focus(): void;
  maximize(): void;
  isMaximized(): boolean;
  isMinimized(): boolean;
  restore(): void;
  /**
   * The bounds outside the maximized state, so a window closed maximized still saves the size to
   * return to.
   */
  getNormalBounds(): Rectangle;
  on(event: 'close', listener: () => void): unknown;
}

export interface Contents {
  openDevTools(): void;
  reload(): void;
  setWindowOpenHandler(handler: (details: { url: string }) => { action: 'allow' | 'deny' }): void;
  on(event: 'will-navigate', listener: (event: { url: string; preventDefault(): void }) => void): unknown;
}

export interface Notice {
  on(event: 'click', listener: () => void): unknown;
  show(): void;
}
