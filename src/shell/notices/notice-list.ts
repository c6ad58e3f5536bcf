import type { ExceptionNotice } from '../../core/log/error.service';

export interface Notice extends ExceptionNotice {
  text: string;
  /** When it last changed its state, as it is shown: in milliseconds since 1970. */
  time: number;
  /** Nothing while it is unread; then who put it away: time, the user, or the user for good. */
  state?: 'auto_hidden' | 'hidden' | 'deleted';
}

const SHOWN = 3000;
const FORGOTTEN = 600_000;

function textOf(message: unknown): string {
  if (message !== null && typeof message === 'object') {
    const inner = (message as { errors?: { message?: unknown }; message?: unknown }).errors?.message;
    return textOf(inner ?? (message as { message?: unknown }).message);
  }
  return message === null || message === undefined ? '' : String(message);
}

/** The notices since the start: one is shown at a time, repeats are one, and each waits until it was seen. */
export class NoticeList {
  readonly all: Notice[] = [];

  add(notice: ExceptionNotice, now = Date.now()): void {
    const text = textOf(notice.message);
    const earlier = this.findEarlier(notice, text);
    if (!earlier) {
      this.all.push({ ...notice, text, time: now });
    } else if (earlier.state === 'auto_hidden' || now - earlier.time > FORGOTTEN) {
      earlier.time = now;
      earlier.state = undefined;
    }
  }

  /** What the banner shows: one after the other, or with the panel open everything that was not deleted. */
  visible(panelOpen: boolean): Notice[] {
    if (panelOpen) return this.all.filter(({ state }) => state !== 'deleted');
    const unread = this.all.find(({ state }) => !state);
    return unread ? [unread] : [];
  }

  /** Something waits that the user has not put away. */
  get waiting(): boolean {
    return this.all.some(({ state }) => state !== 'hidden' && state !== 'deleted');
  }

  /** Called every second; says whether something has changed. */
  tick(panelOpen: boolean, now = Date.now()): boolean {
    let changed = false;
    const [unread] = panelOpen ? [] : this.visible(false);
    if (unread && Math.abs(now - unread.time) >= SHOWN) {
      unread.state = 'auto_hidden';
      unread.time = now;
      changed = true;
      this.startNext(now);
    }
    for (const notice of this.all) {
      if (notice.state !== 'auto_hidden' || !notice.timeout || Math.abs(now - notice.time) < notice.timeout)
        continue;
      notice.state = 'deleted';
      changed = true;
    }
    return changed;
  }

  close(notice: Notice, panelOpen: boolean, now = Date.now()): void {
    notice.state = panelOpen ? 'deleted' : 'hidden';
    notice.time = now;
    if (!panelOpen) this.startNext(now);
  }

  /** It gets its full time from the moment it is seen. */
  private startNext(now: number): void {
    const [next] = this.visible(false);
    if (next) next.time = now;
  }

  private findEarlier({ code, id }: ExceptionNotice, text: string): Notice | undefined {
    if (!code) return text ? this.all.find((notice) => notice.text === text) : undefined;
    return this.all.find((notice) => notice.code === code && (!id || notice.id === id));
  }
}
