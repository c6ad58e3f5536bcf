import { Injectable } from '@angular/core';

export interface CameraTarget {
  ident: string;
  deviceId?: number;
}

export interface CameraOpenOptions {
  /** Whoever asks: only the same one's `close` closes the camera. */
  owner: object;
  /** Whether the caller still wants the camera; asked again after every wait. */
  current?: () => boolean;
}

/** The pop-up itself. */
export interface CameraPopupHost {
  readonly active: boolean;
  open(target: CameraTarget, options: CameraOpenOptions): Promise<void>;
  close(owner?: object): boolean;
}

/** Shows a camera on top of whatever is open. Callers never hold the pop-up, which registers itself here. */
@Injectable({ providedIn: 'root' })
export class CameraPopupService {
  private host?: CameraPopupHost;
  /** Asked for before the pop-up was there: its file comes a little later than the home. */
  private waiting?: { owner: object; open(host: CameraPopupHost): void; drop(): void };

  get active(): boolean {
    return this.host?.active ?? false;
  }

  get isAwaited(): boolean {
    return this.waiting !== undefined;
  }

  attach(host: CameraPopupHost): void {
    if (this.host !== host) this.host?.close();
    this.host = host;
    const { waiting } = this;
    this.waiting = undefined;
    waiting?.open(host);
  }

  detach(host: CameraPopupHost): void {
    if (this.host !== host) return;
    host.close();
    this.host = undefined;
  }

  open(target: CameraTarget, options: CameraOpenOptions): Promise<void> {
    if (this.host) return this.host.open(target, options);
    this.close();
    return new Promise((resolve, reject) => {
      this.waiting = {
        owner: options.owner,
        open: (host) => host.open(target, options).then(resolve, reject),
        drop: () => reject(new Error('Просмотр камеры ещё не готов')),
      };
    });
  }

  /** False when nothing was open, or it belongs to somebody else. */
  close(owner?: object): boolean {
    const { host, waiting } = this;
    if (!waiting || (owner && owner !== waiting.owner)) return host?.close(owner) ?? false;
    this.waiting = undefined;
    waiting.drop();
    return true;
  }
}
