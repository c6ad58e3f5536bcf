import type { BaseComponent } from '../ui-kit/base/base.component';

export interface HubCopyOwner<Payload> {
  load(): Promise<Payload>;
  update(payload: Payload): void;
  /** The user may not see it. */
  refuse(): void;
}

interface LeavingRow {
  hidden?: boolean;
  delete_loading?: boolean;
}

/** A deleted row has time to leave. */
const LEAVING = 500;

type Screen = Pick<BaseComponent, 'ui' | 'storage'>;

/** What a page shows of the hub: at once the copy of the last visit, then the hub's own answer. */
export class HubCopy<Payload extends object> {
  /** The hub has said that the user may not see it. */
  refused = false;
  /** It has not answered, and there is no copy. */
  failed = false;
  private answered = false;
  /** Questions are numbered: the answer to an older one says less. */
  private asked = 0;
  private heard = 0;

  constructor(
    private readonly key: 'actions' | 'scripts',
    private readonly screen: Screen,
    private readonly owner: HubCopyOwner<Payload>,
  ) {}

  start(): void {
    this.screen.ui.startLoading();
    void this.showCopy();
    void this.load().finally(() => this.screen.ui.stopLoading(null, this.key));
  }

  async load(): Promise<void> {
    const question = ++this.asked;
    this.failed = false;
    try {
      const payload = await this.owner.load();
      if (question < this.heard) return;
      this.heard = question;
      this.answered = true;
      this.refused = false;
      this.owner.update(payload);
    } catch (error) {
      if (isRefusal(error)) {
        this.answered = this.refused = true;
        this.owner.refuse();
      }
      this.failed = !this.answered;
    }
  }

  /** The hub's answer to a change, to be shown now or when the row has left: what was asked before it knows less. */
  hear(payload: Payload): () => void {
    const question = (this.heard = ++this.asked);
    return () => {
      if (question === this.heard) this.owner.update(payload);
    };
  }

  /** The row leaves, then the list becomes what the hub has answered. */
  async delete(row: LeavingRow, remove: Promise<Payload>): Promise<void> {
    row.delete_loading = true;
    try {
      const update = this.hear(await remove);
      row.hidden = true;
      setTimeout(update, LEAVING);
    } catch (error) {
      if (!error) this.screen.ui.tellUnanswered();
      // Somebody else may have been faster.
      void this.load();
    } finally {
      row.delete_loading = false;
    }
  }

  /** For the next visit. A full store does not keep anybody from working. */
  keep(payload: Payload): void {
    this.screen.storage.setServerObj(this.key, payload).catch(() => {});
  }

  private async showCopy(): Promise<void> {
    const { ui, storage } = this.screen;
    const copy = await storage.getServerObject<Payload>(this.key).catch(() => undefined);
    if (!copy || this.answered) return;
    this.owner.update(copy);
    // The loader counts twice: once for its shortest time, once for the hub.
    ui.stopLoading(null, this.key);
    ui.stopLoading(null, this.key);
  }
}

const isRefusal = (error: unknown): boolean =>
  (error as { body?: { statusCode?: unknown } } | undefined)?.body?.statusCode === 403;
