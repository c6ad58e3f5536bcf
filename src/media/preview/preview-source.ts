import type { EventEmitter } from '@angular/core';
import type { PostDataReply } from '../../core/records/hub';
import type { UiService } from '../../core/ui/ui.service';
import type { CameraCommand } from '../camera/camera-command';
import { fileName, PreviewAddresses } from './preview-addresses';
import type { PreviewLoadQueueService } from './preview-load-queue.service';
import { previewLog } from './preview-log';
import type { PreviewStorageQueueService } from './preview-storage-queue.service';

/** A picture that the hub sends, or says where it is. It waits until the client has confirmed it. */
export interface CameraVideoMessage {
  ident: string;
  counter?: number;
  /** JPEG in base64. */
  data?: string;
  url?: string;
}

interface CameraPreviewResult {
  preview_url?: string;
  preview_time?: number;
}

/** What shows the pictures, and says that one is on its way. */
export interface PreviewScreen {
  readonly ident: string;
  readonly visible: boolean;
  readonly destroyed: boolean;
  readonly dashboard: boolean;
  readonly previewInterval: number;
  readonly postData: EventEmitter<CameraCommand>;
  /** `forFrame`: the hub sends the picture by itself, or there is none. */
  startLoading(forFrame?: boolean): void;
  stopLoading(): void;
  frameArrived(): void;
  fail(): void;
  show(source: string): void;
}

const REPLY_LIMIT = 10_000;
const SOON = 1000;
/** After a picture that could not be loaded anywhere, the next one is asked for this much earlier. */
const HEAD_START = 14_000;

/**
 * Gets a camera's pictures, in the way that its hub knows: by a request with a reply, by frames that are asked for one
 * by one, or by frames that go on coming.
 */
export class PreviewSource {
  /** "get-image-ws" from the first failure on, for good: frames always work. */
  private previewCommandValue: 'get-image' | 'get-image-ws' = 'get-image';
  private isSubscribed = false;
  /** When a picture was last asked for, or came. */
  private lastCurrentTime = 0;
  /** Only this download may change the picture. */
  private previewLoadRequestId = 0;
  private downloads = 0;
  private requests = 0;
  private asked: { id: string; at: number } | null = null;
  private replyTimer?: ReturnType<typeof setTimeout>;
  private readonly addresses: PreviewAddresses;

  constructor(
    private readonly ui: UiService,
    private readonly queue: PreviewLoadQueueService,
    private readonly stored: PreviewStorageQueueService,
    private readonly screen: PreviewScreen,
  ) {
    this.addresses = new PreviewAddresses(ui, screen.ident);
  }

  /** Older hubs send pictures by themselves once they were asked, as long as the line stands. */
  get isDue(): boolean {
    const { visible, destroyed, previewInterval } = this.screen;
    if (!visible || destroyed || document.hidden || !this.ui.backend.serverVersion) return false;
    if (!this.ui.checkServerVersion('>=1.1.224')) return !this.isSubscribed;
    // A sleep counts, too.
    return Math.abs(Date.now() - this.lastCurrentTime) >= previewInterval;
  }

  /** The hub has let the client in anew: it remembers nothing of the last line. */
  onAuthenticated(): void {
    this.isSubscribed = false;
    this.request('auth');
  }

  end(): void {
    clearTimeout(this.replyTimer);
    this.queue.forget(this);
  }

  request(reason: string): void {
    if (this.screen.destroyed || !this.screen.visible) return;
    if (!this.ui.backend.serverVersion) {
      this.screen.startLoading(true);
    } else if (this.previewCommandValue === 'get-image' && this.ui.checkServerVersion('>=1.1.261')) {
      this.requestReply(reason);
    } else {
      this.log('request-frame', { reason, value: this.previewCommandValue });
      this.screen.startLoading(true);
      this.lastCurrentTime = Date.now();
      this.isSubscribed = true;
      const value = this.ui.checkServerVersion('>=1.1.224') ? this.previewCommandValue : 'subscribe';
      this.screen.postData.emit({ command: 'preview', value });
    }
  }

