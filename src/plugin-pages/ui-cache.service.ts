/*
 * Hands out a plugin's page from memory, else from the store, else through the caller's `fetch`,
 * and checks its digest whenever it is unpacked. Calls for one page at the same time share a
 * single read. An index in the store lists the pages by last use; its changes run one after
 * another in a chain, and a read waits for that chain first. Memory and store each drop their
 * oldest pages by the same limits, but count different sizes.
 */
import { Injectable } from '@angular/core';
import { isRecord } from '../core/records/intake';
import { StorageService } from '../core/store/storage.service';
import { isRevision } from './mapping-document';
import { decodePluginUiDocument, digest, MAX_PACKED, type PluginUiResource } from './ui-document';
import { WorkChain } from './work-chain';

export const PLUGIN_UI_RESOURCE = 'plugin-ui-v1';
const PLUGIN_UI_CACHE_PREFIX = 'plugin-web-ui-v1:';
/**
 * It has no bracket after the prefix, so `isIndexEntry` can't take the index for a page and let it
 * be evicted.
 */
const PLUGIN_UI_CACHE_INDEX_KEY = `${PLUGIN_UI_CACHE_PREFIX}index`;
const PLUGIN_UI_CACHE_MAX_ENTRIES = 12;
/**
 * Counted in memory as UTF-8 bytes, in the store as the length of the base64 text.
 */
const PLUGIN_UI_CACHE_MAX_BYTES = 8 * 1024 * 1024;

interface PluginUiCacheRecord {
  version: 1;
  resource: PluginUiResource;
}

interface PluginUiCacheIndexEntry {
  key: string;
  size: number;
}

interface MemoryEntry {
  html: string;
  /** In UTF-8. */
  bytes: number;
  /** Packed, as it is stored. */
  size: number;
}

/** Plugins' pages, unpacked in memory and packed in the store; the least recently used give way first. */
@Injectable({ providedIn: 'root' })
export class UiCacheService {
  /**
   * A Map keeps the order of insertion, which serves here as the order of use, oldest first.
   */
  private readonly memory = new Map<string, MemoryEntry>();
  /**
   * Reads under way. Each leaves when it ends, also by failure, so a later call can try again.
   */
  private readonly reads = new Map<string, Promise<string>>();
  private readonly writes = new WorkChain();

  constructor(private readonly storage: StorageService) {}

  /** `fetch` is called only for a page that is nowhere here. */
  async load(
    hubId: string | undefined,
    kind: string,
    revision: string,
    fetch: () => Promise<unknown>,
  ): Promise<string> {
    if (!hubId || kind !== PLUGIN_UI_RESOURCE || !isRevision(revision)) {
      throw new Error('Некорректное описание интерфейса плагина');
    }
    const key = PLUGIN_UI_CACHE_PREFIX + JSON.stringify([hubId, kind, revision]);
    const known = this.memory.get(key);
    if (known) {
      // Setting a key that is present would leave it in its old place; only deleting it first
      // moves it to the end.
      this.memory.delete(key);
      this.memory.set(key, known);
      // Not awaited, as the page is at hand; `persist` swallows its own failures.
      void this.persist(key, known.size);
      return known.html;
    }
    let reading = this.reads.get(key);
    if (!reading) {
      reading = this.read(key, revision, fetch).finally(() => this.reads.delete(key));
      this.reads.set(key, reading);
    }
    return reading;
  }

