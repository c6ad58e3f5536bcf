import { Inject, Injectable } from '@angular/core';
import { Observable, ReplaySubject, Subject } from 'rxjs';
import { copyFields } from '../helpers/copy-fields';
import { decryptPayload, encryptPayload, randomHex, SocketEnvelope } from '../link/envelope';
import { isRecord } from '../records/intake';
import { ClientSettings, DEFAULT_THEME, defaultSettings, THEMES } from '../settings/client-settings';
import { KeyValueStore, OPEN_STORE, Values } from './key-value-store';

/** Where older versions kept their values: in the browser's local storage, as text. */
const OLD = 'smart-home-';

type Timer = ReturnType<typeof setTimeout>;

/**
 * What the client keeps between two runs, and who it is: its tokens and ids, the settings, and the active hub.
 * Every operation waits until the store is open, and rejects when the store fails.
 */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly settings: ClientSettings = new ClientSettings();
  readonly availableThemes = [...THEMES];
  readonly defaultTheme = DEFAULT_THEME;

  /** The cloud's tokens: set them through `BackendService`. */
  token?: string | null;
  refresh_token?: string | null;

  /** The push user id of OneSignal, and the token of Firebase Cloud Messaging. */
  device_id = '';
  push_token = '';
  /** Made once for this installation. */
  random_id = '';

  /** The active hub: its id, the key of its envelope and the user's login there. */
  server_id?: string;
  key?: string;
  email?: string;

  /** The voice assistant may record, at the active hub. Its saved connection keeps that: `ui.allowHub`. */
  record = false;
  /** The active hub seals what it says, so whatever comes in plain is of somebody else. Kept like `record`. */
  seals = false;

  private readonly store: Promise<KeyValueStore>;
  /** As the store has them: whatever differs was changed here and is not saved yet. */
  private storedSettings: object = {};
  /** Keys whose old value has been taken over, or has been replaced by a newer one. */
  private readonly taken = new Set<string>();
  private readonly settingsSubject = new ReplaySubject<void>(1);
  private readonly changedElsewhere = new Subject<string>();
  private readonly notStored = new Subject<string[]>();
  private readonly recordSubject = new Subject<{ value: boolean }>();

  constructor(@Inject(OPEN_STORE) private readonly openStore: () => Promise<KeyValueStore>) {
    this.store = this.open();
    this.readAtStart();
  }

  /** 500 ms while animations are on, else 0. */
  get animationTimeout(): number {
    return this.settings.animation ? 500 : 0;
  }

  get deviceIdOrRandomId(): string {
    return this.device_id || this.random_id;
  }

  getString(key: string): Promise<string | undefined>;
  getString(key: string, otherwise: string): Promise<string>;
  getString(key: string, otherwise?: string): Promise<string | undefined> {
    return this.read(key, (text) => text, otherwise);
  }

  getBoolean(key: string): Promise<boolean | undefined> {
    return this.read(key, (text) => text === 'true');
  }

  getObject<T extends object>(key: string): Promise<T | undefined> {
    return this.read<T>(key, JSON.parse);
  }

  /** The same under a key of the active hub. */
  getServerObject<T extends object>(key: string): Promise<T | undefined> {
    return this.getObject<T>(`${this.server_id}_${key}`);
  }

  setServerObj(key: string, value: unknown): Promise<void> {
    return this.set(`${this.server_id}_${key}`, value);
  }

  async set(key: string, value: unknown): Promise<void> {
    this.taken.add(key);
    const store = await this.store;
    await store.set(key, value).catch((error: unknown) => {
      this.notStored.next([key]);
      throw error;
    });
    localStorage.removeItem(OLD + key);
  }

  setBool(key: string, value: boolean): Promise<void> {
    return this.set(key, value);
  }

  setObject(key: string, value: unknown): Promise<void> {
    return this.set(key, value);
  }

  /** For a value that several windows, or several operations, change at once: no change undoes another one. */
  async update<T>(key: string, change: (value: T | undefined) => T): Promise<T> {
    let changed!: T;
    await this.updateAll([key], (stored) => ({ [key]: (changed = change(stored[key] as T | undefined)) }));
    return changed;
  }

  /** The same for values that belong together, all of them named: either all are stored, or none. */
  async updateAll(keys: string[], change: (stored: Values) => Values): Promise<void> {
    const store = await this.store;
    for (const key of keys) await this.takeOver(store, key, JSON.parse);
    let changed: Values | undefined;
    const step = store.update(keys, (stored) => (changed = change(stored)));
    await step.catch((error: unknown) => {
      this.notStored.next(changed ? Object.keys(changed) : keys);
      throw error;
    });
  }

  async delete(key: string): Promise<void> {
    this.taken.add(key);
    await (await this.store).delete(key);
    localStorage.removeItem(OLD + key);
  }

  /** Only what was changed here, since another window may have stored other settings meanwhile. */
  async saveSettings(): Promise<void> {
    this.storedSettings = await this.update<object>('settings', (stored) => this.mergeSettings(stored));
  }

  /** The same as a part of a larger step, with what must hold in any case. */
  mergeSettings(stored: unknown, decided: Partial<ClientSettings> = {}): object {
    this.takeSettings(stored);
    return { ...Object.assign(this.settings, decided) };
  }

  /** Takes over what another window has stored. What was changed here and is not saved yet stays. */
  async followSettings(): Promise<void> {
    this.takeSettings(await this.getObject('settings').catch(() => undefined));
  }

  /** Fires once, when the settings have been read. */
  settingsSub(): Observable<void> {
    return this.settingsSubject;
  }

  /** Fires with the key of a value that another window has stored. */
  changedElsewhereSub(): Observable<string> {
    return this.changedElsewhere;
  }

  /** Fires with the keys of what the store did not take. */
  notStoredSub(): Observable<string[]> {
    return this.notStored;
  }

  setDeviceId(id: string): Promise<void> {
    this.device_id = id;
    return this.set('device_id', id);
  }

  setPushToken(token: string): Promise<void> {
    this.push_token = token;
    return this.set('push_token', token);
  }

  enableRecord(on: boolean): void {
    this.record = on;
    this.recordSubject.next({ value: on });
  }

  recordSub(): Observable<{ value: boolean }> {
    return this.recordSubject;
  }

  /** Runs the action when the animation is over: at once when there is none. */
  setAnimationTimeout(action: () => void): Timer | undefined {
    if (this.settings.animation) return setTimeout(action, this.animationTimeout);
    action();
    return undefined;
  }

  /** Seals a payload for the active hub. */
  encrypt(payload: unknown, withEmail = false): SocketEnvelope {
    return encryptPayload(payload, this.key ?? '', withEmail ? this.email : undefined);
  }

  /** Throws when the payload does not open. */
  decrypt(envelope: unknown): unknown {
    return decryptPayload(envelope, this.key ?? '');
  }

  /** The store may be closed for a moment, for example while another version of the page updates it. */
  private async open(): Promise<KeyValueStore> {
    for (;;) {
      try {
        const store = await this.openStore();
        store.onChange?.((key) => this.changedElsewhere.next(key));
        // A page that the browser has kept for the way back has heard of nothing meanwhile: somebody may have signed out.
        addEventListener('pageshow', ({ persisted }) => persisted && this.changedElsewhere.next('account'));
        return store;
      } catch {
        await new Promise((resolve) => setTimeout(resolve, 100));
      }
    }
  }

  private async read<T>(key: string, parse: (text: string) => T, otherwise?: T): Promise<T | undefined> {
    const store = await this.store;
    const old = await this.takeOver(store, key, parse).catch(() => undefined);
    const value = old ?? ((await store.get(key)) as T | null);
    // A full store takes nothing over, and keeps nobody from the home.
    const text = this.oldText(key);
    return value ?? (text ? parse(text) : otherwise);
  }

  private oldText(key: string): string | null {
    return this.taken.has(key) ? null : localStorage.getItem(OLD + key);
  }

  /** Moves the value of an older version into the store. It leaves its old place when it is safe in the new one. */
  private async takeOver<T>(
    store: KeyValueStore,
    key: string,
    parse: (text: string) => T,
  ): Promise<T | undefined> {
    const text = this.oldText(key);
    if (!text) return undefined;
    this.taken.add(key);
    let value: T | undefined;
    try {
      value = parse(text);
    } catch {
      // Nobody can read it any more.
    }
    if (value !== undefined) {
      await store.set(key, value).catch((error: unknown) => {
        this.taken.delete(key);
        throw error;
      });
    }
    localStorage.removeItem(OLD + key);
    return value;
  }

  /** Each field fills when its value arrives; one that was set in the meantime keeps the newer value. */
  private readAtStart(): void {
    void this.getString('token').then((token) => (this.token ??= token));
    void this.getString('refresh_token').then((token) => (this.refresh_token ??= token));
    void this.getString('device_id', '').then((id) => (this.device_id ||= id));
    void this.getString('push_token', '').then((token) => (this.push_token ||= token));
    void this.getString('random_id').then((id) => {
      this.random_id = id || randomHex(32);
      return id ? undefined : this.set('random_id', this.random_id);
    });
    // The whole client waits for the settings: when they cannot be read, it starts with the defaults.
    void this.getObject<ClientSettings>('settings')
      .catch(() => undefined)
      .then((stored) => this.applySettings(stored));
  }

  private takeSettings(stored: unknown): void {
    if (!isRecord(stored)) return;
    const before = this.storedSettings;
    this.storedSettings = { ...before, ...currentSettings(stored) };
    const news = Object.entries(this.storedSettings).filter(
      ([field]) => Reflect.get(this.settings, field) === Reflect.get(before, field),
    );
    copyFields(this.settings, Object.fromEntries(news));
  }

  private applySettings(stored: object | undefined): Promise<void> | undefined {
    const known = isRecord(stored) ? stored : defaultSettings(navigator.language);
    this.storedSettings = currentSettings(known);
    copyFields(this.settings, this.storedSettings);
    this.settingsSubject.next();
    return OLD_SETTINGS.some((field) => field in known) ? this.saveSettings() : undefined;
  }
}

/** Older versions kept these among the settings. */
const OLD_SETTINGS = ['externalUrl', 'fullScreen'];

function currentSettings(stored: Partial<ClientSettings>): object {
  const settings = Object.entries(stored).filter(([field]) => !OLD_SETTINGS.includes(field));
  return {
    ...Object.fromEntries(settings),
    theme: stored.theme || DEFAULT_THEME,
    cloudSyncDisconnected: stored.cloudSyncDisconnected ?? false,
    cloudSyncKey: stored.cloudSyncKey ?? '',
  };
}
