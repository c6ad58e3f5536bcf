import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { arrayBufferToBase64 } from '../../../src/core/helpers/bytes';
import type { DemoUser } from '../../contract';
import type { Status, Trait } from '../device';

/** The documents of the home's plugins. */
export interface PluginPages {
  floorPlan: string;
  network: string;
}

export const digest = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));

/** A plugin's document, as its device hands it out. */
export class PluginPage {
  readonly revision: string;
  /** What goes out is not what the dashboard names: a byte has changed on the way. */
  damaged = false;
  private packed?: Promise<string>;

  constructor(private readonly html: string) {
    this.revision = digest(html);
  }

  async resource() {
    const { revision, html } = this;
    const document = this.damaged ? await pack(`${html} `) : await (this.packed ??= pack(html));
    return { apiVersion: 1, encoding: 'gzip-base64', revision, document };
  }

  /** The fields of a dashboard's item that shows the page. */
  get item() {
    return { type: 'plugin_web', resource: 'plugin-ui-v1', revision: this.revision };
  }
}

async function pack(text: string): Promise<string> {
  const stream = new Blob([text]).stream().pipeThrough(new CompressionStream('gzip'));
  return arrayBufferToBase64(await new Response(stream).arrayBuffer());
}

export interface PluginCalls {
  page: PluginPage;
  /** What the page may reach, for this user. */
  mapping(user: DemoUser): { mappingRevision: number };
  query?(name: string, args: Status): unknown;
}

/** Asks that come as JSON text in the value of a command. */
export const asked = (value: unknown): Status => JSON.parse(String(value)) as Status;

export const isJson = (value: unknown): string | null => {
  try {
    return typeof value === 'string' && asked(value) ? null : 'the value must be JSON text';
  } catch {
    return 'the value must be JSON text';
  }
};

/** Answers the page's host: its document, its mapping and its queries, all by the command "snapshot". */
export function pluginPage({ page, mapping, query }: PluginCalls): Trait {
  const answer = async (value: unknown, user: DemoUser) => {
    const ask = asked(value);
    if (ask['resource']) {
      return { pluginUi: await page.resource(), mappingRevision: mapping(user).mappingRevision };
    }
    if (ask['mapping']) return { result: mapping(user) };
    return { result: query?.(String(ask['query']), ask['args'] as Status) ?? null };
  };
  return {
    tile: { hide_switch: true },
    commands: {
      snapshot: { check: isJson, run: () => ({}), result: (_, value, user) => answer(value, user!) },
    },
  };
}
