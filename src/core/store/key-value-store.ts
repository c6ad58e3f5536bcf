import { InjectionToken } from '@angular/core';
import { del, get, promisifyRequest, set, type UseStore } from 'idb-keyval';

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
const TABLE = 'values';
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

async function connect(databases: IDBFactory): Promise<IDBDatabase> {
  const opening = databases.open(NAME);
  opening.onupgradeneeded = () => opening.result.createObjectStore(TABLE);
  return promisifyRequest(opening);
}

/**
 * An iPhone that sleeps may end the process that has the databases. The open page never reaches the next one, a new
 * frame does.
 */
async function connectAnew(): Promise<IDBDatabase> {
  document.getElementById(NAME)?.remove();
  const frame = document.createElement('iframe');
  Object.assign(frame, { id: NAME, hidden: true });
  document.body.append(frame);
  return connect(frame.contentWindow!.indexedDB);
}

async function openDatabase(): Promise<KeyValueStore> {
  let connection = connect(indexedDB);
  await connection;
  const begin = async (mode: IDBTransactionMode) =>
    (await connection).transaction(TABLE, mode).objectStore(TABLE);
  const database: UseStore = async (mode, work) => {
    const used = connection;
    const table = await begin(mode).catch(() => {
      if (connection === used) connection = connect(indexedDB).catch(connectAnew);
      return begin(mode);
    });
    return work(table);
  };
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
