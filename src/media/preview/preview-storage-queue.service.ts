import { Injectable, NgZone } from '@angular/core';
import { BackendService } from '../../core/cloud/backend.service';
import { arrayBufferToBase64 } from '../../core/helpers/bytes';
import { StorageService } from '../../core/store/storage.service';
import { withCounter } from './preview-addresses';

interface Picture {
  hub?: string;
  /** An address, unless it is the picture itself. */
  source: string;
}

const PAUSE = 75;
/** A picture that has to be fetched once more for the store is saved no more often. */
const FRESH = 60_000;
const JPEG = 'data:image/jpeg;base64,';

/** Keeps the last picture of each camera on this device, so that a page with cameras does not open black. */
@Injectable({ providedIn: 'root' })
export class PreviewStorageQueueService {
  /** By key: only the latest picture of a camera waits. */
  private readonly waiting = new Map<string, Picture>();
  private readonly savedAt = new Map<string, number>();
  private busy = false;

  constructor(
    private readonly storage: StorageService,
    private readonly backend: BackendService,
    private readonly zone: NgZone,
  ) {}

  /** The last picture of a camera of the active hub. */
  async read(ident: string): Promise<string | undefined> {
    const picture = await this.storage.getString(this.key(ident)).catch(() => undefined);
    return typeof picture === 'string' && picture.startsWith('data:image/') ? picture : undefined;
  }

  enqueueUrl(ident: string, address: string): void {
    const savedAt = this.savedAt.get(this.key(ident)) ?? -Infinity;
    if (performance.now() - savedAt >= FRESH) this.enqueue(ident, address);
  }

  enqueueDataUrl(ident: string, dataUrl: string): void {
    this.enqueue(ident, dataUrl);
  }

  /** Two homes may have cameras of one name. */
  private key(ident: string): string {
    return `${this.storage.server_id}_${ident}_image`;
  }

  private enqueue(ident: string, source: string): void {
    this.waiting.set(this.key(ident), { hub: this.storage.server_id, source });
    if (this.busy) return;
    this.busy = true;
    this.zone.runOutsideAngular(() => void this.work());
  }

  private async work(): Promise<void> {
    for (const [key, picture] of this.waiting) {
      this.waiting.delete(key);
      await this.save(key, picture).catch(() => {});
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
    this.busy = false;
  }

  private async save(key: string, { hub, source }: Picture): Promise<void> {
    let dataUrl = source;
    if (!source.startsWith('data:')) {
      // The request says for which hub it is: no other one is to hear of this camera.
      if (hub !== this.storage.server_id) return;
      // Under the same address the browser would forget the picture on show, and load it once more as a poster.
      const bytes = await this.backend.request.get<ArrayBuffer>(withCounter(source, Date.now()), {
        ignoreError: true,
        responseType: 'arraybuffer',
      });
      dataUrl = JPEG + arrayBufferToBase64(bytes);
    }
    await this.storage.set(key, dataUrl);
    this.savedAt.set(key, performance.now());
  }
}
