import type { KeyValueStore, Values } from '../core/store/key-value-store';
import { StorageService } from '../core/store/storage.service';

/** A store in memory; as in the real one, what comes out is a copy of what went in. */
export class MemoryStore implements KeyValueStore {
  readonly values = new Map<string, unknown>();

  constructor(values: Record<string, unknown> = {}) {
    for (const [key, value] of Object.entries(values)) this.values.set(key, structuredClone(value));
  }

  async get(key: string): Promise<unknown> {
    return structuredClone(this.values.get(key));
  }

  async set(key: string, value: unknown): Promise<void> {
    this.values.set(key, structuredClone(value));
  }

  async update(keys: string[], change: (stored: Values) => Values): Promise<void> {
    const stored = Object.fromEntries(keys.map((key) => [key, structuredClone(this.values.get(key))]));
    for (const [key, value] of Object.entries(change(stored)))
      if ((value ?? undefined) !== undefined) this.values.set(key, structuredClone(value));
  }

  async delete(key: string): Promise<void> {
    this.values.delete(key);
  }
}

/** A storage service that has read its values and touches no database. */
export async function memoryStorage(store = new MemoryStore()): Promise<StorageService> {
  const storage = new StorageService(async () => store);
  await new Promise((resolve) => setTimeout(resolve));
  return storage;
}
