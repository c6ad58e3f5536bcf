import { InjectionToken } from '@angular/core';
import { createStore, del, get, promisifyRequest, set } from 'idb-keyval';

export type Values = Record<string, unknown>;

/** The few things that the client wants of a database. */
export interface KeyValueStore {
  get(key: string): Promise<unknown>;
  set(key: string, value: unknown): Promise<void>;
  /** Reads, changes and writes in one step: no other window comes between. What `change` gives as nothing stays. */
  update(keys: string[], change: (stored: Values) => Values): Promise<void>;
  delete(key: string): Promise<void>;
  /** Tells what other windows on the same database have written. */
  onChange?(listener: (key: string) => void): void;
}

/** Opens the client's database; rejects when it cannot be opened now. */
export const OPEN_STORE = new InjectionToken<() => Promise<KeyValueStore>>('open store', {
  providedIn: 'root',
  factory: () => openStore,
});

const NAME = 'vesk';
/** Which of the two holds this client's data. */
const KIND = 'vesk-store';

export async function openStore(): Promise<KeyValueStore> {
  const kind = localStorage.getItem(KIND);
  if (kind !== 'local') {
    try {
      const store = await openDatabase();
      remember('database');
      return store;
    } catch (error) {
      // A database that held the saved connections yesterday must not look like an empty store today.
      if (kind === 'database') throw error;
    }
  }
  remember('local');
  return localStore;
}

function remember(kind: 'database' | 'local'): void {
  try {
    localStorage.setItem(KIND, kind);
  } catch {
    // Local storage is full: that must not keep anybody from the database beside it.
  }
}

async function openDatabase(): Promise<KeyValueStore> {
  const database = createStore(NAME, 'values');
  await database('readonly', () => undefined);
  const windows = new BroadcastChannel(NAME);
  return {
    get: (key) => get(key, database),
    set: async (key, value) => {
      await set(key, value, database);
      windows.postMessage(key);
    },
    update: async (keys, change) => {
      const written = await database('readwrite', async (store) => {
        const values = await Promise.all(keys.map((key) => promisifyRequest<unknown>(store.get(key))));
        const changed = defined(change(Object.fromEntries(keys.map((key, index) => [key, values[index]]))));
        try {
          for (const [key, value] of changed) store.put(value, key);
        } catch (error) {
          store.transaction.abort();
          throw error;
        }
        await promisifyRequest(store.transaction);
        return changed;
      });
      for (const [key] of written) windows.postMessage(key);
    },
    delete: (key) => del(key, database),
    onChange: (listener) => windows.addEventListener('message', ({ data }) => listener(data as string)),
  };
}

const defined = (values: Values) =>
  Object.entries(values).filter(([, value]) => (value ?? undefined) !== undefined);

function readLocal(key: string): unknown {
  const text = localStorage.getItem(`${NAME}:${key}`);
  return text === null ? undefined : JSON.parse(text);
}

const writeLocal = (key: string, value: unknown): void =>
  localStorage.setItem(`${NAME}:${key}`, JSON.stringify(value ?? null));

const localStore: KeyValueStore = {
  get: async (key) => readLocal(key),
  set: async (key, value) => writeLocal(key, value),
  update: async (keys, change) => {
    const stored = Object.fromEntries(keys.map((key) => [key, readLocal(key)]));
    for (const [key, value] of defined(change(stored))) writeLocal(key, value);
  },
  delete: async (key) => localStorage.removeItem(`${NAME}:${key}`),
};