  onReply({ id, error, result }: PostDataReply): void {
    if (!this.asked || id !== this.asked.id) return;
    clearTimeout(this.replyTimer);
    this.asked = null;
    const { preview_url: url, preview_time: time = Date.now() } = (result ?? {}) as CameraPreviewResult;
    this.log('reply', { failed: Boolean(error), url, time });
    if (error || !url) {
      this.changeToFrames();
      return;
    }
    const address = this.addresses.normalised(url, time);
    void this.download(address, this.addresses.fallbacks(fileName(url), time, address));
  }

  onFrame(frame: CameraVideoMessage): void {
    if (frame?.ident !== this.screen.ident) return;
    this.screen.frameArrived();
    const { data, url, counter = Date.now() } = frame;
    const hasAddress = url || this.ui.socket.externalUrl;
    if (!data && hasAddress && this.ui.checkServerVersion('>=1.1.219')) {
      const isComplete = url?.includes('?token=');
      const file = isComplete ? fileName(url!) : `${counter}.jpeg`;
      const address = isComplete
        ? this.addresses.normalised(url!, counter)
        : this.addresses.preferred(file, counter);
      void this.download(address, this.addresses.fallbacks(file, counter, address), frame);
      return;
    }
    if (data) {
      const picture = `data:image/jpeg;base64,${data}`;
      this.screen.startLoading();
      this.screen.show(picture);
      this.stored.enqueueDataUrl(this.screen.ident, picture);
    } else {
      this.screen.fail();
    }
    this.confirm(frame);
  }

  private requestReply(reason: string): void {
    const now = Date.now();
    if (this.asked && Math.abs(now - this.asked.at) < REPLY_LIMIT) {
      this.log('request-skipped', { reason });
      return;
    }
    const id = `camera-preview-${this.screen.ident}-${now}-${++this.requests}`;
    this.log('request', { reason, id });
    this.asked = { id, at: now };
    this.lastCurrentTime = now;
    this.screen.startLoading();
    clearTimeout(this.replyTimer);
    this.replyTimer = setTimeout(() => {
      this.log('reply-missing', { id });
      this.asked = null;
      this.changeToFrames();
    }, REPLY_LIMIT);
    this.screen.postData.emit({ command: 'preview', value: 'get-image', id, data: { return_preview: true } });
  }

  private async download(address: string, others: string[], frame?: CameraVideoMessage): Promise<void> {
    const { screen } = this;
    screen.startLoading();
    const previous = this.previewLoadRequestId;
    const id = (this.previewLoadRequestId = ++this.downloads);
    const priority = screen.dashboard ? 0 : 1;
    const result = await this.queue.load(screen.ident, address, priority, this).catch(() => null);
    if (screen.destroyed) return;

    const isNewest = id === this.previewLoadRequestId;
    this.log('download', {
      url: address,
      result: result?.reason ?? (result ? 'loaded' : 'failed'),
      isNewest,
    });
    if (result?.cancelled && result.reason !== 'empty-input') {
      // The one that runs in its place may still be shown.
      if (!isNewest) return;
      this.previewLoadRequestId = previous;
      if (result.reason !== 'active-in-progress') screen.stopLoading();
      return;
    }
    if (!isNewest) {
      if (result && !result.loaded) this.askSoon();
      return;
    }
    if (result?.loaded) {
      screen.show(address);
      this.lastCurrentTime = Date.now();
      this.confirm(frame);
      this.stored.enqueueUrl(screen.ident, address);
      return;
    }
    const next = others.findIndex((other) => other !== address);
    if (next >= 0) {
      void this.download(others[next], others.slice(next + 1), frame);
      return;
    }
    screen.fail();
    if (result) {
      this.askSoon();
    } else {
      this.previewCommandValue = 'get-image-ws';
      this.lastCurrentTime = Date.now() - HEAD_START;
    }
    this.confirm(frame);
  }

  /** The hub waits to hear what became of a frame, also of one that failed. */
  private confirm(frame: CameraVideoMessage | undefined): void {
    if (frame?.counter === undefined) return;
    this.log('confirm', { counter: frame.counter });
    this.ui.socket.send('video-confirm', { counter: frame.counter, ident: frame.ident });
  }

  private changeToFrames(): void {
    this.screen.fail();
    this.previewCommandValue = 'get-image-ws';
    this.askSoon();
  }

  private askSoon(): void {
    this.lastCurrentTime = Date.now() - this.screen.previewInterval + SOON;
  }

  private log(event: string, details: Record<string, unknown>): void {
    previewLog(event, this.screen.ident, details);
  }
}
