import { InjectionToken } from '@angular/core';
import { createStore, del, get, set, update } from 'idb-keyval';

/** The few things that the client wants of a database. */
export interface KeyValueStore {
  get(key: string): Promise<unknown>;
  set(key: string, value: unknown): Promise<void>;
  /** Reads, changes and writes in one step: no other window comes between. */
  update(key: string, change: (value: unknown) => unknown): Promise<void>;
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
    update: async (key, change) => {
      await update(key, change, database);
      windows.postMessage(key);
    },
    delete: (key) => del(key, database),
    onChange: (listener) => windows.addEventListener('message', ({ data }) => listener(data as string)),
  };
}

function readLocal(key: string): unknown {
  const text = localStorage.getItem(`${NAME}:${key}`);
  return text === null ? undefined : JSON.parse(text);
}

const writeLocal = (key: string, value: unknown): void =>
  localStorage.setItem(`${NAME}:${key}`, JSON.stringify(value ?? null));

const localStore: KeyValueStore = {
  get: async (key) => readLocal(key),
  set: async (key, value) => writeLocal(key, value),
  update: async (key, change) => writeLocal(key, change(readLocal(key))),
  delete: async (key) => localStorage.removeItem(`${NAME}:${key}`),
};