  private async read(key: string, revision: string, fetch: () => Promise<unknown>): Promise<string> {
    // Otherwise the read could meet a store where an eviction or a write is half done.
    await this.writes.settled;
    const stored = await this.storage.getObject<PluginUiCacheRecord>(key).catch(() => undefined);
    let resource: unknown = isRecord(stored) && stored.version === 1 ? stored.resource : undefined;
    // A stored copy is checked like a fetched one; when it fails, it counts as missing.
    let page = resource ? await this.decode(resource, revision).catch(() => null) : null;
    const isFresh = !page;
    if (!page) {
      // A damaged record, or one of another version, goes before the fetch, so it is gone even if
      // the fetch fails.
      if (stored) await this.persist(key, 0);
      resource = await fetch();
      // Nothing is caught here: a bad page reaches the caller as an error before it is stored or
      // remembered.
      page = await this.decode(resource, revision);
    }
    const { document } = resource as PluginUiResource;
    // Built from the known fields, so that nothing else the resource carried gets into the store.
    const kept: PluginUiResource = { apiVersion: 1, revision, encoding: 'gzip-base64', document };
    await this.persist(key, document.length, isFresh ? kept : undefined);
    this.remember(key, { ...page, size: document.length });
    return page.html;
  }

  private async decode(resource: unknown, revision: string): Promise<Pick<MemoryEntry, 'html' | 'bytes'>> {
    const html = await decodePluginUiDocument(resource, revision);
    const bytes = new TextEncoder().encode(html);
    // The digest is taken of the decoded text, encoded again. Bytes that were not valid UTF-8 have
    // become replacement characters by then and give another digest.
    if ((await digest(bytes)) !== revision) {
      throw new Error('Контрольная сумма интерфейса плагина не совпадает');
    }
    return { html, bytes: bytes.length };
  }

  private remember(key: string, entry: MemoryEntry): void {
    this.memory.set(key, entry);
    let total = [...this.memory.values()].reduce((sum, { bytes }) => sum + bytes, 0);
    // With pages of 4, 3 and 2 MiB, oldest first, the total is 9: the first goes, 5 remain, and
    // the loop stops.
    for (const [oldest, { bytes }] of this.memory) {
      if (this.memory.size <= PLUGIN_UI_CACHE_MAX_ENTRIES && total <= PLUGIN_UI_CACHE_MAX_BYTES) break;
      this.memory.delete(oldest);
      total -= bytes;
    }
  }

  /** Marks the page as just used, or with size 0 forgets it. The page is there also when the store fails. */
  private persist(key: string, size: number, resource?: PluginUiResource): Promise<void> {
    const work = async () => {
      const stored: unknown = await this.storage.getObject(PLUGIN_UI_CACHE_INDEX_KEY).catch(() => undefined);
      const index = (Array.isArray(stored) ? (stored as unknown[]) : [])
        .filter(isIndexEntry)
        .filter((entry) => entry.key !== key);
      if (size) index.push({ key, size });
      else await this.storage.delete(key);
      let total = index.reduce((sum, entry) => sum + entry.size, 0);
      // An empty index has a total of 0, so the loop ends before `shift` could find nothing.
      while (index.length > PLUGIN_UI_CACHE_MAX_ENTRIES || total > PLUGIN_UI_CACHE_MAX_BYTES) {
        const oldest = index.shift()!;
        total -= oldest.size;
        await this.storage.delete(oldest.key);
      }
      // The index goes first. If the page's own write then fails, the entry points to nothing and
      // the next start fetches the page; a page without an entry would never be evicted.
      await this.storage.setObject(PLUGIN_UI_CACHE_INDEX_KEY, index);
      if (resource) {
        await this.storage.setObject(key, { version: 1, resource } satisfies PluginUiCacheRecord);
      }
    };
    return this.writes.add(work).catch(() => undefined);
  }
}

function isIndexEntry(entry: unknown): entry is PluginUiCacheIndexEntry {
  if (!isRecord(entry)) return false;
  const { key, size } = entry;
  const isPage = typeof key === 'string' && key.startsWith(`${PLUGIN_UI_CACHE_PREFIX}[`);
  // The sizes are summed for the limit, so a negative or fractional one from a damaged index must
  // not get in.
  return isPage && Number.isSafeInteger(size) && Number(size) >= 1 && Number(size) <= MAX_PACKED;
}
