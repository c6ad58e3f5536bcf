import { Injectable, NgZone } from '@angular/core';
import { previewLog } from './preview-log';

export type PreviewLoadReason =
  | 'empty-input'
  | 'lower-priority-pending'
  | 'replaced-pending'
  | 'lower-priority-active'
  | 'active-in-progress'
  | 'cancel-active'
  | 'timeout';

export interface PreviewLoadResult {
  loaded: boolean;
  cancelled: boolean;
  reason?: PreviewLoadReason;
}

interface Download {
  ident: string;
  address: string;
  priority: number;
  sequence: number;
  owner?: object;
  end(result: PreviewLoadResult): void;
  fail(error: Error): void;
  /** Once it runs: drops the picture and frees the place. */
  abandon?(): void;
}

const AT_ONCE = 3;
const LIMIT = 15_000;

const refused = (reason: PreviewLoadReason): PreviewLoadResult => ({
  loaded: false,
  cancelled: reason !== 'timeout',
  reason,
});

/**
 * Loads the pictures of all cameras, a few at a time: those of large players before those of tiles, which wait until the
 * large one has its own, and never two for one player.
 */
@Injectable({ providedIn: 'root' })
export class PreviewLoadQueueService {
  private waiting: Download[] = [];
  private readonly running = new Set<Download>();
  private sequence = 0;

  constructor(private readonly zone: NgZone) {}

  /** Resolves when the picture is there, or with the reason why it was not loaded; rejects when loading it failed. */
  load(ident: string, address: string, priority = 0, owner?: object): Promise<PreviewLoadResult> {
    if (!ident || !address) return Promise.resolve(refused('empty-input'));
    return new Promise((end, fail) => {
      const reason = this.makeRoom(ident, priority, owner);
      if (reason) {
        previewLog('queue-refused', ident, { reason, priority });
        end(refused(reason));
        return;
      }
      this.waiting.push({ ident, address, priority, sequence: ++this.sequence, owner, end, fail });
      this.fill();
    });
  }

  /** Nobody waits any more for what `owner` has asked for: others get its places, also those for the same camera. */
  forget(owner: object): void {
    this.waiting = this.waiting.filter((download) => download.owner !== owner);
    for (const download of this.running) if (download.owner === owner) this.cancel(download);
  }

  /**
   * What is less wanted than the new download gives way; else says why the new one does. Two tiles may show the same
   * camera: neither of them is in the other's way.
   */
  private makeRoom(ident: string, priority: number, owner?: object): PreviewLoadReason | undefined {
    const isRival = (other: Download) =>
      other.ident === ident && (other.owner === owner || other.priority !== priority);
    const waiting = this.waiting.filter(isRival);
    if (waiting.some((other) => other.priority > priority)) return 'lower-priority-pending';
    this.waiting = this.waiting.filter((other) => !waiting.includes(other));
    for (const other of waiting) other.end(refused('replaced-pending'));

    const running = [...this.running].filter(isRival);
    if (running.some((other) => other.priority > priority)) return 'lower-priority-active';
    if (running.some((other) => other.priority === priority)) return 'active-in-progress';
    for (const other of running) this.cancel(other);
    return undefined;
  }

  private cancel(running: Download): void {
    running.abandon?.();
    running.end(refused('cancel-active'));
  }

  private fill(): void {
    this.waiting.sort((a, b) => b.priority - a.priority || a.sequence - b.sequence);
    while (this.running.size < AT_ONCE) {
      const next = this.waiting.shift();
      if (!next) return;
      this.zone.runOutsideAngular(() => this.run(next));
    }
  }

  private run(download: Download): void {
    const { ident, address, priority } = download;
    const image = new Image();
    const free = () => {
      clearTimeout(limit);
      image.onload = image.onerror = null;
      this.running.delete(download);
      setTimeout(() => this.fill());
    };
    const abandon = () => {
      free();
      // Chromium never forgets a picture outside the page that loses the attribute itself.
      image.src = '';
    };
    const limit = setTimeout(() => {
      previewLog('load-timeout', ident, { url: address });
      abandon();
      download.end(refused('timeout'));
    }, LIMIT);
    download.abandon = abandon;
    this.running.add(download);
    image.onload = () => {
      free();
      download.end({ loaded: true, cancelled: false });
    };
    image.onerror = () => {
      free();
      download.fail(new Error('The picture did not load'));
    };
    previewLog('load-start', ident, { url: address, priority });
    image.crossOrigin = 'anonymous';
    image.src = address;
  }
}
