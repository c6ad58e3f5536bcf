/*
 * Turns an icon name and an icon set into a symbol in the page and returns its id. A name and pack
 * are first brought to one spelling; then a registered symbol, a load already running, the storage
 * and the network are tried in that order. Symbols and running loads belong to one hub and are
 * dropped together when the storage names another.
 */
import { Injectable } from '@angular/core';
import type { IconPack } from '../../core/records/hub';
import { StorageService } from '../../core/store/storage.service';
import { symbolFrom } from './safe-svg';

/** Where the Tabler icons are, for packs that name no address of their own. */
export const TABLER_ICONS = 'https://cdn.jsdelivr.net/npm/@tabler/icons@latest/icons/outline';

const SVG = 'http://www.w3.org/2000/svg';

/**
 * An icon set after normalising: the provider is in lower case, the version is finite and above 0,
 * and a missing provider or address is an empty string.
 */
interface Pack {
  provider: string;
  version: number;
  baseUrl: string;
}

/**
 * Anything that is not a string becomes empty, so the callers need to check for that alone.
 */
const trimmed = (text: unknown): string => (typeof text === 'string' ? text.trim() : '');

function normalisePack(pack: IconPack): Pack {
  // "2" gives 2, while 0, -1 and "abc" all give 1.
  const version = Number(pack.version ?? 1);
  return {
    provider: trimmed(pack.provider).toLowerCase(),
    version: Number.isFinite(version) && version > 0 ? version : 1,
    baseUrl: trimmed(pack.base_url ?? pack.baseUrl),
  };
}

/**
 * "Tabler:Air_Filter" becomes "air-filter": only what follows the last colon counts. Splitting
 * yields at least one piece, so there is a last one even for an empty name.
 */
const normaliseName = (name: unknown): string =>
  trimmed(name).toLowerCase().split(':').at(-1)!.replaceAll('_', '-').replace(/\s+/g, '-');

/**
 * An address of the pack's own goes before the provider, even for tabler. One with {name} is
 * complete in itself; to the others a slash, the name and .svg are added.
 */
function addressOf({ provider, baseUrl }: Pack, name: string): string {
  const file = encodeURIComponent(name);
  if (baseUrl.includes('{name}')) return baseUrl.replace('{name}', () => file);
  if (baseUrl) return `${baseUrl.replace(/\/$/, '')}/${file}.svg`;
  if (provider === 'tabler') return `${TABLER_ICONS}/${file}.svg`;
  throw new Error(`Unsupported runtime icon provider: ${provider}`);
}

/** The hidden drawing that holds the symbols fetched at run time. */
function runtimeSprite(): Element {
  const found = document.getElementById('runtime-svg-defs');
  if (found) return found;
  let svg: Element | null = document.getElementById('runtime-svg-definitions');
  if (!svg) {
    svg = document.createElementNS(SVG, 'svg');
    svg.id = 'runtime-svg-definitions';
    svg.setAttribute('aria-hidden', 'true');
    Object.assign((svg as SVGElement).style, {
      position: 'absolute',
      width: '0',
      height: '0',
      overflow: 'hidden',
      pointerEvents: 'none',
    });
    (document.body ?? document.documentElement).append(svg);
  }
  const defs = document.createElementNS(SVG, 'defs');
  defs.id = 'runtime-svg-defs';
  svg.append(defs);
  return defs;
}

/** What one hub has drawn: another one may call its sets the same. */
class Drawings {
  /**
   * Loads still running. Each entry goes when its load settles, so a failed icon can be asked for
   * again.
   */
  readonly loads = new Map<string, Promise<string>>();
  /**
   * Looked up when the object is made: the sprite of the former hub must be removed by then, or it
   * would be found and used again.
   */
  readonly sprite = runtimeSprite();
  private readonly registered = new Set<string>();

  constructor(readonly hub: string | undefined) {}

  has(id: string): boolean {
    return this.registered.has(id);
  }

  /**
   * The id is noted only after the symbol is made, so a text that throws leaves nothing behind.
   * For an id already noted the text is not parsed, which keeps ids single in the sprite.
   */
  register(text: string, id: string): void {
    if (!this.has(id)) this.sprite.append(symbolFrom(text, id));
    this.registered.add(id);
  }
}

/** Fetches the icons that the hub names by an icon set, once for each set and version, and keeps them. */
@Injectable({ providedIn: 'root' })
export class SvgRuntimeIconService {
  private drawings?: Drawings;

  constructor(private readonly storage: StorageService) {}

  /** Resolves with the id of the symbol, which is in the page then. */
  async resolve(name: string, iconPack: IconPack): Promise<string> {
    const pack = normalisePack(iconPack);
    const icon = normaliseName(name);
    if (!pack.provider) throw new Error('Runtime icon provider is not specified');
    if (!icon) throw new Error('Runtime icon name is empty');

    // The load keeps the object it started with. If the hub changes meanwhile, its symbol goes
    // into the removed sprite and not among those of the new hub.
    const drawings = this.ofThisHub();
    const id = `rt-${pack.provider}-${icon}`;
    if (drawings.has(id)) return id;
    const key = `${pack.provider}:${icon}:v${pack.version}`;
    let load = drawings.loads.get(key);
    if (!load) {
      // The clean-up runs in a later microtask even if the load fails at once, so the entry is set
      // before it is deleted.
      load = this.load(pack, icon, id, drawings).finally(() => drawings.loads.delete(key));
      drawings.loads.set(key, load);
    }
    return load;
  }

  private ofThisHub(): Drawings {
    const hub = this.storage.server_id;
    if (this.drawings?.hub !== hub) {
      this.drawings?.sprite.remove();
      this.drawings = undefined;
    }
    // Also makes the first one when the storage names no hub: undefined equals undefined above,
    // and nothing is there yet.
    return (this.drawings ??= new Drawings(hub));
  }

  private async load(pack: Pack, name: string, id: string, drawings: Drawings): Promise<string> {
    // Encoding turns the colons of the address into %3A, so they do not mix with those that part
    // the key.
    const cacheKey = `runtime-icon:v${pack.version}:${pack.provider}:${encodeURIComponent(pack.baseUrl)}:${name}`;
    if (await this.loadCached(cacheKey, id, drawings)) return id;
    const response = await fetch(addressOf(pack, name), {
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
    });
    if (!response.ok) {
      throw new Error(`Failed to load runtime icon: ${pack.provider}/${name} (${response.status})`);
    }
    const text = await response.text();
    // Registering comes before storing: a text that holds no drawing throws here and never reaches
    // the storage.
    drawings.register(text, id);
    void this.storage.set(cacheKey, text);
    return id;
  }

  private async loadCached(key: string, id: string, drawings: Drawings): Promise<boolean> {
    const text = await this.storage.getString(key);
    if (!text) return false;
    try {
      drawings.register(text, id);
      return true;
    } catch {
      // Waited for, so that this deletion cannot remove the fresh text that the caller stores
      // under the same key afterwards.
      await this.storage.delete(key);
      return false;
    }
  }
}
