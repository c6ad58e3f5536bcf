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

  get active(): boolean {
    return this.host?.active ?? false;
  }

  attach(host: CameraPopupHost): void {
    if (this.host !== host) this.host?.close();
    this.host = host;
  }

  detach(host: CameraPopupHost): void {
    if (this.host !== host) return;
    host.close();
    this.host = undefined;
  }

  open(target: CameraTarget, options: CameraOpenOptions): Promise<void> {
    return this.host?.open(target, options) ?? Promise.reject(new Error('Просмотр камеры ещё не готов'));
  }

  /** False when nothing was open, or it belongs to somebody else. */
  close(owner?: object): boolean {
    return this.host?.close(owner) ?? false;
  }
}
