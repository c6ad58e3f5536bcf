import type { SocketService } from '../../core/link/socket.service';
import { markStreamError } from './stream-error';

const PATIENCE = 5000;
const LOOK = 1000;

/**
 * The last picture of a stream that has stopped looks like a live one. After some seconds without the next, the camera
 * waits for it visibly, and dashboards show it as not connected.
 */
export class PictureWatch {
  isStill = false;
  private seenAt = performance.now();
  private readonly timer = setInterval(() => this.look(), LOOK);

  constructor(
    private readonly socket: SocketService,
    private readonly ident: string,
    private readonly onChange: (isStill: boolean) => void,
  ) {}

  /** There is a new picture. */
  see(): void {
    this.seenAt = performance.now();
    if (this.isStill) this.change(false);
  }

  end(): void {
    clearInterval(this.timer);
    if (this.isStill) markStreamError(this.socket.data.device, this.ident, false);
  }

  private look(): void {
    // Where nobody looks, nothing is drawn.
    if (document.hidden) this.seenAt = performance.now();
    else if (!this.isStill && performance.now() - this.seenAt > PATIENCE) this.change(true);
  }

  private change(isStill: boolean): void {
    this.isStill = isStill;
    markStreamError(this.socket.data.device, this.ident, isStill);
    this.onChange(isStill);
  }
}
