import type { Observable, Subscription } from 'rxjs';
import type { PostDataReply } from '../../core/records/hub';

const LIMIT = 10_000;

/** A press of play or pause that the device has not followed yet. */
export interface PendingPlayback {
  ident: string;
  model: string;
  /** True for play. */
  value: boolean;
  id: string;
  acknowledged: boolean;
  subscription: Subscription;
  timeout: ReturnType<typeof setTimeout>;
}

export interface PlaybackLink {
  replies(): Observable<PostDataReply>;
  /** What the device reports now. */
  live(model: string, ident: string): boolean;
  /** The device that is shown. */
  ident(): string;
  failed(): void;
}

/** Shows play and pause at once, and takes them back with a word when the device does not follow. */
export class PlaybackRequest {
  private current: PendingPlayback | null = null;

  constructor(private readonly link: PlaybackLink) {}

  /** The wish, while it stands. */
  wish(ident: string, model?: string): boolean | undefined {
    const { current } = this;
    return current && current.ident === ident && current.model === model ? current.value : undefined;
  }

  start(ident: string, model: string, value: boolean, send: (id: string) => void): void {
    this.finish();
    const id = `player-${Date.now()}-${Math.random().toString(36).slice(2)}`;
    const subscription = this.link.replies().subscribe((reply) => {
      if (this.current?.id !== id || reply?.id !== id) return;
      if (reply.error) this.finish(true);
      else {
        this.current.acknowledged = true;
        this.reconcile();
      }
    });
    const timeout = setTimeout(() => this.expire(id), LIMIT);
    this.current = { ident, model, value, id, acknowledged: false, subscription, timeout };
    try {
      send(id);
    } catch {
      this.finish(true);
    }
  }

  /** After the hub's answer and with every pass: an accepted wish ends when the device does as it was told. */
  reconcile(): void {
    const { current } = this;
    if (!current) return;
    const isOther = current.ident !== this.link.ident();
    if (isOther || (current.acknowledged && this.follows(current))) this.finish();
  }

  finish(failed = false): void {
    const { current } = this;
    if (!current) return;
    this.current = null;
    clearTimeout(current.timeout);
    current.subscription.unsubscribe();
    if (failed) this.link.failed();
  }

  private expire(id: string): void {
    const { current } = this;
    if (current?.id === id) this.finish(current.ident === this.link.ident() && !this.follows(current));
  }

  private follows({ model, ident, value }: PendingPlayback): boolean {
    return this.link.live(model, ident) === value;
  }
}
